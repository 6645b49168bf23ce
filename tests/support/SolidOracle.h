#pragma once

#include "cadcam/geometry/shapes/kxBox.h"
#include "cadcam/geometry/shapes/kxClosedTorus.h"
#include "cadcam/geometry/shapes/kxCone.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "support/Meshes.h"
#include "support/Placements.h"

#include <functional>
#include <memory>

/// Distances to shapes and meshes in closed form, which know nothing of the convex library.
namespace solids
{

using Point = cadcam::kxTPoint3d<double>;
using Matrix = cadcam::kxMatrix<double, 4, 4>;
using Mesh = cadcam::kxTMesh<double>;

inline Point Moved(const Matrix& matrix, const Point& point)
{
    const auto moved = matrix.MultiplyVector4({point.x, point.y, point.z, 1});
    return {moved[0], moved[1], moved[2]};
}

inline double ToSegment(const Point& p, const Point& a, const Point& b)
{
    const double length2 = (b - a).SquaredLength();
    const double t = length2 > 0 ? std::clamp(DotProduct(p - a, b - a) / length2, 0.0, 1.0) : 0;
    return (a + (b - a) * t - p).Length();
}

inline double ToTriangle(const Point& p, const Corners<double>& c)
{
    const Point normal = CrossProduct(c[1] - c[0], c[2] - c[0]);
    bool above = true;
    double toEdges = 1e300;
    for (int i = 0; i < 3; ++i)
    {
        above = above && DotProduct(CrossProduct(c[(i + 1) % 3] - c[i], p - c[i]), normal) > 0;
        toEdges = std::min(toEdges, ToSegment(p, c[i], c[(i + 1) % 3]));
    }
    return above ? std::abs(DotProduct(p - c[0], normal)) / normal.Length() : toEdges;
}

inline double ToMesh(const Point& p, const Mesh& mesh)
{
    double distance = 1e300;
    for (const Corners<double>& corners : GetCorners(mesh))
        distance = std::min(distance, ToTriangle(p, corners));
    return distance;
}

/// Along a segment the distance to a triangle has one valley, so a ternary search finds its bottom.
inline double SegmentToMesh(const Point& from, const Point& to, const Mesh& mesh)
{
    double distance = 1e300;
    for (const Corners<double>& corners : GetCorners(mesh))
    {
        Point a = from;
        Point b = to;
        for (int i = 0; i < 55; ++i)
        {
            const Point third = (b - a) / 3.0;
            if (ToTriangle(a + third, corners) < ToTriangle(b - third, corners))
                b -= third;
            else
                a += third;
        }
        distance = std::min(distance, ToTriangle(a, corners));
    }
    return distance;
}

/// To the solid between two circles about the line of their centres.
inline double ToRings(const Point& p, const Point& center1, double radius1, const Point& center2, double radius2,
                      const Point& axis)
{
    const double length = DotProduct(center2 - center1, axis);
    const Point flat(DotProduct(p - center1, axis), CrossProduct(p - center1, axis).Length(), 0);
    if (flat.x > 0 && flat.x < length && flat.y <= radius1 + (radius2 - radius1) * flat.x / length)
        return 0;
    const Point first(0, radius1, 0);
    const Point second(length, radius2, 0);
    return std::min(
        {ToSegment(flat, {}, first), ToSegment(flat, first, second), ToSegment(flat, second, {length, 0, 0})});
}

/// Triangles about 6 across that lie anyhow within 10 of the centre.
inline Mesh MakeRandomMesh(Random& random, int triangleCount, const Point& centre = {})
{
    cadcam::kxMeshArrays<double> arrays;
    for (int i = 0; i < triangleCount; ++i)
    {
        const Point at = centre + random.Point3d<double>(7);
        AddTriangle<double>(
            arrays, {at + random.Point3d<double>(3), at + random.Point3d<double>(3), at + random.Point3d<double>(3)});
    }
    return cadcam::kxContainerMesh<double>(arrays, measures::Units::METRIC);
}

struct Sample
{
    const char* kind;
    std::shared_ptr<cadcam::kx3dObject<double>> object;
    std::function<double(const Point&)> distance; ///< 0 inside a shape
};

/// One of every kind of shape, and a mesh, within about 15 of the origin.
inline std::vector<Sample> MakeSamples(Random& random)
{
    using namespace cadcam;
    const Point p = random.Point3d<double>(5);
    const Point axis = random.Flip() ? random.Direction3d<double>() : Point(1, 0, 0);
    const double a = random.Number(0.5, 5);
    const double b = random.Number(0.5, 5);
    const double length = random.Number(0.5, 8);
    const double angle = random.Number(0, 360);
    const Point q = p + axis * length;
    const auto rings = [=](double radius1, double radius2)
    { return [=](const Point& x) { return ToRings(x, p, radius1, q, radius2, axis); }; };
    const auto toBox = [=](const Point& x)
    {
        const Point own = Moved(MakeRotationMatrix(axis, -angle), x - p);
        const auto beyond = [](double at, double size) { return std::max(std::abs(at) - size / 2, 0.0); };
        return Point(beyond(own.x, a), beyond(own.y, b), beyond(own.z, length)).Length();
    };
    const Point middle = (p + q) / 2.0;
    const auto mesh = std::make_shared<Mesh>(MakeRandomMesh(random, 30));
    return {{"box", std::make_shared<kxBox<double>>(p, a, b, length, axis, angle), toBox},
            {"cylinder", std::make_shared<kxCylinder<double>>(p, a, q), rings(a, a)},
            {"cone", std::make_shared<kxCone<double>>(p, a, q), rings(a, 0)},
            {"truncated cone", std::make_shared<kxTruncatedCone<double>>(p, a, q, b), rings(a, b)},
            {"straight truncated cone", std::make_shared<kxTruncatedCone<double>>(p, a, q, a), rings(a, a)},
            {"torus", std::make_shared<kxClosedTorus<double>>(p, q, a),
             [=](const Point& x) { return std::max(ToRings(x, middle, a, middle, a, axis) - length / 2, 0.0); }},
            {"sphere", std::make_shared<kxSphere<double>>(p, a),
             [=](const Point& x) { return std::max((x - p).Length() - a, 0.0); }},
            {"mesh", mesh, [=](const Point& x) { return ToMesh(x, *mesh); }}};
}

} // namespace solids
