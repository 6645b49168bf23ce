/*
 * Silences floating-point exceptions for a scope and turns the flags gathered there into C++
 * exceptions on request. kxFloatExceptionGuard saves the control word, masks and clears; Check
 * then looks the flags up in the errors table and throws through TranslateFloatException. Check
 * must come before the guard ends, since restoring the mask clears the flags.
 */
#include "misc/math/kxFloatExceptionGuard.h"

#include "platform/FloatingPoint.h"

namespace misc
{

namespace
{

using namespace platform::floatingPoint;

template <class Exception>
[[noreturn]] void Throw(const char* message)
{
    throw Exception(message);
}

// A flag of 0 never matches in Check, so the last three entries are reached by their code alone.
// With invalid and overflow both set, the earlier entry wins, and the clearing in
// TranslateFloatException drops the overflow too.
struct FloatError
{
    std::uint32_t code;
    std::uint32_t flag;
    void (*raise)(const char* message);
    const char* message;
};

// What Check reports comes in the order of its weight.
constexpr FloatError errors[] = {
    {0xC0000090, invalid, Throw<fe_invalid_operation>, "Invalid operation"},
    {0xC000008E, divideByZero, Throw<fe_divide_by_zero>, "Division by zero"},
    {0xC0000091, overflow, Throw<fe_overflow>, "Numeric overflow"},
    {0xC0000093, underflow, Throw<fe_underflow>, "Numeric underflow"},
    {0xC000008D, 0, Throw<fe_denormal_operand>, "Denormal operand"},
    {0xC000008F, 0, Throw<fe_inexact_result>, "Inexact result"},
    {0xC0000092, 0, Throw<fe_stack_check>, "Floating point stack exception"},
};

} // namespace

void TranslateFloatException(std::uint32_t code)
{
    platform::ClearFloatingPointFlags();
    for (const FloatError& error : errors)
        if (error.code == code)
            error.raise(error.message);
    throw fe_unknown("Floating point Unknown exception");
}

void MaskFloatExceptions(std::uint32_t bits)
{
    // Cleared first, so that no old flag is pending when its exception is unmasked.
    platform::ClearFloatingPointFlags();
    platform::SetFloatingPointControl(bits, exceptions);
}

void ResetFloatingPoint(std::uint32_t& saved)
{
    saved = platform::GetFloatingPointControl();
    MaskFloatExceptions(exceptions);
}

void RestoreFloatExceptionMask(const std::uint32_t& saved)
{
    MaskFloatExceptions(saved);
}

kxFloatExceptionGuard::kxFloatExceptionGuard(bool enable)
    : m_isEnabled(enable), m_isArmed(enable || !platform::AreFloatingPointExceptionsSilent())
{
    // Unarmed, m_saved stays 0 and must not be restored. With enable the guard arms even if
    // exceptions are silent already, to clear flags from before the scope.
    if (m_isArmed)
        ResetFloatingPoint(m_saved);
}

kxFloatExceptionGuard::~kxFloatExceptionGuard()
{
    if (m_isArmed)
        RestoreFloatExceptionMask(m_saved);
}

void kxFloatExceptionGuard::Check() const
{
    if (!m_isEnabled)
        return;
    const std::uint32_t flags = platform::GetFloatingPointFlags();
    for (const FloatError& error : errors)
        if (flags & error.flag)
            TranslateFloatException(error.code);
}

kxFloatingPointStateGuard::kxFloatingPointStateGuard() : m_saved(platform::GetFloatingPointControl()) {}

kxFloatingPointStateGuard::kxFloatingPointStateGuard(RoundToNearest) : kxFloatingPointStateGuard(0, rounding) {}

kxFloatingPointStateGuard::kxFloatingPointStateGuard(std::uint32_t value, std::uint32_t mask)
    : kxFloatingPointStateGuard()
{
    platform::SetFloatingPointControl(value, mask);
}

// Not a plain copy: the current environment is saved for the destructor before the other guard's
// is set.
kxFloatingPointStateGuard::kxFloatingPointStateGuard(const kxFloatingPointStateGuard& state)
    : kxFloatingPointStateGuard(state.m_saved, all)
{
}

kxFloatingPointStateGuard::~kxFloatingPointStateGuard()
{
    platform::SetFloatingPointControl(m_saved, all);
}

} // namespace misc
