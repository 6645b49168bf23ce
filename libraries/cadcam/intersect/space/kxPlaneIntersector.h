#pragma once

#include "cadcam/measure/kxPlane.h"

#include <optional>

namespace intersect
{

/// The point that three planes share, by Cramer's rule.
template <class T>
class kxPlaneIntersector
{
public:
    using Point = cadcam::kxTPoint3d<T>;
    using Plane = cadcam::kxPlane<T>;

    /// Nothing when their normals lie next to one plane.
    static std::optional<Point> SolveThreePlanes(const Plane& a, const Plane& b, const Plane& c);
    /// kxException then.
    static Point IntersectThreePlanes(const Plane& a, const Plane& b, const Plane& c);
};

extern template class kxPlaneIntersector<float>;
extern template class kxPlaneIntersector<double>;

} // namespace intersect
