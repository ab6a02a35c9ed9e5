#pragma once
#include <QString>

// The last of a resident number's 13 digits follows from the others.
enum { NotChecked = 0, Valid = 1, NotValid = 9 };
int CheckResidentNumber(const QString &number); // birth date and sex alone, 7 digits, are not checked
