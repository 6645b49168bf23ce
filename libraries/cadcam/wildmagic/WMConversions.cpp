/*
 * Translates points, lines, arcs, boxes and other shapes between the types of cadcam and those of
 * Wild Magic. Most conversions copy coordinates unchecked; lines and arcs send their end points
 * through a check first, because Wild Magic may measure lengths on them. The list and array
 * conversions apply the point conversions element by element and keep the order, so an index means
 * the same on both sides. The templates are instantiated at the end for float and double.
 */
#include "cadcam/wildmagic/WMConversions.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"

#include <libwildmagic/Wm5Arc2.h>
#include <libwildmagic/Wm5Box2.h>
#include <libwildmagic/Wm5Box3.h>
#include <libwildmagic/Wm5Cylinder3.h>
#include <libwildmagic/Wm5Line2.h>
#include <libwildmagic/Wm5Segment2.h>
#include <libwildmagic/Wm5Segment3.h>
#include <libwildmagic/Wm5Sphere3.h>

#include <cmath>
#include <limits>

namespace WMAdapter
{

using namespace cadcam;

namespace
{

/// Wild Magic ends the process where it meets the root of something that isn't a number.
template <class T>
Wm5::Vector2<T> ToMeasurable(const kxTPoint2d<T>& point)
{
    // Tests the square of the length, since that is what overflows first. A float coordinate of
    // 1e20 is finite, but its square of 1e40 is beyond the float range and throws; as a double it
    // passes.
    if (!std::isfinite(point.SquaredLength()))
        throw misc::kxException(0, L"A point of a line or an arc is too far away, or not a number");
    return {point.x, point.y};
}
template <class T>
Wm5::Vector3<T> ToMeasurable(const kxTPoint3d<T>& point)
{
    // The sum counts, not just the single squares: two float coordinates of 1.5e19 have squares of
    // 2.25e38, which fit, but their sum of 4.5e38 doesn't.
    if (!std::isfinite(point.SquaredLength()))
        throw misc::kxException(0, L"A point of a line is too far away, or not a number");
    return {point.x, point.y, point.z};
}

} // namespace

// Lets infinity and NaN through. Where Wild Magic is going to take a length, use ToMeasurable
// instead.
template <class T>
Wm5::Vector2<T> ToWmVector2(const kxTPoint2d<T>& point)
{
    return {point.x, point.y};
}

// The same for the vector type, which has getters in place of public coordinates.
template <class T>
Wm5::Vector2<T> ToWmVector2(const mathdef::kxTVector2<T>& vector)
{
    return {vector.GetX(), vector.GetY()};
}

// The result is a parameter because three target types share this name, and overloads can't differ
// by their return type alone.
template <class T>
void FromWmVector2(const Wm5::Vector2<T>& vector, kxTPoint2d<T>& point)
{
    point = {vector[0], vector[1]};
}

template <class T>
void FromWmVector2(const Wm5::Vector2<T>& vector, mathdef::kxTVector2<T>& result)
{
    result = {vector[0], vector[1]};
}

// This type is built from the coordinates and assigned as a whole.
template <class T>
void FromWmVector2(const Wm5::Vector2<T>& vector, kx2dPoint<T>& point)
{
    point = kx2dPoint<T>(vector[0], vector[1]);
}

// From two end points Wild Magic derives centre, direction and half length. That takes a root,
// hence the checked points.
template <class T>
Wm5::Segment2<T> ToWmSegment2(const kx2dLine<T>& line)
{
    return {ToMeasurable(line.GetStartPoint()), ToMeasurable(line.GetEndPoint())};
}

// Reads the stored end points. Whoever has changed the centre, direction or extent of the segment
// must have its end points recomputed before this.
template <class T>
void FromWmSegment2(const Wm5::Segment2<T>& segment, kx2dLine<T>& line)
{
    line.SetPoints({segment.P0[0], segment.P0[1]}, {segment.P1[0], segment.P1[1]});
}

// The origin of the line is the middle of the segment, not its start: from (0,0) to (4,0) it is
// (2,0) with direction (1,0). Parameters along the line count from there.
template <class T>
Wm5::Line2<T> ToWmLine2(const kx2dLine<T>& line)
{
    const Wm5::Segment2<T> segment = ToWmSegment2(line);
    return {segment.Center, segment.Direction};
}

// Wild Magic's arcs run counter-clockwise from the first end to the second, so a clockwise arc has
// its ends exchanged. From (0,1) clockwise to (1,0) about the origin becomes from (1,0) to (0,1):
// the same points, but the sense of travel is lost.
template <class T>
Wm5::Arc2<T> ToWmArc2(const kx2dArc<T>& arc)
{
    const Wm5::Vector2<T> start = ToMeasurable(arc.GetStartPoint());
    const Wm5::Vector2<T> end = ToMeasurable(arc.GetEndPoint());
    return {ToWmVector2(arc.GetCenter()), arc.GetRadius(), arc.IsClockwise() ? end : start,
            arc.IsClockwise() ? start : end};
}

// Derives start angle and sweep in degrees from the two ends. The sweep isn't negative, so an arc
// that was clockwise before ToWmArc2 comes back counter-clockwise.
template <class T>
void FromWmArc2(const Wm5::Arc2<T>& wmArc, kx2dArc<T>& arc)
{
    const auto fromCenter = [&](const Wm5::Vector2<T>& end)
    { return kxTPoint2d<T>(end[0] - wmArc.Center[0], end[1] - wmArc.Center[1]); };
    // Angles and lengths below are taken about the centre, so the ends have to be relative to it.
    const kxTPoint2d<T> first = fromCenter(wmArc.End0);
    const kxTPoint2d<T> second = fromCenter(wmArc.End1);

    const T start = GetPolarAngleDeg2d(first);
    // An arc across the zero direction gives a negative difference: from 350 to 10 degrees it is
    // -340, and 360 more makes the sweep 20.
    T sweep = GetPolarAngleDeg2d(second) - start;
    if (sweep < 0)
        sweep += 360;
    // Ends that agree must not make a full circle by their rounding.
    const T cosine = DotProduct(first, second) / (first.Length() * second.Length());
    // Rounding can put the second angle just below the first, which the step above turns into
    // nearly 360. The cosine sees only how close the directions are, whichever comes first. It is
    // flat near zero, so a tolerance of 1e-6 would already cover about 0.08 degrees. If an end
    // lies in the centre, the quotient is NaN, the comparison fails and the sweep stays.
    if (std::abs(cosine - 1) <= GeometryConstants<T>::relativeTolerance)
        sweep = 0;
    arc = kx2dArc<T>({wmArc.Center[0], wmArc.Center[1]}, wmArc.Radius, start, sweep);
}

// Wild Magic wants a centre, axes and half sizes. From 2 to 6 in x becomes centre 4 and extent 2;
// the axes are those of the coordinate system.
template <class T>
Wm5::Box2<T> ToWmBox2(const kx2dBoundingBox<T>& box)
{
    return {ToWmVector2((box.min + box.max) / T(2)), Wm5::Vector2<T>(1, 0), Wm5::Vector2<T>(0, 1), box.GetSizeX() / 2,
            box.GetSizeY() / 2};
}

// Unchecked, like its counterpart in the plane.
template <class T>
Wm5::Vector3<T> ToWmVector3(const kxTPoint3d<T>& point)
{
    return {point.x, point.y, point.z};
}

// Can return its result, as there is just one target type under this name.
template <class T>
kxTPoint3d<T> ToPoint3d(const Wm5::Vector3<T>& vector)
{
    return {vector[0], vector[1], vector[2]};
}

// Checked for the same reason as in the plane: the length is computed from the end points.
template <class T>
Wm5::Segment3<T> ToWmSegment3(const kx3dLine<T>& line)
{
    return {ToMeasurable(line.GetStartPoint()), ToMeasurable(line.GetEndPoint())};
}

// Unlike the conversion of kx3dLine, this one doesn't check the points for overflow or NaN.
template <class T>
Wm5::Segment3<T> ToWmSegment3(const geoDef::kxTSegment<T, geoDef::kxTAbstractCoordSystem3d<T>>& segment)
{
    const auto corner = [&](int index)
    {
        const mathdef::kxTVector3<T> point = segment.GetCornerPoint(index);
        return Wm5::Vector3<T>(point[0], point[1], point[2]);
    };
    // The corners are asked for by the numbers 1 and 2, not from 0.
    return {corner(1), corner(2)};
}

// The origin is the start of the line here, whereas ToWmLine2 takes the middle; parameters from
// the two can't be mixed. The direction is checked as well, so one that comes out as NaN throws.
template <class T>
Wm5::Line3<T> ToWmLine3(const kx3dLine<T>& line)
{
    return {ToMeasurable(line.GetStartPoint()),
            ToMeasurable((line.GetEndPoint() - line.GetStartPoint()).GetNormalized())};
}

// As in the plane, the extents are half the sizes, measured from the centre.
template <class T>
Wm5::Box3<T> ToWmBox3(const kx3dBoundingBox<T>& box)
{
    return {ToWmVector3((box.min + box.max) / T(2)),
            Wm5::Vector3<T>(1, 0, 0),
            Wm5::Vector3<T>(0, 1, 0),
            Wm5::Vector3<T>(0, 0, 1),
            box.GetSizeX() / 2,
            box.GetSizeY() / 2,
            box.GetSizeZ() / 2};
}

// The axis starts in the middle between the two centres, and the height is the full length, not
// half of it. Centres at z = 0 and z = 10 give an origin at 5 and a height of 10, which reaches 5
// to either side.
template <class T>
Wm5::Cylinder3<T> ToWmCylinder3(const kxCylinder<T>& cylinder, bool isInfinite)
{
    const kxTPoint3d<T> direction = (cylinder.GetCenter2() - cylinder.GetCenter1()).GetNormalized();
    // For an infinite cylinder the largest finite number stands in as the height; radius and axis
    // stay the same.
    return {{ToWmVector3((cylinder.GetCenter1() + cylinder.GetCenter2()) / T(2)), ToWmVector3(direction)},
            cylinder.GetRadius(),
            isInfinite ? std::numeric_limits<T>::max() : cylinder.GetLength()};
}

template <class T>
Wm5::Sphere3<T> ToWmSphere3(const kxSphere<T>& sphere)
{
    return {ToWmVector3(sphere.GetCenter()), sphere.GetRadius()};
}

// A span takes vectors and arrays alike. Callers with a vector must name T, as ConvexHull2d does,
// because it can't be deduced through the conversion to a span.
template <class T>
std::vector<Wm5::Vector2<T>> ToWmVectorList(std::span<const kxTPoint2d<T>> points)
{
    std::vector<Wm5::Vector2<T>> vectors;
    vectors.reserve(points.size());
    for (const kxTPoint2d<T>& point : points)
        vectors.push_back(ToWmVector2(point));
    return vectors;
}

// An empty span gives an empty list.
template <class T>
std::vector<Wm5::Vector3<T>> ToWmVectorList(std::span<const kxTPoint3d<T>> points)
{
    std::vector<Wm5::Vector3<T>> vectors;
    vectors.reserve(points.size());
    for (const kxTPoint3d<T>& point : points)
        vectors.push_back(ToWmVector3(point));
    return vectors;
}

namespace
{

// The target gets the size of the source before elements are set by index, so its former length
// doesn't matter.
template <class Source, class Element, class Conversion>
void Fill(const std::vector<Source>& source, WmVectorArray<Element>& target, Conversion convert)
{
    target.Resize(source.size());
    for (std::size_t i = 0; i < source.size(); ++i)
        target.Set(i, convert(source[i]));
}

} // namespace

template <class T>
void ToWmVectorArray(const std::vector<kxTPoint2d<T>>& points, WmVectorArray<Wm5::Vector2<T>>& target)
{
    // ToWmVector2 is overloaded, so its bare name wouldn't tell which function is meant; the
    // lambda settles that. ToWmVector3 has one template and can be passed directly.
    Fill(points, target, [](const kxTPoint2d<T>& point) { return ToWmVector2(point); });
}

template <class T>
void ToWmVectorArray(const std::vector<kxTPoint3d<T>>& points, WmVectorArray<Wm5::Vector3<T>>& target)
{
    Fill(points, target, ToWmVector3<T>);
}

// Splits the points into two parallel lists: (1,2), (3,4) gives x = 1, 3 and y = 2, 4. The lists
// must be different objects, or y would overwrite x.
template <class T>
void ToWmCoordinateLists(const std::vector<kxTPoint2d<T>>& points, std::vector<T>& x, std::vector<T>& y)
{
    x.resize(points.size());
    y.resize(points.size());
    for (std::size_t i = 0; i < points.size(); ++i)
    {
        x[i] = points[i].x;
        y[i] = points[i].y;
    }
}

// Two passes over the same points, so equal indices in x and y belong to one point.
template <class T>
void ToWmCoordinateArrays(const std::vector<kxTPoint2d<T>>& points, WmVectorArray<T>& x, WmVectorArray<T>& y)
{
    Fill(points, x, [](const kxTPoint2d<T>& point) { return point.x; });
    Fill(points, y, [](const kxTPoint2d<T>& point) { return point.y; });
}

// The array must hold at least count elements. With a count of zero or less it isn't read, and the
// result is empty.
template <class T, class Point>
void FromWmVectors(const Wm5::Vector3<T>* vectors, std::int32_t count, std::vector<Point>& points)
{
    points.clear();
    for (std::int32_t i = 0; i < count; ++i)
        points.push_back(Point(vectors[i][0], vectors[i][1], vectors[i][2]));
}

namespace
{

// The target must be null on entry, so that an array it already points to can't be lost. The new
// array then belongs to the caller, who has to release it with delete[]; an empty source also
// gives one, without elements.
template <class T, class Source, class Conversion>
void ConvertToNewArray(Wm5::Vector2<T>*& target, const std::vector<Source>& source, Conversion convert)
{
    if (target)
        throw misc::kxException(0, L"Converter2D<T>::Convert: KX_NULL pointer passed.");
    target = new Wm5::Vector2<T>[source.size()];
    std::transform(source.begin(), source.end(), target, convert);
}

} // namespace

template <class T>
void Converter2D<T>::Convert(Wm5::Vector2<T>*& target, const std::vector<kxTPoint2d<T>>& source)
{
    ConvertToNewArray(target, source, [](const kxTPoint2d<T>& point) { return ToWmVector2(point); });
}

// Differs from the overload above in taking the coordinates out of the point object first.
template <class T>
void Converter2D<T>::Convert(Wm5::Vector2<T>*& target, const std::vector<kx2dPoint<T>>& source)
{
    ConvertToNewArray(target, source, [](const kx2dPoint<T>& point) { return ToWmVector2(point.GetPoint()); });
}

// A new conversion has to be listed here as well, or its callers won't link. FromWmVectors appears
// twice because its target may hold points or vectors.
#define KX_INSTANTIATE(T)                                                                                              \
    template Wm5::Vector2<T> ToWmVector2(const kxTPoint2d<T>&);                                                        \
    template Wm5::Vector2<T> ToWmVector2(const mathdef::kxTVector2<T>&);                                               \
    template void FromWmVector2(const Wm5::Vector2<T>&, kxTPoint2d<T>&);                                               \
    template void FromWmVector2(const Wm5::Vector2<T>&, mathdef::kxTVector2<T>&);                                      \
    template void FromWmVector2(const Wm5::Vector2<T>&, kx2dPoint<T>&);                                                \
    template Wm5::Segment2<T> ToWmSegment2(const kx2dLine<T>&);                                                        \
    template void FromWmSegment2(const Wm5::Segment2<T>&, kx2dLine<T>&);                                               \
    template Wm5::Line2<T> ToWmLine2(const kx2dLine<T>&);                                                              \
    template Wm5::Arc2<T> ToWmArc2(const kx2dArc<T>&);                                                                 \
    template void FromWmArc2(const Wm5::Arc2<T>&, kx2dArc<T>&);                                                        \
    template Wm5::Box2<T> ToWmBox2(const kx2dBoundingBox<T>&);                                                         \
    template Wm5::Vector3<T> ToWmVector3(const kxTPoint3d<T>&);                                                        \
    template kxTPoint3d<T> ToPoint3d(const Wm5::Vector3<T>&);                                                          \
    template Wm5::Segment3<T> ToWmSegment3(const kx3dLine<T>&);                                                        \
    template Wm5::Segment3<T> ToWmSegment3(const geoDef::kxTSegment<T, geoDef::kxTAbstractCoordSystem3d<T>>&);         \
    template Wm5::Line3<T> ToWmLine3(const kx3dLine<T>&);                                                              \
    template Wm5::Box3<T> ToWmBox3(const kx3dBoundingBox<T>&);                                                         \
    template Wm5::Cylinder3<T> ToWmCylinder3(const kxCylinder<T>&, bool);                                              \
    template Wm5::Sphere3<T> ToWmSphere3(const kxSphere<T>&);                                                          \
    template std::vector<Wm5::Vector2<T>> ToWmVectorList(std::span<const kxTPoint2d<T>>);                              \
    template std::vector<Wm5::Vector3<T>> ToWmVectorList(std::span<const kxTPoint3d<T>>);                              \
    template void ToWmVectorArray(const std::vector<kxTPoint2d<T>>&, WmVectorArray<Wm5::Vector2<T>>&);                 \
    template void ToWmVectorArray(const std::vector<kxTPoint3d<T>>&, WmVectorArray<Wm5::Vector3<T>>&);                 \
    template void ToWmCoordinateLists(const std::vector<kxTPoint2d<T>>&, std::vector<T>&, std::vector<T>&);            \
    template void ToWmCoordinateArrays(const std::vector<kxTPoint2d<T>>&, WmVectorArray<T>&, WmVectorArray<T>&);       \
    template void FromWmVectors(const Wm5::Vector3<T>*, std::int32_t, std::vector<kxTPoint3d<T>>&);                    \
    template void FromWmVectors(const Wm5::Vector3<T>*, std::int32_t, std::vector<mathdef::kxTVector3<T>>&);           \
    template struct Converter2D<T>;
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace WMAdapter
