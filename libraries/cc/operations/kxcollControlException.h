#pragma once

#include "misc/errors/kxException.h"

/// An error of the collision operations whose text follows from its code.
class kxcollControlException : public misc::kxTypedException<kxcollControlException>
{
public:
    enum Code : std::uint32_t
    {
        noSurfaces = 4000,
        tooManyCells = 4001,
        cellsDontCover = 4002,
        meshAllocationFailed = 4004,
        toolNotSet = 6501
    };

    explicit kxcollControlException(std::uint32_t code, const misc::kxException* previous = nullptr);
};
