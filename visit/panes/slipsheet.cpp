#include "visit/panes/slipsheet.h"

#include "foundation/codes.h"
#include "foundation/records/usage.h"
#include "visit/boards.h"

#include <QLocale>
#include <cmath>

namespace
{
struct MasterColumn {
    QString title;
    int width;
    Sheet::Kind kind;
    std::function<QVariant(const OrderItem &)> value;
    QStringList (*meanings)() = nullptr; // of its numbers
};
} // namespace

static QString outsourced(const OrderItem &item)
{
    const bool isOutsourced =
        item.modifier >= FeeModifier::Outsourced30 && item.modifier <= FeeModifier::OutsourcedMaterial;
    return isOutsourced ? "수탁" : "";
}

static QStringList modifiers() { return FeeModifier::texts().mid(0, 16); }

// What the master says stands behind the columns in which the doctor types.
static const QList<MasterColumn> masterColumns{
    {"연합코드", 88, Sheet::Text, &OrderItem::claimCode},
    {"재료대", 60, Sheet::Amount, &OrderItem::material},
    {"행위대", 60, Sheet::Amount, &OrderItem::procedure},
    {"행위대2", 60, Sheet::Amount, &OrderItem::general},
    {"일반가", 60, Sheet::Amount, &OrderItem::general},
    {"관행가", 60, Sheet::Amount, &OrderItem::general},
    {"산재가", 60, Sheet::Amount, &OrderItem::accident},
    {"자보가", 60, Sheet::Amount, &OrderItem::car},
    {"수가,약품 분류", 64, Sheet::Number, &OrderItem::itemClass, ItemClass::texts},
    {"확장분류", 64, Sheet::Number, &OrderItem::modifier, modifiers},
    {"일반적용시 분류", 72, Sheet::Number, &OrderItem::receiptGroup, ReceiptGroup::texts},
    {"추가분류\n(수입,협약등)", 92, Sheet::Number, &OrderItem::priceType, PriceType::texts},
    {"단위", 60, Sheet::Text, &OrderItem::unit},
    {"마약", 44, Sheet::Number, &OrderItem::narcotic},
    {"청구 조건", 64, Sheet::Text, outsourced},
    {"청구유효일자", 88, Sheet::Text, &OrderItem::validUntil},
    {"청구1주내 적용 숫자", 88, Sheet::Text, &OrderItem::perWeek},
    {"청구1월내 적용 숫자", 88, Sheet::Text, &OrderItem::perMonth},
    {"청구조건", 180, Sheet::Text, &OrderItem::koreanName},
    {"비고", 44, Sheet::Number, &OrderItem::customary},
};

static QList<Sheet::Column> slipColumns()
{
    QList<Sheet::Column> columns{
        {"수가,약품 코드", 68, Sheet::Latin, true}, {"증상,증세,처치명", 180, Sheet::Text, true, true},
        {"하루 총 용량", 52, Sheet::Number, true},  {"처방 일수", 40, Sheet::Number, true},
        {"용법", 54, Sheet::Latin, true},           {"청구에서 빼기", 60, Sheet::Check, true},
    };
    for (const MasterColumn &column : masterColumns) columns += {column.title, column.width, column.kind};
    return columns;
}

// 0.3, not 0.300000012; a procedure's price is in points, with fractions.
static QString textOf(const QVariant &value, Sheet::Kind kind)
{
    if (kind == Sheet::Text) return value.toString();
    const float number = value.toFloat();
    if (number == 0) return {};
    if (kind == Sheet::Number) return QString::number(number);
    return QLocale(QLocale::Korean).toString(number, 'f', number == std::trunc(number) ? 0 : 2);
}

SlipSheet::SlipSheet(const Visit &visit) : Sheet(slipColumns()), visit_(visit) {}

void SlipSheet::refresh(int typedRow)
{
    const bool isEmpty = !visit_.isOpen() && visit_.orders.nextFree() == Orders::first;
    const int count = isEmpty ? 0 : visit_.isHidden ? 1 : visit_.orders.lastRow();
    setRows(count);
    shown_.resize(count);
    if (count) {
        setText(1, OrderColumn::Code, routine_.key);
        setText(1, OrderColumn::Name, visit_.hasPatient() ? visit_.headText : routine_.title);
        setText(1, OrderColumn::Dose, routine_.group);
        if (fill(1, 1) != Fill::Head) {
            setFill(1, Fill::Head);
            setKind(1, OrderColumn::NotClaimed, Text);
        }
    }
    for (int row = Orders::first; row <= count; ++row)
        if (visit_.orders.at(row) != shown_[row - 1] || shown_[row - 1].isBlank() || row == typedRow)
            show(row);
}

void SlipSheet::keepFree(int row)
{
    if (row < Orders::first || !shown_.value(row - 1).isBlank()) return;
    for (; !visit_.orders.at(row).isBlank(); ++row) {
        insertRow(row);
        shown_.insert(row - 1, OrderLine());
    }
}

void SlipSheet::show(int row)
{
    const OrderLine &line = visit_.orders.at(row);
    shown_[row - 1] = line;
    setText(row, OrderColumn::Code, line.code);
    setText(row, OrderColumn::Name, line.name);
    setText(row, OrderColumn::Dose, textOf(line.dose, Number));
    setText(row, OrderColumn::Days, textOf(line.days, Number));
    setText(row, OrderColumn::Usage, line.usage);
    setKind(row, OrderColumn::NotClaimed, line.code.isEmpty() ? Text : Check);
    setChecked(row, OrderColumn::NotClaimed, line.notClaimed);
    int column = OrderColumn::NotClaimed;
    for (const MasterColumn &master : masterColumns)
        setText(row, ++column, textOf(master.value(line.item), master.kind));
    setTone(row, line.tone());
    setRowMark(row, line.word());
}

// ---- tips

QVariant SlipSheet::data(const QModelIndex &index, int role) const
{
    if (role != Qt::ToolTipRole) return Sheet::data(index, role);
    const QString text = tip(index.row() + 1, index.column() + 1);
    return text.isEmpty() ? column(index.column() + 1).title : text;
}

QString SlipSheet::filmText(const OrderLine &line) const
{
    try {
        return BoardItems::current().filmText(line.code, line.usage, visit_.age());
    } catch (const DbError &) {
        return {}; // a tip that isn't there harms nobody
    }
}

QString SlipSheet::tip(int row, int column) const
{
    const OrderLine &line = visit_.orders.at(row);
    if (column == OrderColumn::Name) return text(row, column);
    if (column == OrderColumn::Usage) {
        if (const QString films = filmText(line); !films.isEmpty() || line.board() == Board::Xray)
            return films;
        return ExpandOrderModifier(line.usage, line.item.itemClass, line.item.receiptGroup);
    }
    if (column <= OrderColumn::NotClaimed) return {};
    const MasterColumn &master = masterColumns[column - OrderColumn::NotClaimed - 1];
    return master.meanings ? master.meanings().value(master.value(line.item).toInt()) : QString();
}
