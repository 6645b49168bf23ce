/*
 * Pairs each error code with its text and looks the text up when an exception is built, so a new
 * code needs its own row in the table.
 */
#include "cadcam/approximations/kxtoolapproximationException.h"

namespace
{

constexpr misc::kxCodedMessage messages[] = {
    {kxtoolapproximationException::invalidArborProfile, L"Invalid Arbor Profile"},
    {kxtoolapproximationException::unhandledGenericExtrudedTool, L"Couldn't handle kxGenericExtrudedTool object"},
};

} // namespace

kxtoolapproximationException::kxtoolapproximationException(std::uint32_t code, const misc::kxException* previous)
    : kxTypedException(code, misc::FindCodedMessage(messages, code, L"Unknown error."), previous)
{
}
