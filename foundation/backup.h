#pragma once
#include <QString>
#include <functional>

// At the end of the day the databases of all departments are copied into a folder, one for odd and one for
// even days, so that two generations are kept. Only what changed is copied, whatever its year or month: a
// claim is corrected long after the visit.
//
// Asks first. The window shows the progress. What could not be copied is told at the end, and also when a
// year's or month's file has become smaller: its old copy is kept then, under a name with the date.
void BackupDatabases(const std::function<void(const QString &)> &progress);
