#include "cadcam/polylines/kx2dMultipleClosedPolyLine.h"

#include "misc/errors/kxException.h"

#include <type_traits>

namespace cadcam
{

namespace
{

template <class T>
[[noreturn]] void ThrowIn(const wchar_t* method, const wchar_t* text)
{
    throw misc::kxException(0, misc::kxstring(L"cadcam::kx2dMultipleClosedPolyLine<") +
                                   (std::is_same_v<T, float> ? L"float" : L"double") + L">::" + method + L": " + text);
}

} // namespace

template <class T>
kx2dMultipleClosedPolyLine<T>::kx2dMultipleClosedPolyLine(const kx2dPolyLine<T>& outer)
    : m_contours{outer}, m_outerIndex(0), m_inclusionNumbers{0}, m_calculated(true)
{
}

template <class T>
kx2dMultipleClosedPolyLine<T>::kx2dMultipleClosedPolyLine(const std::vector<kx2dPolyLine<T>>& contours,
                                                          const std::vector<std::size_t>& inclusionNumbers)
{
    const auto refuse = [](const wchar_t* text) { ThrowIn<T>(L"kx2dMultipleClosedPolyLine", text); };
    if (contours.size() != inclusionNumbers.size())
        refuse(L"Contour vector and inclusion number vector must have the same size.");
    for (std::size_t i = 0; i < inclusionNumbers.size(); ++i)
    {
        if (inclusionNumbers[i] != 0)
            continue;
        if (m_outerIndex != none)
            refuse(L"Only one outer contour is allowed.");
        m_outerIndex = i;
    }
    if (m_outerIndex == none)
        refuse(L"There must be one outer contour.");
    m_contours = contours;
    m_inclusionNumbers = inclusionNumbers;
    m_calculated = true;
}

template <class T>
std::size_t kx2dMultipleClosedPolyLine<T>::GetInclusionNumber(std::size_t index) const
{
    if (m_contours.empty())
        ThrowIn<T>(L"GetInclusionNumber", L"No contours to calculate inclusion number.");
    if (!m_calculated)
        ThrowIn<T>(L"GetInclusionNumber", L"Inclusion numbers must be calculated.");
    if (index >= m_contours.size())
        ThrowIn<T>(L"GetInclusionNumber", L"Contour index is out of range.");
    return m_inclusionNumbers[index];
}

template <class T>
bool kx2dMultipleClosedPolyLine<T>::IsHole(std::size_t index) const
{
    if (index >= m_contours.size())
        ThrowIn<T>(L"IsHole", L"Contour index is out of range.");
    return GetInclusionNumber(index) % 2 == 1;
}

template class kx2dMultipleClosedPolyLine<float>;
template class kx2dMultipleClosedPolyLine<double>;

} // namespace cadcam
