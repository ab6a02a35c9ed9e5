#include "programs/datafile.h"

#include "platform/bytetext.h"
#include "platform/failure.h"

#include <QDate>
#include <QFile>
#include <QRegularExpression>
#include <cfloat>
#include <cmath>

void DataLine::with(const std::function<void()> &step) const
{
    try {
        step();
    } catch (const Failure &failure) {
        throw Failure(QString("%1:%2: %3").arg(file, QString::number(number), failure.text));
    }
}

static QString between(int least, int most)
{
    return least == most ? QString::number(most) : QString("%1 to %2").arg(least).arg(most);
}

// A spreadsheet puts a text that holds a comma or a line's end between quotation marks, and doubles its own.
static QString withoutQuotes(const QString &field)
{
    static const QRegularExpression quoted(R"-(^"((?:[^"]|"")*)"$)-");
    if (const auto match = quoted.match(field); match.hasMatch())
        return match.captured(1).replace("\"\"", "\"");
    if (field.startsWith('"') && field.count('"') % 2)
        throw Failure(QString("%1 goes on in the next line").arg(field));
    return field;
}

QStringList DataLine::fields(int least, int most) const
{
    QStringList fields = text.split('\t');
    for (QString &field : fields) {
        field = withoutQuotes(field);
        while (field.endsWith(' ')) field.chop(1); // those before it may set a number right
    }
    while (fields.size() > most && fields.last().isEmpty()) fields.removeLast();
    if (fields.size() < least || fields.size() > most)
        throw Failure(QString("expected %1 fields between tabs, found %2")
                          .arg(between(least, most))
                          .arg(fields.size()));
    fields.resize(most);
    return fields;
}

QList<DataLine> allLines(const QString &file)
{
    QFile source(file);
    if (!source.open(QFile::ReadOnly | QFile::Text)) throw Failure(file + ": " + source.errorString());
    QString whole = QString::fromUtf8(source.readAll());
    if (whole.startsWith(QChar::ByteOrderMark)) whole.remove(0, 1); // spreadsheets write one

    QList<DataLine> lines;
    for (const QString &text : whole.split('\n')) lines += {file, int(lines.size()) + 1, text};
    if (lines.last().text.isEmpty()) lines.removeLast();
    forEachLine(lines, [](const DataLine &line) {
        if (line.text.contains(QChar::ReplacementCharacter)) throw Failure("this is not UTF-8");
        const QString kept = fromKorean(toKorean(line.text));
        const auto lost = std::ranges::mismatch(line.text, kept).in1;
        if (lost != line.text.end())
            throw Failure(QString("the Korean code page lacks the character in column %1")
                              .arg(lost - line.text.begin() + 1));
    });
    return lines;
}

QList<DataLine> dataLines(const QString &file)
{
    QList<DataLine> lines = allLines(file);
    lines.removeIf([](const DataLine &line) { return line.text.trimmed().isEmpty() || line.text[0] == '#'; });
    return lines;
}

void forEachLine(const QList<DataLine> &lines, const std::function<void(const DataLine &)> &take)
{
    QStringList wrong;
    for (const DataLine &line : lines) {
        try {
            line.with([&] { take(line); });
        } catch (const Failure &failure) {
            wrong += failure.text;
        }
        if (wrong.size() == 20) break;
    }
    if (!wrong.isEmpty()) throw Failure(wrong.join('\n'));
}

void forEachLine(const QString &file, const std::function<void(const DataLine &)> &take)
{
    forEachLine(dataLines(file), take);
}

QStringList partsOf(const QString &text, const QString &separator, int least, int most)
{
    QStringList parts = text.isEmpty() ? QStringList() : text.split(separator);
    for (QString &part : parts) part = part.trimmed();
    if (parts.size() < least || parts.size() > most)
        throw Failure(
            QString("expected %1 parts between '%2' in '%3'").arg(between(least, most), separator, text));
    return parts;
}

int wholeNumber(const QString &text)
{
    bool is = false;
    const int number = text.toInt(&is);
    if (!is) throw Failure(QString("'%1' is not a whole number").arg(text));
    return number;
}

int wholeNumber(const QString &text, int least, int most)
{
    const int number = wholeNumber(text);
    if (number < least || number > most)
        throw Failure(QString("%1 is not from %2").arg(text, between(least, most)));
    return number;
}

double anyNumber(const QString &text)
{
    bool is = false;
    const double number = text.toDouble(&is);
    if (!is || !(std::abs(number) <= FLT_MAX)) throw Failure(QString("'%1' is not a number").arg(text));
    return number;
}

QString dayText(const QString &text)
{
    if (!QDate::fromString(text, "yyyyMMdd").isValid())
        throw Failure(QString("'%1' is not a day YYYYMMDD").arg(text));
    return text;
}

QString fitting(const QString &text, int width)
{
    if (ByteLen(text) > width) throw Failure(QString("'%1' is longer than %2 bytes").arg(text).arg(width));
    return text;
}
