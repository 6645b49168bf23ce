#pragma once

#include "misc/errors/kxException.h"

/// Errors of texts, streams, files, resources and cancelled operations, told apart by their code.
class kxmiscException : public misc::kxTypedException<kxmiscException>
{
public:
    explicit kxmiscException(std::uint32_t code, const misc::kxException* previous = nullptr);
};
