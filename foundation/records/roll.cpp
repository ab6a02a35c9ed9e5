#include "foundation/records/roll.h"

#include "foundation/settings.h"
#include "platform/bytetext.h"

void Roll::line(const QString &text) { text_ += toKorean(text) + "\r\n"; }
void Roll::feed(int lines) { text_ += QByteArray("\r\n").repeated(lines); }

void Roll::write(const QString &text) { text_ += toKorean(text); }

void Roll::cut()
{
    feed(6);
    cutHere();
}

void Roll::cutHere()
{
    text_ += QByteArray("\x1bP") + (Setup(Setting::ReceiptPrinterModel).startsWith('3') ? '\0' : '0');
}

QByteArray Roll::cutOff() const
{
    Roll ended = *this;
    ended.feed(5);
    ended.text_ += Setup(Setting::ReceiptPrinterModel).startsWith('3') ? "\x1bP\x01" : "\x1bP0";
    const int lines = int(leadingNumber(Setup(Setting::FeedLines)));
    ended.feed(lines ? lines : 10);
    return ended.text_;
}

QString leftIn(const QString &text, int bytes)
{
    const QString cut = LeftBytesNoPad(text, bytes);
    return cut + QString(bytes - ByteLen(cut), ' ');
}

QString wholeLeft(const QString &text, int bytes)
{
    const auto isLatin = [](QChar c) { return c > ' ' && c <= '~'; };
    const QString cut = LeftBytesNoPad(text, bytes);
    qsizetype end = cut.size();
    while (end > 0 && end < text.size() && isLatin(text[end - 1]) && isLatin(text[end])) --end;
    return end > 0 ? text.first(end) : cut;
}

QString rightIn(const QString &text, int bytes)
{
    return QString(std::max(0, bytes - ByteLen(text)), ' ') + text;
}

QByteArray fixedFields(const QList<std::pair<QString, int>> &fields)
{
    QByteArray bytes;
    for (const auto &[text, width] : fields) bytes += toKorean(leftIn(text, width));
    return bytes;
}
