#include "capture/store.h"

#include "foundation/records/person.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/linefile.h"
#include "platform/pictures.h"
#include "platform/prompts.h"

#include <QBuffer>
#include <QCryptographicHash>
#include <QRandomGenerator>
#include <QScopeGuard>
#include <deque>
#include <filesystem>

static const int mostInADay = 99; // a name has room for two digits

// ---- files

int jpegQuality(double factor) { return qRound(100 - (std::clamp(factor, 2.0, 255.0) - 2) * 99 / 253); }

static Failure notWritten(const QString &path)
{
    return Failure(QString("'%1'에 그림을 저장하지 못하였습니다.").arg(path));
}

static QByteArray jpeg(const QImage &image, double factor)
{
    QBuffer bytes;
    if (!image.convertToFormat(QImage::Format_RGB32).save(&bytes, "JPEG", jpegQuality(factor)))
        throw Failure("그림을 JPEG으로 바꾸지 못하였습니다.");
    return bytes.data();
}

// A chart number becomes a part of its files' names.
static void checkChartNo(const QString &chtNo)
{
    Class_Capture row;
    row.Rec_Code = chtNo;
    if (chtNo.isEmpty() || row.Rec_Code != chtNo || !isFileName(chtNo + ".000"))
        throw Failure(QString("챠트번호 '%1'(으)로는 그림을 저장할 수 없습니다.").arg(chtNo));
}

static QByteArray digestOf(const QByteArray &content)
{
    return QCryptographicHash::hash(content, QCryptographicHash::Sha256);
}

static QByteArray digestOf(const Class_Capture &row)
{
    QFile file(findPicture(row.fileName()));
    return digestOf(file.exists() && file.open(QFile::ReadOnly) ? file.readAll() : QByteArray());
}

bool Picture::showsStored() const { return row && (!digest || *digest == digestOf(*row)); }

QImage storedPicture(const QString &fileName) { return readPicture(findPicture(fileName)); }

namespace
{
// A picture that is written in full before the table is locked, and only then given its name.
class PendingFile
{
public:
    explicit PendingFile(const QByteArray &content)
        : file_(picturePath('~' + QString::number(QRandomGenerator::system()->generate64())))
    {
        const bool isWritten = !file_.fileName().isEmpty() && file_.open(QFile::WriteOnly) &&
                               file_.write(content) == content.size() && file_.flush();
        file_.close();
        if (isWritten && file_.error() == QFile::NoError) return;
        file_.remove();
        throw notWritten(Setup(Setting::PictureFolder));
    }
    ~PendingFile()
    {
        if (place_.isEmpty()) file_.remove();
    }

    void moveTo(const QString &path, bool replacesPicture)
    {
        if (QFile old(path); replacesPicture && old.open(QFile::ReadOnly)) replaced_ = old.readAll();
        std::error_code error;
        std::filesystem::rename(file_.fileName().toStdU16String(), path.toStdU16String(), error);
        if (error) throw notWritten(path);
        place_ = path;
    }

    void takeBack() const
    {
        if (!place_.isEmpty()) replaced_.isEmpty() ? QFile::remove(place_) : replaceFile(place_, replaced_);
    }

private:
    QFile file_;
    QString place_;
    QByteArray replaced_;
};
} // namespace

// ---- saving

int MaxPictureNo(const Database &captures, const QString &chtNo, const QString &ymd, Class_Capture::Kind kind)
{
    Rows row = captures.rows("select max(picno) from {capture} where code = ? and ymd = ? and tn1 = ?",
                             {chtNo, ymd, kind});
    return row.next() ? int(row.number(0)) : 0;
}

// The row that a picture replaces: its own, while that is there and is of this patient and day.
static std::optional<Class_Capture> replacedRow(const Database &captures, const Picture &picture,
                                                const QString &chtNo, const QString &ymd)
{
    Class_Capture row;
    if (!picture.showsStored() || !row.load(captures, {picture.row->Rec_Key.text()})) return {};
    if (row.Rec_Code->compare(chtNo, Qt::CaseInsensitive) != 0 || row.Rec_Ymd != ymd || row.Rec_PicNo < 1)
        return {};
    return row;
}

