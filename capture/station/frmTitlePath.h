#pragma once
#include "look/dialog.h"

#include <QDir>
#include <QStringListModel>

class PictureBox;
class QLineEdit;
class QListView;
class QListWidget;

// Lets the user choose pictures of any drive and folder.
class frmTitlePath : public Dialog
{
    Q_OBJECT
public:
    explicit frmTitlePath(QWidget *parent = nullptr);
    QStringList chosen() const; // their paths, in the order of the list

protected:
    void keyPressEvent(QKeyEvent *key) override;

private:
    void showFolder(const QString &folder);

    QDir folder_;
    QStringListModel names_;
    QLineEdit *path_;
    QListWidget *folders_;
    QListView *files_;
    PictureBox *preview_;
};
