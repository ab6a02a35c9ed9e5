#pragma once
#include "platform/sheet.h"

#include <QWidget>

class PictureBox;
class SheetView;

// A list of pictures beside the one that is chosen, which alone is read. Enter or a double click enlarges it.
class PictureShelf : public QWidget
{
    Q_OBJECT
public:
    explicit PictureShelf(int listWidth);

    struct Entry {
        QString caption, fileName; // in the picture folder
    };
    void setEntries(const QList<Entry> &entries, int chosen = 0);
    int chosen() const; // from 0; -1 when there is none
    SheetView *list() const { return list_; }
    void enlarge();

    QString askForFile();                         // empty when the user chose none
    static QImage pictureIn(const QString &path); // throws Failure when the file holds none

private:
    void showChosen();

    QList<Entry> entries_;
    Sheet sheet_;
    SheetView *list_;
    PictureBox *box_;
};
