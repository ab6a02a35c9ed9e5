#include "reception/devices/linksetup.h"

#include "platform/failure.h"
#include "platform/linefile.h"
#include "platform/paths.h"

#include <QFile>

namespace
{
enum Line { InstitutionCode = 1, Name = 12, Port = 40, Baud, Parity, DataBits, StopBits };
} // namespace

const QList<LinkSetup::Item> LinkSetup::clinicItems{
    {"요양기관번호", 1},   {"면허번호", 2},       {"사업자등록번호", 3},  {"전문의번호", 4},
    {"우편번호", 5},       {"주  소 1", 6},       {"주  소 2", 7},        {"E-Mail", 8},
    {"전화번호", 9},       {"팩스번호", 10},      {"의 사 명", 11},       {"병 원 명", 12},
    {"라이센스 번호", 13}, {"처방전 데이타", 14}, {"약품정보 데이타", 15}};

const QList<LinkSetup::Item> LinkSetup::portItems{
    {"통신 포트", Port, {"0. 사용안함.", "1. COM1", "2. COM2", "3. COM3", "4. COM4"}},
    {"전송 속도", Baud,
     QString("110 300 600 1200 2400 9600 14400 19200 28800 38400 56000 128000 256000").split(' ')},
    {"패리티 값", Parity, {"E 짝수", "M 표시", "N None", "O 홀수", "S 공간"}},
    {"데이터 비트", DataBits, {"4", "5", "6", "7", "8"}},
    {"정지 비트", StopBits, {"1", "1.5", "2"}}};

const QList<LinkSetup::Item> LinkSetup::pharmacyItems{{"약국명칭", Name}, {"기관번호", InstitutionCode},
                                                      {"전화번호", 9},    {"팩스번호", 10},
                                                      {"E-Mail", 8},      {"약사성명", 11},
                                                      {"면허번호", 2},    {"면허종별", 16}};

static QString fileOf(size_t number) { return Paths::inProgram(QString("setup%1.ini").arg(number)); }

static LinkSetup::File read(size_t number)
{
    LinkSetup::File file;
    const QStringList lines = readLines(fileOf(number), file.lines);
    for (int line = 1; line <= file.lines.size(); ++line) file[line] = lines[line - 1].trimmed();
    return file;
}

LinkSetup LinkSetup::load()
{
    LinkSetup setup;
    setup.clinic = read(0);
    for (size_t i = 0; i < setup.pharmacies.size(); ++i) setup.pharmacies[i] = read(i + 1);
    const std::pair<Line, const char *> usual[] = {
        {Port, "1. COM1"}, {Baud, "9600"}, {Parity, "N None"}, {DataBits, "8"}, {StopBits, "1"}};
    for (const auto &[line, text] : usual)
        if (setup.clinic[line].isEmpty()) setup.clinic[line] = text;
    return setup;
}

void LinkSetup::save() const
{
    for (size_t number = 0; number <= pharmacies.size(); ++number) {
        File file = number == 0 ? clinic : pharmacies[number - 1];
        const bool isKept = number == 0 || !file[Name].trimmed().isEmpty();
        for (QString &line : file.lines) line = line.trimmed().leftJustified(1);
        const QString path = fileOf(number);
        if (!(isKept ? writeLines(path, file.lines) : !QFile::exists(path) || QFile::remove(path)))
            throw Failure(QString("'%1' 파일을 저장하지 못하였습니다.").arg(path));
    }
}

int LinkSetup::com() const { return clinic[Port].left(1).toInt(); }

QString LinkSetup::lineSettings() const
{
    return QStringList{clinic[Baud], clinic[Parity].left(1), clinic[DataBits], clinic[StopBits]}.join(',');
}

QStringList LinkSetup::pharmacyTexts() const
{
    QStringList texts;
    for (const File &pharmacy : pharmacies)
        if (!pharmacy[InstitutionCode].isEmpty() && !pharmacy[Name].isEmpty())
            texts += pharmacy[InstitutionCode] + ' ' + pharmacy[Name];
    return texts;
}
