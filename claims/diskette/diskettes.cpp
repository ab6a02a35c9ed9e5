#include "claims/diskette/diskettes.h"

#include "claims/files/claimfolder.h"
#include "claims/files/ediclient.h"
#include "claims/files/statement.h"
#include "foundation/records/roll.h"
#include "platform/sharedfiles.h"

QChar insurerLetter(int insurer) { return QChar('A' + insurer - ClaimClass::Federation); }

QString Diskette::extension() const { return QString(".%1_%2").arg(insurerLetter(insurer)).arg(number - 1); }
QString Diskette::position() const { return QString("%1 OF %2").arg(number, 2).arg(count); }
QString Diskette::entry() const
{
    return QStringList{"1.연합 ", "2.공단 ", "3.보호 "}[insurer - 1] + position();
}

// ---- files

QString BuiltDiskFiles::folder() const
{
    const QString &named = setup.Setup(Setting::DiskClaimFolder);
    if (named.isEmpty() || !freshLook(named).isDir())
        throw wrongFolder(Setting::DiskClaimFolder, "디스켙 청구화일을 둘 폴더가 없습니다.");
    return named;
}

QString BuiltDiskFiles::statementFile(const Diskette &diskette) const
{
    return ediFileStem(month, kind) + diskette.extension();
}

QString BuiltDiskFiles::institutionFile(int insurer) const
{
    return ediFileStem(month, kind) + '.' + insurerLetter(insurer) + "_I";
}

QList<Diskette> BuiltDiskFiles::diskettes() const
{
    QList<Diskette> diskettes;
    for (int insurer = ClaimClass::Federation; insurer <= ClaimClass::MedicalAid; ++insurer) {
        const int count = int(claimFilesIn(setup.Setup(Setting::DiskClaimFolder),
                                           institutionFile(insurer).chopped(1) + "[0-9]*")
                                  .size());
        for (int number = 1; number <= count; ++number) diskettes.append({insurer, number, count});
    }
    return diskettes;
}

bool BuiltDiskFiles::has(const Diskette &diskette) const
{
    return !claimFilesIn(setup.Setup(Setting::DiskClaimFolder), statementFile(diskette)).isEmpty();
}

// ---- copies

static const QString copyFailed = "Copy 실패. 디스켓을 확인하세요.";

// Both are read before one is written. The large one goes first: a full diskette then keeps both of its own.
static void copy(const BuiltDiskFiles &built, const Diskette &diskette, const QString &target,
                 const QString &statementName, const QString &institutionName)
{
    const QByteArray statements = readClaimFile(built.folder() + '/' + built.statementFile(diskette)),
                     institution =
                         readClaimFile(built.folder() + '/' + built.institutionFile(diskette.insurer));
    try {
        writeClaimFile(target, statementName, statements);
        writeClaimFile(target, institutionName, institution);
    } catch (const Failure &) {
        throw Failure(copyFailed);
    }
}

void BuiltDiskFiles::copyToDrive(const Diskette &diskette, QChar drive) const
{
    const QString root = drive + QString(":\\"), &code = setup.Setup(Setting::InstitutionCode);
    if (!freshLook(root).isDir()) throw Failure(copyFailed);
    copy(*this, diskette, root, code + diskette.extension(), code + ".inf");
}

void BuiltDiskFiles::keepIn(const Diskette &diskette, const QString &keepFolder) const
{
    if (keepFolder.trimmed().isEmpty()) throw Failure("Drive를 선택을 하세요");
    if (freshLook(keepFolder).canonicalFilePath() == freshLook(folder()).canonicalFilePath())
        throw Failure("보관용 폴더가 청구화일이 있는 폴더와 같습니다.");
    copy(*this, diskette, keepFolder.trimmed(), statementFile(diskette), institutionFile(diskette.insurer));
}

// ---- labels

static QString monthText(const QString &month) { return month.left(4) + "년 " + month.mid(4) + "월분"; }

