#include "platform/sheet.h"

#include "platform/bytetext.h"

#include <QLocale>
#include <algorithm>
#include <numeric>

Sheet::Sheet(const QList<Column> &columns, QObject *parent) : QAbstractTableModel(parent), columns_(columns)
{
}

void Sheet::setRows(int count)
{
    const int old = rows();
    if (count == old) return;
    if (!filling_) count > old ? beginInsertRows({}, old, count - 1) : beginRemoveRows({}, count, old - 1);
    rows_.resize(count);
    for (int row = old; row < count; ++row) rows_[row].cells.resize(columns());
    if (!filling_) count > old ? endInsertRows() : endRemoveRows();
}

void Sheet::setColumns(const QList<Column> &columns)
{
    beginResetModel();
    columns_ = columns;
    for (Row &row : rows_) row.cells.resize(columns.size());
    endResetModel();
}

void Sheet::setTitle(int column, const QString &title)
{
    columns_[column - 1].title = title;
    emit headerDataChanged(Qt::Horizontal, column - 1, column - 1);
}

void Sheet::insertRow(int row)
{
    if (!filling_) beginInsertRows({}, row - 1, row - 1);
    rows_.insert(row - 1, Row{QList<Cell>(columns())});
    if (!filling_) endInsertRows();
}

void Sheet::removeRow(int row)
{
    if (!filling_) beginRemoveRows({}, row - 1, row - 1);
    rows_.removeAt(row - 1);
    if (!filling_) endRemoveRows();
}

void Sheet::setTexts(const QList<QStringList> &rows)
{
    beginFill();
    clear();
    setRows(int(rows.size()));
    for (int row = 0; row < rows.size(); ++row)
        for (int column = 0; column < rows[row].size(); ++column)
            setText(row + 1, column + 1, rows[row][column]);
    endFill();
}

void Sheet::clear() { setRows(0); }

static bool isNumeric(Sheet::Kind kind) { return kind == Sheet::Number || kind == Sheet::Amount; }

// The rows first to last, by their numbers, in the order of the keys.
static QList<int> sortedRows(const Sheet &sheet, const QList<Sheet::SortKey> &keys, int first, int last)
{
    QList<int> order(last - first + 1);
    std::iota(order.begin(), order.end(), first);
    for (auto key = keys.rbegin(); key != keys.rend(); ++key) {
        const bool byValue = isNumeric(sheet.column(key->column).kind);
        std::vector<std::pair<double, QString>> values(last + 1);
        for (const int row : order)
            if (byValue)
                values[row].first = sheet.number(row, key->column);
            else
                values[row].second = sheet.text(row, key->column);
        std::stable_sort(order.begin(), order.end(), [&](int a, int b) {
            return key->order == Qt::AscendingOrder ? values[a] < values[b] : values[b] < values[a];
        });
    }
    return order;
}

void Sheet::sortRows(const QList<SortKey> &keys, int first, int last)
{
    if (last == 0 || last > rows()) last = rows();
    if (first >= last) return;
    if (!filling_) emit layoutAboutToBeChanged();
    const QList<Row> before = rows_;
    QList<int> newPlace(rows()); // from 0, as indexes count
    std::iota(newPlace.begin(), newPlace.end(), 0);
    int place = first - 1;
    for (const int row : sortedRows(*this, keys, first, last)) {
        rows_[place] = before[row - 1];
        newPlace[row - 1] = place++;
    }
    if (filling_) return;
    for (const QModelIndex &old : persistentIndexList()) // the cursor stays with its row
        changePersistentIndex(old, index(newPlace[old.row()], old.column()));
    emit layoutChanged();
}

const Sheet::Cell *Sheet::cell(int row, int column) const
{
    const bool inside = row >= 1 && row <= rows() && column >= 1 && column <= columns();
    return inside ? &rows_[row - 1].cells[column - 1] : nullptr;
}

