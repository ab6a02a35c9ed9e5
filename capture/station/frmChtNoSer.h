#pragma once
#include "capture/captureslots.h"
#include "look/dialog.h"

class ChartNoPad;
class PictureBox;
class QListWidget;

// A patient's stored pictures by day: to look at, to delete, and to load for editing or as bookmarks.
class frmChtNoSer : public Dialog
{
    Q_OBJECT
public:
    frmChtNoSer(CaptureSlots &station, Bookmarks &bookmarks, QWidget *parent);

signals:
    void bookmarked();

private:
    QString ymd() const; // of the chosen line; empty for all days
    void listDays();
    void listPictures(int line);
    void remove(const QList<Class_Capture> &rows, const QString &which);
    void load();

    CaptureSlots &station_;
    Bookmarks &bookmarks_;
    QList<Class_Capture> rows_;
    ChartNoPad *pad_;
    QListWidget *days_, *files_;
    PictureBox *preview_;
};
