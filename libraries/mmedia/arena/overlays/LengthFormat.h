#pragma once

#include "mmedia/scene/SceneTypes.h"

namespace mmedia
{

/// How the scale bar and the grid write lengths of about one size.
struct LengthFormat
{
    /// "mm", "m", "in" or nothing.
    kxstring unit;
    int decimals = 1;

    /// The setting is a scene's measurement unit.
    static LengthFormat For(float length, std::uint32_t unitSetting);

    /// Without the unit.
    kxstring Format(float length) const;
};

} // namespace mmedia
