/*
 * Builds the revolved solids of simple arbors and holders from a few dimensions or from profile
 * points. A cylinder is a cone with equal diameters, a cone is a profile of two points, and
 * initializer lists go through the pointer versions. Arbors and holders therefore share the same
 * profiles and differ only in the type that wraps the solid.
 */
#include "cadcam/toolparts/DefaultToolParts.h"

#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"

namespace cadcam
{

namespace
{

using Point = kxTPoint2d<double>;
using Arbor = kxArborDefinition<double>;
using Holder = kxHolderDefinition<double>;
using Revolved = kxRevolvedSolidDefinition<double>;
using measures::Units;

// The tolerance is absolute and ignores units: 0.0000005 counts as nothing in millimetres and in
// inches alike.
bool IsNothing(double size)
{
    return std::abs(size) <= 1e-6;
}

} // namespace

kx2dPolyLine<double> MakeCylinderProfile(double diameter, double length)
{
    return MakeConeProfile(diameter, diameter, length);
}

kx2dPolyLine<double> MakeConeProfile(double bottomDiameter, double topDiameter, double height)
{
    // One zero diameter alone is allowed, as it makes a pointed cone: 10, 0 and 20 give a profile
    // from (5, 0) to (0, 20).
    if (IsNothing(height) || (IsNothing(bottomDiameter) && IsNothing(topDiameter)))
        return {};
    const Point points[] = {{bottomDiameter / 2, 0}, {topDiameter / 2, height}};
    return MakeProfileFromPoints(points, 2);
}

kx2dPolyLine<double> MakeProfileFromPoints(const Point* points, std::int32_t count)
{
    kx2dPolyLine<double> profile;
    for (std::int32_t i = 0; i < count; ++i)
        AddPointIfDistinct(profile, points[i]);
    return profile;
}

Arbor CreateArborFromCylinder(double diameter, double length, Units units)
{
    return CreateArborFromCone(diameter, diameter, length, units);
}

Arbor CreateArborFromCone(double bottomDiameter, double topDiameter, double height, Units units)
{
    return Arbor(Revolved(MakeConeProfile(bottomDiameter, topDiameter, height), units));
}

Arbor CreateArborFromPoints(const Point* points, std::int32_t count, Units units)
{
    return Arbor(Revolved(MakeProfileFromPoints(points, count), units));
}

Arbor CreateArborFromPoints(std::initializer_list<Point> points, Units units)
{
    // The array behind the list lives until this call returns, and the profile is built before
    // that.
    return CreateArborFromPoints(points.begin(), std::int32_t(points.size()), units);
}

Holder CreateHolderFromCylinder(double diameter, double length, Units units)
{
    return CreateHolderFromCone(diameter, diameter, length, units);
}

Holder CreateHolderFromCone(double bottomDiameter, double topDiameter, double height, Units units)
{
    return Holder(Revolved(MakeConeProfile(bottomDiameter, topDiameter, height), units));
}

Holder CreateHolderFromPoints(const Point* points, std::int32_t count, Units units)
{
    return Holder(Revolved(MakeProfileFromPoints(points, count), units));
}

Holder CreateHolderFromPoints(std::initializer_list<Point> points, Units units)
{
    return CreateHolderFromPoints(points.begin(), std::int32_t(points.size()), units);
}

Holder CreateStandardHolder(double innerRadius)
{
    // The bottom face runs out to radius 23, a 2 mm chamfer leads to radius 25, and the wall rises
    // to 30.
    return CreateHolderFromPoints({{innerRadius, 0}, {23, 0}, {25, 2}, {25, 30}}, Units::METRIC);
}

} // namespace cadcam
