/*
 * Finds the text for an error code and passes both to the base class with the previous exception;
 * a code missing from the table, such as 6303, gets "Unknown error."
 */
#include "solid/adapters/kxSolidAdaptersException.h"

namespace
{

constexpr misc::kxCodedMessage messages[] = {
    {kxSolidAdaptersException::invalidObject, L"At least one of the objects is invalid."},
    {kxSolidAdaptersException::notConvex, L"At least one of the objects is not convex."},
    {kxSolidAdaptersException::rotated, L"At least one of the objects is rotated, and must not be."}};

} // namespace

kxSolidAdaptersException::kxSolidAdaptersException(std::uint32_t code, const misc::kxException* previous)
    : kxTypedException(code, misc::FindCodedMessage(messages, code, L"Unknown error."), previous)
{
}
