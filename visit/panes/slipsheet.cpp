#include "visit/panes/slipsheet.h"

#include "foundation/codes.h"
#include "foundation/records/usage.h"
#include "visit/boards.h"

#include <QLocale>
#include <cmath>

namespace
{
// What the master says stands behind the columns in which the doctor types.
enum Column {
    ClaimCode = OrderColumn::NotClaimed + 1,
    Material,
    Procedure,
    SecondProcedure,
    General,
    Customary,
    Accident,
    Car,
    Class,
    Modifier,
    Group,
    Type,
    Unit,
    Narcotic,
    Outsourced,
    ValidUntil,
    PerWeek,
    PerMonth,
    KoreanName,
    Remark,
};
} // namespace

static const QList<Sheet::Column> slipColumns{
    {"수가,약품 코드", 68, Sheet::Latin, true},
    {"증상,증세,처치명", 180, Sheet::Text, true, true},
    {"하루 총 용량", 52, Sheet::Number, true},
    {"처방 일수", 40, Sheet::Number, true},
    {"용법", 54, Sheet::Latin, true},
    {"청구에서 빼기", 60, Sheet::Check, true},
    {"연합코드", 88},
    {"재료대", 60, Sheet::Amount},
    {"행위대", 60, Sheet::Amount},
    {"행위대2", 60, Sheet::Amount},
    {"일반가", 60, Sheet::Amount},
    {"관행가", 60, Sheet::Amount},
    {"산재가", 60, Sheet::Amount},
    {"자보가", 60, Sheet::Amount},
    {"수가,약품 분류", 64, Sheet::Number},
    {"확장분류", 64, Sheet::Number},
    {"일반적용시 분류", 72, Sheet::Number},
    {"추가분류\n(수입,협약등)", 92, Sheet::Number},
    {"단위", 60},
    {"마약", 44, Sheet::Number},
    {"청구 조건", 64},
    {"청구유효일자", 88},
    {"청구1주내 적용 숫자", 88},
    {"청구1월내 적용 숫자", 88},
    {"청구조건", 180},
    {"비고", 44, Sheet::Number},
};

SlipSheet::SlipSheet(const Visit &visit) : Sheet(slipColumns), visit_(visit) {}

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
    const OrderItem &item = line.item;
    shown_[row - 1] = line;

    const auto number = [&](int column, float value) {
        setText(row, column, value != 0 ? QString::number(value) : QString()); // 0.3, not 0.300000012
    };
    // A procedure's price is in points, with fractions.
    const auto price = [&](int column, float value) {
        const int decimals = value == std::trunc(value) ? 0 : 2;
        setText(row, column,
                value != 0 ? QLocale(QLocale::Korean).toString(value, 'f', decimals) : QString());
    };
    setText(row, OrderColumn::Code, line.code);
    setText(row, OrderColumn::Name, line.name);
    number(OrderColumn::Dose, line.dose);
    number(OrderColumn::Days, line.days);
    setText(row, OrderColumn::Usage, line.usage);
    setKind(row, OrderColumn::NotClaimed, line.code.isEmpty() ? Text : Check);
    setChecked(row, OrderColumn::NotClaimed, line.notClaimed);

    setText(row, ClaimCode, item.claimCode);
    price(Material, item.material);
    price(Procedure, item.procedure);
    for (int column : {SecondProcedure, General, Customary}) price(column, item.general);
    price(Accident, item.accident);
    price(Car, item.car);
    number(Class, item.itemClass);
    number(Modifier, item.modifier);
    number(Group, item.receiptGroup);
    number(Type, item.priceType);
    setText(row, Unit, item.unit);
    number(Narcotic, item.narcotic);
    const bool isOutsourced =
        item.modifier >= FeeModifier::Outsourced30 && item.modifier <= FeeModifier::OutsourcedMaterial;
    setText(row, Outsourced, isOutsourced ? "수탁" : "");
    setText(row, ValidUntil, item.validUntil);
    setText(row, PerWeek, item.perWeek);
    setText(row, PerMonth, item.perMonth);
    setText(row, KoreanName, item.koreanName);
    number(Remark, item.customary);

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
    const OrderItem &item = line.item;
    switch (column) {
    case OrderColumn::Name: return text(row, column);
    case OrderColumn::Usage:
        if (const QString films = filmText(line); !films.isEmpty() || line.board() == Board::Xray)
            return films;
        return ExpandOrderModifier(line.usage, item.itemClass, item.receiptGroup);
    case Class: return ItemClass::texts().value(item.itemClass);
    case Modifier: return FeeModifier::texts().mid(0, 16).value(item.modifier);
    case Group: return ReceiptGroup::texts().value(item.receiptGroup);
    case Type: return PriceType::texts().value(item.priceType);
    }
    return {};
}
