#include "foundation/records/capture.h"

#include "foundation/settings.h"
#include "platform/sharedfiles.h"

#include <QDirIterator>
#include <QRegularExpression>

static const Table captureTable{"capture",
                                {{"key", {"Key"}}, {"code", {"code", "ymd"}, false}},
                                " 화상자료를 저장하지 못하였습니다. 다시 저장 할까요?",
                                " 화상을 삭제하지 못하였습니다. 다시 삭제할까요?"};

Class_Capture::Class_Capture() : Record(captureTable) { DbPath = Settings::current().Path_ChartGrp; }

QList<Class_Capture> Class_Capture::ofPatient(const Database &database, const QString &chtNo,
                                              const QString &from, const QString &to)
{
    const QString sql =
        QString(
            "select * from {capture} where code = ? and ymd between ? and ? and %1 order by ymd desc, picno")
            .arg(ofPatients);
    QList<Class_Capture> pictures;
    for (Rows row = database.rows(sql, {chtNo.trimmed(), from, to}); row.next();)
        pictures.emplace_back().load(row);
    return pictures;
}

QString Class_Capture::fileName() const
{
    if (isLink()) return Rec_Key;
    if (Rec_Naming == underChartNo) return Rec_Code.text() + '.' + Rec_PicNm.text();
    const QString first = Rec_PicNm->left(1).toUpper();
    return Rec_PicNm.text() + (first == "X" || first == "B" ? ".bmp" : ".jpg");
}

bool isFileName(const QString &name)
{
    static const QRegularExpression refused(
        R"([\x00-\x1f<>:"/\\|?*]|\.\.|^(con|prn|aux|nul|com\d|lpt\d)(\.|$))",
        QRegularExpression::CaseInsensitiveOption);
    return !name.isEmpty() && !name.contains(refused);
}

QString picturePath(const QString &fileName) { return picturePath(fileName, Setup(Setting::PictureFolder)); }

QString picturePath(const QString &fileName, const QString &folder)
{
    if (!isFileName(fileName) || folder.trimmed().isEmpty()) return {};
    return freshLook(folder.trimmed() + '\\' + fileName).filePath();
}

QString findPicture(const QString &fileName)
{
    const QString first = picturePath(fileName);
    if (first.isEmpty() || QFile::exists(first)) return first;
    for (int n = 1;; ++n) {
        const QString folder = Setup(Setting::PictureFolder).trimmed() + QString::number(n);
        if (!QDirIterator(freshLook(folder).filePath(), QDir::Files).hasNext()) return first;
        if (const QString path = picturePath(fileName, folder); QFile::exists(path)) return path;
    }
}
