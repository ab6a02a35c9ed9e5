#include "foundation/record.h"

#include "platform/bytetext.h"
#include "platform/prompts.h"

#include <algorithm>
#include <optional>
#include <unordered_map>

// ---- cells

Text::Text(TableRow *row, const char *column, int width) : width_(width) { row->declare(column, 0, this); }

Text &Text::operator=(const QString &text)
{
    switch (form_) {
    case AsTyped: assign(text_, cutBytes(text, width_)); break;
    case Upper: assign(text_, cutBytes(text.toUpper(), width_)); break;
    case Right: assign(text_, text.trimmed().right(width_)); break;
    }
    return *this;
}

Value Text::value() const
{
    if (form_ == Right) return text_.rightJustified(width_);
    return text_.isEmpty() ? QStringLiteral(" ") : text_;
}

void Text::read(const Rows &row, int column)
{
    text_ = row.trimmed(column);
    if (form_ == Upper) text_ = text_.toUpper();
    changed = false;
}

template <> void Number::read(const Rows &row, int column)
{
    held_ = int(row.number(column));
    changed = false;
}
template <> void Single::read(const Rows &row, int column)
{
    held_ = float(row.real(column));
    changed = false;
}
template <> void Double::read(const Rows &row, int column)
{
    held_ = row.real(column);
    changed = false;
}
template <> void Flag::read(const Rows &row, int column)
{
    held_ = row.number(column) != 0;
    changed = false;
}

template <> Value Number::value() const { return held_; }
template <> Value Single::value() const { return double(held_); }
template <> Value Double::value() const { return held_; }
template <> Value Flag::value() const { return held_; }

template <> QString Number::type() const { return "integer default 0"; }
template <> QString Single::type() const { return "real default 0"; }
template <> QString Double::type() const { return "real default 0"; }
template <> QString Flag::type() const { return "integer default 0"; }

// ---- the list of columns

void TableRow::declare(const char *name, int number, Cell *cell)
{
    columns_ += {name, number, reinterpret_cast<char *>(cell) - reinterpret_cast<char *>(this)};
}

Cell &TableRow::cell(const Column &column) const
{
    auto *self = reinterpret_cast<char *>(const_cast<TableRow *>(this));
    return *reinterpret_cast<Cell *>(self + column.offset);
}

QString TableRow::nameOf(const Column &column)
{
    return column.number ? column.name + QString::number(column.number) : QString(column.name);
}

QStringList TableRow::columnNames() const
{
    QStringList names;
    for (const Column &column : columns_) names += nameOf(column);
    return names;
}

const Table::Index &Table::index(const QString &wanted) const
{
    if (wanted.isEmpty()) return indexes.first();
    for (const Index &index : indexes)
        if (wanted.compare(index.name, Qt::CaseInsensitive) == 0) return index;
    throw DbError(1, QString("no such index: %1.%2").arg(name, wanted));
}

static QString where(const Table::Index &index)
{
    QStringList parts;
    for (const char *column : index.columns) parts += QString("\"%1\" = ?").arg(column);
    return " where " + parts.join(" and ");
}

static QString selectBy(const Table &table, const QString &index)
{
    return QString("select * from {%1}%2 limit 1").arg(table.name, where(table.index(index)));
}

QList<const Cell *> TableRow::keyCells() const
{
    QList<const Cell *> cells;
    for (const char *name : table_->indexes.first().columns)
        for (const Column &column : columns_)
            if (!column.number && qstricmp(column.name, name) == 0) cells += &cell(column);
    return cells;
}

Values TableRow::writeKey() const
{
    Values key;
    for (const Cell *cell : keyCells()) key += cell->value();
    return key;
}

void TableRow::Clear()
{
    for (const Column &column : std::as_const(columns_)) cell(column).clear();
    Finded = false;
    read_ = false;
}

// ---- inside an open database

// The same for every row of a class, and so put together once: a claim has forty lines, a month 50,000.
struct TableRow::Texts {
    QList<QByteArray> names;
    QString select, insert; // by the first index
};

const TableRow::Texts &TableRow::texts() const
{
    thread_local std::unordered_map<const std::type_info *, Texts> ofClasses;
    Texts &texts = ofClasses[&typeid(*this)];
    if (!texts.names.isEmpty()) return texts;
    for (const Column &column : columns_) texts.names += nameOf(column).toUtf8();
    texts.select = selectBy(*table_, {});
    texts.insert =
        QString("insert into {%1} (\"%2\") values (?%3)")
            .arg(table_->name, columnNames().join("\",\""), QString(",?").repeated(columns_.size() - 1));
    return texts;
}

void TableRow::load(const Rows &row)
{
    // A column that an older table lacks keeps what the record held.
    const int *place = row.places(texts().names).data();
    for (const Column &column : std::as_const(columns_))
        if (const int at = *place++; at >= 0) cell(column).read(row, at);
    read_ = true;
    Finded = true;
    afterLoad();
}

bool TableRow::load(const Database &database, const Values &key, const QString &indexName)
{
    Finded = false;
    Rows row = database.rows(indexName.isEmpty() ? texts().select : selectBy(*table_, indexName), key);
    if (row.next()) load(row);
    return Finded;
}

bool TableRow::equals(const Rows &row) const
{
    const int *place = row.places(texts().names).data();
    for (const Column &column : columns_)
        if (const int at = *place++; at < 0 || row.value(at) != cell(column).value()) return false;
    return true;
}

