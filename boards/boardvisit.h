#pragma once
#include "foundation/messages/waitmessage.h"
#include "visit/departments/labrecord.h"

// The visit lists, of that day's year, of the clinic's departments that send their orders to this board.
QStringList visitListsOf(Board board, const QString &ymd);

// One patient's orders of a day at a board, with a cell for each result.
class BoardVisit : public Sheet
{
public:
    enum Column { Name = 1, Result, FirstDetail }; // unit and normal values, films, or dose and usage

    explicit BoardVisit(Board board);

    void read(const QString &chtNo, const QString &ymd); // no chart number: nobody. Throws DbError
    void follow();     // the orders as they are by now; what was typed stays. Throws DbError
    void noteOrders(); // the user sees those that are shown
    bool isAwaited(int row) const;
    int firstAwaited() const;       // the first row without a result, or 1
    QList<LabRecord> typed() const; // the orders whose results were entered since, with these
    bool hasTyped() const { return !typed().isEmpty(); }
    // On an earlier day, while an order of today still waits for one. Throws DbError.
    bool replacesPastResult() const;
    bool awaitsResults() const; // there are orders, and not one of them has a result

    // What others have done meanwhile is told once, and is about this row.
    struct Meanwhile : Failure {
        Meanwhile(int row, const QString &text) : Failure(text), row(row) {}
        int row;
    };
    // Stores the results that were typed and this board's state of the visit, both or neither. Answers what
    // the other workstations are to be told: nothing when no visit was sent here. Throws Failure.
    enum Step { Done, Confirmed, Ordered }; // the last one by itself, when a result was taken back
    QList<WaitPayMessage> finish(Step step);

private:
    void show(const QList<LabRecord> &records);
    QStringList detailsOf(const LabRecord &record) const;
    void follow(QList<LabRecord> now);
    void tellOfNewOrders();
    void tellOfColleague(const Database &department);
    QList<WaitPayMessage> moveOn(const QList<Database> &lists, Step step) const;

    const Board board_;
    QString chtNo_, ymd_;
    QList<LabRecord> records_;
    QStringList known_; // the orders that the user has seen, by their keys
};
