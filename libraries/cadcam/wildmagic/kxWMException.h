#pragma once

#include "misc/errors/kxException.h"

/// Errors of the calculations that Wild Magic does, told apart by their code.
class kxWMException : public misc::kxTypedException<kxWMException>
{
public:
    explicit kxWMException(std::uint32_t code, const misc::kxException* previous = nullptr);
};
