#pragma once
#include "platform/database.h"

#include <QByteArray>
#include <QList>
#include <QString>

// A record class is one table of the shared databases, and its members are the table's columns:
//
//     const Table johapTable{"johap", {{"code", {"Code"}}}, "... 다시 저장 할까요?", "... 다시 삭제할까요?"};
//
//     class Class_JoHap : public Record {
//     public:
//         Class_JoHap() : Record(johapTable) {}
//         Text              Rec_Code{this, "Code", 15};
//         Number            Rec_Gb{this, "gb"};
//         Family<Text, 2>   Rec_Tt{this, "tt", 10};     // tt1 and tt2
//     };
//     if (johap.Rec_Gb == 1) johap.Rec_Tt(2) = typed;
//
// Reading, writing, clearing, cutting texts to their width and the table itself follow from that list.

class TableRow;

// What a column holds. It remembers whether it was assigned another value since it was read.
class Cell
{
public:
    virtual ~Cell() = default;
    virtual void clear() = 0;
    virtual void read(const Rows &row, int column) = 0;
    virtual Value value() const = 0;
    virtual QString type() const = 0; // as the table declares it

    bool changed = false;

protected:
    Cell() = default;
    Cell(const Cell &) = default;
    Cell &operator=(const Cell &) = default;

    template <class T> void assign(T &held, const T &value)
    {
        if (held == value) return;
        held = value;
        changed = true;
    }
};

// A text of at most so many bytes of the Korean code page. It is held trimmed; the table holds one blank for
// an empty one, which other readers of the table count on.
class Text : public Cell
{
public:
    Text() = default;
    Text(TableRow *row, const char *column, int width);

    Text &operator=(const QString &text);
    Text &operator=(const Text &other) { return *this = other.text_; }
    Text(const Text &) = default;
    operator const QString &() const { return text_; }
    const QString &text() const { return text_; }
    const QString *operator->() const { return &text_; }
    friend bool operator==(const Text &a, const QString &b) { return a.text_ == b; }
    friend bool operator==(const Text &a, const Text &b) { return a.text_ == b.text_; }
    friend bool operator==(const Text &a, const char *b) { return a.text_ == QString(b); }

    int width() const { return width_; }
    void setWidth(int width) { width_ = width; }
    enum Form : quint8 {
        AsTyped,
        Upper, // a code
        Right, // the table holds it with blanks before it, so that 9 sorts before 10
    };
    void setForm(Form form) { form_ = form; }

    void clear() override { text_.clear(), changed = false; }
    void read(const Rows &row, int column) override;
    Value value() const override;
    QString type() const override { return QString("text(%1) collate nocase default ' '").arg(width_); }

private:
    QString text_;
    int width_ = 0;
    Form form_ = AsTyped;
};

template <class T> class Numeric : public Cell
{
public:
    Numeric() = default;
    Numeric(TableRow *row, const char *column);

    Numeric &operator=(T value) { return this->assign(held_, value), *this; }
    Numeric &operator=(const Numeric &other) { return *this = other.held_; }
    Numeric &operator+=(T value) { return *this = T(held_ + value); }
    Numeric(const Numeric &) = default;
    operator T() const { return held_; }

    void setWidth(int) {}
    void clear() override { held_ = T(), changed = false; }
    void read(const Rows &row, int column) override;
    Value value() const override;
    QString type() const override;

private:
    T held_ = T();
};
using Number = Numeric<int>;    // counts, codes and whole won
using Single = Numeric<float>;  // amounts and points, held in single precision as the fee rules have them
using Double = Numeric<double>; // a dose, which is stored as it reads
using Flag = Numeric<bool>;

// Numbered columns of one kind: Family<Number, 5> of "gb" is gb1 to gb5, read as Rec_Gb(1) to Rec_Gb(5).
// Where each means something else, the enum Names says what: row.Rec_Sw(Class_List::Paid).
template <class T, int N, class Names = void> class Family
{
public:
    Family(TableRow *row, const char *stem, int width = 0);
    static constexpr int count = N;

    T &operator()(int i)
    {
        Q_ASSERT(i >= 1 && i <= N);
        return cells_[i - 1];
    }
    const T &operator()(int i) const
    {
        Q_ASSERT(i >= 1 && i <= N);
        return cells_[i - 1];
    }
    template <class Other> // the name of another family's column
    requires(std::is_enum_v<Other> && !std::is_void_v<Names> && !std::is_same_v<Other, Names>) void
    operator()(Other) const = delete;

private:
    T cells_[N];
};

struct Table {
    struct Index {
        const char *name;
        QList<const char *> columns;
        bool unique = true;
    };
    const char *name;
    QList<Index> indexes;          // rows are written by the first one
    const char *saveQuestion = ""; // asked when a step failed: try again?
    const char *deleteQuestion = "";

    const Index &index(const QString &name) const; // the first one for an empty name
};

