#include "cadcam/polylines/kx2dMultipleClosedPolyLine.h"

#include "cadcam/contours/nesting/ContourOrientation.h"
#include "misc/errors/kxException.h"

#include <algorithm>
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

template <class T>
void RequireIndex(const wchar_t* method, std::size_t index, const std::vector<kx2dPolyLine<T>>& contours)
{
    if (index >= contours.size())
        ThrowIn<T>(method, L"Contour index is out of range.");
}

template <class T>
void RequireNumbers(const wchar_t* method, bool calculated)
{
    if (!calculated)
        ThrowIn<T>(method, L"Inclusion numbers must be calculated.");
}

/// Whether each polyline has an equal one of its own among the others.
template <class T, class Equal>
bool ArePaired(const std::vector<kx2dPolyLine<T>>& contours, const std::vector<kx2dPolyLine<T>>& others,
               const Equal& areEqual)
{
    return std::is_permutation(contours.begin(), contours.end(), others.begin(), others.end(), areEqual);
}

/// Whether two closed polylines pass the same points, from wherever and in whichever direction.
template <class T>
bool AreSameRings(const kx2dPolyLine<T>& contour, const kx2dPolyLine<T>& other)
{
    const auto& points = contour.GetPoints();
    if (contour == other)
        return true;
    if (points.size() != other.GetPoints().size())
        return false;
    kx2dPolyLine<T> ring = other;
    ring.SetBegin(ring.GetPoints().begin()); // throws for an open one
    for (int pass = 0; pass < 2; ++pass, ring.Reverse())
    {
        const auto first = ring.GetPoints().begin(), last = ring.GetPoints().end() - 1;
        for (auto start = first; start != last; ++start)
            if (std::equal(start, last, points.begin()) &&
                std::equal(first, start + 1, points.begin() + (last - start)))
                return true;
    }
    return false;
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
const kx2dPolyLine<T>& kx2dMultipleClosedPolyLine<T>::GetContour(std::size_t index) const
{
    RequireIndex(L"GetContour", index, m_contours);
    return m_contours[index];
}

template <class T>
const kx2dPolyLine<T>& kx2dMultipleClosedPolyLine<T>::GetOuter() const
{
    RequireNumbers<T>(L"GetOuter", m_calculated);
    if (m_outerIndex >= m_contours.size())
        ThrowIn<T>(L"GetOuter", L"Outer contour index is out of range.");
    return m_contours[m_outerIndex];
}

template <class T>
template <class Test>
std::vector<kx2dPolyLine<T>> kx2dMultipleClosedPolyLine<T>::Select(const wchar_t* method, const Test& test) const
{
    RequireNumbers<T>(method, m_calculated);
    std::vector<kx2dPolyLine<T>> selected;
    for (std::size_t i = 0; i < m_contours.size(); ++i)
        if (test(m_inclusionNumbers[i]))
            selected.push_back(m_contours[i]);
    return selected;
}

template <class T>
std::vector<kx2dPolyLine<T>> kx2dMultipleClosedPolyLine<T>::GetInners() const
{
    return Select(L"GetInners", [](std::size_t number) { return number != 0; });
}

template <class T>
std::vector<kx2dPolyLine<T>> kx2dMultipleClosedPolyLine<T>::GetHoles() const
{
    return Select(L"GetHoles", [](std::size_t number) { return number % 2 == 1; });
}

template <class T>
std::size_t kx2dMultipleClosedPolyLine<T>::GetInclusionNumber(std::size_t index) const
{
    if (m_contours.empty())
        ThrowIn<T>(L"GetInclusionNumber", L"No contours to calculate inclusion number.");
    RequireNumbers<T>(L"GetInclusionNumber", m_calculated);
    RequireIndex(L"GetInclusionNumber", index, m_contours);
    return m_inclusionNumbers[index];
}

template <class T>
std::size_t kx2dMultipleClosedPolyLine<T>::GetMaxInclusionNumber() const
{
    if (m_contours.empty())
        ThrowIn<T>(L"GetMaxInclusionNumber", L"No contours to calculate inclusion number.");
    RequireNumbers<T>(L"GetInclusionNumber", m_calculated);
    return *std::max_element(m_inclusionNumbers.begin(), m_inclusionNumbers.end());
}

template <class T>
bool kx2dMultipleClosedPolyLine<T>::IsHole(std::size_t index) const
{
    RequireIndex(L"IsHole", index, m_contours);
    return GetInclusionNumber(index) % 2 == 1;
}

template <class T>
void kx2dMultipleClosedPolyLine<T>::AddContour(const kx2dPolyLine<T>& contour)
{
    m_contours.push_back(contour);
    m_calculated = m_oriented = false;
}

template <class T>
void kx2dMultipleClosedPolyLine<T>::RemoveContour(std::size_t index)
{
    RequireIndex(L"RemoveContour", index, m_contours);
    if (index + 1 < m_contours.size())
        m_contours[index] = std::move(m_contours.back());
    m_contours.pop_back();
    m_calculated = m_oriented = false;
}

template <class T>
void kx2dMultipleClosedPolyLine<T>::CalculateInclusionNumbers()
{
    m_inclusionNumbers = kx2dContourUtils::GetInclusionNumbers(m_contours, false);
    const auto outer = std::find(m_inclusionNumbers.begin(), m_inclusionNumbers.end(), std::size_t(0));
    m_outerIndex = static_cast<std::size_t>(outer - m_inclusionNumbers.begin());
    m_calculated = !m_contours.empty();
    m_oriented = false;
}

template <class T>
void kx2dMultipleClosedPolyLine<T>::Orient(bool outerClockwise)
{
    if (!m_calculated)
        CalculateInclusionNumbers();
    kx2dContourUtils::SetNestedOrientation(m_contours, outerClockwise, m_inclusionNumbers);
    m_oriented = true;
}

template <class T>
bool kx2dMultipleClosedPolyLine<T>::operator==(const kx2dMultipleClosedPolyLine& other) const
{
    return ArePaired(m_contours, other.m_contours, std::equal_to<>());
}

template <class T>
bool kx2dMultipleClosedPolyLine<T>::IsGeometricallyEqual(const kx2dMultipleClosedPolyLine& other) const
{
    return ArePaired(m_contours, other.m_contours, AreSameRings<T>);
}

template class kx2dMultipleClosedPolyLine<float>;
template class kx2dMultipleClosedPolyLine<double>;

} // namespace cadcam
