/*
 * Solves for the point of three planes once, as an optional, and turns an empty result into an
 * exception for callers that need a point.
 */
#include "cadcam/intersect/space/kxPlaneIntersector.h"

#include "misc/errors/kxException.h"

#include <type_traits>

namespace intersect
{

template <class T>
auto kxPlaneIntersector<T>::SolveThreePlanes(const Plane& a, const Plane& b, const Plane& c) -> std::optional<Point>
{
    const Point bc = CrossProduct(b.normal, c.normal);
    const T determinant = DotProduct(a.normal, bc);
    // Negated, so that a determinant that is not a number gives nothing either. The bound is
    // absolute and so suits normals of unit length.
    if (!(std::abs(determinant) > cadcam::GeometryConstants<T>::relativeTolerance))
        return std::nullopt;
    // The planes x = 1, y = 2 and z = 3 have the determinant 1 and give (1, 2, 3).
    return (a.offset * bc + b.offset * CrossProduct(c.normal, a.normal) + c.offset * CrossProduct(a.normal, b.normal)) /
           determinant;
}

template <class T>
auto kxPlaneIntersector<T>::IntersectThreePlanes(const Plane& a, const Plane& b, const Plane& c) -> Point
{
    if (const std::optional<Point> point = SolveThreePlanes(a, b, c))
        return *point;
    throw misc::kxException(0, std::is_same_v<T, float>
                                   ? L"intersect::kxPlaneIntersector<float>::IntersectThreePlanes: failed"
                                   : L"intersect::kxPlaneIntersector<double>::IntersectThreePlanes: failed");
}

template class kxPlaneIntersector<float>;
template class kxPlaneIntersector<double>;

} // namespace intersect
