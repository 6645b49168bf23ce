/*
 * Pairs the codes of unit errors with their messages; "Unknown error." is the text for other
 * codes.
 */
#include "misc/units/kxmeasuresException.h"

namespace
{

constexpr misc::kxCodedMessage messages[] = {
    {2141, L"Unknown Units"},
    {2146, L"Undefined ScaleFactor"},
};

} // namespace

kxmeasuresException::kxmeasuresException(std::uint32_t code, const misc::kxException* previous)
    : kxTypedException(code, misc::FindCodedMessage(messages, code, L"Unknown error."), previous)
{
}
