/*
 * Supplies the texts of the collision core's errors and turns the kernel's failures into
 * CollCoreException. RethrowKernelFailure tries one kernel type after another on the exception
 * being handled; the first that fits is thrown on with code 7000 and a fixed text. What fits none
 * leaves unchanged.
 */
#include "cc/primitives/kxcollCoreException.h"

#include "cc/prof/ProfExceptions.h"

namespace
{

constexpr misc::kxCodedMessage messages[] = {
    {kxcollCoreException::determinantsFailed, L"Internal Error: All determinants of triangle failed."},
    {kxcollCoreException::collisionCore, L"Collision core exception"},
    {kxcollCoreException::lineCylinderCollision, L"collCore line cylinder collision error"},
    {kxcollCoreException::splitOverflow, L"split no overflow"},
    {kxcollCoreException::toolDefinedWrong, L"tool is defined wrong"},
    {kxcollCoreException::profileTooShort, L"Internal Error: Error on the offseted profile , number of points < 2 "},
    {kxcollCoreException::toolHasGaps, L"Internal Error: The tool can not have gaps!!! "},
};

// Returns normally when the current exception isn't a Failure, so that the next type can be tried.
template <class Failure>
void TranslateCurrent(const wchar_t* message)
{
    try
    {
        // Throws the exception being handled by the caller once more, only to let the handlers
        // below test its type. Without such an exception the program would be terminated.
        throw;
    }
    catch (const Failure&)
    {
        throw cc::CollCoreException(kxcollCoreException::collisionCore, message);
    }
    catch (...)
    {
    }
}

} // namespace

// A code that isn't in the table gets the text for an unknown error.
kxcollCoreException::kxcollCoreException(std::uint32_t code, const misc::kxException* previous)
    : kxTypedException(code, misc::FindCodedMessage(messages, code, L"Unknown error."), previous)
{
}

void cc::RethrowKernelFailure()
{
    // The base of a family comes after what derives from it.
    TranslateCurrent<prof::NichtAlsHohlWerkzeugTeilMoeglichFehler>(L"Hollow tool could not be created.");
    TranslateCurrent<prof::HohlWerkzeugTeilFehler>(L"Invalid hollow tool part.");
    TranslateCurrent<prof::BewegungsFehler>(L"Invalid move.");
    TranslateCurrent<prof::DecreaseIntervalMayHelpFehler>(L"Interval might be too big.");
    TranslateCurrent<prof::TranslationsFehler>(L"Cannot translate tool.");
    TranslateCurrent<prof::DreiecksFehler>(L"Invalid triangle operation.");
    TranslateCurrent<prof::KantenFehler>(L"Invalid edge.");
    TranslateCurrent<prof::MathFehler>(L"Invalid arithmetic operation.");
    TranslateCurrent<prof::TippunktFehler>(L"Invalid tip point.");
    TranslateCurrent<prof::WerkzeugFehler>(L"Cannot complete operation with specified tool.");
    TranslateCurrent<prof::SimplexFehler>(L"Simplex error.");
    TranslateCurrent<prof::MotionFehler>(L"Motion error.");
    // After the failed attempts the original exception is current again, and goes on with its own
    // type.
    throw;
}
