#include "misc/math/Rounding.h"

#include <cmath>

namespace misc
{

double RoundToDecimals(double value, int decimals)
{
    // One digit more than asked for is scaled in front of the point, so that 5 is the half.
    const double scaled = value * std::pow(10.0, decimals + 1) + (value < 0 ? -5 : 5);
    return std::trunc(scaled / 10) / std::pow(10.0, decimals);
}

} // namespace misc
