#pragma once
#include <QList>
#include <QString>

class Database;

// What the clinic keeps at hand to pick from: lines for the history and phrases for the slip, each under an
// abbreviation; diagnoses, and fees and drugs, in groups of its own making.
struct Library {
    enum Kind { HistoryLines, Phrases, Diagnoses, Items };
    static constexpr Kind kinds[] = {HistoryLines, Phrases, Diagnoses, Items};
    struct Layout {
        const char *title, *table;
        bool hasGroups;
        int codeBytes, nameBytes;
    };
    static const Layout &layout(Kind kind);

    static constexpr char heads[] = "*"; // the group in which the groups themselves stand
    struct Entry {
        QString code, name;
        QString group; // the code of its group
        bool isGroup() const { return group == heads; }
    };
    QList<Entry> groups, entries; // by group and code

    static Library read(Kind kind); // throws DbError
    static void createTables(const Database &database);
};
