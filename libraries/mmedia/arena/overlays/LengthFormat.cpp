/*
 * Picks a unit and a number of decimals for a typical length, then writes single lengths with that
 * choice, so that numbers shown together look alike.
 */
#include "mmedia/arena/overlays/LengthFormat.h"

#include "misc/text/NumberText.h"
#include "mmedia/scene/kxSceneSettings.h"

#include <cmath>

namespace mmedia
{

LengthFormat LengthFormat::For(float length, std::uint32_t unitSetting)
{
    constexpr float longestInMillimetres = 10000;
    const bool isInInches = unitSetting == kxSceneSettings::inches;
    LengthFormat format{L"mm"};
    if (unitSetting == kxSceneSettings::unknown)
        format.unit.clear();
    else if (isInInches)
        format.unit = L"in";
    else if (length > longestInMillimetres)
        format.unit = L"m";
    // Each bound that is not exceeded adds a decimal to the initial one: 5 keeps 1, and 0.05 gets
    // 3. The bounds lie a little above round values, so that 0.1 with a rounding error still
    // counts.
    for (const double bound : {0.010001, 0.100001, 1.000001})
        format.decimals += length <= bound;
    format.decimals += isInInches && length <= 10.000001;
    return format;
}

kxstring LengthFormat::Format(float length) const
{
    // Longer numbers leave the disc of the scale bar.
    constexpr double leastWithoutDecimals = 9999.95, leastPowerOfTen = 999999.5;
    const double number = unit == L"m" ? length / 1000 : length;
    // From 9999.95 on, one decimal would round up to 10000.0.
    if (number < leastWithoutDecimals || !std::isfinite(number))
        return misc::ToString(number, static_cast<unsigned short>(decimals));
    if (number < leastPowerOfTen)
        return misc::ToString(std::int64_t(std::round(number)));
    // 9.95 becomes 10.0, and so belongs to the next power.
    const double exponent = std::floor(std::log10(number / 0.995));
    // 1234567 becomes 1.2e6.
    return misc::ToString(number / std::pow(10, exponent), 1) + L"e" + misc::ToString(int(exponent));
}

} // namespace mmedia
