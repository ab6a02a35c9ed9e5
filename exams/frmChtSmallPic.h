#pragma once
#include "exams/exampane.h"

class PictureShelf;

// "작은그림": the patient's small pictures, the newest first, and his photo.
class frmChtSmallPic : public ExamPane
{
    Q_OBJECT
public:
    frmChtSmallPic();
    void addFile(const QString &path);

private:
    void read() override;

    PictureShelf *shelf_;
    QPushButton *add_;
};
