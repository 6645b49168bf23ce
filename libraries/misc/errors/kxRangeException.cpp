/*
 * Composes the messages for a value outside its range and for an index behind the last one. The
 * range constructor starts with an empty text and sets the real one after comparing the value with
 * both limits.
 */
#include "misc/errors/kxRangeException.h"

#include "misc/text/NumberText.h"

namespace misc
{

template <class T>
kxRangeException<T>::kxRangeException(const T& minimum, const T& maximum, const T& value, unsigned short precision)
    : kxTypedException<kxRangeException<T>, kxBaseRangeException>(0, kxstring()), m_minimum(minimum),
      m_maximum(maximum), m_value(value)
{
    const auto text = [precision](T number) { return ToString(number, precision); };
    const kxstring start = L"Given value (" + text(value);
    // NaN fails both comparisons, as does a value within the limits; m_violation then keeps its
    // initial OutOfRange.
    if (minimum > value)
    {
        // The base class depends on T, so its members are found only through this->.
        this->m_violation = kxBaseRangeException::Violation::BelowMinimum;
        this->SetMessage(start + L") is less than allowed min value (" + text(minimum) + L")");
    }
    else if (value > maximum)
    {
        this->m_violation = kxBaseRangeException::Violation::AboveMaximum;
        this->SetMessage(start + L") is greater than allowed max value (" + text(maximum) + L")");
    }
    else
        this->SetMessage(start + L") is out of range (" + text(minimum) + L" , " + text(maximum) + L")");
}

template <class T>
kxIdxRangeException<T>::kxIdxRangeException(const T& maximumIndex, const T& index)
    : kxTypedException<kxIdxRangeException<T>>(0, L"Index out of bounds. Max index accepted: " +
                                                      ToString(maximumIndex) + L", index given: " + ToString(index) +
                                                      L"."),
      m_maximumIndex(maximumIndex), m_index(index)
{
}

// The header declares these instantiations extern, so other files link to the ones made here. A
// further type needs a line in both places.
template class kxRangeException<float>;
template class kxRangeException<double>;
template class kxIdxRangeException<std::uint64_t>;
template class kxIdxRangeException<int>;

} // namespace misc
