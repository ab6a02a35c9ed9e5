#include "reception/registration/residentnumber.h"

#include <algorithm>

int CheckResidentNumber(const QString &number)
{
    if (number.size() == 7) return NotChecked;
    const auto isDigit = [](QChar c) { return c >= '0' && c <= '9'; };
    if (number.size() != 13 || !std::all_of(number.begin(), number.end(), isDigit)) return NotValid;
    if (number.mid(2, 2).toInt() > 12 || number.mid(4, 2).toInt() > 31 || number[6] > '4') return NotValid;

    const auto digit = [&](int i) { return number[i].digitValue(); };
    int sum = 0;
    for (int i = 0; i < 12; ++i) sum += digit(i) * (i % 8 + 2); // 2 to 9, then from 2 again
    return (11 - sum % 11) % 10 == digit(12) ? Valid : NotValid;
}
