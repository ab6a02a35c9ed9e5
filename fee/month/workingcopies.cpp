#include "fee/month/workingcopies.h"

#include "platform/database.h"
#include "platform/paths.h"
#include "platform/sharedfiles.h"

#include <QDir>

static Failure wrongFolder()
{
    return Failure("청구 전용디렉토리를 정확하게 설정하신 다음에 실행을 하세요.");
}

static Failure missing(const QString &path)
{
    return Failure(QString("청구용 '%1.mdb' 파일이 없습니다.").arg(path));
}

QString workingPath(const Class_Setup &setup, const QString &name)
{
    const QString folder = setup.Setup(Setting::ClaimsFolder);
    if (folder.isEmpty()) throw wrongFolder();
    return folder + '\\' + name;
}

bool databaseExists(const QString &path) { return freshLook(Paths::database(path)).isFile(); }
QDateTime databaseTime(const QString &path) { return freshLook(Paths::database(path)).lastModified(); }

bool SameFile(const QString &pathA, const QString &pathB)
{
    const QFileInfo a = freshLook(Paths::database(pathA)), b = freshLook(Paths::database(pathB));
    return a.isFile() && b.isFile() && a.lastModified() == b.lastModified() && a.size() == b.size();
}

Failure changedSinceRead()
{
    return Failure("리스트를 읽은 다음에 진료 자료가 바뀌었습니다. 리스트를 다시 읽으세요.");
}

void requireCurrent(const QString &source, const QString &copy)
{
    const bool isThere = databaseExists(source) || databaseExists(copy); // a month without visits has neither
    if (isThere && !SameFile(source, copy)) throw changedSinceRead();
}

bool isSamePath(const QString &pathA, const QString &pathB)
{
    return Paths::database(pathA).compare(Paths::database(pathB), Qt::CaseInsensitive) == 0;
}

void makeCopy(const QString &source, const QString &copy, LongRun &run)
{
    if (!databaseExists(source)) throw missing(source);
    run.say(QString("백업중[%1.mdb]").arg(copy));
    try {
        copyDatabase(source, copy);
    } catch (const DbError &error) {
        throw Failure(QString("'%1.mdb' 파일을 만들지 못하였습니다.\n%2").arg(copy, error.text));
    }
}

void refreshCopy(const QString &source, const QString &copy, LongRun &run)
{
    if (isSamePath(source, copy)) throw wrongFolder();
    if (!SameFile(source, copy)) makeCopy(source, copy, run);
}

void refreshMonthCopy(const QString &source, const QString &copy, LongRun &run)
{
    if (isSamePath(source, copy)) throw wrongFolder();
    if (hasBegun(source)) return refreshCopy(source, copy, run);
    // A folder that can't be reached says nothing about its months.
    if (!QFileInfo(Paths::database(source)).dir().exists()) throw missing(source);
    if (databaseExists(copy) && !QFile::remove(Paths::database(copy)))
        throw Failure(QString("'%1.mdb' 파일을 지우지 못하였습니다.").arg(copy));
}
