#include "visit/notes.h"

#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/database.h"

QList<HistoryNote> HistoryNote::all(const QString &chtNo)
{
    QList<HistoryNote> notes;
    const Database history(Settings::current().Path_History);
    for (Rows row = history.rows("select Ymd, No, Nae from {history} where Code = ? order by Key", {chtNo});
         row.next();) {
        const QString text = row.text("Nae").trimmed();
        notes += {chtNo, row.text("Ymd").trimmed(), row.text("No").toInt(), text, text};
    }
    return notes;
}

static int lastNumber(const Database &history, const QString &chtNo, const QString &ymd)
{
    Rows row = history.rows("select max(No + 0) from {history} where Code = ? and Ymd = ?", {chtNo, ymd});
    return row.next() ? int(row.number(0)) : 0;
}

static bool holds(const Database &history, const QString &key, const QString &text)
{
    Rows row = history.rows("select Nae from {history} where Key = ?", {key});
    return row.next() && row.text(0).trimmed() == text;
}

void HistoryNote::store()
{
    const QString note = text.trimmed();
    if (ByteLen(note) > mostBytes)
        throw DbError(DbError::TooLong, QString("기록은 한글 %1자까지 쓸 수 있습니다.").arg(mostBytes / 2));

    const Database history(Settings::current().Path_History, Database::Shared);
    const auto key = [this](int number) {
        return QString("%1%2^%3").arg(ymd, chtNo).arg(number, 4, 10, QChar('0'));
    };
    Transaction step(history);
    int number = no;
    const bool isMine = number && holds(history, key(number), stored);
    if (note.isEmpty()) {
        if (isMine) history.run("delete from {history} where Key = ?", {key(number)});
    } else if (isMine) {
        history.run("update {history} set Nae = ? where Key = ?", {note, key(number)});
    } else {
        number = lastNumber(history, chtNo, ymd) + 1;
        history.run("insert into {history} (Key, Code, Ymd, No, Nae) values (?, ?, ?, ?, ?)",
                    {key(number), chtNo, ymd, key(number).right(4), note});
    }
    step.commit();
    no = number;
    stored = note;
}
