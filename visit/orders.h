#pragma once
#include "fee/slip.h"
#include "foundation/records/masters.h"
#include "platform/sheet.h"

#include <functional>

// What the fee and drug master says about an ordered item on the day of the visit.
struct OrderItem {
    QString claimCode;
    float material = 0, procedure = 0, general = 0, accident = 0, car = 0; // prices; general: uninsured
    int itemClass = 0, modifier = 0, receiptGroup = 0, priceType = 0;
    QString unit; // or a rule for the dose
    int narcotic = 0;
    QString validUntil, perWeek, perMonth; // the insurer's conditions
    QString koreanName;
    int customary = 0;
    QString percentAdjust; // added to the price of a scored fee

    OrderItem() = default;
    explicit OrderItem(const Class_Medi &item);
    bool isOralDrug() const;
    bool isForInsurer() const; // a licence, a receipt's number: what is typed as its name is claimed
    bool isNote() const;       // for pharmacy or insurer: its name is a text that the doctor words
    bool operator==(const OrderItem &) const = default;
};

// The departments that work on a doctor's orders, each at a board of its own.
enum class Board { None, Lab, Xray, Physiotherapy };
Board boardOf(const QString &code);

// As much of an order's name as a slip has room for. A strength that is cut is another one, so it stays out.
QString slipName(const QString &name);

// One row of a slip: an order, a text, or the shorthand for several orders.
//
//     AMX500    an item of the master. A mark may follow: "+" the patient pays and nothing is claimed, "-"
//               the same and hidden, "*" the patient pays all of a prescribed drug
//     -L0102    an item of a department: kind, group and number; -L01 is the whole group
//     **COLD    a routine, and ++20260105 an earlier visit: they stay one row and are expanded for the claim
//     (none)    a text: "^" begins a finding, "~" a pre-exam answer, anything else is a symptom
struct OrderLine {
    QString code;
    QString name;
    float dose = 0; // of a day; 0 is an empty cell
    float days = 0;
    QString usage;
    bool notClaimed = false; // only left out of the claim
    enum Writer { Doctor, Patient, Unknown };
    Writer writer = Doctor; // of a text: the patient's are his pre-exam answers; a stored one doesn't tell
    bool isUnknown = false; // nobody knows the code: it is no order until it is corrected, and never stored
    OrderItem item;

    OrderLine() = default;
    explicit OrderLine(const SlipLine &line);
    SlipLine slipLine() const;

    bool isBlank() const { return code.isEmpty() && name.isEmpty(); }
    bool isText() const { return code.isEmpty() && !name.isEmpty(); }
    bool isShorthand() const { return code.startsWith('-') || code.startsWith('*') || code.startsWith('+'); }
    bool isUncovered() const { return code.endsWith('+') || code.endsWith('-'); }
    bool isRoutine() const { return code.startsWith("**"); }
    bool isRepeat() const { return code.startsWith("++"); }
    Board board() const;
    // An unknown code is taken for the drug that most of them are, unless it names a department's item.
    bool isOralDrug() const { return item.isOralDrug() || (isUnknown && boardOf(code) == Board::None); }
    Tone tone() const;
    QString word() const; // its kind in two syllables, for the row's head
    bool operator==(const OrderLine &) const = default;
};

// What a row's colour and the word before it say: its kind of order, a billing mark before all.
struct OrderKind {
    Tone tone = Tone::Plain;
    QString word;
    static OrderKind of(const QString &code, int itemClass);
};

// The columns in which a doctor types. The others show what the master says.
namespace OrderColumn
{
enum { Code = 1, Name, Dose, Days, Usage, NotClaimed };
}

// Item classes that are deleted together, with their name in the question: all infusions are one.
struct ClassGroup {
    int from = 0, to = 0;
    QString name;
    static ClassGroup of(int itemClass);
};

// Of tablets that are taken for good, and not for a cold.
inline bool isLongTerm(float days) { return days >= 14; }

// The rows that a preset or an earlier visit has filled: the keys then wait for the days of these drugs.
struct PlacedRows {
    int first = 0, last = 0;
};

// The rows of a slip as they stand on screen. Row 1 is the head of the visit, orders have the rows 2 to
// 261, and rows in between may be empty. Deleting empties a row and never moves the others.
class Orders
{
public:
    static constexpr int first = 2, last = 261;

    // The last row to show: an empty one after the last order, while there is room.
    int lastRow() const;
    const OrderLine &at(int row) const; // an empty one where there is nothing
    OrderLine &operator[](int row);
    int nextFree() const;           // after the last order; last + 1 when there is no room
    QList<OrderLine> lines() const; // without the empty rows
    void setLines(const QList<OrderLine> &lines);
    bool hasReferences() const; // a row stands for a routine or an earlier visit
    int firstUnknown() const;   // 0 when there is none

    void clear(int row);
    void clear() { rows_.clear(); }
    // Makes an empty row and moves the others down. False, and nothing done, when the slip is full.
    bool insert(int row);

    // ---- the commands of the slip's menus
    enum class Mark { Uncovered, UncoveredHidden, NotClaimed, Normal, PatientPaysAll };
    bool mark(int row, Mark mark);      // false, and nothing done, when the stored code has no room for it
    void clearOrders(int from = first); // texts stay
    void clearClass(int row);           // all orders of the row's ClassGroup
    enum Text { Symptom = 1, Finding = 2, PreExam = 4, AllTexts = 7 };
    void clearTexts(int which);
    // For the row's order; on an empty row for all oral drugs, routines and repeats. Of those just placed, a
    // number for good is for the regular tablets and a smaller one for the cold, as long as there are such.
    void setDays(int row, float days, PlacedRows placed = {});

    bool operator==(const Orders &other) const { return lines() == other.lines(); }
    bool standsAs(const Orders &other) const { return rows_ == other.rows_; } // row by row

private:
    void clearIf(int from, const std::function<bool(const OrderLine &)> &which);
    QList<OrderLine> rows_;
};
