#pragma once

#include "misc/errors/kxException.h"

/// Why solid objects can't be made, combined or cast.
class kxSolidAdaptersException final : public misc::kxTypedException<kxSolidAdaptersException>
{
public:
    enum Code : std::uint32_t
    {
        invalidObject = 6300,
        notConvex = 6301,
        rotated = 6302
    };

    explicit kxSolidAdaptersException(std::uint32_t code, const misc::kxException* previous = nullptr);
};
