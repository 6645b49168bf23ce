#pragma once

#include "misc/errors/kxException.h"

/// Errors of geometry, tools, toolpaths and meshes, told apart by their code.
class kxcadcamException : public misc::kxTypedException<kxcadcamException>
{
public:
    explicit kxcadcamException(std::uint32_t code, const misc::kxException* previous = nullptr);
};
