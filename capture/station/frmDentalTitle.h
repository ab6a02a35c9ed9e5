#pragma once
#include "capture/captureslots.h"
#include "capture/categories.h"
#include "look/dialog.h"

class PictureBox;
class QListWidget;
class QTreeWidget;
class QTreeWidgetItem;

// The tree of categories. It loads a small category's pictures into the station's reference slots, and its
// menu adds, deletes and attaches categories.
class frmDentalTitle : public Dialog
{
    Q_OBJECT
public:
    frmDentalTitle(CaptureSlots &station, QWidget *parent);

private:
    void BuildCategoryTree();
    void listPictures(const QTreeWidgetItem *node);
    void showMenu(const QPoint &point);
    void loadAll();

    CaptureSlots &station_;
    QTreeWidget *tree_;
    QListWidget *files_;
    PictureBox *preview_;
};

// Attaches a small category to a large one.
class frmLargeTitleIn : public Dialog
{
    Q_OBJECT
public:
    frmLargeTitleIn(const QString &small, QWidget *parent);
};
