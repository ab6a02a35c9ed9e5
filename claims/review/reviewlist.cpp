#include "claims/review/reviewlist.h"

#include "fee/month/workingcopies.h"
#include "platform/linefile.h"
#include "platform/sharedfiles.h"

#include <QLocale>

// The file has a line for each claim, with tabs between its fields. The last line counts them, so that a file
// which was cut short is noticed.
static QString lastLine(qsizetype claims) { return QString("%1 건").arg(claims); }

// The fields of a line in their order, for writing and for reading.
template <class Line> static void passFields(Line &line, int &isSeen, ClaimRow &row)
{
    const auto pass = [&line](auto &...fields) { (line.pass(fields), ...); };
    ClaimAmounts &won = row.amounts;
    int hasStay = row.stay.has_value();
    pass(isSeen, row.number, row.ClaimClassCode, row.YulYek, row.chtNo, row.name, row.residentNumber,
         row.insurer, row.days, won.Tot, won.Bu, won.Cho, won.Jang, won.Dae, row.visits, row.mainDiagnosis,
         hasStay);
    if (!hasStay) return;
    ClaimStay &stay = row.stay ? *row.stay : row.stay.emplace(ClaimStay{});
    pass(stay.ChoStartil, stay.ChoEndil, stay.inil, stay.outil, stay.outcome, stay.Startil, stay.Sungil,
         stay.Balil, stay.Officenm, stay.dispart);
}

namespace
{
struct WrittenLine {
    QStringList fields;

    void pass(QString text) { fields += text.replace('\t', ' ').replace('\n', ' '); }
    void pass(double number) { fields += QString::number(number, 'f', QLocale::FloatingPointShortest); }
    void pass(const QStringList &days) { fields += days.join(','); }
};

struct ReadLine {
    QStringList fields;
    bool isSound = true;

    void pass(QString &text)
    {
        isSound &= !fields.isEmpty();
        if (isSound) text = fields.takeFirst();
    }
    template <class Number> void pass(Number &number)
    {
        QString text;
        pass(text);
        bool isNumber = false;
        if constexpr (std::is_integral_v<Number>)
            number = text.toInt(&isNumber);
        else
            number = text.toDouble(&isNumber);
        isSound &= isNumber;
    }
    void pass(QStringList &days)
    {
        QString text;
        pass(text);
        days = text.split(',', Qt::SkipEmptyParts);
        for (const QString &ymd : std::as_const(days))
            isSound &= QDate::fromString(ymd, "yyyyMMdd").isValid();
    }
};
} // namespace

QString ReviewList::path() const
{
    return workingPath(Settings::at(setup), month + QString::asprintf("%02d%02d.ss2", setup - 1, filter));
}

bool ReviewList::isSaved() const { return freshLook(path()).isFile(); }

bool ReviewList::save() const
{
    QStringList lines;
    for (ClaimRow row : rows) {
        WrittenLine line;
        int isSeen = seen.contains(int(lines.size()) + 1);
        passFields(line, isSeen, row);
        lines += line.fields.join('\t');
    }
    return writeLines(path(), lines << lastLine(rows.size()));
}

bool ReviewList::load()
{
    QStringList lines = readLines(path());
    if (lines.isEmpty() || lines.last() != lastLine(lines.size() - 1)) return false;
    lines.removeLast();

    ReviewList read{setup, month, filter};
    for (const QString &text : std::as_const(lines)) {
        ReadLine line{text.split('\t')};
        int isSeen = 0;
        passFields(line, isSeen, read.rows.emplace_back());
        if (!line.isSound || !line.fields.isEmpty()) return false;
        if (isSeen) read.seen += int(read.rows.size());
    }
    *this = read;
    return true;
}
