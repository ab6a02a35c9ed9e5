#include "exams/pictures.h"

#include "capture/store.h"
#include "platform/bytetext.h"
#include "platform/clock.h"

#include <QFile>

static const Table libraryTable{"pic", {{"key", {"Key"}}}};

LibraryPicture::LibraryPicture() : TableRow(libraryTable) {}

QList<LibraryPicture> LibraryPicture::all()
{
    QList<LibraryPicture> pictures;
    for (Rows row = Database(Settings::current().Path_Pic).rows("select * from {pic} order by Nm, Key");
         row.next();)
        pictures.emplaceBack().load(row);
    return pictures;
}

void LibraryPicture::file(const QImage &image, const QString &title)
{
    const PictureSeries series{'P', Settings::current().Path_Pic, "select max(Key) from {pic}",
                               leadingNumber(Setup(Setting::PictureCompression))};
    storeNextPicture(series, image, [&](const Database &library, const QString &name) {
        LibraryPicture row;
        row.Rec_Key = name;
        row.Rec_Title = title;
        row.Rec_Ymd = Clock::ymd();
        row.add(library);
    });
}

// By its title too: its name may have gone to a new picture since the list was read.
void LibraryPicture::remove() const
{
    const Database library(Settings::current().Path_Pic, Database::Shared);
    if (!library.run("delete from {pic} where Key = ? and Nm = ?", {Rec_Key.value(), Rec_Title.value()}))
        return;
    const QString path = picturePath(fileName());
    if (QFile::exists(path) && !QFile::remove(path))
        throw Failure(QString("'%1' 파일을 지우지 못하였습니다.").arg(path));
}

void addSmallPicture(const ExamPatient &patient, const QImage &image)
{
    const PictureSeries series{'C', Settings::current().Path_ChartGrp,
                               "select max(picnm) from {capture} where tn1 = 9 and picnm like 'C%'", 20};
    storeNextPicture(series, image, [&](const Database &captures, const QString &name) {
        Class_Capture row;
        row.Rec_PicNo = MaxPictureNo(captures, patient.chtNo, patient.ymd, Class_Capture::SmallPicture) + 1;
        row.Rec_Key = patient.ymd + '_' + patient.chtNo + '_' + QString::number(row.Rec_PicNo);
        row.Rec_Code = patient.chtNo;
        row.Rec_Ymd = patient.ymd;
        row.Rec_PicNm = name;
        row.Rec_Kind = Class_Capture::SmallPicture;
        row.add(captures);
    });
}
