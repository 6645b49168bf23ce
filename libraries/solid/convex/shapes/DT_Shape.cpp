/*
 * Makes the simple convex shapes, and the hulls and sums of two convexes, as handles in the
 * DT_Shapes store. The simple makers describe a DT_Convex around its centre, with the core in axes
 * and rings and the ball in the radius, and pass it to NewShape. Sizes, points or operands that
 * don't qualify give null. The size set here must not be less than the distance from the centre to
 * the farthest point.
 */
#include "solid/convex/shapes/DT_Shape.h"

#include "solid/convex/Arguments.h"

#include <initializer_list>

using namespace convex;

namespace
{

DT_Shape* NewShape(const OwnedConvex& convex)
{
    return Guarded<DT_Shape*>(nullptr,
                              [&] {
                                  return DT_Shapes::Create(DT_Shape{DT_Shape::State::Convex, convex, nullptr});
                              });
}

/// Null unless all sizes are sizes.
template <class Describe>
DT_Shape* NewShape(std::initializer_list<double> sizes, const Describe& describe)
{
    // The guard lives until the return, so it also covers the arithmetic in describe.
    const misc::kxFloatExceptionGuard silence(false);
    for (const double size : sizes)
    {
        // Written so that NaN fails too. 0 passes: a box without thickness is a rectangle.
        if (!(size >= 0 && IsCoordinate(size)))
            return nullptr;
    }
    OwnedConvex shape;
    describe(shape.convex);
    return NewShape(shape);
}

void SetAxes(DT_Convex& convex, double x, double y, double z)
{
    convex.axis[0] = {x, 0, 0};
    convex.axis[1] = {0, y, 0};
    convex.axis[2] = {0, 0, z};
}

/// From the lower circle to the upper one.
void SetRings(DT_Convex& convex, double lowerRadius, double upperRadius, double height)
{
    convex.kind = DT_Convex::Kind::Rings;
    // Unit axes, since the radii and heights hold the measures. A cone of radius 3 and height 4
    // gets the radii 3 and 0 at -2 and 2, and the size hypot(3, 2), about 3.61.
    SetAxes(convex, 1, 1, 1);
    convex.ringRadius[0] = lowerRadius;
    convex.ringRadius[1] = upperRadius;
    convex.ringHeight[0] = -height / 2;
    convex.ringHeight[1] = height / 2;
    convex.size = std::hypot(std::max(lowerRadius, upperRadius), height / 2);
}

bool IsConvex(const DT_Shape* shape)
{
    // The handle is checked before its state is read. Unfinished and complex shapes are refused as
    // well.
    return DT_Shapes::IsAlive(shape) && shape->state == DT_Shape::State::Convex;
}

} // namespace

DT_Shape* DT_NewBox(double x, double y, double z)
{
    return NewShape({x, y, z},
                    [=](DT_Convex& convex)
                    {
                        convex.kind = DT_Convex::Kind::Box;
                        SetAxes(convex, x / 2, y / 2, z / 2);
                        // The edges 2, 4, 4 give the half axes 1, 2, 2 and the size 3.
                        convex.size = Length({x / 2, y / 2, z / 2});
                    });
}

DT_Shape* DT_NewCone(double radius, double height)
{
    return NewShape({radius, height}, [=](DT_Convex& convex) { SetRings(convex, radius, 0, height); });
}

DT_Shape* DT_NewCylinder(double radius, double height)
{
    return NewShape({radius, height}, [=](DT_Convex& convex) { SetRings(convex, radius, radius, height); });
}

DT_Shape* DT_NewDisk(double radius)
{
    return NewShape({radius}, [=](DT_Convex& convex) { SetRings(convex, radius, radius, 0); });
}

DT_Shape* DT_NewBarrel(double radius, double height)
{
    return NewShape({radius, height},
                    [=](DT_Convex& convex)
                    {
                        // From a height of twice the radius on, the planes no longer cut the ball
                        // and the flat faces shrink to points. Radius 5 and height 6 give half 3
                        // and faces of radius sqrt(2 * 8) = 4.
                        const double half = std::min(height / 2, radius);
                        convex.kind = DT_Convex::Kind::Barrel;
                        SetAxes(convex, 1, 1, 1);
                        convex.ringRadius[0] = std::sqrt((radius - half) * (radius + half));
                        convex.ringRadius[1] = radius;
                        convex.ringHeight[0] = half;
                        convex.size = radius;
                    });
}

DT_Shape* DT_NewSphere(double radius)
{
    return NewShape({radius}, [=](DT_Convex& convex) { convex.radius = convex.size = radius; });
}

DT_Shape* DT_NewEllipsoid(double a, double b, double c)
{
    return NewShape({a, b, c},
                    [=](DT_Convex& convex)
                    {
                        convex.kind = DT_Convex::Kind::Ellipsoid;
                        SetAxes(convex, a, b, c);
                        convex.size = std::max({a, b, c});
                    });
}

DT_Shape* DT_NewPoint(const double point[3])
{
    OwnedConvex shape;
    return Read(point, shape.convex.centre) ? NewShape(shape) : nullptr;
}

DT_Shape* DT_NewLineSegment(const double source[3], const double target[3])
{
    const misc::kxFloatExceptionGuard silence(false);
    Vector from;
    Vector to;
    if (!Read(source, from) || !Read(target, to))
        return nullptr;
    OwnedConvex shape;
    shape.convex.kind = DT_Convex::Kind::Segment;
    // From (1, 0, 0) to (5, 0, 0) the centre is (3, 0, 0), the axis (2, 0, 0) and the size 2.
    // Equal ends leave a zero axis, which is a point.
    shape.convex.centre = (from + to) * 0.5;
    shape.convex.axis[0] = (to - from) * 0.5;
    shape.convex.size = Length(shape.convex.axis[0]);
    return NewShape(shape);
}

DT_Shape* DT_NewHull(DT_Shape* first, DT_Shape* second)
{
    if (!IsConvex(first) || !IsConvex(second))
        return nullptr;
    // MakeHull runs before NewShape is entered, and so outside the Guarded in there; this one
    // covers it.
    return Guarded<DT_Shape*>(nullptr, [&] { return NewShape(MakeHull(first->convex, second->convex)); });
}

DT_Shape* DT_NewMinkowski(DT_Shape* first, DT_Shape* second)
{
    if (!IsConvex(first) || !IsConvex(second))
        return nullptr;
    return Guarded<DT_Shape*>(nullptr, [&] { return NewShape(MakeMinkowski(first->convex, second->convex)); });
}

void DT_DeleteShape(DT_Shape* shape)
{
    DT_Shapes::Destroy(shape);
}
