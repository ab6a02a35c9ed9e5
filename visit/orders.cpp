#include "visit/orders.h"

#include "foundation/codes.h"
#include "foundation/records/roll.h"
#include "platform/bytetext.h"

#include <algorithm>

OrderItem::OrderItem(const Class_Medi &medi)
    : claimCode(medi.YCode_Ok), material(medi.Price1_Ok), procedure(medi.Price2_Ok), general(medi.Price3_Ok),
      accident(medi.Price4_Ok), car(medi.Price5_Ok), itemClass(medi.Rec_Br(Class_Medi::Class)),
      modifier(medi.Rec_Br(Class_Medi::Modifier)), receiptGroup(medi.Rec_Br(Class_Medi::Receipt)),
      priceType(medi.Rec_Br(Class_Medi::Type)), unit(medi.Rec_Unit), narcotic(medi.Rec_Nc),
      validUntil(medi.Rec_Tt(Class_Medi::ValidUntil)), perWeek(medi.Rec_Tt(Class_Medi::PerWeek)),
      perMonth(medi.Rec_Tt(Class_Medi::PerMonth)), koreanName(medi.Nmk_Ok),
      customary(medi.Rec_Tn(Class_Medi::Customary)), percentAdjust(medi.Rec_Tt(Class_Medi::PercentAdjust))
{
}

bool OrderItem::isForInsurer() const
{
    return (itemClass >= ItemClass::AnaesthetistLicence && itemClass <= ItemClass::AnaesthetistName) ||
           itemClass == ItemClass::StatementMemo ||
           (itemClass >= ItemClass::EdiReviewRound && itemClass <= ItemClass::EdiReason);
}

bool OrderItem::isNote() const
{
    return itemClass == ItemClass::StatementMemo || itemClass == ItemClass::UsageNote ||
           itemClass == ItemClass::DispensingNote;
}

bool OrderItem::isOralDrug() const { return receiptGroup == 3 || itemClass == 12 || itemClass == 14; }

Board boardOf(const QString &code)
{
    if (code.size() <= 3 || code[0] != '-') return Board::None;
    switch (code[1].toUpper().unicode()) {
    case 'L':
    case '1': return Board::Lab;
    case 'X':
    case '2': return Board::Xray;
    case 'P':
    case '3': return Board::Physiotherapy;
    }
    return Board::None;
}

// ---- one row

OrderLine::OrderLine(const SlipLine &line)
    : code(line.Rec_Codes), name(line.Rec_Nms), dose(line.Rec_Dos), days(line.Rec_Day), usage(line.Rec_Yb),
      notClaimed(line.Rec_Sw != 0)
{
}

QString slipName(const QString &name)
{
    static const int width = SlipRow().Rec_Nms(1).width();
    return wholeLeft(name, width).trimmed();
}

SlipLine OrderLine::slipLine() const
{
    return {code, slipName(name), dose, days, usage, notClaimed, item.itemClass};
}

Board OrderLine::board() const { return isUnknown ? Board::None : boardOf(code); }

static OrderKind kindOf(const OrderLine &line)
{
    if (line.isUnknown) return {Tone::Warning, "없음"};
    if (!line.isText()) return line.isBlank() ? OrderKind() : OrderKind::of(line.code, line.item.itemClass);
    if (line.name.startsWith('^')) return {Tone::Past, "증세"};
    if (line.name.startsWith('~')) return {Tone::Notice, "예진"};
    return {Tone::Plain, "증상"};
}

Tone OrderLine::tone() const { return kindOf(*this).tone; }
QString OrderLine::word() const { return kindOf(*this).word; }

OrderKind OrderKind::of(const QString &code, int itemClass)
{
    if (masterCode(code) != code) return {Tone::Warning, "비급"};
    switch (boardOf(code)) {
    case Board::Lab: return {Tone::Lab, "검사"};
    case Board::Xray: return {Tone::Xray, "방사"};
    case Board::Physiotherapy: return {Tone::Notice, "물리"};
    case Board::None: break;
    }
    if (code.startsWith("**")) return {Tone::Warning, "약속"};
    if (code.startsWith("++")) return {Tone::Warning, "반복"};
    static const struct {
        int to; // the last item class of the kind
        Tone tone;
        const char *word;
    } kinds[] = {{0, Tone::Warning, ""},      {1, Tone::Warning, "일반"},  {4, Tone::Plain, "진찰"},
                 {11, Tone::Plain, "입원"},   {12, Tone::Plain, "내복"},   {13, Tone::Plain, "외용"},
                 {14, Tone::Plain, "내복"},   {15, Tone::Plain, "외용"},   {22, Tone::Past, "주사"},
                 {23, Tone::Notice, "마취"},  {24, Tone::Notice, "물리"},  {25, Tone::Notice, "정신"},
                 {26, Tone::Hold, "처치"},    {27, Tone::Surgery, "수술"}, {28, Tone::Plain, "수혈"},
                 {29, Tone::Plain, "Cast"},   {31, Tone::Lab, "검사"},     {37, Tone::Xray, "방사"},
                 {38, Tone::Xray, "CT"},      {39, Tone::Xray, "MRI"},     {40, Tone::Plain, "식대"},
                 {42, Tone::Plain, "처치"},   {45, Tone::Warning, "마취"}, {52, Tone::Plain, "기타"},
                 {53, Tone::Warning, "메모"}, {55, Tone::Plain, "Cast"},   {63, Tone::Warning, "메모"}};
    for (const auto &kind : kinds)
        if (itemClass <= kind.to) return {kind.tone, kind.word};
    return {};
}

