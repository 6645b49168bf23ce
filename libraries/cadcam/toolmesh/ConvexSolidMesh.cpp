/*
 * Turns planes into the triangles of the convex solid behind them. BuildConvexSolidMesh first
 * brings the planes to double and unit normals, because only then do their offsets measure
 * distances that Scale can use. It then drops repeated planes, lets FindFaces cut one polygon out
 * of each remaining plane, and splits the polygons into triangles. Repeats have to go before the
 * clipping: two equal planes don't cut each other, so their face would appear twice.
 */
#include "cadcam/toolmesh/ConvexSolidMesh.h"

#include <algorithm>

// Each face is a large square in its plane, clipped by all other planes (Sutherland-Hodgman), always in double.
namespace cadcam
{

namespace
{

using Point = kxTPoint3d<double>;
using Plane = kxPlane<double>;
using Polygon = std::vector<Point>;

/// The lengths that the clipping works with follow from how far the planes are from the origin.
struct Scale
{
    // Offsets of 2 and -5 give a size of 5, hence a reach of 5000 and a rounding of 5e-11. If all
    // planes pass through the origin, size stays 0, the squares shrink to a point and no face
    // passes the area test.
    explicit Scale(const std::vector<Plane>& planes)
    {
        for (const Plane& plane : planes)
            size = std::max(size, std::abs(plane.offset));
    }

    /// A face that reaches so far has no end.
    double GetReach() const { return 1e3 * size; }
    double GetRounding() const { return 1e-11 * size; }

    double size = 0;
};

// The offset is divided along with the normal, so the plane stays where it is: normal (0, 0, 2)
// with offset 6 becomes (0, 0, 1) with offset 3, both meaning z = 3.
template <class T>
Plane Widen(const kxPlane<T>& plane)
{
    const Point normal(plane.normal);
    return {normal.GetNormalized(), plane.offset / normal.Length()};
}

// Because v is the normal crossed with u, the corners run counterclockwise as seen from outside.
// Clip keeps that order, and the triangles get their outward facing from it.
Polygon MakeSquare(const Plane& plane, double reach)
{
    const Point center = plane.offset * plane.normal;
    const Point u = 2 * reach * plane.normal.GetOrthogonal();
    const Point v = CrossProduct(plane.normal, u);
    return {center + u, center + v, center - u, center - v};
}

// Keeps what lies behind the plane. An edge with distances a = 3 and b = -1 gets its new corner at
// 3 / (3 + 1), three quarters of the way. An empty polygon stays empty.
Polygon Clip(const Polygon& polygon, const Plane& plane, double rounding)
{
    Polygon result;
    for (std::size_t i = 0; i < polygon.size(); ++i)
    {
        const Point& from = polygon[i];
        const Point& to = polygon[(i + 1) % polygon.size()];
        const double a = plane.GetSignedDistance(from), b = plane.GetSignedDistance(to);
        if (a <= rounding)
            result.push_back(from);
        // Both ends must be clearly off the plane. A corner within the rounding was already kept
        // as it is, and a cut beside it would add a near duplicate; the test also keeps a - b away
        // from zero.
        if (std::min(a, b) < -rounding && std::max(a, b) > rounding)
            result.push_back(from + a / (a - b) * (to - from));
    }
    return result;
}

// A fan from the first corner; adding unsigned areas is right only because the clipped polygons
// are convex. Fewer than three corners give 0.
double GetArea(const Polygon& polygon)
{
    double area = 0;
    for (std::size_t i = 2; i < polygon.size(); ++i)
        area += GetFaceNormal(polygon[0], polygon[i - 1], polygon[i]).Length() / 2;
    return area;
}

// Only the offsets are scaled by size, as the normals have unit length. The two sides of a thin
// slab stay different, since their normals are opposite.
bool AreEqual(const Plane& a, const Plane& b, double size, double precision)
{
    return a.normal.IsTolerantEqual(b.normal, precision) && std::abs(a.offset - b.offset) <= precision * size;
}

std::vector<Plane> RemoveRepeats(const std::vector<Plane>& planes, double size, double precision)
{
    std::vector<Plane> different;
    for (const Plane& plane : planes)
        if (std::ranges::none_of(different,
                                 [&](const Plane& other) { return AreEqual(plane, other, size, precision); }))
            different.push_back(plane);
    return different;
}

/// None when there is no solid.
std::vector<Polygon> FindFaces(const std::vector<Plane>& planes, const Scale& scale)
{
    std::vector<Polygon> faces;
    for (const Plane& plane : planes)
    {
        Polygon face = MakeSquare(plane, scale.GetReach());
        // Compares addresses, so a plane skips only itself.
        for (const Plane& other : planes)
            if (&other != &plane)
                face = Clip(face, other, scale.GetRounding());
        // A corner this far out means that the planes leave the solid open there, so the whole
        // result is dropped, not just this face.
        if (std::ranges::any_of(face, [&](const Point& corner) { return corner.Length() > scale.GetReach(); }))
            return {};
        // Drops planes that miss the solid or merely touch it at an edge or a corner.
        if (GetArea(face) > scale.GetRounding() * scale.size)
            faces.push_back(std::move(face));
    }
    // The simplest closed solid with flat faces, a tetrahedron, has four.
    const bool hasVolume = faces.size() > 3;
    return hasVolume ? faces : std::vector<Polygon>();
}

} // namespace

template <class T>
misc::kxAutoPointer<kxTMesh<T>> BuildConvexSolidMesh(const std::vector<kxPlane<T>>& planes, const kxPlane<T>& seam,
                                                     measures::Units units, bool omitSeam)
{
    // The lower limit keeps the comparison of planes coarser than the rounding of the clipping,
    // which is 1e-11 of the size.
    constexpr double precision = std::max<double>(GeometryConstants<T>::relativeTolerance, 1e-10);
    std::vector<Plane> bounds(planes.size());
    std::ranges::transform(planes, bounds.begin(), Widen<T>);
    const Scale scale(bounds);
    bounds = RemoveRepeats(bounds, scale.size, precision);

    const auto isInSeam = [&, seam = Widen(seam)](const Point& corner)
    { return std::abs(seam.GetSignedDistance(corner)) <= precision * scale.size; };
    std::vector<kxTPoint3d<T>> points;
    std::vector<kxMeshTriangle<T>> triangles;
    for (const Polygon& face : FindFaces(bounds, scale))
    {
        // Every corner has to lie in the seam; a side face that only touches it with an edge
        // stays.
        if (omitSeam && std::ranges::all_of(face, isInSeam))
            continue;
        // Five corners give the triangles (0, 1, 2), (0, 2, 3) and (0, 3, 4), all turning the way
        // the face does.
        for (std::size_t i = 2; i < face.size(); ++i)
        {
            const auto first = static_cast<std::uint32_t>(points.size());
            for (const Point& corner : {face[0], face[i - 1], face[i]})
                points.emplace_back(corner);
            triangles.push_back({{first, first + 1, first + 2}});
        }
    }
    return misc::kxAutoPointer<kxTMesh<T>>(new kxTMesh<T>(std::move(points), std::move(triangles), units));
}

#define KX_INSTANTIATE(T)                                                                                              \
    template misc::kxAutoPointer<kxTMesh<T>> BuildConvexSolidMesh(const std::vector<kxPlane<T>>&, const kxPlane<T>&,   \
                                                                  measures::Units, bool);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
