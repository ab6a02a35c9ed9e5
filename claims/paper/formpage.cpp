#include "claims/paper/formpage.h"

#include "foundation/records/roll.h"
#include "platform/bytetext.h"

#include <QHash>
#include <algorithm>

void FormPage::put(int line, int column, const QString &text)
{
    QByteArray letters = toKorean(text);
    // In a name or memo they would feed the paper or command the printer.
    std::ranges::replace_if(
        letters, [](uchar letter) { return letter < ' '; }, ' ');
    QByteArray &bytes = lines_.at(line - 1);
    if (letters.isEmpty()) return;
    bytes.resize(column - 1, ' ');
    bytes += letters;
}

void FormPage::left(int line, int column, int width, const QString &text)
{
    put(line, column, leftIn(text, width));
}

void FormPage::right(int line, int column, int width, const QString &text)
{
    put(line, column, rightIn(text, width).right(width));
}

void FormPage::wide(int line, int column, const QString &text)
{
    static const QByteArray width = "\x1bW";
    put(line, column, text);
    if (!text.isEmpty()) lines_.at(line - 1).insert(column - 1, width + '\1').append(width + '\0');
}

QByteArray FormPage::bytes(int margin) const
{
    QByteArray page;
    for (const QByteArray &line : lines_) page.append(qMax(0, margin), ' ').append(line).append("\r\n");
    return page;
}

QString wholeOrBlank(double number)
{
    return qRound64(number) ? QString::number(qRound64(number)) : QString();
}

QString pageLabel(int serial, int page, int pages)
{
    return pages > 1 ? QString("%1-%2").arg(serial).arg(page) : QString::number(serial);
}

int dayColumn(int before, int day) { return before + qRound(2.4 * day); }

QString usualHeading(const QString &hang)
{
    static const QHash<QString, QString> headings{
        {"01", "1. 진찰료"},     {"04", "4. 주사료"},        {"05", "5. 마취료"}, {"06", "6. 이학요법료"},
        {"07", "7. 정신요법료"}, {"08", "8. 처치및 수술료"}, {"09", "9. 검사료"}};
    return headings.value(hang);
}
