#pragma once
#include <QByteArray>
#include <QString>

// Text for the narrow printers at the desks: lines of 40 bytes of the Korean code page, for printRaw.
class Roll
{
public:
    static constexpr int width = 40;

    void line(const QString &text = {});
    void red(const QString &text) { line('\x13' + text); }
    void redAndLarge(const QString &text) { red('\x0e' + text); }
    void rule() { line(QString(width, '-')); }
    void doubleRule() { line(QString(width, '=')); }
    void feed(int lines);

    const QByteArray &text() const { return text_; }
    QByteArray cutOff() const; // with the clinic's command to cut the paper, and its feed

private:
    QByteArray text_;
};

// Exactly so many bytes: cut, or filled with blanks.
QString leftIn(const QString &text, int bytes);
// Blanks before it. What is wider stays whole: a number that is cut is another number.
QString rightIn(const QString &text, int bytes);
