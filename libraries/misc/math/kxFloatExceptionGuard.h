#pragma once

#include <cstdint>
#include <exception>
#include <string>

/// Guards of the calling thread's floating-point environment. Exceptions are never delivered in
/// the middle of a calculation, where code without clean-up would be torn apart: guarded code asks
/// for them when it has its result.
namespace misc
{

class float_exception : public std::exception
{
public:
    explicit float_exception(const char* message) : m_message(message) {}
    const char* what() const noexcept override { return m_message.c_str(); }

private:
    std::string m_message;
};

// clang-format off
class fe_denormal_operand : public float_exception { using float_exception::float_exception; };
class fe_divide_by_zero : public float_exception { using float_exception::float_exception; };
class fe_inexact_result : public float_exception { using float_exception::float_exception; };
class fe_invalid_operation : public float_exception { using float_exception::float_exception; };
class fe_overflow : public float_exception { using float_exception::float_exception; };
class fe_stack_check : public float_exception { using float_exception::float_exception; };
class fe_underflow : public float_exception { using float_exception::float_exception; };
class fe_unknown : public float_exception { using float_exception::float_exception; };
// clang-format on

/// Clears the pending flags and throws the exception of a code from 0xC000008D to 0xC0000093;
/// fe_unknown for any other.
[[noreturn]] void TranslateFloatException(std::uint32_t code);

/// Silences the exceptions whose bits are set, lets the host's handlers see the others, and clears
/// the pending flags.
void MaskFloatExceptions(std::uint32_t bits);
/// Silences all exceptions, clears the pending flags and keeps the control word for
/// RestoreFloatExceptionMask.
void ResetFloatingPoint(std::uint32_t& saved);
void RestoreFloatExceptionMask(const std::uint32_t& saved);

/// For its scope, floating-point exceptions interrupt nothing, whatever the host has set.
class kxFloatExceptionGuard
{
public:
    /// With enable, Check reports what went wrong in the scope.
    explicit kxFloatExceptionGuard(bool enable);
    ~kxFloatExceptionGuard();
    kxFloatExceptionGuard(const kxFloatExceptionGuard&) = delete;
    kxFloatExceptionGuard& operator=(const kxFloatExceptionGuard&) = delete;

    /// Throws the float_exception of an invalid operation, a division by zero, an overflow or an
    /// underflow since the guard was made or last checked.
    void Check() const;

private:
    std::uint32_t m_saved = 0;
    bool m_isEnabled;
    bool m_isArmed;
};

/// Restores exception masks, rounding and the treatment of denormal numbers at the end of a scope.
class kxFloatingPointStateGuard
{
public:
    struct RoundToNearest
    {
    };

    kxFloatingPointStateGuard();
    explicit kxFloatingPointStateGuard(RoundToNearest);
    /// Sets the bits of the control word that the mask selects.
    kxFloatingPointStateGuard(std::uint32_t value, std::uint32_t mask);
    /// Goes back to the environment that the other guard has saved.
    kxFloatingPointStateGuard(const kxFloatingPointStateGuard& state);
    kxFloatingPointStateGuard& operator=(const kxFloatingPointStateGuard&) = delete;
    ~kxFloatingPointStateGuard();

private:
    std::uint32_t m_saved;
};

} // namespace misc
