#pragma once

#include "misc/errors/kxException.h"

namespace misc
{

/// A value outside its range, and on which side.
class kxBaseRangeException : public kxTypedException<kxBaseRangeException>
{
public:
    enum class Violation
    {
        AboveMaximum = 0,
        BelowMinimum = 1,
        OutOfRange = 2 ///< without a side, as for NaN
    };

    using kxTypedException::kxTypedException;

    Violation GetViolation() const { return m_violation; }

protected:
    Violation m_violation = Violation::OutOfRange;
};

/// Thrown by callers that have found the violation themselves. For float and double.
template <class T>
class kxRangeException : public kxTypedException<kxRangeException<T>, kxBaseRangeException>
{
public:
    /// The precision is that of the numbers in the message; 0 prints six decimals.
    kxRangeException(const T& minimum, const T& maximum, const T& value, unsigned short precision);

    T GetMinimum() const { return m_minimum; }
    T GetMaximum() const { return m_maximum; }
    T GetValue() const { return m_value; }

private:
    T m_minimum;
    T m_maximum;
    T m_value;
};

extern template class kxRangeException<float>;
extern template class kxRangeException<double>;

/// An index behind the last one. For std::uint64_t and int.
template <class T>
class kxIdxRangeException : public kxTypedException<kxIdxRangeException<T>>
{
public:
    kxIdxRangeException(const T& maximumIndex, const T& index);

    T GetMaximumIndex() const { return m_maximumIndex; }
    T GetIndex() const { return m_index; }

private:
    T m_maximumIndex;
    T m_index;
};

extern template class kxIdxRangeException<std::uint64_t>;
extern template class kxIdxRangeException<int>;

} // namespace misc
