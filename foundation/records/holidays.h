#pragma once
#include <QString>

// The days on which the fee schedule grants the holiday surcharge, besides Sundays.
void LoadHolidays(); // when a program starts; without a holiday database every day is an ordinary one
bool IsHoliday(const QString &ymd); // with or without dashes
