#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <cstddef>
#include <limits>
#include <vector>

namespace cadcam
{

/// A region of the plane bounded by closed polylines: an outer one, holes in it, islands in the
/// holes and so on. Each polyline has an inclusion number, its depth in the nesting: 0 outside, odd
/// for a hole, even for what bounds material.
///
/// The numbers are known after construction from polylines; changes make them unknown until they are
/// calculated again. Reading them before, or an index out of range, throws kxException.
template <class T>
class kx2dMultipleClosedPolyLine
{
public:
    kx2dMultipleClosedPolyLine() = default;
    explicit kx2dMultipleClosedPolyLine(const kx2dPolyLine<T>& outer);
    /// Exactly one of the numbers must be 0. Nothing tests that they match the geometry.
    kx2dMultipleClosedPolyLine(const std::vector<kx2dPolyLine<T>>& contours,
                               const std::vector<std::size_t>& inclusionNumbers);

    const std::vector<kx2dPolyLine<T>>& GetContours() const { return m_contours; }
    std::size_t GetContourCount() const { return m_contours.size(); }
    bool IsEmpty() const { return m_contours.empty(); }
    const kx2dPolyLine<T>& GetContour(std::size_t index) const;

    bool AreInclusionNumbersCalculated() const { return m_calculated; }
    bool IsOriented() const { return m_oriented; }

    /// The first polyline that lies in no other.
    const kx2dPolyLine<T>& GetOuter() const;
    const kx2dBoundingBox<T>& GetBoundingBox() const { return GetOuter().GetBoundingBox(); }
    /// Copies of those inside others, and of the holes alone.
    std::vector<kx2dPolyLine<T>> GetInners() const;
    std::vector<kx2dPolyLine<T>> GetHoles() const;

    std::size_t GetInclusionNumber(std::size_t index) const;
    std::size_t GetMaxInclusionNumber() const;
    bool IsHole(std::size_t index) const;

    void AddContour(const kx2dPolyLine<T>& contour);
    /// The last polyline takes the place.
    void RemoveContour(std::size_t index);

    /// From the geometry. Disjoint polylines all get 0.
    void CalculateInclusionNumbers();
    /// Turns the outer polyline and the islands one way, the holes the other.
    void Orient(bool outerClockwise);

    /// Whether both have the same polylines, in any order.
    bool operator==(const kx2dMultipleClosedPolyLine& other) const;
    /// The same, but the polylines may start elsewhere and run the other way. An open one throws.
    bool IsGeometricallyEqual(const kx2dMultipleClosedPolyLine& other) const;

private:
    static constexpr std::size_t none = std::numeric_limits<std::size_t>::max();

    template <class Test>
    std::vector<kx2dPolyLine<T>> Select(const wchar_t* method, const Test& test) const;

    std::vector<kx2dPolyLine<T>> m_contours;
    std::size_t m_outerIndex = none;
    std::vector<std::size_t> m_inclusionNumbers; ///< one for each polyline when calculated
    bool m_calculated = false;                   ///< inclusion numbers and outer index are valid
    bool m_oriented = false;                     ///< the polylines run as their numbers ask
};

extern template class kx2dMultipleClosedPolyLine<float>;
extern template class kx2dMultipleClosedPolyLine<double>;

} // namespace cadcam