static Class_Capture nextRow(const Database &captures, const QString &chtNo, const QString &ymd)
{
    int number = MaxPictureNo(captures, chtNo, ymd) + 1;
    // Another department's table may use the same folder.
    while (QFile::exists(findPicture(chtNo + '.' + ymd + QString::number(number)))) ++number;
    if (number > mostInADay)
        throw Failure(QString("한 환자의 그림은 하루에 %1장까지 저장할 수 있습니다.").arg(mostInADay));
    Class_Capture row;
    row.Rec_Key = ymd + '^' + chtNo + '^' + QString::number(number);
    row.Rec_Code = chtNo;
    row.Rec_Ymd = ymd;
    row.Rec_PicNo = number;
    row.Rec_PicNm = ymd + QString::number(number);
    return row;
}

// A deleted picture has left its link, which the next picture of that number must not inherit.
static void fileUnder(const Database &captures, const Class_Capture &picture, const QString &title)
{
    captures.run("delete from {capture} where Key = ? and tn1 = ?",
                 {picture.fileName(), Class_Capture::Picture});
    if (title.isEmpty()) return;
    Class_Capture link;
    link.Rec_Key = picture.fileName();
    link.Rec_Code = title;
    link.Rec_Ymd = picture.Rec_Ymd;
    link.Rec_PicNm = picture.Rec_PicNm;
    link.Rec_Naming = Class_Capture::underChartNo;
    link.add(captures);
}

static void addIfMissing(const Database &patients, const QString &chtNo, const QString &name)
{
    Class_Person patient;
    if (name.trimmed().isEmpty() || patient.load(patients, {chtNo})) return;
    patient.Rec_ChtNo = patient.Rec_Tt(Class_Person::SortNumber) = chtNo;
    patient.Rec_Name = name;
    patient.add(patients);
}

void storePictures(const PictureOwner &owner, const QList<Picture> &pictures, const QString &category)
{
    const QString chtNo = owner.chtNo.trimmed(), ymd = owner.day.toString("yyyyMMdd");
    checkChartNo(chtNo);
    std::deque<PendingFile> files;
    const double factor = leadingNumber(Setup(Setting::PictureCompression));
    for (const Picture &picture : pictures) files.emplace_back(jpeg(picture.image, factor));

    const QList<Database> both =
        Database::together({Settings::current().Path_ChartGrp, Settings::current().Path_Person});
    const Database &captures = both[0];
    Transaction step(captures);
    // While the lock is still held: after it these names may be another workstation's.
    auto takeBack = qScopeGuard([&files] {
        for (const PendingFile &file : files) file.takeBack();
    });
    QList<std::pair<std::shared_ptr<QByteArray>, QByteArray>> rewritten;
    for (qsizetype i = 0; i < pictures.size(); ++i) {
        const std::optional<Class_Capture> replaced = replacedRow(captures, pictures[i], chtNo, ymd);
        const QString title = pictures[i].title.trimmed();
        Class_Capture row = replaced ? *replaced : nextRow(captures, chtNo, ymd);
        row.Rec_PicMm = pictures[i].memo;
        row.Rec_Naming = Class_Capture::underChartNo;
        row.Rec_Category = title.isEmpty() ? category : title;
        row.Rec_Name = owner.name;
        row.store(captures);
        fileUnder(captures, row, title);
        files[i].moveTo(picturePath(row.fileName()), replaced.has_value());
        if (replaced && pictures[i].digest) rewritten.emplaceBack(pictures[i].digest, digestOf(row));
    }
    addIfMissing(both[1], chtNo, owner.name);
    step.commit();
    takeBack.dismiss();
    for (const auto &[digest, written] : rewritten) *digest = written;
}

bool SaveCapture(const PictureOwner &owner, const QList<Picture> &pictures, const QString &category)
{
    while (true) {
        try {
            storePictures(owner, pictures, category);
            return true;
        } catch (const DbError &error) {
            if (!askRetry(error.number, error.text, Class_Capture().table().saveQuestion, "저장에러"))
                return false;
        } catch (const Failure &failure) {
            tell(failure.text, "저장에러", Sign::Warning);
            return false;
        }
    }
}

