#include "claims/files/filerecord.h"

#include "fee/month/claimrecord.h"
#include "platform/bytetext.h"

#include <algorithm>
#include <cmath>

// ---- layouts

RecordField textField(const QString &name, int width) { return {name, width, RecordField::Text}; }
RecordField codeField(const QString &name, int width) { return {name, width, RecordField::Code}; }

RecordField digitField(const QString &name, int width, int decimals)
{
    return {name, width, RecordField::Digits, decimals};
}

RecordField partField(const QString &name, const RecordLayout &part)
{
    return {name, part.length(), RecordField::Part, 0, &part};
}

template <class T> static RecordField with(RecordField field, T RecordField::*property, const T &value)
{
    field.*property = value;
    return field;
}

RecordField RecordField::times(int n) const { return with(*this, &RecordField::count, n); }
RecordField RecordField::in(EntryForm only) const { return with(*this, &RecordField::form, only); }
RecordField RecordField::shownAs(const QString &text) const { return with(*this, &RecordField::label, text); }

RecordLayout::RecordLayout(const QList<RecordField> &fields) : fields_(fields)
{
    for (qsizetype place = 0; place < fields_.size(); ++place) {
        RecordField &field = fields_[place];
        places_[field.name] = place;
        field.start = int(blank(field.form).size());
        const QByteArray one = field.part ? field.part->blank(EntryForm::Amounts)
                                          : QByteArray(field.width, field.kind == field.Digits ? '0' : ' ');
        if (field.form != EntryForm::Coded) amounts_ += one.repeated(field.count);
        if (field.form != EntryForm::Amounts) coded_ += one.repeated(field.count);
    }
    Q_ASSERT(amounts_.size() == coded_.size());
}

const RecordField &RecordLayout::field(const QString &name) const
{
    const auto place = places_.constFind(name);
    if (place == places_.cend()) qFatal("the record has no field %s", qUtf8Printable(name));
    return fields_[*place];
}

// ---- writing

FileRecord::FileRecord(const RecordLayout &layout, EntryForm form)
    : layout_(&layout), form_(form), bytes_(layout.blank(form))
{
}

// May be longer than the field.
static QByteArray digitsOf(const RecordField &field, const QString &value)
{
    QByteArray typed = toKorean(value.trimmed());
    if (field.rule == field.ZerosBehind) return typed.leftJustified(field.width, '0', true);
    if (field.rule == field.BlankWhenEmpty && typed.isEmpty()) return QByteArray(field.width, ' ');
    if (field.rule == field.Hundredths && value.trimmed().section('.', 1).size() == 3)
        typed = QByteArray::number(double((qRound64(typed.toDouble() * 1000) + 5) / 10) / 100, 'f', 2);
    if (!field.decimals) return typed.rightJustified(field.width, '0');
    const qsizetype point = typed.indexOf('.');
    const QByteArray whole = point < 0 ? typed : typed.left(point);
    const QByteArray fraction = point < 0 ? QByteArray() : typed.mid(point + 1).trimmed();
    return (whole + fraction.leftJustified(field.decimals, '0', true)).rightJustified(field.width, '0');
}

// A line break in a name or memo would end the record.
static QByteArray lettersOf(const RecordField &field, const QString &value)
{
    QByteArray letters = toKorean(cutBytes(value, field.width));
    return letters.replace('\r', ' ').replace('\n', ' ').leftJustified(field.width);
}

void FileRecord::set(const QString &name, int n, const QString &value)
{
    const RecordField &field = layout_->field(name);
    Q_ASSERT(n >= 1 && n <= field.count);
    if (field.form != EntryForm::Both && field.form != form_) return;
    const QByteArray formatted =
        field.kind == field.Digits ? digitsOf(field, value) : lettersOf(field, value);
    const QByteArrayView all = formatted, beyond = all.chopped(field.width);
    const bool losesDigits = std::ranges::any_of(beyond, [](char digit) { return digit != '0'; });
    if (losesDigits || (field.kind == field.Code && ByteLen(value.trimmed()) > field.width))
        lost_ += name + ' ' + value.trimmed();
    bytes_.replace(field.start + (n - 1) * field.width, field.width, all.last(field.width));
}

void FileRecord::set(const QString &name, int n, const FileRecord &part)
{
    const RecordField &field = layout_->field(name);
    Q_ASSERT(n >= 1 && n <= field.count && field.part == part.layout_);
    bytes_.replace(field.start + (n - 1) * field.width, field.width, part.bytes_);
    lost_ += part.lost_;
}

void FileRecord::set(const QString &name, double number) { set(name, decimalText(number)); }

// ---- reading

FileRecord::FileRecord(const RecordLayout &layout, const QByteArray &bytes) : layout_(&layout), bytes_(bytes)
{
}

QString FileRecord::text(const RecordField &field, int n) const
{
    // From the record's first byte on, or one couldn't tell where a syllable begins.
    const int start = field.start + (n - 1) * field.width;
    return MidBytes(fromKorean(bytes_.left(start + field.width + 1)), start + 1, field.width).trimmed();
}

QString FileRecord::pointed(const QString &name) const
{
    const RecordField &field = layout_->field(name);
    QString digits = text(field);
    if (field.decimals && digits.size() == field.width) digits.insert(field.width - field.decimals, '.');
    return digits;
}

double FileRecord::number(const QString &name) const { return leadingNumber(pointed(name)); }

FileRecord FileRecord::part(const QString &name, int n) const
{
    const RecordField &field = layout_->field(name);
    return {*field.part, bytes_.mid(field.start + (n - 1) * field.width, field.width)};
}

QList<std::pair<RecordField, QString>> SplitClaimRecord(const FileRecord &record)
{
    QList<std::pair<RecordField, QString>> fields;
    for (const RecordField &field : record.layout().fields())
        for (int n = 1; n <= field.count && !field.part; ++n)
            fields.emplace_back(field, record.text(field, n));
    return fields;
}
