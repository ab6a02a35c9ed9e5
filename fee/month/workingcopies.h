#pragma once
#include "foundation/settings.h"
#include "platform/failure.h"
#include "platform/longrun.h"

#include <QDateTime>

// Claims are made from copies in the department's claims folder, so that a run over a month keeps no doctor
// from saving, and sees the month as it was at one moment.

// "dayask2602" in the claims folder. Throws Failure when the department has none.
QString workingPath(const Class_Setup &setup, const QString &name);

bool databaseExists(const QString &path);    // Database would read a missing month as an empty one
QDateTime databaseTime(const QString &path); // when it was last changed; invalid without a file
bool isSamePath(const QString &pathA, const QString &pathB);
bool SameFile(const QString &pathA, const QString &pathB); // both exist, with the same time and length
// Throws the Failure that the list is to be read anew, when the month was written to since it was copied.
void requireCurrent(const QString &source, const QString &copy);
Failure changedSinceRead();

// These throw a Failure that names the file. An earlier copy stays until the new one is complete.
void makeCopy(const QString &source, const QString &copy, LongRun &run);
void refreshCopy(const QString &source, const QString &copy, LongRun &run); // unless it is the SameFile
// A month in which nothing was stored has no file, and then no copy either.
void refreshMonthCopy(const QString &source, const QString &copy, LongRun &run);
