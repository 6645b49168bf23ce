#pragma once

#include "misc/text/kxstring.h"

#include <cstdint>
#include <ios>

/// Numbers as text and back, in the formats of the C library. A number that doesn't fit its text
/// throws kxmiscException 2576, a text without a number 2579, a number outside its type 8006.
namespace misc
{

kxstring ToString(char value); ///< the character's number: 'A' gives 65
kxstring ToString(short value);
kxstring ToString(unsigned short value);
kxstring ToString(int value);
kxstring ToString(unsigned int value);
kxstring ToString(std::int64_t value);
kxstring ToString(std::uint64_t value);
kxstring ToString(long long value);
kxstring ToString(unsigned long long value);

/// Fixed notation; precision 0 prints six decimals.
kxstring ToString(float value, unsigned short precision = 0);
kxstring ToString(double value, unsigned short precision = 0);
/// Without trailing zeros, unless the precision is 0.
kxstring ToString(long double value, unsigned short precision = 0);
kxstring ToString(float value, unsigned short precision, bool trimZeros);
kxstring ToString(double value, unsigned short precision, bool trimZeros);

kxstring ToHexString(unsigned int value);
kxstring ToZeroPaddedString(unsigned int value, std::size_t width);
/// 1536 gives "1.50 KB".
kxstring FormatByteSize(std::uint64_t bytes);

/// Reads the number at the start of the text, after white space. The value stays on failure.
/// For char, the integers from short to unsigned long long, float and double.
template <class T>
void FromString(const kxstring& text, T& value);
void FromHexString(const kxstring& text, unsigned int& value);

/// With the conventions of a named locale. The format flags inside the mask replace the stream's.
/// For bool, the integers of 64 bits, double and long double.
template <class T>
kxstring ToString(T value, const kxstring& localeName, std::ios_base::fmtflags flags, std::ios_base::fmtflags mask);
template <class T>
void FromString(const kxstring& text, T& value, const kxstring& localeName);

/// 12.500 becomes 12.5 and 12.000 becomes 12. A text without a point stays.
void TrimTrailingZeros(kxstring& text);
/// The same in a buffer; returns the new length.
std::size_t TrimTrailingZeros(wchar_t* buffer, std::size_t length);

/// The digits that must be printed before two numbers differ, plus two.
unsigned short GetDifferingDigitPrecision(double a, double b);

} // namespace misc
