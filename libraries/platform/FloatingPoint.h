#pragma once

#include <cstdint>

/// The calling thread's floating-point environment.
namespace platform
{

/// The bits of the control word. A set exception bit silences that exception.
namespace floatingPoint
{
inline constexpr std::uint32_t inexact = 0x01;
inline constexpr std::uint32_t underflow = 0x02;
inline constexpr std::uint32_t overflow = 0x04;
inline constexpr std::uint32_t divideByZero = 0x08;
inline constexpr std::uint32_t invalid = 0x10;
inline constexpr std::uint32_t denormal = 0x80000;
inline constexpr std::uint32_t exceptions = 0x8001F;
/// To nearest, down, up, toward zero.
inline constexpr std::uint32_t rounding = 0x300;
/// 0x01000000 takes denormal operands and results for zero, 0x02000000 only operands, 0x03000000
/// only results.
inline constexpr std::uint32_t denormalControl = 0x03000000;
inline constexpr std::uint32_t all = exceptions | rounding | denormalControl;
} // namespace floatingPoint

std::uint32_t GetFloatingPointControl();
/// Whether no exception interrupts anything. Quick enough for every call of a host.
bool AreFloatingPointExceptionsSilent();
/// Sets the bits that the mask selects.
void SetFloatingPointControl(std::uint32_t value, std::uint32_t mask);

/// The exceptions that have happened since the flags were cleared, silenced or not.
std::uint32_t GetFloatingPointFlags();
void ClearFloatingPointFlags();

} // namespace platform
