/*
 * Translates between the control word of the header and the registers of the processor, which has
 * two floating-point units with separate state. The control word is read from the vector unit
 * alone, and SetFloatingPointControl writes both units, so that x87 follows. Flags can arise in
 * either unit and are therefore merged when read and cleared in both. All of it concerns the
 * calling thread only.
 */
#include "platform/FloatingPoint.h"

#include <xmmintrin.h>

namespace platform
{

namespace
{

// The processor keeps flags and masks in this order, in the vector unit and in the older x87 unit.
constexpr std::uint32_t exceptionOrder[] = {floatingPoint::invalid,      floatingPoint::denormal,
                                            floatingPoint::divideByZero, floatingPoint::overflow,
                                            floatingPoint::underflow,    floatingPoint::inexact};
constexpr std::uint32_t processorExceptions = 0x3F;
constexpr int vectorMaskShift = 7;
constexpr int vectorRoundingShift = 13;
constexpr std::uint32_t vectorOperandsAreZero = 0x0040;
constexpr std::uint32_t vectorResultsAreZero = 0x8000;
constexpr int x87RoundingShift = 10;

// Bit i stands for entry i of exceptionOrder: bit 0 becomes invalid, 0x10, and bit 5 becomes
// inexact, 0x01. ToProcessor is the inverse, and higher bits are ignored.
std::uint32_t FromProcessor(std::uint32_t bits)
{
    std::uint32_t exceptions = 0;
    for (int i = 0; i < 6; ++i)
        if (bits >> i & 1)
            exceptions |= exceptionOrder[i];
    return exceptions;
}

std::uint32_t ToProcessor(std::uint32_t exceptions)
{
    std::uint32_t bits = 0;
    for (int i = 0; i < 6; ++i)
        if (exceptions & exceptionOrder[i])
            bits |= 1u << i;
    return bits;
}

} // namespace

std::uint32_t GetFloatingPointControl()
{
    const std::uint32_t state = _mm_getcsr();
    std::uint32_t control = FromProcessor(state >> vectorMaskShift);
    // Both sides number the rounding modes alike, so the two bits only move: 0x2000, which is
    // down, becomes 0x100.
    control |= (state >> vectorRoundingShift & 3) << 8;
    const bool operands = state & vectorOperandsAreZero;
    const bool results = state & vectorResultsAreZero;
    return control | (operands && results ? 0x01000000 : operands ? 0x02000000 : results ? 0x03000000 : 0);
}

bool AreFloatingPointExceptionsSilent()
{
    // The masks are 0x3F shifted by 7, thus 0x1F80. Each of them must be set, as a single clear
    // one lets its exception interrupt.
    constexpr std::uint32_t masks = processorExceptions << vectorMaskShift;
    return (_mm_getcsr() & masks) == masks;
}

void SetFloatingPointControl(std::uint32_t value, std::uint32_t mask)
{
    // Bits outside the mask come from the present state, so a caller can change the rounding
    // alone.
    const std::uint32_t control = (GetFloatingPointControl() & ~mask) | (value & mask);
    const std::uint32_t masks = ToProcessor(control & floatingPoint::exceptions);
    const std::uint32_t roundingMode = (control & floatingPoint::rounding) >> 8;
    const std::uint32_t denormals = control & floatingPoint::denormalControl;

    // Only the flags of the vector unit are carried over; masks, rounding and denormal bits start
    // from zero and are all set anew from control.
    std::uint32_t state = _mm_getcsr() & processorExceptions;
    state |= masks << vectorMaskShift | roundingMode << vectorRoundingShift;
    if (denormals == 0x01000000 || denormals == 0x02000000)
        state |= vectorOperandsAreZero;
    if (denormals == 0x01000000 || denormals == 0x03000000)
        state |= vectorResultsAreZero;
    _mm_setcsr(state);

    std::uint16_t x87;
    __asm__ volatile("fnstcw %0" : "=m"(x87));
    // Masks and rounding are replaced, while the precision bits between them stay. The denormal
    // setting has no counterpart in x87.
    x87 &= ~(processorExceptions | 3u << x87RoundingShift);
    x87 |= masks | roundingMode << x87RoundingShift;
    // What is pending there would strike as soon as it is no longer silenced.
    __asm__ volatile("fnclex\n\tfldcw %0" : : "m"(x87));
}

std::uint32_t GetFloatingPointFlags()
{
    std::uint16_t x87;
    __asm__ volatile("fnstsw %0" : "=m"(x87));
    // The low six bits of both status registers have the same order, so one translation serves for
    // their union.
    return FromProcessor((_mm_getcsr() | x87) & processorExceptions);
}

void ClearFloatingPointFlags()
{
    __asm__ volatile("fnclex");
    _mm_setcsr(_mm_getcsr() & ~processorExceptions);
}

} // namespace platform
