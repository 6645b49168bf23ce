#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dLine.h"

#include <cstdint>

namespace intersect
{

/// What happens to a line that runs along the infinite line of the split segment.
enum class ImpossibleSplitOption : std::int32_t
{
    TO_LEFT = 1,
    TO_RIGHT = 2,
    TO_BOTH = 3,
    SKIP = 4,
    THROW = 5 ///< misc::kxException
};

/// Cuts every line and arc that it visits, also in polylines and contours, with a directed segment, and
/// appends the pieces to one of two contours: those on or left of the segment, and those right of it.
template <class T, class Contour = cadcam::kx2dContour<T>>
class kx2dContourSplit : public cadcam::kx2dGeometryConstVisitor<T>
{
public:
    /// The contours stay the caller's.
    kx2dContourSplit(Contour* left, Contour* right, const cadcam::kx2dLine<T>& splitSegment,
                     ImpossibleSplitOption option)
        : m_left(left), m_right(right), m_splitSegment(splitSegment), m_option(option)
    {
    }

    /// Points and abstract curves throw kxException.
    void Visit(const cadcam::kx2dCurve<T>& curve) override;
    void Visit(const cadcam::kx2dPolyLine<T>& polyLine) override;
    void Visit(const cadcam::kx2dContour<T>& contour) override;
    void Visit(const cadcam::kx2dArc<T>& arc) override;
    void Visit(const cadcam::kx2dLine<T>& line) override;
    void Visit(const cadcam::kx2dPoint<T>& point) override;

private:
    void AddUnsplit(const cadcam::kx2dLine<T>& line);

    Contour* m_left;
    Contour* m_right;
    cadcam::kx2dLine<T> m_splitSegment;
    ImpossibleSplitOption m_option;
};

extern template class kx2dContourSplit<float>;
extern template class kx2dContourSplit<double>;

} // namespace intersect
