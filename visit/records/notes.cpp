#include "visit/records/notes.h"

#include "foundation/record.h"
#include "platform/bytetext.h"
#include "platform/prompts.h"

static QString on(const NoteTable &table, const char *sql) { return QString(sql).arg(table.name); }

QList<HistoryNote> HistoryNote::all(const QString &chtNo, const NoteTable &table)
{
    QList<HistoryNote> notes;
    const Database history(Settings::current().*table.path);
    for (Rows row =
             history.rows(on(table, "select Ymd, No, Nae from {%1} where Code = ? order by Key"), {chtNo});
         row.next();) {
        const QString text = row.trimmed("Nae");
        notes += {chtNo, row.trimmed("Ymd"), row.text("No").toInt(), text, text, &table};
    }
    return notes;
}

static int lastNumber(const Database &history, const NoteTable &table, const QString &chtNo,
                      const QString &ymd)
{
    Rows row =
        history.rows(on(table, "select max(No + 0) from {%1} where Code = ? and Ymd = ?"), {chtNo, ymd});
    return row.next() ? int(row.number(0)) : 0;
}

static std::optional<QString> storedText(const Database &history, const NoteTable &table, const QString &key)
{
    Rows row = history.rows(on(table, "select Nae from {%1} where Key = ?"), {key});
    return row.next() ? std::optional(row.trimmed(0)) : std::nullopt;
}

std::optional<HistoryNote> HistoryNote::store()
{
    const QString note = text.trimmed();
    if (ByteLen(note) > mostBytes)
        throw DbError(DbError::TooLong, QString("기록은 한글 %1자까지 쓸 수 있습니다.").arg(mostBytes / 2));

    const Database history(Settings::current().*table->path, Database::Shared);
    const auto key = [this](int number) {
        return QString("%1%2^%3").arg(ymd, chtNo).arg(number, 4, 10, QChar('0'));
    };
    Transaction step(history);
    int number = no;
    const auto there = number ? storedText(history, *table, key(number)) : std::nullopt;
    const bool isMine = there == stored;
    std::optional<HistoryNote> others;
    if (there && !isMine) others = {chtNo, ymd, number, *there, *there, table};
    if (note.isEmpty()) {
        if (isMine) history.run(on(*table, "delete from {%1} where Key = ?"), {key(number)});
    } else if (isMine) {
        history.run(on(*table, "update {%1} set Nae = ? where Key = ?"), {note, key(number)});
    } else {
        number = lastNumber(history, *table, chtNo, ymd) + 1;
        history.run(on(*table, "insert into {%1} (Key, Code, Ymd, No, Nae) values (?, ?, ?, ?, ?)"),
                    {key(number), chtNo, ymd, key(number).right(4), note});
    }
    step.commit();
    no = number;
    stored = note;
    return others;
}

static bool storeOrTell(HistoryNote &note, std::optional<HistoryNote> &others)
{
    const QString title = note.table->title;
    const QByteArray question = QString(" %1%2 저장하지 못하였습니다. 다시 저장 할까요?")
                                    .arg(title, note.table == &historyNotes ? "를" : " 내용을")
                                    .toUtf8();
    while (true) {
        try {
            others = note.store();
            return true;
        } catch (const DbError &error) {
            if (note.text.isEmpty())
                tell(Settings::current().*note.table->path + " 데이타베이스 확인", {}, Sign::Warning);
            else if (ByteLen(note.text) > HistoryNote::mostBytes)
                tell(error.text, title, Sign::Warning);
            else if (askRetry(error.number, error.text, question, "저장에러"))
                continue;
            return false;
        }
    }
}

bool keepNoteIn(QList<HistoryNote> &notes, HistoryNote note)
{
    const int shownAs = note.no;
    const bool isNew = shownAs == 0;
    note.text = note.text.trimmed();
    std::optional<HistoryNote> others;
    if ((isNew && note.text.isEmpty()) || !storeOrTell(note, others)) return false;
    const auto old = std::find_if(notes.begin(), notes.end(), [&](const HistoryNote &other) {
        return !isNew && other.ymd == note.ymd && other.no == shownAs;
    });
    const bool isShown = old != notes.end();
    if (isShown && (others || !note.text.isEmpty()))
        *old = others.value_or(note);
    else if (isShown)
        notes.erase(old);
    if (!isShown || (others && !note.text.isEmpty())) notes += note;
    return true;
}
