#pragma once
#include <QVariantHash>
#include <memory>

// A dBASE IV table that belongs to another program, named as Paths::real takes it. Texts are in the Korean
// code page, and the case of a column's name doesn't matter. Index and memo files are neither read nor kept
// up.
//
//     for (DbaseTable row(folder + "\\imgdtl.dbf"); row.next();)
//         if (row.text("chartno") == chtNo) names += row.text("imgname");
class DbaseTable
{
public:
    explicit DbaseTable(const QString &name) : DbaseTable(name, "rb") {} // a Failure when it isn't one
    ~DbaseTable();
    Q_DISABLE_COPY_MOVE(DbaseTable)

    bool has(const QString &column) const;
    bool next(); // passes over deleted rows; a table that is cut off ends with its last whole row
    // Trimmed; a date is YYYYMMDD. Empty for a memo, and for a column that the table doesn't have.
    QString text(const QString &column) const;

    // Writes texts and numbers into the row that has their value in the key column, or into a new one; one
    // workstation at a time. Texts are cut to their columns, and values without a column left out. A key or a
    // number that doesn't fit, or a table that is cut off, is a Failure that leaves the file as it was.
    static void store(const QString &name, const QString &keyColumn, const QVariantHash &values);

private:
    DbaseTable(const QString &name, const char *access);
    int indexOf(const QString &column) const;
    QByteArray fitted(int column, const QVariant &value, bool mayCut) const;

    struct Handle;
    std::unique_ptr<Handle> handle_;
    QString path_;
    int wholeRows_ = 0, row_ = -1;
};
