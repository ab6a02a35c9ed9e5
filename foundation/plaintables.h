#pragma once
#include "foundation/setting.h"
#include "platform/database.h"

// Lays out, in a new database, the tables that no record class declares: those that are only queried, and
// those whose screens come later. A database is named by the setting that holds its path.
//
// A record class that takes a table over declares the same columns, and the table leaves layouts.cpp.
void createPlainTables(const Database &database, Setting setting);
bool hasPlainTables(Setting setting);

constexpr Setting settingsDb{}; // no setting names the database of the settings themselves