ClassGroup ClassGroup::of(int itemClass)
{
    static const QList<ClassGroup> groups{
        {12, 12, "내복약"},   {13, 13, "외용약"},        {14, 14, "처방전내복약"}, {15, 15, "처방전외용약"},
        {16, 16, "피하주사"}, {17, 17, "장맥내주사"},    {18, 20, "수액제"},       {21, 21, "기타주사"},
        {23, 23, "마취"},     {24, 24, "이학,물리치료"}, {25, 25, "정신요법"},     {26, 26, "처치"},
        {27, 27, "수술"},     {28, 28, "수혈"},          {29, 29, "캐스트"},       {30, 30, "기능검사"},
        {31, 31, "기타검사"}, {32, 37, "방사선"},        {38, 38, "CT"},           {39, 39, "MRI"}};
    for (const ClassGroup &group : groups)
        if (itemClass >= group.from && itemClass <= group.to) return group;
    return {itemClass, itemClass, QString("분류 %1").arg(itemClass)};
}

// ---- all rows

int Orders::nextFree() const
{
    for (qsizetype i = rows_.size(); i > 0; --i)
        if (!rows_[i - 1].isBlank()) return int(i) + first;
    return first;
}

int Orders::lastRow() const { return std::min(nextFree(), last); }

const OrderLine &Orders::at(int row) const
{
    static const OrderLine empty;
    return row >= first && row - first < rows_.size() ? rows_[row - first] : empty;
}

OrderLine &Orders::operator[](int row)
{
    Q_ASSERT(row >= first && row <= last);
    if (row - first >= rows_.size()) rows_.resize(row - first + 1);
    return rows_[row - first];
}

QList<OrderLine> Orders::lines() const
{
    QList<OrderLine> lines;
    for (const OrderLine &line : rows_)
        if (!line.isBlank()) lines += line;
    return lines;
}

void Orders::setLines(const QList<OrderLine> &lines) { rows_ = lines; }

bool Orders::hasReferences() const
{
    return std::ranges::any_of(rows_,
                               [](const OrderLine &line) { return line.isRoutine() || line.isRepeat(); });
}

int Orders::firstUnknown() const
{
    const auto line = std::ranges::find(rows_, true, &OrderLine::isUnknown);
    return line == rows_.end() ? 0 : int(line - rows_.begin()) + first;
}

void Orders::clear(int row)
{
    if (row - first < rows_.size()) (*this)[row] = {};
}

bool Orders::insert(int row)
{
    if (nextFree() > last) return false;
    if (row - first < rows_.size()) rows_.insert(row - first, OrderLine());
    if (rows_.size() > last - first + 1) rows_.removeLast(); // an empty one
    return true;
}

// ---- the commands of the menus

bool Orders::mark(int row, Mark mark)
{
    static const int codeWidth = SlipRow().Rec_Codes(1).width();
    OrderLine &line = (*this)[row];
    QString code = masterCode(line.code);
    switch (line.code.isEmpty() ? Mark::Normal : mark) {
    case Mark::Uncovered: code += '+'; break;
    case Mark::UncoveredHidden: code += '-'; break;
    case Mark::PatientPaysAll: code += '*'; break;
    case Mark::NotClaimed:
    case Mark::Normal: break;
    }
    if (ByteLen(code) > codeWidth) return false;
    line.code = code;
    line.notClaimed = mark == Mark::NotClaimed && !code.isEmpty();
    return true;
}

void Orders::clearIf(int from, const std::function<bool(const OrderLine &)> &which)
{
    for (qsizetype i = from - first; i < rows_.size(); ++i)
        if (which(rows_[i])) rows_[i] = {};
}

void Orders::clearOrders(int from)
{
    clearIf(from, [](const OrderLine &line) { return !line.code.isEmpty(); });
}

void Orders::clearClass(int row)
{
    const int itemClass = at(row).item.itemClass;
    if (itemClass == 0) return;
    const ClassGroup group = ClassGroup::of(itemClass);
    clearIf(first, [&](const OrderLine &line) {
        return line.item.itemClass >= group.from && line.item.itemClass <= group.to;
    });
}

void Orders::clearTexts(int which)
{
    clearIf(first, [which](const OrderLine &line) {
        const Text kind = line.name.startsWith('^') ? Finding : line.name.startsWith('~') ? PreExam : Symptom;
        return line.isText() && (which & kind);
    });
}

void Orders::setDays(int row, float days, PlacedRows placed)
{
    if (!at(row).code.isEmpty()) {
        (*this)[row].days = days;
        return;
    }
    const auto [from, to] = placed.first ? placed : PlacedRows{first, last};
    QList<int> drugs, meant;
    for (int each = from; each <= to; ++each) {
        const OrderLine &line = at(each);
        if (!line.isOralDrug() && !line.isRoutine() && !line.isRepeat()) continue;
        drugs += each;
        // A preset in one row has days of its own. One that was mistyped may turn out to be either.
        if (!placed.first || (line.days <= 0 && !line.isOralDrug())) continue;
        const bool isMistyped = line.days <= 0 && line.isUnknown;
        if (isMistyped || isLongTerm(line.days) == isLongTerm(days)) meant += each;
    }
    for (const int each : meant.isEmpty() ? drugs : meant) (*this)[each].days = days;
}
