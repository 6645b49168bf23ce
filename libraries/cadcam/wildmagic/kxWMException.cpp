/*
 * Looks up the text for a code in a fixed table and hands both, with the exception that came
 * before, to the typed base class.
 */
#include "cadcam/wildmagic/kxWMException.h"

namespace
{

constexpr misc::kxCodedMessage messages[] = {
    {0, L"Unknown exception."},
    {1, L"Index out of range in WMAdapter"},
    {2, L"Negative Polynom degree"},
    {7051, L"Division by zero in polynom"},
    {7052, L"Different dimmensions of input data in Approx"},
    {7053, L"Contour triangulation error"},
};

} // namespace

kxWMException::kxWMException(std::uint32_t code, const misc::kxException* previous)
    : kxTypedException(code, misc::FindCodedMessage(messages, code, L""), previous)
{
}