// Places are character cells from the label's corner.
static void drawLabel(Printout &sheet, const QPointF &corner, const BuiltDiskFiles &built,
                      const Diskette &diskette)
{
    struct Text {
        double x, y;
        QString text;
        double end = 0; // of a value, which is set narrower when it is too long
    };
    // clang-format off
    static const Text captions[] = {
        {1.5, 1.4, "요양기관"}, {1.5, 2.1, "명    칭"}, {1.5, 3.5, "보험자 종별 구분"}, {1.5, 5, "접수번호"},
        {1.5, 6.5, "한글종류         A"}, {1.5, 8.2, "진 료 월"}, {1.5, 10, "파 일 명"},
        {19.5, 1.4, "요양기관"}, {19.5, 2.1, "지정번호"}, {19.5, 5, "접수일자"}, {19.5, 6.5, "기록밀도      2HD"},
        {19.5, 7.9, "파    일"}, {19.5, 8.6, "일련번호"}, {19.5, 10, "전화번호"}};
    static const QLineF rules[] = {
        {1, 3, 33, 3}, {1, 4.5, 33, 4.5}, {1, 6, 33, 6}, {1, 7.5, 33, 7.5}, {1, 9.5, 33, 9.5}, {19, 1, 19, 11},
        {7.5, 1, 7.5, 3}, {7.5, 4.5, 7.5, 11}, {25.5, 1, 25.5, 3}, {25.5, 4.5, 25.5, 11}};
    // clang-format on
    const QString &name = built.setup.Setup(Setting::ClinicName),
                  &code = built.setup.Setup(Setting::InstitutionCode);
    const Text values[] = {{8, name.size() > 7 ? 1.4 : 1.8, name.left(7), 19},
                           {8, 2.1, name.mid(7), 19},
                           {19.5, 3.5, insurerKindName(diskette.insurer), 33},
                           {8, 8.2, monthText(built.month), 19},
                           {8, 10, code + diskette.extension(), 19},
                           {26, 1.8, code, 33},
                           {26, 8.3, diskette.position(), 33},
                           {26, 10, built.setup.Setup(Setting::Telephone), 33}};

    const auto at = [&](double x, double y) { return Printout::cell(corner.x() + x, corner.y() + y); };
    const double size = 8.25;
    sheet.box({at(1, 1), at(33, 11)});
    for (const QLineF &rule : rules) sheet.line(at(rule.x1(), rule.y1()), at(rule.x2(), rule.y2()));
    for (const Text &caption : captions)
        sheet.write(corner.x() + caption.x, corner.y() + caption.y, caption.text, size);
    for (const Text &value : values)
        sheet.text({at(value.x, value.y), at(value.end - 0.3, value.y + 0.83)}, value.text,
                   {.size = size, .italic = true, .place = Qt::AlignLeft | Qt::AlignTop, .fixed = true});
}

Printout BuiltDiskFiles::labelSheets(const QList<Diskette> &diskettes, int first) const
{
    Printout sheets("디스켙 라벨");
    int place = first - 1;
    for (const Diskette &diskette : diskettes) {
        if (place == 8) {
            sheets.newPage();
            place = 0;
        }
        drawLabel(sheets, {12.8 + 37 * (place % 2), 17.0 * (place / 2)}, *this, diskette);
        ++place;
    }
    return sheets;
}

QByteArray BuiltDiskFiles::rawLabel(const Diskette &diskette) const
{
    const QString &code = setup.Setup(Setting::InstitutionCode);
    Roll label;
    label.rule();
    label.line("요양기관: " + setup.Setup(Setting::ClinicName));
    label.line("지정번호: " + code);
    label.line("보험자 종별구분: " + insurerKindName(diskette.insurer));
    label.line("접수번호:               접수일자:");
    label.line("한글종류: A             기록밀도: 2HD ");
    label.line("진 료 월: " + monthText(month) + " 일련번호:" + diskette.position());
    label.line("파 일 명: " + code + diskette.extension());
    label.line("전화번호: " + setup.Setup(Setting::Telephone));
    label.rule();
    for (int blank = 0; blank < 7; ++blank) label.line(" ");
    label.cutHere();
    return label.text();
}
