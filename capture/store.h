#pragma once
#include "foundation/records/capture.h"

#include <QDate>
#include <QImage>
#include <optional>

// A patient's pictures, between the screen and the table with its folder of files.

struct PictureOwner {
    QString chtNo = {}, name = {};
    QDate day = {};
};

struct Picture {
    QImage image = {};
    QString memo = {};                     // findings
    QString title = {};                    // small category
    std::optional<Class_Capture> row = {}; // the stored picture that it shows

    // What that picture's file held when it was last read or written here. Copies share it.
    std::shared_ptr<QByteArray> digest = {};
    PictureOwner storedFor = {}; // whose it was when it was last stored; it may have been changed since

    // Not when another workstation has changed it, or deleted it and given its number to another.
    bool showsStored() const;
    bool isUsed() const { return !image.isNull() || row; } // a row may have lost its file
};

// Stores all of the pictures or none, and a patient who is new with them. One that shows a stored picture of
// this patient and day replaces it; the others get the day's next numbers. A picture with a title is filed
// under that small category; one without bears `category`, and is filed under none.
void storePictures(const PictureOwner &owner, const QList<Picture> &pictures, const QString &category = {});
// The same for a window: what went wrong is told, not thrown. True when they are stored.
bool SaveCapture(const PictureOwner &owner, const QList<Picture> &pictures, const QString &category = {});

// Pictures whose files are named by a letter and a running number: C000000001.jpg.
struct PictureSeries {
    QChar letter;
    QString database;
    const char *lastName; // the query for it
    double compression;
};
// Stores the picture under the series' next free name, together with the row that `addRow` writes for it.
void storeNextPicture(const PictureSeries &series, const QImage &image,
                      const std::function<void(const Database &, const QString &name)> &addRow);
int MaxPictureNo(const Database &captures, const QString &chtNo, const QString &ymd,
                 Class_Capture::Kind kind = Class_Capture::Picture);

// The clinic sets a compression factor, from 2 (keeps most) to 255.
int jpegQuality(double factor);

QImage storedPicture(const QString &fileName); // of the picture folder; null when it holds none

// ---- Each of these tells the user when it fails, and then answers nothing or false.

bool readCaptures(const std::function<void(const Database &)> &read);

struct PictureDay {
    QString ymd, category; // of its first picture
};
QList<PictureDay> pictureDays(const QString &chtNo);                        // the newest first
QList<Class_Capture> pictureRows(const QString &chtNo, const QString &ymd); // no day: of all
QList<Picture> picturesToEdit(const QString &chtNo, const QString &ymd, int most);

bool deleteRows(const QList<Class_Capture> &rows); // their files and links stay
bool deletePicture(const Class_Capture &row);      // with its file

QString patientName(const QString &chtNo); // empty when nobody has this number

QString photoName(const QString &chtNo); // of its file
QImage patientPhoto(const QString &chtNo);
bool savePatientPhoto(const QString &chtNo, const QImage &photo);
