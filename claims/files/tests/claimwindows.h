#pragma once
#include "fee/month/claimlistview.h"
#include "platform/bytetext.h"

#include <QAbstractButton>
#include <QComboBox>

// A clerk's hands and eyes on a window of the claims program.

inline void press(QWidget &window, const QString &text)
{
    for (QAbstractButton *button : window.findChildren<QAbstractButton *>())
        if (button->text() == text) return button->click();
    qFatal("no button %s", qUtf8Printable(text));
}

inline void choose(QWidget &window, const char *combo, const QString &text)
{
    window.findChild<QComboBox *>(combo)->setCurrentText(text);
}

// A record made by hand: texts at their byte positions.
inline QByteArray record(int length, const QList<std::pair<int, QString>> &texts)
{
    QByteArray bytes(length, ' ');
    for (const auto &[position, text] : texts) bytes.replace(position - 1, ByteLen(text), toKorean(text));
    return bytes + "\r\n";
}

// The cells of each row that hold something, with "|" between them.
inline QStringList rowsOf(const QWidget &window, const char *view)
{
    const Sheet &sheet = *window.findChild<SheetView *>(view)->sheet();
    QStringList rows;
    for (int row = 1; row <= sheet.rows(); ++row) {
        QStringList cells;
        for (int column = 1; column <= sheet.columns(); ++column) cells += sheet.text(row, column);
        cells.removeAll("");
        rows += cells.join('|');
    }
    return rows;
}

inline void openMay2003(QWidget &window)
{
    window.resize(1366, 690);
    window.show();
    choose(window, "YYCombo", "2003 년");
    choose(window, "MMCombo", "05 월");
    press(window, "Open(F3)");
}

inline ClaimListView &listOf(const QWidget &window, const char *name)
{
    return *window.findChild<ClaimListView *>(name);
}

inline QString selectedClasses(const QWidget &window)
{
    QStringList classes;
    for (const ClaimRow &row : listOf(window, "AskListSp1").claims())
        classes += QString::number(row.ClaimClassCode);
    return classes.join(' ');
}
