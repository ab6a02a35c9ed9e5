#pragma once
#include "visit/itemlookup.h"
#include "visit/pastvisits.h"

// What the window does after an entry.
struct EntryResult {
    // A choice that only a window can offer. It shows the dialog and enters what was picked in the same
    // cell, as if it had been typed; cancelled, it does nothing.
    enum Dialog { None, Items, Usage, XrayMethods };

    int row = 0, column = 0; // the cell to go to
    Dialog dialog = None;
    int firstChanged = 0, lastChanged = 0; // rows; 0 when the slip stayed as it was
    QString note = {};                     // a line for the patient's history, typed as "/..."
    QStringList unknown = {};              // codes that stand for nothing, or no longer do
    QString refused = {};                  // why nothing was entered
    PlacedRows placed = {};
};

// Understands what is typed into the slip, without a window. The grid calls enter() when Enter is pressed
// in a cell; menus, lists and other panes call it to bring in a code as if it had been typed. Diagnoses
// that come with an order go into the visit's diagnoses. An entry never overwrites orders in other rows:
// they move down. A code that nobody knows stands in its row until it is corrected, and what is typed behind
// it is the right one's; it never takes the place of an order.
//
//     code    a code of the master; a diagnosis code; "?" to pick one; "-L0102" a department's item;
//             "*COLD" a routine's orders, "**COLD" the routine as one row; "+05", "+0105" or "+260105" the
//             orders of an earlier visit, "++05" that visit as one row; nothing empties the row
//     name    a text, or its abbreviations; codes with blanks between them and "/" at the end; "/..." a note.
//             A code in a free row, or right behind what stands there, is the next order, also when its keys
//             were pressed in Hangul
//     dose    a number, on an empty row for all oral drugs above; "*2", "+1", "-1" or "/2" changes theirs
//     days    the same; on an empty row also a code
//     usage   a code, on an empty row for the drugs above without one; "." to pick it, ".3" the third of
//             the clinic's own; side and method of an X-ray, "?" to pick them; or the next order
class OrderEntry
{
public:
    // While the screens are protected, a protected visit is not repeated: that would show its orders. Where
    // the keys were led behind what was placed, a number in an empty row is for that alone.
    explicit OrderEntry(Visit &visit, Visit::Screens screens = Visit::Screens::Open, PlacedRows placed = {})
        : visit_(visit), screens_(screens), placed_(placed)
    {
    }

    // Throws DbError; the visit is then as it was. What was picked from a list of usages also stands in
    // `given`.
    EntryResult enter(int row, int column, const QString &typed, const GivenValues &given = {});

    // Where Enter leads from a cell that holds what was in it before.
    static EntryResult pass(const Visit &visit, int row, int column);

    // Takes a line of the patient's past over into the next free row: a visit with all its orders or, by
    // reference, as one row; else the line alone.
    EntryResult repeat(const PastLine &line, bool asOneRow = false);

    // The items that a department's own window returned take the place of its earlier orders.
    struct Returned {
        QString code, name;
        GivenValues values;
        bool notClaimed = false;
    };
    EntryResult replaceBoard(Board board, const QList<Returned> &items);

private:
    template <class Step> EntryResult carryOut(Step step);
    Visit &visit_;
    Visit::Screens screens_;
    PlacedRows placed_;
};
