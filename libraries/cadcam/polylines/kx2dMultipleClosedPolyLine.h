#pragma once

#include "cadcam/geometry/kx2dPolyLine.h"

#include <cstddef>
#include <limits>
#include <vector>

namespace cadcam
{

/// A region of the plane bounded by closed polylines: an outer one, holes in it, islands in the
/// holes and so on. Each polyline has an inclusion number, its depth in the nesting: 0 outside, odd
/// for a hole, even for what bounds material.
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

    /// kxException while the numbers aren't calculated.
    std::size_t GetInclusionNumber(std::size_t index) const;
    bool IsHole(std::size_t index) const;

private:
    static constexpr std::size_t none = std::numeric_limits<std::size_t>::max();

    std::vector<kx2dPolyLine<T>> m_contours;
    std::size_t m_outerIndex = none;
    std::vector<std::size_t> m_inclusionNumbers; ///< one for each polyline when calculated
    bool m_calculated = false;                   ///< inclusion numbers and outer index are valid
    bool m_oriented = false;                     ///< the polylines run as their numbers ask
};

extern template class kx2dMultipleClosedPolyLine<float>;
extern template class kx2dMultipleClosedPolyLine<double>;

} // namespace cadcam
