/*
 * Has Wild Magic compute which points are corners of the hull, and then picks these from the
 * caller's own points by index. So the corners keep their exact input coordinates, whatever
 * rounding the computation used. Both functions check the points first, build the result aside and
 * hand it over last; when they throw, the caller's hull is as before.
 */
#include "cadcam/wildmagic/ConvexHulls.h"

#include "cadcam/wildmagic/WMConversions.h"
#include "misc/errors/kxException.h"

#include <libwildmagic/Wm5ConvexHull2.h>
#include <libwildmagic/Wm5ConvexHull3.h>

#include <algorithm>
#include <cmath>

namespace WMAdapter
{

using namespace cadcam;

namespace
{

/// Wild Magic ends the process on points that aren't numbers.
template <class Point>
void CheckFinite(const std::vector<Point>& points)
{
    // Zero times infinity or NaN is NaN, so one product tests every coordinate, in the plane and
    // in space. Large finite values pass, as their products with zero can't overflow.
    for (const Point& point : points)
        if (!std::isfinite(DotProduct(point, Point())))
            throw misc::kxException(0, L"A convex hull needs finite points");
}

} // namespace

template <class T>
void ConvexHull3d(const std::vector<kxTPoint3d<T>>& points, std::vector<kxTPoint3d<T>>& hull, T epsilon, bool isExact)
{
    CheckFinite(points);
    std::vector<kxTPoint3d<T>> result;
    if (!points.empty())
    {
        std::vector<Wm5::Vector3<double>> vectors;
        // Appended in order, so that an index into this list also fits the caller's points.
        for (const kxTPoint3d<T>& point : points)
            vectors.push_back(ToWmVector3(kxTPoint3d<double>(point)));
        // Wild Magic ends the process on points that it takes for a solid, but which are flat in its own arithmetic.
        const double thinnest =
            std::max<double>(isExact ? GeometryConstants<double>::relativeTolerance : 2e-5, epsilon);
        // The false leaves the array in the ownership of the vector, which must therefore outlive
        // the hull.
        const Wm5::ConvexHull3<double> wmHull(static_cast<int>(vectors.size()), vectors.data(), thinnest, false,
                                              isExact ? Wm5::Query::QT_RATIONAL : Wm5::Query::QT_INT64);
        if (wmHull.GetDimension() == 3)
        {
            // The order in which Wild Magic lists the triangles depends on addresses.
            std::vector<std::array<int, 3>> triangles(wmHull.GetNumSimplices());
            // The indices lie flat, three to a triangle. Sorting moves whole triples and leaves
            // the order within them alone, so the triangles keep their orientation: (2,5,1),
            // (0,3,4) becomes (0,3,4), (2,5,1).
            std::copy_n(wmHull.GetIndices(), 3 * triangles.size(), triangles.data()->data());
            std::sort(triangles.begin(), triangles.end());
            for (const std::array<int, 3>& triangle : triangles)
                for (const int corner : triangle)
                    result.push_back(points[corner]);
        }
    }
    hull.swap(result);
}

template <class T>
void ConvexHull2d(const std::vector<kxTPoint2d<T>>& points, kx2dPolyLine<T>& hull, T epsilon)
{
    CheckFinite(points);
    kx2dPolyLine<T> result;
    if (!points.empty())
    {
        std::vector<Wm5::Vector2<T>> vectors = ToWmVectorList<T>(points);
        // The caller's epsilon can raise this bound but not lower it.
        const T thinnest = std::max(GeometryConstants<T>::relativeTolerance, epsilon);
        const Wm5::ConvexHull2<T> wmHull(static_cast<int>(vectors.size()), vectors.data(), thinnest, false,
                                         Wm5::Query::QT_RATIONAL);
        if (wmHull.GetDimension() == 2)
        {
            const int count = wmHull.GetNumSimplices();
            const int* const corners = wmHull.GetIndices();
            auto& outline = result.GetPoints();
            // Starting with the last corner closes the polyline: distinct corners 0, 1, 2 give 2,
            // 0, 1, 2. A corner that coincides with the one before it is skipped.
            outline.push_back(points[corners[count - 1]]);
            for (int i = 0; i < count; ++i)
                if (!DoPointsCoincide(outline.back(), points[corners[i]]))
                    outline.push_back(points[corners[i]]);
        }
    }
    hull = result;
}

// The templates are defined in this source, so a further element type has to be added below.
#define KX_INSTANTIATE(T)                                                                                              \
    template void ConvexHull3d(const std::vector<kxTPoint3d<T>>&, std::vector<kxTPoint3d<T>>&, T, bool);               \
    template void ConvexHull2d(const std::vector<kxTPoint2d<T>>&, kx2dPolyLine<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace WMAdapter
