#pragma once
#include "fee/slip.h"

#include <QStringList>

// A named set of orders, texts and diagnoses that the clinic keeps, typed as "*KEY" or "**KEY".
struct Routine {
    QString key, title, group;
    QList<SlipLine> lines; // texts first
    QStringList diagnoses;

    // Empty when there is no such routine. Throws DbError, as list() does.
    static Routine load(const QString &key);
    static QList<Routine> list(); // without their lines, by group
};
