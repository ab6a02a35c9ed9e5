#include "chart/notebook/libraryedit.h"

#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/sametext.h"
#include "visit/entry.h"

namespace
{
// The table of a library, for one step.
class LibraryTable
{
public:
    explicit LibraryTable(Library::Kind kind)
        : layout_(Library::layout(kind)), database_(Settings::current().Path_Select, Database::Shared),
          step_(database_)
    {
    }

    bool has(const Library::Entry &entry) const
    {
        return database_.rows(sql("select 1 from {%1} where " + named()), nameOf(entry)).next();
    }

    void put(const Library::Entry &before, const Library::Entry &entry)
    {
        if (!before.code.isEmpty() && has(before))
            database_.run(sql("update {%1} set Code = ?, Nm = ? where " + named()),
                          Values{entry.code, entry.name} + nameOf(before));
        else if (layout_.hasGroups)
            database_.run(sql("insert into {%1} (key, Code, Nm, gp) values ('^', ?, ?, ?)"),
                          {entry.code, entry.name, entry.group});
        else
            database_.run(sql("insert into {%1} (Code, Nm) values (?, ?)"), {entry.code, entry.name});
        if (layout_.hasGroups)
            database_.run(sql("update {%1} set key = " + key + " where " + named()), nameOf(entry));
    }

    void moveGroup(const QString &from, const QString &to)
    {
        database_.run(sql("update {%1} set gp = ? where gp = ?"), {to, from});
        database_.run(sql("update {%1} set key = " + key + " where gp = ?"), {to});
    }

    void remove(const Library::Entry &entry)
    {
        database_.run(sql("delete from {%1} where " + named()), nameOf(entry));
        if (entry.isGroup()) database_.run(sql("delete from {%1} where gp = ?"), {entry.code});
    }

    void commit() { step_.commit(); }

private:
    // Nothing reads the key, but it must be unique, and a code may stand in several groups.
    static inline const QString key = "substr(gp || '          ', 1, 10) || Code";

    QString sql(const QString &text) const { return text.arg(layout_.table); }
    QString named() const { return layout_.hasGroups ? "Code = ? and gp = ?" : "Code = ?"; }
    Values nameOf(const Library::Entry &entry) const
    {
        return layout_.hasGroups ? Values{entry.code, entry.group} : Values{entry.code};
    }

    const Library::Layout &layout_;
    const Database database_;
    Transaction step_;
};

void check(const Library::Layout &layout, const Library::Entry &entry)
{
    // A blank ends an abbreviation in the slip.
    if (entry.code.isEmpty() || entry.code.contains(' ') || ByteLen(entry.code) > layout.codeBytes)
        throw Failure(QString("코드는 빈칸 없이 %1자까지 입력하세요.").arg(layout.codeBytes));
    if (entry.isGroup() && entry.code == Library::heads) throw Failure("* 는 Group 코드로 쓸 수 없습니다.");
    if (entry.name.isEmpty() || ByteLen(entry.name) > layout.nameBytes)
        throw Failure(QString("명칭은 한글 %1자, 영문 %2자까지 입력하세요.")
                          .arg(layout.nameBytes / 2)
                          .arg(layout.nameBytes));
}
} // namespace

void storeInLibrary(Library::Kind kind, const Library::Entry &before, const Library::Entry &entry)
{
    check(Library::layout(kind), entry);
    LibraryTable table(kind);
    const bool isNewCode = !sameText(before.code, entry.code);
    if (isNewCode && table.has(entry)) throw Failure(entry.code + ": 이미 있는 코드입니다.");
    table.put(before, entry);
    if (isNewCode && before.isGroup() && !before.code.isEmpty()) table.moveGroup(before.code, entry.code);
    table.commit();
}

void removeFromLibrary(Library::Kind kind, const Library::Entry &entry)
{
    LibraryTable table(kind);
    table.remove(entry);
    table.commit();
}

Library::Entry masterEntry(Library::Kind kind, const QString &code, const QString &group)
{
    Visit trial;
    trial.ymd = Clock::ymd();
    Library::Entry entry{code, {}, group};
    if (kind == Library::Diagnoses) {
        if (trial.diagnoses.enter(1, code, trial.ymd))
            entry = {trial.diagnoses.at(1).code, trial.diagnoses.at(1).name, group};
    } else {
        OrderEntry(trial).enter(Orders::first, OrderColumn::Code, code);
        const OrderLine &line = trial.orders.at(Orders::first);
        if (sameText(line.code, code)) entry.name = line.name;
    }
    if (entry.name.isEmpty()) throw Failure(code + ": 없는 코드입니다.");
    entry.name = cutBytes(entry.name, Library::layout(kind).nameBytes);
    return entry;
}
