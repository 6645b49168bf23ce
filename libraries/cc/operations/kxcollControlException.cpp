/*
 * Pairs the codes of collision errors with their texts, so that whoever throws passes just a code
 * and, if there is one, the exception that came before.
 */
#include "cc/operations/kxcollControlException.h"

namespace
{

// A new code needs a row here as well as in the enum, or its text falls back to "Unknown error."
constexpr misc::kxCodedMessage messages[] = {
    {kxcollControlException::noSurfaces, L"No surfaces for collision checking are found."},
    {kxcollControlException::tooManyCells, L"Internal Error. Number of cubicles are more than allowed"},
    {kxcollControlException::cellsDontCover,
     L"Internal Error. Cubicles for collision checking do not cover the whole area."},
    {kxcollControlException::meshAllocationFailed, L"Internal Error. Unknown exception by allocating memory for mesh"},
    {kxcollControlException::toolNotSet, L"kxTool must be set before setting toolinfo"},
};

} // namespace

kxcollControlException::kxcollControlException(std::uint32_t code, const misc::kxException* previous)
    : kxTypedException(code, misc::FindCodedMessage(messages, code, L"Unknown error."), previous)
{
}
