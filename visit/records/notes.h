#pragma once
#include "foundation/settings.h"

#include <QList>
#include <QString>
#include <optional>

// A table of dated notes. All have the layout of the patient's history.
struct NoteTable {
    QString Class_Setup::*path;
    const char *name;
    const char *title;
    bool hidesLaterDays = false; // than that of the visit
};
inline constexpr NoteTable historyNotes{&Class_Setup::Path_History, "history", "History"};

// A dated note of a patient. Every change is stored at once, apart from the visit.
struct HistoryNote {
    static constexpr int mostBytes = 100;

    QString chtNo;
    QString ymd;
    int no = 0; // within the patient's day; 0 until it is stored
    QString text;
    QString stored = {}; // the text as it was read or written here
    const NoteTable *table = &historyNotes;

    // A new note gets the day's next number inside the write, so it never replaces another. An empty text
    // deletes the note. What another workstation wrote under its number meanwhile stays: a correction then
    // becomes a new note. Answers what stays so. Throws DbError, also for a text that is too long.
    std::optional<HistoryNote> store();
    static QList<HistoryNote> all(const QString &chtNo,
                                  const NoteTable &table = historyNotes); // oldest first
};

// Stores a note and brings the list that shows it up to date. False when that failed, and the user knows it.
bool keepNoteIn(QList<HistoryNote> &notes, HistoryNote note);