Sheet::Cell *Sheet::cell(int row, int column)
{
    const bool inside = row >= 1 && row <= rows() && column >= 1 && column <= columns();
    return inside ? &rows_[row - 1].cells[column - 1] : nullptr;
}

void Sheet::changed(int row, int column)
{
    if (!filling_) emit dataChanged(index(row - 1, column - 1), index(row - 1, column - 1));
}

QString Sheet::text(int row, int column) const
{
    const Cell *found = cell(row, column);
    return found ? found->text : QString();
}

double Sheet::number(int row, int column) const { return leadingNumber(text(row, column).remove(',')); }

void Sheet::setText(int row, int column, const QString &text)
{
    Cell *found = cell(row, column);
    if (!found || found->text == text) return;
    found->text = text;
    changed(row, column);
}

void Sheet::setNumber(int row, int column, double number)
{
    const bool amount = kind(row, column) == Amount;
    setText(row, column,
            amount ? QLocale(QLocale::Korean).toString(qint64(number)) : QString::number(number, 'g', 12));
}

void Sheet::setTone(int row, int column, Tone tone)
{
    if (Cell *found = cell(row, column)) {
        found->tone = tone;
        changed(row, column);
    }
}

void Sheet::setTone(int row, Tone tone)
{
    for (int column = 1; column <= columns(); ++column) setTone(row, column, tone);
}

void Sheet::setFill(int row, int column, Fill fill)
{
    if (Cell *found = cell(row, column)) {
        found->fill = fill;
        changed(row, column);
    }
}

void Sheet::setFill(int row, Fill fill)
{
    for (int column = 1; column <= columns(); ++column) setFill(row, column, fill);
}

void Sheet::setColour(int row, int column, const QColor &colour)
{
    Cell *found = cell(row, column);
    if (!found || found->colour == colour) return;
    found->colour = colour;
    changed(row, column);
}

void Sheet::rowChanged(int row)
{
    if (!filling_) emit dataChanged(index(row - 1, 0), index(row - 1, columns() - 1));
}

void Sheet::setBold(int row, bool bold)
{
    rows_[row - 1].bold = bold;
    rowChanged(row);
}

void Sheet::setLarge(int row, bool large)
{
    rows_[row - 1].large = large;
    rowChanged(row);
}

void Sheet::setKind(int row, int column, Kind kind)
{
    if (Cell *found = cell(row, column)) {
        found->kind = kind;
        changed(row, column);
    }
}

Sheet::Kind Sheet::kind(int row, int column) const
{
    const Cell *found = cell(row, column);
    return found ? found->kind.value_or(columns_[column - 1].kind) : Text;
}

void Sheet::setEditable(int row, int column, bool editable)
{
    if (Cell *found = cell(row, column)) {
        found->editable = editable;
        changed(row, column);
    }
}

// A heading inside the list is no data: nothing is typed into it.
bool Sheet::isEditable(int row, int column) const
{
    const Cell *found = cell(row, column);
    return found && found->editable.value_or(columns_[column - 1].editable && found->fill != Fill::Head);
}

bool Sheet::hasEditableCells() const
{
    const auto hasOne = [](const Row &row) {
        return std::ranges::any_of(row.cells, [](const Cell &cell) { return cell.editable.value_or(false); });
    };
    return std::ranges::any_of(columns_, &Column::editable) || std::ranges::any_of(rows_, hasOne);
}

void Sheet::setChoices(int row, int column, const QStringList &choices)
{
    rows_[row - 1].choices[column] = choices;
    setKind(row, column, Choice);
}

QStringList Sheet::choices(int row, int column) const
{
    return rows_[row - 1].choices.value(column, columns_[column - 1].choices);
}

void Sheet::join(int row, int column, int columns, int rows)
{
    rows_[row - 1].joins[column] = {columns, rows};
    for (int down = 0; down < rows; ++down)
        for (int right = down ? 0 : 1; right < columns; ++right)
            setEditable(row + down, column + right, false);
    changed(row, column);
}

