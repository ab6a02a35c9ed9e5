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

// Cut to a multiple of the step: 12,345 at 10 is 12,340.
inline double cutTo(double value, double step) { return std::trunc(value / step) * step; }
