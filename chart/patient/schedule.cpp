#include "chart/patient/schedule.h"

#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/database.h"

static const int widest = 100;

static int hourOf(int slot) { return (slot - 1) / 2; }
static QString minutesOf(int slot) { return slot % 2 ? "00" : "30"; }

QString Schedule::label(int slot) { return zeroPadded(hourOf(slot), 2) + "시 " + minutesOf(slot) + "분"; }

QMap<QDate, Schedule::Day> Schedule::month(const QDate &any) const
{
    QMap<QDate, Day> days;
    const QString month = any.toString("yyyyMM");
    const Database memos(Settings::current().Path_Holiday);
    for (Rows row = memos.rows("select Ymd, no, Mem from {schedule} where Nm = ? and Ymd between ? and ?",
                               {doctor.trimmed(), month + "01", month + "31"});
         row.next();)
        days[QDate::fromString(row.text("Ymd"), "yyyyMMdd")][row.text("no").toInt()] =
            row.text("Mem").trimmed();
    return days;
}

std::optional<QString> Schedule::store(const QDate &day, int slot, const QString &shown,
                                       const QString &memo) const
{
    if (ByteLen(memo.trimmed()) > widest)
        throw DbError(DbError::TooLong, QString("일정은 한글 %1자까지 쓸 수 있습니다.").arg(widest / 2));
    const QString name = doctor.trimmed(), ymd = day.toString("yyyyMMdd"), no = zeroPadded(slot, 2);
    const Values key{name + '^' + ymd + '^' + no};
    const Database memos(Settings::current().Path_Holiday, Database::Shared);
    Transaction step(memos);
    const QString now = [&] {
        Rows stored = memos.rows("select Mem from {schedule} where key = ?", key);
        return stored.next() ? stored.trimmed(0) : QString();
    }();
    if (now != shown && now != memo.trimmed()) return now;
    memos.run("delete from {schedule} where key = ?", key);
    if (!memo.trimmed().isEmpty())
        memos.run("insert into {schedule} (key, Ymd, no, Code, Nm, Mem, tn1, tn2, Tt1, Tt2) "
                  "values (?, ?, ?, ' ', ?, ?, 0, 0, ' ', ' ')",
                  key + Values{ymd, no, name, FitText(memo, widest)});
    step.commit();
    return {};
}

QStringList memoLines(const Schedule::Day &day)
{
    QStringList lines;
    for (const auto &[slot, memo] : day.asKeyValueRange())
        lines += QString("%1:%2 %3").arg(hourOf(slot)).arg(minutesOf(slot), memo);
    return lines;
}