bool Sheet::hasPicture(int row) const
{
    for (int column = 1; column <= columns(); ++column)
        if (kind(row, column) == Picture) return true;
    return false;
}

void Sheet::setTip(int row, int column, const QString &tip)
{
    if (Cell *found = cell(row, column)) found->tip = tip;
}

Tone Sheet::tone(int row, int column) const
{
    const Cell *found = cell(row, column);
    return found ? found->tone : Tone::Plain;
}

Fill Sheet::fill(int row, int column) const
{
    const Cell *found = cell(row, column);
    return found ? found->fill : Fill::None;
}

void Sheet::setRowMark(int row, const QString &mark)
{
    rows_[row - 1].mark = mark;
    if (!filling_) emit headerDataChanged(Qt::Vertical, row - 1, row - 1);
}

QString Sheet::rowMark(int row) const { return rows_[row - 1].mark; }

int Sheet::rowCount(const QModelIndex &parent) const { return parent.isValid() ? 0 : rows(); }
int Sheet::columnCount(const QModelIndex &parent) const { return parent.isValid() ? 0 : columns(); }

static int alignment(Sheet::Kind kind)
{
    return int((isNumeric(kind) ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignVCenter);
}

QVariant Sheet::data(const QModelIndex &index, int role) const
{
    const int row = index.row() + 1, column = index.column() + 1;
    const Cell *found = cell(row, column);
    if (!found) return {};
    const Kind kind = this->kind(row, column);
    switch (role) {
    case Qt::DisplayRole: return kind == Check || kind == Picture ? QVariant() : found->text;
    case Qt::EditRole: return found->text;
    case Qt::ToolTipRole: return found->tip.isEmpty() ? QVariant() : found->tip;
    case Qt::CheckStateRole:
        return kind == Check ? QVariant(found->text == "1" ? Qt::Checked : Qt::Unchecked) : QVariant();
    case Qt::TextAlignmentRole: return alignment(kind);
    case Qt::ForegroundRole: return found->colour.isValid() ? QVariant(found->colour) : QVariant();
    case ToneRole: return int(found->tone);
    case FillRole: return int(found->fill);
    case KindRole: return int(kind);
    case BoldRole: return rows_[row - 1].bold || found->fill == Fill::Head;
    case LargeRole: return rows_[row - 1].large;
    }
    return {};
}

bool Sheet::setData(const QModelIndex &index, const QVariant &value, int role)
{
    if (role != Qt::EditRole && role != Qt::CheckStateRole) return false;
    const int row = index.row() + 1, column = index.column() + 1;
    if (role == Qt::CheckStateRole)
        setChecked(row, column, value.toInt() == Qt::Checked);
    else
        setText(row, column, value.toString());
    bool isNumber = false;
    text(row, column).remove(',').toDouble(&isNumber);
    if (isNumber && kind(row, column) == Amount) setNumber(row, column, number(row, column));
    emit edited(row, column);
    return true;
}

QVariant Sheet::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation == Qt::Vertical) {
        if (section >= rows()) return {};
        if (role == Qt::DisplayRole) return rows_[section].mark;
        if (role == ToneRole) return int(tone(section + 1, 1));
        return {};
    }
    if (section >= columns()) return {};
    const Column &column = columns_[section];
    if (role == Qt::ToolTipRole) return column.tip.isEmpty() ? column.title : column.tip;
    if (role == Qt::DisplayRole) return column.title;
    if (role == Qt::TextAlignmentRole) return alignment(column.kind);
    return {};
}

Qt::ItemFlags Sheet::flags(const QModelIndex &index) const
{
    const Qt::ItemFlags flags = Qt::ItemIsEnabled | Qt::ItemIsSelectable;
    const int row = index.row() + 1, column = index.column() + 1;
    if (!isEditable(row, column)) return flags;
    switch (kind(row, column)) {
    case Check: return flags | Qt::ItemIsUserCheckable;
    case Button:
    case Picture: return flags;
    default: return flags | Qt::ItemIsEditable;
    }
}
