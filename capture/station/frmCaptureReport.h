#pragma once
#include "capture/store.h"
#include "look/dialog.h"

class PictureBox;
class Printout;
class QTabBar;

// The report over the selected pictures. Only the layout for their number is filled; a right click changes
// the title.
class frmCaptureReport : public Dialog
{
    Q_OBJECT
public:
    frmCaptureReport(const PictureOwner &owner, const QList<Picture> &pictures, QWidget *parent);

private:
    Printout report() const;
    void showReport();
    void changeTitle();

    const PictureOwner owner_;
    const QList<Picture> pictures_;
    QString title_;
    QTabBar *layouts_;
    PictureBox *page_;
};
