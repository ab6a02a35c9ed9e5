#pragma once
#include <QByteArray>
#include <QHash>
#include <QStringList>

// Claim files consist of records of fixed width. A record type is a table of its fields, and that one table
// serves whoever writes the record and whoever reads it. Widths are bytes of the Korean code page; positions
// follow from them.
//
//     const RecordLayout memo{digitField("일련번호", 5), textField("메모", 35).times(50)};
//     FileRecord record(memo);
//     record.set("일련번호", 7);     // 00007
//     record.set("메모", 2, "식후"); // the second of the fifty
//     FileRecord(memo, record.bytes()).number("일련번호");

class RecordLayout;

// An entry of a line record has one of two forms in the same bytes: a subtotal's amounts, or a coded line.
enum class EntryForm { Both, Amounts, Coded };

struct RecordField {
    enum Kind {
        Text,   // left, blanks behind it, cut at a whole character
        Code,   // the same, but it is worth nothing when it is cut
        Digits, // right, zeros before it; the decimals stand without a point, and further ones are dropped
        Part,   // a record inside the record
    };
    // Where a diskette's digits differ.
    enum Rule {
        Usual,
        ZerosBehind,    // a resident number that is too short
        BlankWhenEmpty, // an insurer's code
        Hundredths,     // exactly three decimals are rounded to two: 0.333 is 0.330
    };
    QString name;
    int width;
    Kind kind;
    int decimals = 0;
    const RecordLayout *part = nullptr;
    int count = 1;
    EntryForm form = EntryForm::Both;
    QString label = name;
    Rule rule = Usual;
    int start = 0; // from 0; the layout works it out

    RecordField times(int n) const;
    RecordField in(EntryForm only) const;
    RecordField shownAs(const QString &text) const; // where the viewer has another word for it
    bool isSpare() const { return name.startsWith("공란"); }
};
RecordField textField(const QString &name, int width);
RecordField codeField(const QString &name, int width);
RecordField digitField(const QString &name, int width, int decimals = 0);
RecordField partField(const QString &name, const RecordLayout &part);

class RecordLayout
{
public:
    RecordLayout(std::initializer_list<RecordField> fields) : RecordLayout(QList<RecordField>(fields)) {}
    explicit RecordLayout(const QList<RecordField> &fields);

    const QList<RecordField> &fields() const { return fields_; }
    bool has(const QString &name) const { return places_.contains(name); }
    const RecordField &field(const QString &name) const;
    const QByteArray &blank(EntryForm form) const { return form == EntryForm::Coded ? coded_ : amounts_; }
    int length() const { return int(amounts_.size()); }

private:
    QList<RecordField> fields_;
    QHash<QString, qsizetype> places_;
    QByteArray amounts_, coded_;
};

class FileRecord
{
public:
    // To be written: blanks and zeros. What is set in a field of the other form doesn't reach the file.
    explicit FileRecord(const RecordLayout &layout, EntryForm form = EntryForm::Amounts);
    // As it was read. Fields beyond the end of a short one are empty.
    FileRecord(const RecordLayout &layout, const QByteArray &bytes);

    const RecordLayout &layout() const { return *layout_; }
    const QByteArray &bytes() const { return bytes_; }

    // n counts from 1 in a field that stands several times.
    void set(const QString &name, int n, const QString &value);
    void set(const QString &name, int n, const FileRecord &part);
    void set(const QString &name, const QString &value) { set(name, 1, value); }
    void set(const QString &name, double number);
    // The numbers and codes that were too long for their fields: "재진회수 112".
    const QStringList &lost() const { return lost_; }

    QString text(const QString &name, int n = 1) const { return text(layout_->field(name), n); } // trimmed
    QString text(const RecordField &field, int n = 1) const;
    QString pointed(const QString &name) const; // with the point of its decimals: "03.00"
    double number(const QString &name) const;
    FileRecord part(const QString &name, int n) const;

private:
    const RecordLayout *layout_;
    EntryForm form_ = EntryForm::Amounts;
    QByteArray bytes_;
    QStringList lost_;
};

// The fields of a record in their order, each with what it holds; without its parts.
QList<std::pair<RecordField, QString>> SplitClaimRecord(const FileRecord &record);
