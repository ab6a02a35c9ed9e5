#pragma once
#include "visit/visit.h"

#include <QStringList>

// A named set of orders, texts and diagnoses that the clinic keeps, typed as "*KEY" or "**KEY".
struct Routine {
    QString key, title, group;
    QList<SlipLine> lines; // texts first
    QStringList diagnoses;
    QStringList diagnosisNames = {};
    bool isEmpty() const { return lines.isEmpty() && diagnoses.isEmpty(); }

    // Empty when there is no such routine. Throws DbError, as list() does.
    static Routine load(const QString &key);
    static QList<Routine> list(); // without their lines, by group

    static constexpr int mostDiagnoses = 6, keyLength = 6, groupLength = 2;
    // Whether a new routine may have this key: the slip must take it after "*" and after "**".
    static bool isKey(const QString &key);

    // A visit on its way to being the routine of this key, title and group.
    struct Draft {
        Class_Slip slip;
        Class_ChtDisease diseases;
        QStringList leftOut; // names of the lines and diagnoses for which a routine has no room
        // The visit's own rows for afterwards: one that stood for the former routine would now order more.
        QList<OrderLine> visitRows;
    };
    Draft draft(const Visit &visit) const; // throws whatever breaks off its price

    // Each replaces or removes all that stands under the key, or nothing. Throws DbError.
    static void store(const Draft &draft);
    static void remove(const QString &key);
};
