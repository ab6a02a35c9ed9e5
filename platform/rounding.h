#pragma once
#include <cmath>

// Money is rounded in more than one way. Each way has a name, and a rule says which one it means.

// To a whole number, a half going to the even neighbour: 2.5 is 2, 3.5 is 4.
inline double roundHalfEven(double value)
{
    const double whole = std::floor(value);
    const double rest = value - whole;
    if (rest != 0.5) return rest < 0.5 ? whole : whole + 1;
    return std::fmod(whole, 2) == 0 ? whole : whole + 1;
}

// A half goes up, on the number as single precision writes it: what lies beyond its 7 digits is no part of an
// amount. 1234.4999 is 1235, and at 2 decimals 6.4049999 is 6.41.
inline double roundHalfUp(double value, int decimals = 0)
{
    if (!(value > 0 && value < 1e7)) return std::trunc(value);
    double scale = 1;
    while (value * scale < 1e6) scale *= 10;
    const double digits = std::round(value * scale), step = std::pow(10, decimals);
    return scale <= step ? digits / scale : std::floor(digits / (scale / step) + 0.5) / step;
}

// Cut to a multiple of the step: 12,345 at 10 is 12,340.
inline double cutTo(double value, double step) { return std::trunc(value / step) * step; }
