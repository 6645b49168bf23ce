/*
 * Stores the points of a net and finds them by one running index: below the number of knots it
 * stands for a knot, whose column and row follow from it, and from there on for an inner point in
 * the order of adding.
 */
#include "mmedia/debug/net/kxGridPoints.h"

#include "misc/errors/kxException.h"

namespace confspace
{

template <class T>
kxGridPoints<T>::kxGridPoints(std::vector<T> xs, std::vector<T> ys, std::vector<T> values)
    : m_xs(std::move(xs)), m_ys(std::move(ys)), m_values(std::move(values))
{
    if (m_values.empty() || m_values.size() != m_xs.size() * m_ys.size())
        throw misc::kxException(0, L"The values don't match the knots of the net.");
}

template <class T>
auto kxGridPoints<T>::GetKnotPoint(std::size_t index) const -> Point
{
    constexpr const wchar_t* type = std::is_same_v<T, float> ? L"float" : L"double";
    if (index >= m_values.size())
        throw misc::kxException(0, L"confspace::kxGridPoints<" + misc::kxstring(type) +
                                       L">::GetKnotPoint: invalid point index.");
    // With 3 columns, index 4 is column 1 (4 % 3) of row 1 (4 / 3).
    return {m_xs[index % m_xs.size()], m_ys[index / m_xs.size()], m_values[index]};
}

template <class T>
auto kxGridPoints<T>::GetPoint(std::size_t index) const -> Point
{
    const bool isInner = index >= m_values.size() && index < GetPointCount();
    // An index beyond both lists goes to GetKnotPoint as well, which throws for it.
    return isInner ? m_innerPoints[index - m_values.size()] : GetKnotPoint(index);
}

template class kxGridPoints<float>;
template class kxGridPoints<double>;

} // namespace confspace