// Columns as SQL declares them.
void createTable(const Database &database, const Table &table, const QStringList &columns);

// One row of a table, read and written inside a database that is already open: for steps that write several
// tables together. Failures are thrown as DbError.
class TableRow
{
public:
    virtual ~TableRow() = default;

    enum Write {
        AddOrEdit,
        AddOnly, // a row of this key that is there already is DbError::KeyTaken, and stays as it is
    };

    bool Finded = false;

    virtual void Clear();
    bool load(const Database &database, const Values &key, const QString &index = {}); // sets Finded
    void load(const Rows &row);
    // Writes the row of this record's own key. One that was read and then changed writes what changed, so
    // that what another workstation wrote meanwhile stays; one filled after Clear(), or given another key
    // since, replaces the whole row. The record itself stays as it was: when the step around it fails, the
    // next attempt writes the same.
    void store(const Database &database, Write how = AddOrEdit) const;
    void add(const Database &database) const; // without looking whether it is there
    void createTable(const Database &database) const;

    // Whether every column holds just what add() would write: the row at hand, or that of the record's key.
    bool equals(const Rows &row) const;
    bool isStoredIn(const Database &database) const;

    const Table &table() const { return *table_; }
    QStringList columnNames() const;

protected:
    explicit TableRow(const Table &table) : table_(&table) { columns_.reserve(32); }
    TableRow(const TableRow &) = default;
    TableRow &operator=(const TableRow &) = default; // what differs counts as changed

    void stored();                   // the row holds what this record holds
    virtual Values writeKey() const; // by default the row's own columns of the first index
    virtual void afterLoad() {}      // what a class derives from the row it read

private:
    template <class T, int N, class Names> friend class Family;
    friend class Text;
    template <class T> friend class Numeric;

    // Columns are found by their distance from the row, which is the same in every copy of it.
    struct Column {
        const char *name;
        int number; // 0 for a column without one
        qptrdiff offset;
    };
    void declare(const char *name, int number, Cell *cell);
    Cell &cell(const Column &column) const;
    QList<const Cell *> keyCells() const; // of the first index
    static QString nameOf(const Column &column);
    struct Texts;
    const Texts &texts() const;

    const Table *table_;
    QList<Column> columns_;
    bool read_ = false; // the values came from a row, so only changes are written back
};

// To be copied where rows are made by the thousand: a copy needn't declare its columns.
template <class Row> const Row &blankRow()
{
    static const Row row;
    return row;
}

// Whether a query finds these records in their order, and no more.
template <class Records> bool findsJust(Rows found, const Records &records)
{
    for (const TableRow &record : records)
        if (!found.next() || !record.equals(found)) return false;
    return !found.next();
}

// One row with the operations that most screens need: the caller sets DbPath, for a search FindItem and
// perhaps IndexName, and calls one of them. A failure is shown to the user; ErrCode and ErrText keep it.
class Record : public TableRow
{
public:
    QString DbPath;
    QString IndexName; // the table's first index when empty
    QString FindItem;  // Clear() empties it too, so that no former key is written to
    int ErrCode = 0;
    QString ErrText;

    // True when the table could be read. Only then does Finded = false mean that there is no such row; a
    // caller that gets false stops, or it takes an existing patient for a new one.
    [[nodiscard]] virtual bool Find();
    // True when it is stored. Asks whether to try again as long as it fails. AddOnly fails without a word
    // when the key is taken: ErrCode is DbError::KeyTaken.
    bool Insert(Write how = AddOrEdit);
    // The same for a step of more than one row, in one transaction on the database of DbPath.
    bool Save(const std::function<void(const Database &)> &step);
    // True when the row is gone or was never there; false also when the user thought better of it.
    bool Delete();
    void Clear() override;

protected:
    using TableRow::TableRow;
    virtual Values findKey() const { return {FindItem}; }
    virtual bool mayStore() const { return true; } // a record that isn't worth a row says no
    virtual Database::Mode writeMode() const { return Database::Shared; }

private:
    void failed(const DbError &error);
};

// Deletes the row with this key. For tables without a record class, and the way all record classes delete.
// Asks first when it is a patient. What became of it:
enum class Deleted { Gone, Kept, Failed }; // Kept: the user thought better of it
Deleted DeleteRecord(const QString &DbPath, const QString &TableName, const QString &IndexName,
                     const QString &FindItem, int &ErrCode, QString &ErrText);

// "에러번호: 5 내용: ..." with the question whether to try again.
bool askRetry(int number, const QString &text, const char *question, const QString &title);

template <class T, int N, class Names> Family<T, N, Names>::Family(TableRow *row, const char *stem, int width)
{
    for (int i = 0; i < N; ++i) {
        cells_[i].setWidth(width);
        row->declare(stem, i + 1, &cells_[i]);
    }
}

template <class T> Numeric<T>::Numeric(TableRow *row, const char *column) { row->declare(column, 0, this); }
