#pragma once
#include <QString>
#include <functional>

// At the end of the day the databases of all departments are copied into a folder, one for odd and one
// for even days, so that two generations are kept. Only what changed is copied, and of the families with a
// file a year or month the present one.
//
// Asks first. The window shows the progress. What could not be copied is told at the end.
void BackupDatabases(const std::function<void(const QString &)> &progress);
