#pragma once
#include "foundation/setting.h"
#include "platform/database.h"

#include <map>

// Fills the databases of a new clinic from its texts. What is wrong in one is a Failure with file and line.

using SettingTexts = std::map<Setting, QString>;

// A crash leaves an unfinished clinic that nobody uses, so nothing waits for the disk.
Database inHaste(const Database &database);

// Of every file in the folder: dis.tsv fills the table dis of the database called DIS, select.medi.tsv the
// table medi of SELECT. Its first line names the columns.
void fillTables(const QString &folder, const QStringList &databases);
// The heads of the sample clinic's files say what the fields of these are.
void fillMaster(const QString &items, const QString &rates, const SettingTexts &settings);
void fillRoutines(const QString &file, const SettingTexts &settings);
