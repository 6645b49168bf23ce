#pragma once

#include "cadcam/geometry/kinds/GeometryConstVisitorParam.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <type_traits>
#include <vector>

/// Makes proper contours of lines and arcs that come in any order and direction and miss each other a
/// little. Other elements throw "Not implemented".
namespace cadcam
{

/// Rebuilds the line or arc that it visits between other ends. An arc still passes the middle of the old
/// one; between equal ends it becomes a full circle.
template <class T>
class ReconstructWithStartPoints : public kx2dGeometryConstVisitorParam<T>
{
public:
    ReconstructWithStartPoints(const kxTPoint2d<T>& start, const kxTPoint2d<T>& end) : m_start(start), m_end(end) {}

    using kx2dGeometryConstVisitorParam<T>::Visit;
    void Visit(const kx2dArc<T>& arc) override;
    void Visit(const kx2dLine<T>& line) override;

    misc::kxAutoPointer<kx2dGeometry<T>> GetResult() const { return m_result; }

private:
    kxTPoint2d<T> m_start;
    kxTPoint2d<T> m_end;
    misc::kxAutoPointer<kx2dGeometry<T>> m_result;
};

extern template class ReconstructWithStartPoints<float>;
extern template class ReconstructWithStartPoints<double>;

template <class T>
misc::kxAutoPointer<kx2dGeometry<T>> ReconstructGeometry(const kx2dGeometry<T>& geometry, const kxTPoint2d<T>& start,
                                                         const kxTPoint2d<T>& end);

/// Lets neighbours meet in the middle between their ends. The last and the first element count as such
/// when they are no further apart than the tolerance.
template <class T>
kx2dContour<T> SnapContourJoints(const kx2dContour<T>& contour, std::type_identity_t<T> tolerance);
/// Leaves out contours that are no longer than the tolerance.
template <class T>
std::vector<kx2dContour<T>> SnapAndFilterContours(const std::vector<kx2dContour<T>>& contours,
                                                  std::type_identity_t<T> tolerance);

/// Appends copies of the runs that close without any gap to one, all other elements to the other.
template <class T>
void ExtractClosedRuns(const kx2dContour<T>& contour, std::vector<kx2dContour<T>>& closed, kx2dContour<T>& loose);

/// The outlines, closed or open, that the elements are parts of. Runs that close exactly come first and as
/// they are; others are chained across gaps up to the tolerance.
template <class T>
std::vector<kx2dContour<T>> ReconstructContours(const kx2dContour<T>& elements, std::type_identity_t<T> tolerance);

/// Appends a polyline for every outline that is larger than the join tolerance, and tells how many elements
/// the target has then.
template <class T>
std::size_t ConnectToPolyLines(const kx2dContour<T>& elements, kx2dContour<T>& target,
                               std::type_identity_t<T> polygonizeTolerance, std::type_identity_t<T> joinTolerance);
/// The only outline, which may be open. kxcadcamException 2179 when there are none or several.
template <class T>
misc::kxAutoPointer<kx2dPolyLine<T>> ConnectContours(const kx2dContour<T>& elements,
                                                     std::type_identity_t<T> polygonizeTolerance,
                                                     std::type_identity_t<T> joinTolerance);

/// A join tolerance that suits the size of the data: that of a coordinate, of contours or of their box.
template <class T>
T GetScaleTolerance(T scale)
{
    return scale * GeometryConstants<T>::relativeTolerance * 10000;
}
template <class T>
T GetScaleTolerance(const kx2dContour<T>& contour);
template <class T>
T GetScaleTolerance(const std::vector<kx2dContour<T>>& contours);
template <class T>
T GetScaleTolerance(const kx2dBoundingBox<T>& box);

} // namespace cadcam
