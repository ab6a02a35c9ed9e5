#pragma once
#include "look/sheetview.h"

#include <QComboBox>
#include <QPushButton>

// A clerk's hands and eyes on a window of the claims program.

inline void press(QWidget &window, const QString &text)
{
    for (QPushButton *button : window.findChildren<QPushButton *>())
        if (button->text() == text) return button->click();
    qFatal("no button %s", qUtf8Printable(text));
}

inline void choose(QWidget &window, const char *combo, const QString &text)
{
    window.findChild<QComboBox *>(combo)->setCurrentText(text);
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
