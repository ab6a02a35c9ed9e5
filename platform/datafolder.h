#pragma once
#include <QString>

// A folder in which several workstations share databases.

// Why a save there would not be whole or would not be seen by the others, with what to mount instead, in the
// user's words. Empty for a folder that is fit.
QString whyUnfit(const QString &folder);
// The same for a folder without links in its path, by a table of mounts in the form of /proc/mounts.
QString whyUnfit(const QString &folder, const QByteArray &mounts);

// A save over several databases lists their journals in a file like CHART2603.mdb-mj1A2B3C9D4, and a
// workstation that dies may leave it behind. Removes those that have nothing to say any more.
void removeSpentJournalLists(const QString &folder);
