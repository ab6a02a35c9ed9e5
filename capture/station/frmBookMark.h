#pragma once
#include "capture/captureslots.h"
#include "look/dialog.h"

class PictureBox;

// A page of bookmarks beside the station. Closing it forgets them.
class frmBookMark : public Dialog
{
    Q_OBJECT
public:
    frmBookMark(const CaptureSlots &station, Bookmarks &bookmarks, QWidget *parent);

signals:
    void picked(const QImage &picture);
    void comparisonWanted();

protected:
    void keyPressEvent(QKeyEvent *key) override;

private:
    void showPage();

    Bookmarks &bookmarks_;
    std::array<PictureBox *, Bookmarks::boxes> boxes_;
    QPushButton *previous_, *next_;
};
