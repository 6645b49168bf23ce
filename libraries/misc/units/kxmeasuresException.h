#pragma once

#include "misc/errors/kxException.h"

/// Errors of units, told apart by their code: 2141 for unknown units, 2146 for a pair of units
/// without a scale factor.
class kxmeasuresException : public misc::kxTypedException<kxmeasuresException>
{
public:
    explicit kxmeasuresException(std::uint32_t code, const misc::kxException* previous = nullptr);
};
