#pragma once
#include "platform/database.h"

// Lays out, in a new database, the tables that no record class declares: those that are only queried, and
// those whose screens come later. A database is named by the number of the setting that holds its path;
// 0 is the settings database itself.
//
// A record class that takes a table over declares the same columns, and the table leaves layouts.cpp.
void createPlainTables(const Database &database, int setting);
bool hasPlainTables(int setting);
