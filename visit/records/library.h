#pragma once
#include <QList>
#include <QString>

// The diagnoses, or the fees and drugs, that the clinic keeps at hand, in groups of its own making.
struct Library {
    enum Kind { Diagnoses, Items };
    struct Entry {
        QString code, name;
        QString group; // the code of its group
    };
    QList<Entry> groups, entries; // by group and code

    static Library read(Kind kind); // throws DbError
};
