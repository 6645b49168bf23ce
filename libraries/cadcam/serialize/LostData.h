#pragma once

#include "misc/text/kxstring.h"

#include <cstdint>
#include <string>
#include <vector>

namespace cadcam
{

/// Says that a reader had to correct a stored value of an old tool to make a valid one of it.
struct LostDataRecord
{
    misc::kxstring name;
    std::string text;
    std::int32_t code = 0;
};

using LostDataList = std::vector<LostDataRecord>;

} // namespace cadcam
