#pragma once
#include <QString>

// Codes, chart numbers and paths are the same in any case, as they are to the databases.
inline bool sameText(const QString &a, const QString &b) { return a.compare(b, Qt::CaseInsensitive) == 0; }
