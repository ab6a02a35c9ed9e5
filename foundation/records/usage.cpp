#include "foundation/records/usage.h"

#include "foundation/codes.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/linefile.h"
#include "platform/prompts.h"
#include "platform/sharedfiles.h"

#include <array>

// ---- medicine

static std::array<QStringList, 5> tables;

bool LoadUsageTables()
{
    if (Setup(Setting::UsageFolder).isEmpty()) {
        tell("설정 357에 경로를 확인하세요", {}, Sign::None);
        return true;
    }
    const QStringList files{"투여횟수.txt", "처방용법.txt", "처방용법.txt", "식간후전.txt", "매식시간.txt"};
    std::array<QStringList, 5> read;
    for (int i = 0; i < files.size(); ++i) {
        const QString path = Setup(Setting::UsageFolder) + '\\' + files[i];
        if (!QFile(freshLook(path).filePath()).open(QFile::ReadOnly)) {
            tell(files[i] + " 파일을 읽을 수 없습니다.", {}, Sign::None);
            return false;
        }
        read[i] = readLines(path);
    }
    tables = read;
    return true;
}

QStringList UsageTable(int position) { return tables.at(position - 1); }

float UsageTimesPerDay(QChar code)
{
    for (const QString &line : tables[0])
        if (line.startsWith(code, Qt::CaseInsensitive)) {
            const double times = leadingNumber(line.mid(2));
            return times == 0 ? 1 : float(times);
        }
    return 1;
}

QString UsageText(int position, QChar code)
{
    if (code == ' ') return {};
    for (const QString &line : tables.at(position - 1))
        if (line.startsWith(code)) return line.mid(3);
    return {};
}

QString UsageCodeText(const QString &code)
{
    QStringList words;
    for (int position = 2; position <= 5 && position <= code.size(); ++position)
        words += UsageText(position, code[position - 1]);
    words.removeAll(QString());
    return words.join(' ').trimmed();
}

static QString medicineText(const QString &code)
{
    const QString times = UsageText(1, code[0]);
    return ((times.isEmpty() ? QString() : '#' + times + ' ') + UsageCodeText(code)).trimmed();
}

// ---- other orders

// Treated areas are written with the shifted digit keys: "!5" is 15 percent.
static const QString tens = "~!@#$%^&*(";

static QString modifierText(const QString &modifier)
{
    if (const qsizetype ten = tens.indexOf(modifier[0]); ten >= 0)
        return QString("처치면적%1%").arg(10 * ten + int(leadingNumber(modifier.mid(1))));

    const int number = int(leadingNumber(modifier));
    if ((number >= 1 && number <= 10) || (number >= 21 && number <= 30))
        return Setup(Setting::FirstUsageText + (number - 1));

    static const QStringList from41{
        "수탁검사",      "수탁진료",      "편측부위",      "양측부위",      "다발성부위",
        "왼.손가락엄지", "왼.손가락검지", "왼.손가락중지", "왼.손가락약지", "왼.손가락시지",
        "오.손가락엄지", "오.손가락검지", "오.손가락중지", "오.손가락약지", "오.손가락시지",
        "왼.발가락엄지", "왼.발가락검지", "왼.발가락중지", "왼.발가락약지", "왼.발가락시지",
        "오.발가락엄지", "오.발가락검지", "오.발가락중지", "오.발가락약지", "오.발가락시지"};
    if (number >= 41 && number <= 65) return from41[number - 41];

    static const struct {
        int first, last;
        const char *name;
    } vertebrae[] = {{66, 72, "경추"}, {73, 84, "흉추"}, {85, 89, "요추"}, {90, 94, "선추"}};
    for (const auto &[first, last, name] : vertebrae)
        if (number >= first && number <= last) return QString("%1%2번").arg(name).arg(number - first + 1);
    return {};
}

static QString surchargeText(const QString &code)
{
    QString text = code[0] == '1' ? "야간산정" : code[0] == '2' ? "공휴산정" : "";
    for (const int place : {1, 3})
        if (const QString modifier = modifierText(code.mid(place, 2)); !modifier.isEmpty())
            text += ' ' + modifier;
    return text;
}

QString ExpandOrderModifier(const QString &code, int itemClass, int receiptGroup)
{
    const QString five = code.trimmed();
    if (five.size() != 5) return {};
    const bool medicine =
        (itemClass >= ItemClass::OralDrug && itemClass <= ItemClass::PrescribedExternalDrug) ||
        receiptGroup == ReceiptGroup::OralDrug || receiptGroup == ReceiptGroup::ExternalDrug;
    return medicine ? medicineText(five) : surchargeText(five);
}
