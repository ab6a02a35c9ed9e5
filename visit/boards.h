#pragma once
#include "foundation/records/xraymethods.h"
#include "foundation/settings.h"
#include "visit/orders.h"

#include <optional>

// An item of the laboratory, X-ray or physiotherapy, ordered as "-L0102": kind, group 01, number 02.
struct BoardItem {
    Board board = Board::None;
    QString group, no;
    bool isHead = false; // names its group; billed only as a laboratory's panel, by its own number
    QString fee;         // its code in the fee and drug master
    QString name, unit;
    QString usage; // of physiotherapy; of a test its lowest normal value
    QString limit; // how long a treatment takes; of a test its highest normal value

    QString code() const { return codeOf(board, group, no); }
    static QString codeOf(Board board, const QString &group, const QString &no);
};

// How an X-ray is taken: its usage "3A1" is the side (0 none, 1 left, 2 right, 3 both, 4 more for a
// retake) and a method, and the clinic's table says how many exposures and films that makes at the
// patient's age.
struct XrayUse {
    struct Film {
        QString fee;
        int count = 1;
    };
    int exposures = 1;
    bool retake = false;
    QList<Film> films;
};

constexpr Board allBoards[] = {Board::Lab, Board::Xray, Board::Physiotherapy};
QString boardPath(Board board,
                  const Class_Setup &setup =
                      Settings::current()); // its database; empty when the clinic has no such department

// What the departments offer, as their set-up tables have it. Read when it is first needed.
class BoardItems
{
public:
    // Of the department at work. Throws DbError.
    static const BoardItems &current();

    const QList<BoardItem> &all() const { return items_; } // by department and group, heads first
    // The item that an order names, or the first of its group.
    const BoardItem *find(const QString &orderCode) const;
    // The items that it is billed as: a group's code stands for all of them.
    QList<const BoardItem *> billed(const QString &orderCode) const;
    bool isFeeOf(Board board, const QString &fee) const;
    bool has(Board board) const;
    // Nothing when the table doesn't know the method.
    const XrayMethod *method(const QString &group, const QString &no, const QString &usage) const;
    std::optional<XrayUse> xrayUse(const BoardItem &item, const QString &usage, float age) const;
    // The same in words, for an X-ray that was ordered as the department's item or by its fee.
    QString filmText(const QString &orderCode, const QString &usage, float age) const;

private:
    QList<BoardItem> items_;
    QList<XrayMethod> methods_;
};
