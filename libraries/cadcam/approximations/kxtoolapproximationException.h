#pragma once

#include "misc/errors/kxException.h"

/// An error of the profiles and meshes of tools whose text follows from its code.
class kxtoolapproximationException : public misc::kxTypedException<kxtoolapproximationException>
{
public:
    enum Code : std::uint32_t
    {
        invalidArborProfile = 2145,
        unhandledGenericExtrudedTool = 2176
    };

    explicit kxtoolapproximationException(std::uint32_t code, const misc::kxException* previous = nullptr);
};
