#include "visit/records/usagecodes.h"

#include "foundation/records/usage.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/linefile.h"
#include "platform/paths.h"

#include <QFileInfo>
#include <algorithm>

// ---- special codes

enum { SecondSurgery = 18, RepeatedSurgery = 19, BothSurgeries = 20 };

// An area's tens are written with the shifted digit keys.
static const QString tens = "~!@#$%^&*(";

QString SpecialCode::text() const
{
    QString code = QString::number(surcharge);
    const auto add = [&code](int number) { code += zeroPadded(number, 2); };
    if (secondSurgery || repeatedSurgery)
        add(secondSurgery && repeatedSurgery ? BothSurgeries
            : secondSurgery                  ? SecondSurgery
                                             : RepeatedSurgery);
    for (int mark : marks) add(mark);
    if (area >= 1 && area <= 99) code += QString(tens[area / 10]) + QChar('0' + area % 10);
    code = code.leftJustified(5, '0', true);
    if (code != "00000") return code;
    return QString(bothSides ? "B" : "") + (smallIncision ? "S" : "") + (laparoscopic ? "L" : "");
}

SpecialCode SpecialCode::read(const QString &text)
{
    SpecialCode code;
    if (text.isEmpty()) return code;
    if (text[0].isLetter()) {
        code.bothSides = text.contains('B');
        code.smallIncision = text.contains('S');
        code.laparoscopic = text.contains('L');
        return code;
    }
    code.surcharge = text[0] == '1' || text[0] == '2' ? text[0].digitValue() : 0;
    for (int at = 1; at + 2 <= text.size(); at += 2) {
        const QString pair = text.mid(at, 2);
        const int number = pair.toInt();
        if (tens.contains(pair[0]))
            code.area = 10 * int(tens.indexOf(pair[0])) + pair[1].digitValue();
        else if (number >= SecondSurgery && number <= BothSurgeries) {
            code.secondSurgery |= number != RepeatedSurgery;
            code.repeatedSurgery |= number != SecondSurgery;
        } else if (number > 0)
            code.marks += number;
    }
    return code;
}

static QList<SpecialCode::Choice> ownChoices(int from, int to)
{
    QList<SpecialCode::Choice> choices;
    for (int n = from; n <= to; ++n) {
        const QString &name = Setup(Setting::FirstUsageText + (n - 1));
        choices += {n, QString("%1 %2").arg(n, 2, 10, QChar('0')).arg(name.isEmpty() ? "(추가가능)" : name)};
    }
    return choices;
}

QList<SpecialCode::Choice> SpecialCode::usages() { return ownChoices(1, SecondSurgery - 1); }
QList<SpecialCode::Choice> SpecialCode::xrays() { return ownChoices(21, 30); }

QList<SpecialCode::Choice> SpecialCode::places()
{
    QStringList letters{"L", "T", "U", "B", "M"};
    const auto count = [&letters](const QString &stem, int last) {
        for (int i = 1; i <= last; ++i) letters += stem + zeroPadded(i, 3 - stem.size());
    };
    for (const char *digits : {"LF", "RF", "LT", "RT"}) count(digits, 5);
    count("C", 7), count("T", 12), count("L", 5);
    letters += QStringList(5, "S01"); // the sacrum is one bone

    QList<Choice> choices;
    for (const QString &sign : std::as_const(letters)) {
        const int number = 41 + int(choices.size());
        const QString place = ExpandOrderModifier(QString("0%1").arg(number) + "00", 0, 0).trimmed();
        choices += {number, QString("%1 %2 %3").arg(number).arg(sign + '/', -4).arg(place)};
    }
    return choices;
}

// ---- files

static const char *const fileNames[] = {"투여횟수.txt", "처방용법.txt", "식간후전.txt", "매식시간.txt"};

QChar UsageFiles::key(int row) { return QChar(row < 10 ? '0' + row : 'A' + row - 10); }

// Stored orders name a text by its key, so it stays with its key wherever its line stands in the file.
static QStringList byKey(const QStringList &lines)
{
    QStringList texts;
    for (int row = 0; row < UsageFiles::keys; ++row) {
        const auto line = std::find_if(lines.begin(), lines.end(), [row](const QString &line) {
            return line.startsWith(UsageFiles::key(row), Qt::CaseInsensitive);
        });
        texts += line == lines.end() ? QString() : line->mid(2).trimmed();
    }
    return texts;
}

bool UsageFiles::load()
{
    stored_.reset();
    if (Setup(Setting::UsageFolder).isEmpty()) return false;
    for (int list = 0; list < 4; ++list) {
        const QStringList lines = readLines(Setup(Setting::UsageFolder) + '\\' + fileNames[list]);
        if (lines.isEmpty()) return false;
        texts[list] = byKey(lines);
    }
    stored_ = texts;
    return true;
}

bool UsageFiles::save() const
{
    if (!stored_) return false;
    for (int list = 0; list < 4; ++list) {
        if (texts[list] == (*stored_)[list]) continue; // another workstation may have edited that one
        QStringList lines;
        for (int row = 0; row < keys; ++row)
            lines += QString("%1. %2").arg(key(row)).arg(texts[list].value(row));
        if (!writeLines(Setup(Setting::UsageFolder) + '\\' + fileNames[list], lines)) return false;
    }
    return true;
}

static QString memoFile() { return Paths::inProgram("용법메모.txt"); }

bool UsageMemos::load()
{
    memos.clear();
    const QStringList lines = readLines(memoFile());
    for (const QString &line : lines) memos += {line.left(5).trimmed(), line.mid(5).trimmed()};
    loaded_ = !lines.isEmpty() || QFileInfo(memoFile()).size() == 0;
    return loaded_;
}

bool UsageMemos::save() const
{
    QStringList lines;
    for (const UsageMemo &memo : memos)
        lines += memo.code.leftJustified(5, ' ', true) + ' ' + memo.text.trimmed();
    return loaded_ && writeLines(memoFile(), lines);
}

QString ownUsage(int number)
{
    UsageMemos own;
    own.load();
    return own.memos.value(number - 1).code;
}
