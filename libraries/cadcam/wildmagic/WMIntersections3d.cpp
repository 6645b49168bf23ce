/*
 * Finds where a line meets a box, cylinder, sphere, plane, capsule or torus in space, with Wild
 * Magic doing the calculation. Before that, the line's origin is usually moved close to the solid,
 * and shapes on which Wild Magic would end the process are replaced by near equivalents: a capsule
 * without length by a sphere, a very thin cylinder by a capsule. One group of functions returns a
 * result with a type and its points, the other adds points to the caller's list and returns
 * whether there was a hit. Both share the helpers AddCapsulePoints and AddCylinderPoints.
 */
#include "cadcam/wildmagic/WMIntersections3d.h"

#include "cadcam/wildmagic/WMConversions.h"
#include "misc/errors/kxException.h"

#include <libwildmagic/Wm5IntrLine3Box3.h>
#include <libwildmagic/Wm5IntrLine3Capsule3.h>
#include <libwildmagic/Wm5IntrLine3Cylinder3.h>
#include <libwildmagic/Wm5IntrLine3Plane3.h>
#include <libwildmagic/Wm5IntrLine3Sphere3.h>
#include <libwildmagic/Wm5IntrLine3Torus3.h>
#include <libwildmagic/Wm5IntrSegment3Box3.h>

#include <cmath>
#include <limits>
#include <utility>

