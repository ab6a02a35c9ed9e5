#pragma once
#include <QByteArray>
#include <QString>

// Texts measured in bytes of the Korean code page, in which database columns, printed forms, claim files
// and messages have their widths: a Hangul syllable counts 2, an ASCII character 1. No function ever splits
// a character. Byte positions count from 1, and a character stands at the position of its last byte.

QByteArray toKorean(QStringView text); // a character that the code page lacks becomes "?"
QString fromKorean(const QByteArray &bytes);

int ByteLen(QStringView text);
QString FitText(const QString &text, int width);         // trimmed and cut; one blank for an empty text
QString LeftBytes(const QString &text, int n);           // one blank follows when the text is shorter
QString LeftBytesNoPad(const QString &text, int n);      // none follows
QString MidBytes(const QString &text, int start, int n); // n 0: to the end
QString MidBytesPad(const QString &text, int start, int n);

// Trimmed and cut like FitText, but an empty text stays empty.
QString cutBytes(const QString &text, int width);

QString zeroPadded(qint64 number, int digits); // 7 in two digits is "07"; a longer number stays whole

// The number that a text begins with, blanks skipped; 0 when there is none: "04.의원" is 4.
double leadingNumber(const QString &text);
// For what is typed as a number: "1o" is none. True of an empty text.
bool hasOnlyDigits(const QString &text);
