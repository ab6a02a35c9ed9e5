#pragma once
#include "foundation/setting.h"
#include "platform/database.h"

// Lays out, in a new database, the tables that no record class declares: those that are read and written by
// queries alone. A database is named by the setting that holds its path.
void createPlainTables(const Database &database, Setting setting);
bool hasPlainTables(Setting setting);

constexpr Setting settingsDb{}; // no setting names the database of the settings themselves
