#pragma once

#include "misc/errors/kxException.h"
#include "misc/text/kxstring.h"

#include <string>

/// The message of a call that is refused; empty when it succeeds.
template <class Call>
std::string GetRefusal(Call call)
try
{
    call();
    return {};
}
catch (const misc::kxException& error)
{
    return misc::ToStdString(error.GetFullMessage());
}
