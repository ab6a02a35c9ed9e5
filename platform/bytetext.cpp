#include "platform/bytetext.h"

#include <QStringDecoder>
#include <QStringEncoder>
#include <algorithm>
#include <array>
#include <cmath>

// The codec of this name holds all 11,172 syllables; "CP949" and "EUC-KR" name smaller tables.
static const char *const codePage = "windows-949";

static QByteArray encoded(QStringView text)
{
    thread_local QStringEncoder encoder(codePage);
    return encoder.encode(text);
}

// Width of every character of the basic plane: 2 or 1, and 0 for one that the code page lacks.
static const std::array<uchar, 0x10000> &widths()
{
    static const auto table = [] {
        std::array<uchar, 0x10000> widths{};
        for (int code = 0; code < 0x80; ++code) widths[code] = 1;
        QByteArray pairs; // a line break after each, so that an unused pair spoils no other
        for (int lead = 0x81; lead < 0xff; ++lead)
            for (int trail = 0x41; trail < 0xff; ++trail)
                pairs.append(char(lead)).append(char(trail)).append('\n');
        for (QChar character : fromKorean(pairs))
            if (character.unicode() >= 0x80 && character != QChar::ReplacementCharacter)
                widths[character.unicode()] = 2;
        return widths;
    }();
    return table;
}

// A character beyond the basic plane is a pair that travels as one "?" and is never split.
static int width(QChar character)
{
    return character.isLowSurrogate() ? 0 : qMax<int>(1, widths()[character.unicode()]);
}

QByteArray toKorean(QStringView text)
{
    if (std::all_of(text.begin(), text.end(), [](QChar c) { return c.unicode() < 0x80; }))
        return text.toLatin1();
    const bool plain = std::all_of(text.begin(), text.end(), [](QChar c) { return widths()[c.unicode()]; });
    if (plain) return encoded(text);
    QString known;
    for (QChar character : text) {
        if (character.isLowSurrogate()) continue; // one "?" for the pair
        known += widths()[character.unicode()] ? character : QChar('?');
    }
    return encoded(known);
}

QString fromKorean(const QByteArray &bytes)
{
    if (std::ranges::all_of(bytes, [](uchar byte) { return byte < 0x80; })) return QString::fromLatin1(bytes);
    QStringDecoder decoder(codePage);
    return decoder.decode(bytes);
}

int ByteLen(QStringView text)
{
    int length = 0;
    for (QChar character : text) length += width(character);
    return length;
}

// How many characters from the first on fit into n bytes.
static qsizetype fitting(const QString &text, int n)
{
    qsizetype count = 0;
    for (int used = 0; count < text.size(); ++count) {
        used += width(text[count]);
        if (used > n) break;
    }
    return count;
}

QString cutBytes(const QString &text, int width)
{
    const QString trimmed = text.trimmed();
    if (trimmed.size() * 2 <= width) return trimmed;
    const qsizetype count = fitting(trimmed, width);
    return count == trimmed.size() ? trimmed : trimmed.left(count).trimmed();
}

QString FitText(const QString &text, int width)
{
    const QString trimmed = text.trimmed();
    return trimmed.isEmpty() ? QString(" ") : cutBytes(trimmed, width);
}

QString LeftBytesNoPad(const QString &text, int n) { return text.left(fitting(text, n)); }

QString LeftBytes(const QString &text, int n)
{
    const QString cut = LeftBytesNoPad(text, n);
    return ByteLen(cut) < n ? cut + ' ' : cut;
}

QString MidBytes(const QString &text, int start, int n)
{
    QString taken;
    if (start < 1) return taken;
    int position = 0;
    for (QChar character : text) {
        position += width(character);
        if (n != 0 && position >= start + n) break;
        if (position >= start) taken += character;
    }
    return taken;
}

QString MidBytesPad(const QString &text, int start, int n)
{
    const QString taken = MidBytes(text, start, n);
    return ByteLen(taken) < n ? taken + ' ' : taken;
}

QString zeroPadded(qint64 number, int digits) { return QString("%1").arg(number, digits, 10, QChar('0')); }

bool hasOnlyDigits(const QString &text)
{
    return std::all_of(text.begin(), text.end(), [](QChar c) { return c >= '0' && c <= '9'; });
}

double leadingNumber(const QString &text)
{
    const QStringView number = QStringView(text).trimmed();
    qsizetype end = 0;
    // Nearly all are short and whole, like days and codes, and toDouble takes twenty times as long.
    double whole = 0;
    for (; end < number.size() && number[end] >= '0' && number[end] <= '9'; ++end)
        whole = 10 * whole + (number[end].unicode() - '0');
    if (end == number.size() && end <= 15) return whole;

    bool point = false;
    if (number[0] == '-' || number[0] == '+') ++end;
    for (; end < number.size(); ++end) {
        if (number[end] == '.' && !point)
            point = true;
        else if (number[end] < '0' || number[end] > '9')
            break;
    }
    return number.left(end).toDouble();
}
