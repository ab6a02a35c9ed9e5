#pragma once
#include <QByteArray>
#include <QString>
#include <array>

// One page of a pre-printed continuous form. It always has 84 lines and no form feed: one line more or less
// would shift every page after it. Lines and columns count from 1; columns and widths are bytes of the Korean
// code page, and what is too long for its width is cut.
class FormPage
{
public:
    static constexpr int lines = 84;

    // From left to right within a line.
    void put(int line, int column, const QString &text); // as it stands, blanks and all
    void left(int line, int column, int width, const QString &text);
    void right(int line, int column, int width, const QString &text);
    void wide(int line, int column, const QString &text); // in double width; nothing may follow in its line

    QByteArray bytes(int margin = 0) const; // for printRaw

private:
    std::array<QByteArray, lines> lines_;
};

inline const QString statementPort = "LPT1.";
inline const QString printerCheck = "Printer Check!";

QString wholeOrBlank(double number);                // nothing for 0
QString pageLabel(int serial, int page, int pages); // "7", or "7-1" and "7-2"
int dayColumn(int before, int day);                 // the forms give each day of the month 2.4 columns
QString usualHeading(const QString &hang);          // of the sections that all forms word alike
