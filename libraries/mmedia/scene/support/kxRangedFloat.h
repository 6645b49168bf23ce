#pragma once

#include "misc/errors/kxRangeException.h"

namespace mmedia
{

/// A setting with bounds.
struct kxRangedFloat
{
    float Minimum = 0;
    float Maximum = 1;
    float Value = 0;

    /// misc::kxRangeException outside the bounds; the value stays.
    void Set(float value)
    {
        if (!(value >= Minimum && value <= Maximum))
            throw misc::kxRangeException<float>(Minimum, Maximum, value, 0);
        Value = value;
    }
};

} // namespace mmedia
