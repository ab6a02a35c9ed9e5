#pragma once
#include "exams/exampatient.h"

#include <QImage>

// One of the clinic's titled pictures, which are of no patient. Its file lies in the picture folder.
class LibraryPicture : public TableRow
{
public:
    LibraryPicture();

    Text Rec_Key{this, "Key", 30}; // P000000001
    Text Rec_Title{this, "Nm", 60};
    Text Rec_Ymd{this, "Ymd", 8};

    QString fileName() const { return Rec_Key.text() + ".jpg"; }

    // These and addSmallPicture() throw Failure.
    static QList<LibraryPicture> all(); // by title
    static void file(const QImage &image, const QString &title);
    void remove() const;
};

void addSmallPicture(const ExamPatient &patient, const QImage &image);