void storeNextPicture(const PictureSeries &series, const QImage &image,
                      const std::function<void(const Database &, const QString &)> &addRow)
{
    PendingFile file(jpeg(image, series.compression));
    const Database database(series.database, Database::Shared);
    Transaction step(database);
    int number = 0;
    if (Rows last = database.rows(series.lastName); last.next()) number = last.text(0).mid(1).toInt();
    QString name;
    // Another department's table may use the same folder.
    do name = series.letter + zeroPadded(++number, 9);
    while (QFile::exists(findPicture(name + ".jpg")));
    addRow(database, name);
    auto takeBack = qScopeGuard([&file] { file.takeBack(); });
    file.moveTo(picturePath(name + ".jpg"), false);
    step.commit();
    takeBack.dismiss();
}

// ---- finding

bool readCaptures(const std::function<void(const Database &)> &read)
{
    try {
        const Reading reading;
        read(Database(Settings::current().Path_ChartGrp));
        return true;
    } catch (const DbError &error) {
        tell(error.text, {}, Sign::Warning);
        return false;
    }
}

QList<PictureDay> pictureDays(const QString &chtNo)
{
    // Beside min(), the other columns are those of the row that has it.
    const QString sql = QString("select ymd, tt1, min(picno) from {capture} where code = ? and %1 "
                                "group by ymd order by ymd desc")
                            .arg(Class_Capture::ofPatients);
    QList<PictureDay> days;
    readCaptures([&](const Database &captures) {
        for (Rows row = captures.rows(sql, {chtNo}); row.next();)
            days += PictureDay{row.trimmed(0), row.trimmed(1)};
    });
    return days;
}

QList<Class_Capture> pictureRows(const QString &chtNo, const QString &ymd)
{
    QList<Class_Capture> rows;
    readCaptures([&](const Database &captures) {
        rows = ymd.isEmpty() ? Class_Capture::ofPatient(captures, chtNo)
                             : Class_Capture::ofPatient(captures, chtNo, ymd, ymd);
    });
    return rows;
}

QList<Picture> picturesToEdit(const QString &chtNo, const QString &ymd, int most)
{
    QList<Picture> pictures;
    const bool isRead = readCaptures([&](const Database &captures) {
        for (const Class_Capture &row : Class_Capture::ofPatient(captures, chtNo, ymd, ymd)) {
            if (row.Rec_Kind != Class_Capture::Picture || pictures.size() == most) continue;
            Class_Capture link; // holds more of a category's name than the picture's own row
            const QString title = link.load(captures, {row.fileName()}) ? link.Rec_Code : row.Rec_Category;
            pictures += Picture{{}, row.Rec_PicMm, title, row};
        }
    });
    if (!isRead) return {};
    for (Picture &picture : pictures) {
        picture.digest = std::make_shared<QByteArray>(digestOf(*picture.row));
        picture.image = storedPicture(picture.row->fileName());
    }
    return pictures;
}

// ---- deleting

bool deleteRows(const QList<Class_Capture> &rows)
{
    while (true) {
        try {
            const Database captures(Settings::current().Path_ChartGrp, Database::Shared);
            Transaction step(captures);
            for (const Class_Capture &row : rows)
                captures.run("delete from {capture} where Key = ?", {row.Rec_Key.text()});
            step.commit();
            return true;
        } catch (const DbError &error) {
            if (!askRetry(error.number, error.text, Class_Capture().table().deleteQuestion, "삭제에러"))
                return false;
        }
    }
}

bool deletePicture(const Class_Capture &row)
{
    if (!deleteRows({row})) return false;
    const QString path = picturePath(row.fileName());
    if (QFile::exists(path) && !QFile::remove(path))
        tell(QString("'%1' 파일을 지우지 못하였습니다.").arg(path), "삭제에러", Sign::Warning);
    return true;
}

// ---- the patient

QString patientName(const QString &chtNo)
{
    Class_Person patient;
    patient.DbPath = Settings::current().Path_Person;
    patient.FindItem = chtNo.trimmed();
    return patient.Find() && patient.Finded ? patient.Rec_Name.text() : QString();
}

QString photoName(const QString &chtNo) { return chtNo.trimmed() + ".000"; }

QImage patientPhoto(const QString &chtNo)
{
    return chtNo.isEmpty() ? QImage() : storedPicture(photoName(chtNo));
}

bool savePatientPhoto(const QString &chtNo, const QImage &photo)
{
    try {
        checkChartNo(chtNo.trimmed());
        PendingFile(jpeg(photo, 2)).moveTo(picturePath(photoName(chtNo)), false);
        return true;
    } catch (const Failure &failure) {
        tell(failure.text, "저장에러", Sign::Warning);
        return false;
    }
}
