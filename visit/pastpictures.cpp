#include "visit/pastpictures.h"

#include "foundation/records/capture.h"
#include "foundation/records/person.h"
#include "foundation/settings.h"
#include "foundation/texts.h"
#include "platform/dbase.h"
#include "platform/sharedfiles.h"

#include <QDir>

static PastLine pictureLine(const QString &ymd, const QString &code, const QString &caption,
                            const QString &path)
{
    PastLine line;
    line.kind = PastLine::Picture;
    line.ymd = ymd;
    line.code = code;
    line.name = caption;
    line.path = path;
    return line;
}

static QList<PastLine> capturedPictures(const QString &chtNo, const QStringList &months)
{
    QList<PastLine> lines;
    const Database database(Settings::current().Path_ChartGrp);
    for (const Class_Capture &row :
         Class_Capture::ofPatient(database, chtNo, months.last() + "01", months.first() + "31"))
        if (months.contains(row.Rec_Ymd->left(6)))
            lines += pictureLine(row.Rec_Ymd, row.Rec_PicNm->right(7), "Pict:" + row.Rec_Category.text(),
                                 findPicture(row.fileName()));
    return lines;
}

// ---- the imaging program

static QList<PastLine> asArchived(QList<PastLine> lines)
{
    for (PastLine &line : lines) line.isArchived = true;
    std::stable_sort(lines.begin(), lines.end(),
                     [](const PastLine &a, const PastLine &b) { return a.code < b.code; });
    return lines;
}

// It may number its patients in its own way. Empty when it doesn't know this one.
static QString numberInArchive(const QString &chtNo, const QString &folder)
{
    if (Setup(Setting::ArchiveByResidentNumber).trimmed().toUpper() != "YES") return chtNo;
    Class_Person patient;
    patient.load(Database(Settings::current().Path_Person), {chtNo});
    const QString resident = withoutDashes(patient.Rec_Id);
    if (resident.isEmpty()) return {};
    DbaseTable row(folder + "\\savedtl.dbf");
    const QString column = row.has("vek_idno") ? "vek_idno" : "idno";
    while (row.next())
        if (withoutDashes(row.text(column)) == resident) return row.text("chartno");
    return {};
}

static QList<PastLine> archivedImages(const QString &chtNo, const QStringList &months)
{
    const QString tables = Setup(Setting::ArchiveFolder).trimmed(),
                  images = Setup(Setting::ArchiveImageFolder).trimmed();
    const QString number = tables.isEmpty() || images.isEmpty() ? QString() : numberInArchive(chtNo, tables);
    if (number.isEmpty()) return {};
    QList<PastLine> lines;
    for (DbaseTable row(tables + "\\imgdtl.dbf"); row.next();) {
        if (row.text("chartno").compare(number, Qt::CaseInsensitive) != 0) continue;
        const QString ymd = withoutDashes(row.text("savedate")), name = row.text("imgname");
        if (!months.contains(ymd.left(6))) continue;
        const QString caption =
            QString("Pict:%1 | %2-%3").arg(name, row.text("category"), row.text("comment"));
        if (const QString path = picturePath(name, images); QFile::exists(path))
            lines += pictureLine(ymd, name.right(3), caption, path);
    }
    return asArchived(lines);
}

// The older archive has a folder for each patient, 1234X01, and in it files such as CH031699.A: month, day
// and a year of the last century, and a letter for each picture.
static QList<PastLine> archivedFilms(const QString &chtNo, const QStringList &months)
{
    if (Setup(Setting::OldArchiveFolder).trimmed().isEmpty()) return {};
    const QDir archive(freshLook(Setup(Setting::OldArchiveFolder)).filePath());
    const QStringList folders = archive.entryList(QDir::Dirs | QDir::NoDotAndDotDot);
    const auto own = std::find_if(folders.begin(), folders.end(), [&](const QString &name) {
        return name.contains('X', Qt::CaseInsensitive) &&
               name.toUpper().section('X', 0, 0) == chtNo.toUpper();
    });
    if (own == folders.end()) return {};
    QList<PastLine> lines;
    for (const QFileInfo &file : QDir(archive.filePath(*own)).entryInfoList({"*.?"}, QDir::Files)) {
        const QString name = file.fileName().toUpper(), ymd = "19" + name.mid(6, 2) + name.mid(2, 4);
        if (name.back() > '9' && months.contains(ymd.left(6)))
            lines += pictureLine(ymd, name.right(1), "Xray", file.filePath());
    }
    return asArchived(lines);
}

QList<PastLine> pastPictures(const QString &chtNo, const QStringList &months, bool withArchives,
                             QStringList *unread)
{
    if (months.isEmpty()) return {};
    QList<PastLine> lines;
    const auto read = [&](auto source, const char *name) {
        try {
            lines += source(chtNo.trimmed(), months);
        } catch (const Failure &) {
            if (unread) *unread += name;
        }
    };
    read(capturedPictures, "화상자료");
    if (!withArchives) return lines;
    read(archivedImages, "PACS");
    return lines + archivedFilms(chtNo.trimmed(), months);
}