bool TableRow::isStoredIn(const Database &database) const
{
    Rows row = database.rows(texts().select, writeKey());
    return row.next() && equals(row);
}

void TableRow::add(const Database &database) const
{
    Values values;
    values.reserve(columns_.size());
    for (const Column &column : columns_) values += cell(column).value();
    database.run(texts().insert, values);
}

void TableRow::store(const Database &database, Write how) const
{
    Transaction step(database);
    std::optional<qint64> row;
    {
        const QString sql =
            QString("select rowid from {%1}%2 limit 1").arg(table_->name, where(table_->indexes.first()));
        Rows found = database.rows(sql, writeKey());
        if (found.next()) row = found.number(0);
    }
    if (!row) {
        add(database);
    } else {
        if (how == AddOnly) throw DbError(DbError::KeyTaken, "같은 번호의 자료가 이미 있습니다.");
        const QList<const Cell *> key = keyCells();
        const bool sameRow =
            read_ && std::none_of(key.begin(), key.end(), [](const Cell *cell) { return cell->changed; });
        QStringList sets;
        Values values;
        for (const Column &column : columns_) {
            if (sameRow && !cell(column).changed) continue;
            sets += '"' + nameOf(column) + "\" = ?";
            values += cell(column).value();
        }
        values += *row;
        if (!sets.isEmpty())
            database.run(QString("update {%1} set %2 where rowid = ?").arg(table_->name, sets.join(',')),
                         values);
    }
    step.commit();
}

void TableRow::stored()
{
    for (const Column &column : columns_) cell(column).changed = false;
    read_ = true;
}

void TableRow::createTable(const Database &database) const
{
    QStringList columns;
    for (const Column &column : columns_)
        columns += QString("\"%1\" %2").arg(nameOf(column), cell(column).type());
    ::createTable(database, *table_, columns);
}

void createTable(const Database &database, const Table &table, const QStringList &columns)
{
    database.run(QString("create table {%1} (%2)").arg(table.name, columns.join(", ")));
    for (const Table::Index &index : table.indexes) {
        QStringList names;
        for (const char *name : index.columns) names += QString("\"%1\"").arg(name);
        database.run(QString("create %1 index {%2} on \"%3\" (%4)")
                         .arg(index.unique ? "unique" : "", Database::indexName(table.name, index.name),
                              table.name, names.join(", ")));
    }
}

// ---- one operation on one table

void Record::failed(const DbError &error)
{
    ErrCode = error.number;
    ErrText = error.text;
}

void Record::Clear()
{
    TableRow::Clear();
    FindItem.clear();
    ErrCode = 0;
    ErrText.clear();
}

bool Record::Find()
{
    const Reading reading;
    ErrCode = 0;
    ErrText.clear();
    Finded = false;
    try {
        load(Database(DbPath), findKey(), IndexName);
        return true;
    } catch (const DbError &error) {
        failed(error);
        tell(error.text, {}, Sign::None);
        return false;
    }
}

bool askRetry(int number, const QString &text, const char *question, const QString &title)
{
    return ask(QString("에러번호: %1 내용: %2\r\n%3").arg(QString::number(number), text, question), title,
               Answer::Yes, Sign::Warning);
}

bool Record::Insert(Write how)
{
    return mayStore() && Save([&](const Database &database) { store(database, how); });
}

bool Record::Save(const std::function<void(const Database &)> &step)
{
    while (true) {
        ErrCode = 0;
        ErrText.clear();
        try {
            const Database database(DbPath, writeMode());
            Transaction transaction(database);
            step(database);
            transaction.commit();
            stored();
            return true;
        } catch (const DbError &error) {
            failed(error);
            if (error.number == DbError::KeyTaken)
                return false; // trying again won't help: the caller knows why
        }
        tell(QString("%1 Err:%2 %3").arg(DbPath, QString::number(ErrCode), ErrText), {}, Sign::None);
        if (!askRetry(ErrCode, ErrText, table().saveQuestion, "저장에러")) return false;
    }
}

bool Record::Delete()
{
    while (true) {
        switch (
            DeleteRecord(DbPath, table().name, table().index(IndexName).name, FindItem, ErrCode, ErrText)) {
        case Deleted::Gone: return true;
        case Deleted::Kept: return false;
        case Deleted::Failed:
            if (!askRetry(ErrCode, ErrText, table().deleteQuestion, "삭제에러")) return false;
        }
    }
}

Deleted DeleteRecord(const QString &DbPath, const QString &TableName, const QString &IndexName,
                     const QString &FindItem, int &ErrCode, QString &ErrText)
{
    ErrCode = 0;
    ErrText.clear();
    const QString table = TableName.trimmed();
    if (table.compare("person", Qt::CaseInsensitive) == 0) {
        const Prompt question{
            "신상정보를 삭제합니다.", "확인", {Answer::Ok, Answer::Cancel}, Answer::Cancel, Sign::Warning};
        if (Prompts::current().show(question) != Answer::Ok) return Deleted::Kept;
    }
    try {
        const Database database(DbPath, Database::Exclusive);
        Transaction step(database);
        const QString column = database.indexColumns(table, IndexName).first();
        database.run(
            QString("delete from {%1} where rowid = (select rowid from {%1} where \"%2\" = ? limit 1)")
                .arg(table, column),
            {FindItem});
        step.commit();
        return Deleted::Gone;
    } catch (const DbError &error) {
        ErrCode = error.number;
        ErrText = error.text;
        return Deleted::Failed;
    }
}
