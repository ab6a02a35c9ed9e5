#include "reception/registration/residentnumber.h"

#include "platform/bytetext.h"

int CheckResidentNumber(const QString &number)
{
    if (number.size() == 7) return NotChecked;
    if (number.size() != 13 || !hasOnlyDigits(number)) return NotValid;
    if (number.mid(2, 2).toInt() > 12 || number.mid(4, 2).toInt() > 31 || number[6] > '4') return NotValid;

    const auto digit = [&](int i) { return number[i].digitValue(); };
    int sum = 0;
    for (int i = 0; i < 12; ++i) sum += digit(i) * (i % 8 + 2); // 2 to 9, then from 2 again
    return (11 - sum % 11) % 10 == digit(12) ? Valid : NotValid;
}
