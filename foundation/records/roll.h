#pragma once
#include <QByteArray>
#include <QList>
#include <QString>

// Text for the narrow printers at the desks: lines of 40 bytes of the Korean code page, for printRaw.
class Roll
{
public:
    static constexpr int width = 40;

    void line(const QString &text = {});
    void red(const QString &text) { line('\x13' + text); }
    void large(const QString &text) { line('\x0e' + text); }
    void redAndLarge(const QString &text) { red('\x0e' + text); }
    void rule() { line(QString(width, '-')); }
    void doubleRule() { line(QString(width, '=')); }
    void feed(int lines);
    void write(const QString &text); // the line goes on
    void cutHere();
    void cut(); // of slips and prescriptions, with the blank paper before it

    const QByteArray &text() const { return text_; }
    QByteArray cutOff() const; // with the clinic's command to cut the paper, and its feed

private:
    QByteArray text_;
};

// Exactly so many bytes: cut, or filled with blanks.
QString leftIn(const QString &text, int bytes);
// As much of a text as fits, without the half of a number or Latin word: "250mg" is not "25".
QString wholeLeft(const QString &text, int bytes);
// Blanks before it. What is wider stays whole: a number that is cut is another number.
QString rightIn(const QString &text, int bytes);
// Texts one after the other, each in exactly its bytes, as scanners and cards take them.
QByteArray fixedFields(const QList<std::pair<QString, int>> &fields);
