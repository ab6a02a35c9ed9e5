#pragma once
#include "visit/departments/labrecord.h"

#include <QSet>

// The items of the three departments, each under a heading row that holds its column titles. Beside an item
// stand the patient's results: that of the visit's day, and behind the normal values one for each other day,
// the newest first.
class LabItemSheet : public Sheet
{
public:
    enum Column { Name = 1, Result, Unit, Low, High, FirstOtherDay };

    void show(const QList<BoardItem> &items, const QList<LabRecord> &records, const QString &ymd);
    // Marks what the visit orders, and nothing else. Answers the first row that wasn't marked before, or 0.
    int mark(const QList<LabRecord> &ordered);

    const BoardItem *itemAt(int row) const;                             // null in a heading
    int headingOf(Board board) const { return headings_.value(board); } // 0 when it has no items

private:
    void addHeading(Board board, const QStringList &otherDays, const QString &ymd);
    void showOtherDay(const LabRecord &record, int column);
    void addResult(int row, int column, const QString &text);
    void showDetails(int row, const LabRecord *record);
    int rowOf(const LabRecord &record) const;

    QMap<int, BoardItem> items_; // by row
    QHash<QString, int> rowsByItem_;
    QMap<Board, int> headings_;
    QList<LabRecord> ofTheDay_;
    QSet<int> marked_;
};

// The same results as a list: department, day, and what was done on it.
class LabResultSheet : public Sheet
{
public:
    enum Column { Name = 1, Result, Exposures, Usage, Films };

    LabResultSheet();
    void show(const QList<LabRecord> &records);
};
