#pragma once
#include "exams/pictures.h"
#include "look/dialog.h"

class PictureShelf;

// "화상자료": the clinic's titled pictures, to show to patients.
class frmPicData : public Dialog
{
    Q_OBJECT
public:
    explicit frmPicData(QWidget *parent = nullptr);
    void addFile(const QString &path); // asks for its title
    void removeChosen();

private:
    void change(const std::function<void()> &step,
                const QString &titleToShow = {}); // and reads the list again

    QList<LibraryPicture> pictures_;
    PictureShelf *shelf_;
};
