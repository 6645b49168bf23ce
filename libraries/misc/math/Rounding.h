#pragma once

namespace misc
{

/// Half away from zero. Gives the double nearest to a decimal number that went through a float.
double RoundToDecimals(double value, int decimals);

} // namespace misc