namespace WMAdapter
{

using namespace cadcam;

namespace
{

// The intersector comes by value because Find changes it, while callers pass temporaries or
// constant references. It keeps pointers to its line and solid, so those must live until this
// returns. Temporaries in the calling expression do; an intersector stored in a variable first
// would outlive them.
template <class Intersector, class T>
bool AddPoints(Intersector intersector, std::vector<kxTPoint3d<T>>& points)
{
    if (!intersector.Find())
        return false;
    for (int i = 0; i < intersector.GetQuantity(); ++i)
        points.push_back(ToPoint3d(intersector.GetPoint(i)));
    return true;
}

/// The line, with its origin beside a solid that reaches so far from its centre to either end. From further away, the
/// rounding would swallow the solid's size.
template <class T>
Wm5::Line3<T> ToWmLine3Beside(const kx3dLine<T>& line, const Wm5::Vector3<T>& center, T reach = 0)
{
    Wm5::Line3<T> wmLine = ToWmLine3(line);
    // The way along the line to the point nearest the centre, which holds because the direction
    // has unit length. With the centre in 0 and a reach of 5, an origin at 3 on the x axis stays,
    // while one at 1000 moves to 0. The line itself stays the same, so the hits need no conversion
    // back.
    const T way = (center - wmLine.Origin).Dot(wmLine.Direction);
    if (std::abs(way) > reach)
        wmLine.Origin += way * wmLine.Direction;
    return wmLine;
}

/// Wild Magic ends the process when it looks for the direction of a core without length.
template <class T>
bool AddCapsulePoints(const kx3dLine<T>& line, const Wm5::Segment3<T>& core, T radius,
                      std::vector<kxTPoint3d<T>>& points)
{
    // The sum catches either value being infinite or not a number, and also two finite ones that
    // overflow together.
    if (!std::isfinite(radius + core.Extent))
        throw misc::kxException(0, L"A cylinder or a capsule is not of finite size");
    // A capsule whose core is a point is a sphere.
    if (core.Extent == 0)
        return AddPoints(Wm5::IntrLine3Sphere3<T>(ToWmLine3Beside(line, core.Center), {core.Center, radius}), points);
    // The reach is half the length of the core, so an origin beside the capsule is left where it
    // is.
    return AddPoints(Wm5::IntrLine3Capsule3<T>(ToWmLine3Beside(line, core.Center, core.Extent), {core, radius}),
                     points);
}

/// The radius, or a little more where the line passes a rim: when Wild Magic finds it inside an end of the cylinder but
/// past the wall, it ends the process.
template <class T>
T GetClearRadius(const Wm5::Line3<T>& line, const Wm5::Cylinder3<T>& cylinder)
{
    const Wm5::Vector3<T>& axis = cylinder.Axis.Direction;
    const Wm5::Vector3<T> start = line.Origin - cylinder.Axis.Origin;
    const T size = start.Length() + cylinder.Radius;
    // The squared distance is off by about epsilon times size squared, and dividing by the radius
    // turns that into an error of the distance itself. For double, a radius of 2 and a size of 10
    // this gives about 1.8e-13.
    const T margin = 16 * std::numeric_limits<T>::epsilon() * size * size / cylinder.Radius;
    for (const T height : {-cylinder.Height / 2, cylinder.Height / 2})
    {
        // The way along the line to the plane of this end. What remains after taking the height
        // off along the axis is the distance from the axis.
        const T way = (height - start.Dot(axis)) / line.Direction.Dot(axis);
        // Not a number where the line runs level. Wild Magic's own Length would end the process for that.
        const T distance = std::sqrt((start + way * line.Direction - height * axis).SquaredLength());
        // Twice the margin puts a distance that is up to one margin too large clearly inside the
        // wall. A distance that is not a number fails the comparison, so a level line keeps the
        // plain radius.
        if (std::abs(distance - cylinder.Radius) <= margin)
            return cylinder.Radius + 2 * margin;
    }
    return cylinder.Radius;
}

template <class T>
bool AddCylinderPoints(const kx3dLine<T>& line, const Wm5::Cylinder3<T>& cylinder, std::vector<kxTPoint3d<T>>& points)
{
    // Where it has hardly any radius, rounding leads Wild Magic to contradictions, and it ends the process.
    const T thinnest = std::sqrt(GeometryConstants<T>::relativeTolerance);
    // The greatest value as height marks an infinite cylinder, which stays a cylinder however thin
    // it is. A radius that is not a number fails the comparison, so with a finite height it ends
    // in the exception of AddCapsulePoints.
    if (cylinder.Radius > thinnest || cylinder.Height == std::numeric_limits<T>::max())
    {
        const Wm5::Line3<T> wmLine = ToWmLine3Beside(line, cylinder.Axis.Origin, std::abs(cylinder.Height) / 2);
        const Wm5::Cylinder3<T> clear(cylinder.Axis, GetClearRadius(wmLine, cylinder), cylinder.Height);
        return AddPoints(Wm5::IntrLine3Cylinder3<T>(wmLine, clear), points);
    }
    // The round ends reach one radius beyond the flat ones, which is at most the small limit
    // above.
    return AddCapsulePoints(
        line, Wm5::Segment3<T>(cylinder.Axis.Origin, cylinder.Axis.Direction, std::abs(cylinder.Height) / 2),
        cylinder.Radius, points);
}

// The number of points serves as the type, 0 to 2, since a line crosses the surface of a convex
// solid at most twice.
template <class T>
IntersectionResult3d<T> MakeResult(std::vector<kxTPoint3d<T>> points)
{
    if (points.size() > 2)
        throw misc::kxException(0, L"Internal Error : Invalid intersection type!!!");
    // Values in braces are evaluated from left to right, so the size is read before the points are
    // moved away. Parentheses would not promise that order.
    return {static_cast<std::int32_t>(points.size()), std::move(points)};
}

template <class T, class Intersector>
IntersectionResult3d<T> Find(const Intersector& intersector)
{
    std::vector<kxTPoint3d<T>> points;
    AddPoints(intersector, points);
    return MakeResult(std::move(points));
}

} // namespace

template <class T>
IntersectionResult3d<T> IntersectLineWithBox(const kx3dLine<T>& line, const kx3dBoundingBox<T>& box, bool isSegment)
{
    if (!box.IsInitialized())
        return {};
    const Wm5::Box3<T> wmBox = ToWmBox3(box);
    // Here the box is solid, so a segment that ends inside gives that end as a point, and one
    // wholly inside gives both its ends.
    if (isSegment)
        return Find<T>(Wm5::IntrSegment3Box3<T>(ToWmSegment3(line), wmBox, true));
    return Find<T>(Wm5::IntrLine3Box3<T>(ToWmLine3(line), wmBox));
}

template <class T>
IntersectionResult3d<T> IntersectLineWithCylinderShape(const kx3dLine<T>& line, const kxCylinder<T>& cylinder,
                                                       bool isInfinite)
{
    std::vector<kxTPoint3d<T>> points;
    // The returned value is not needed, because a miss leaves the list empty and that becomes type
    // 0.
    AddCylinderPoints(line, ToWmCylinder3(cylinder, isInfinite), points);
    return MakeResult(std::move(points));
}

template <class T>
IntersectionResult3d<T> IntersectLineWithSphereShape(const kx3dLine<T>& line, const kxSphere<T>& sphere)
{
    const Wm5::Sphere3<T> wmSphere = ToWmSphere3(sphere);
    return Find<T>(Wm5::IntrLine3Sphere3<T>(ToWmLine3Beside(line, wmSphere.Center), wmSphere));
}

template <class T>
IntersectionResult3d<T> IntersectLineWithPlane(const kx3dLine<T>& line, const kxTPoint3d<T>& normal, T constant)
{
    const Wm5::Line3<T> wmLine = ToWmLine3(line);
    // The plane holds the points whose product with the normal is the constant: (0,0,1) and 5 mean
    // z = 5, and an upright line through (1,2,0) meets it in (1,2,5).
    const Wm5::Plane3<T> plane(ToWmVector3(normal), constant);
    Wm5::IntrLine3Plane3<T> intersector(wmLine, plane);
    if (!intersector.Find())
        return {};
    // A line within the plane gets type 3 and still one point, its own origin, so here the type is
    // not the number of points.
    const bool isInPlane = intersector.GetIntersectionType() == Wm5::Intersector<T, Wm5::Vector3<T>>::IT_LINE;
    return {isInPlane ? 3 : 1, {ToPoint3d(wmLine.Origin + intersector.GetLineParameter() * wmLine.Direction)}};
}

template <class T>
bool IntersectLineWithCapsule(const kx3dLine<T>& line, const kx3dLine<T>& axis, T radius,
                              std::vector<kxTPoint3d<T>>& points)
{
    // An axis without length is allowed, as it becomes a core of extent 0 and is treated as a
    // sphere.
    return AddCapsulePoints(line, ToWmSegment3(axis), radius, points);
}

template <class T>
bool IntersectLineWithCylinder(const kx3dLine<T>& line, const kx3dLine<T>& axis, T radius, T height,
                               std::vector<kxTPoint3d<T>>& points)
{
    // The axis gives only place and direction; the height is laid half to each side of its
    // converted origin. Without a direction the conversion throws.
    return AddCylinderPoints(line, {ToWmLine3(axis), radius, height}, points);
}

template <class T>
bool IntersectLineWithSphere(const kx3dLine<T>& line, const kxTPoint3d<T>& center, T radius,
                             std::vector<kxTPoint3d<T>>& points)
{
    return AddPoints(
        Wm5::IntrLine3Sphere3<T>(ToWmLine3Beside(line, ToWmVector3(center)), {ToWmVector3(center), radius}), points);
}

// The torus lies around the origin with the z axis as its axis. outerRadius reaches to the middle
// of the tube and innerRadius is that of the tube, so with 5 and 1 the x axis is hit at -6, -4, 4
// and 6. Four points are possible, which MakeResult would refuse.
template <class T>
bool IntersectLineWithTorus(const kx3dLine<T>& line, T outerRadius, T innerRadius, std::vector<kxTPoint3d<T>>& points)
{
    return AddPoints(Wm5::IntrLine3Torus3<T>(ToWmLine3Beside(line, Wm5::Vector3<T>::ZERO), {outerRadius, innerRadius}),
                     points);
}

// As the definitions are not in the header, each function must be listed here for the types that
// other sources use.
#define KX_INSTANTIATE(T)                                                                                              \
    template IntersectionResult3d<T> IntersectLineWithBox(const kx3dLine<T>&, const kx3dBoundingBox<T>&, bool);        \
    template IntersectionResult3d<T> IntersectLineWithCylinderShape(const kx3dLine<T>&, const kxCylinder<T>&, bool);   \
    template IntersectionResult3d<T> IntersectLineWithSphereShape(const kx3dLine<T>&, const kxSphere<T>&);             \
    template IntersectionResult3d<T> IntersectLineWithPlane(const kx3dLine<T>&, const kxTPoint3d<T>&, T);              \
    template bool IntersectLineWithCapsule(const kx3dLine<T>&, const kx3dLine<T>&, T, std::vector<kxTPoint3d<T>>&);    \
    template bool IntersectLineWithCylinder(const kx3dLine<T>&, const kx3dLine<T>&, T, T,                              \
                                            std::vector<kxTPoint3d<T>>&);                                              \
    template bool IntersectLineWithSphere(const kx3dLine<T>&, const kxTPoint3d<T>&, T, std::vector<kxTPoint3d<T>>&);   \
    template bool IntersectLineWithTorus(const kx3dLine<T>&, T, T, std::vector<kxTPoint3d<T>>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace WMAdapter
