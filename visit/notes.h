#pragma once
#include <QList>
#include <QString>

// A dated note of the patient's history. Every change is stored at once, apart from the visit.
struct HistoryNote {
    static constexpr int mostBytes = 100;

    QString chtNo;
    QString ymd;
    int no = 0; // within the patient's day; 0 until it is stored
    QString text;
    QString stored = {}; // the text as it was read or written here

    // A new note gets the day's next number inside the write, so it never replaces another. An empty text
    // deletes the note. What another workstation wrote under its number meanwhile stays: a correction then
    // becomes a new note. Throws DbError, also for a text that is too long.
    void store();
    static QList<HistoryNote> all(const QString &chtNo); // oldest first
};
