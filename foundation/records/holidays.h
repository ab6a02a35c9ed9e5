#pragma once
#include <QString>

// The days on which the fee schedule grants the holiday surcharge, besides Sundays.
// When a program starts. False when they can't be read; the user was told. Where the settings name no holiday
// database every day is an ordinary one.
bool LoadHolidays();
bool IsHoliday(const QString &ymd); // with or without dashes
