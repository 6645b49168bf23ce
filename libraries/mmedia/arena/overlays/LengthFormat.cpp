#include "mmedia/arena/overlays/LengthFormat.h"

#include "misc/text/NumberText.h"
#include "mmedia/scene/kxSceneSettings.h"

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
    for (const double bound : {0.010001, 0.100001, 1.000001})
        format.decimals += length <= bound;
    format.decimals += isInInches && length <= 10.000001;
    return format;
}

kxstring LengthFormat::Format(float length) const
{
    return misc::ToString(unit == L"m" ? length / 1000 : length, static_cast<unsigned short>(decimals));
}

} // namespace mmedia
