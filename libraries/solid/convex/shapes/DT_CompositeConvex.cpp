/*
 * Makes new convexes out of others: a placed copy, a hull or a Minkowski sum. Where changing the
 * fields of one convex is enough, the result stays plain. Otherwise it gets a general core that
 * holds copies of both parts and answers from their supports. Centre, common ball and size are
 * kept in the resulting convex, outside that core.
 */
#include "solid/convex/shapes/DT_CompositeConvex.h"

#include <algorithm>

namespace convex
{

namespace
{

/// With the ball, which the two parts of a hull may have of different size.
Vector FullSupport(const DT_Convex& convex, const Vector& direction)
{
    std::uint32_t hint = 0;
    const Vector point = convex.centre + CoreSupport(convex, direction, hint);
    const double length = Length(direction);
    // The direction may have any length, so the ball's share is scaled to its radius: radius 2
    // along (0, 0, 5) adds (0, 0, 2). A zero direction gets the point of the core alone.
    return length > 0 ? point + direction * (convex.radius / length) : point;
}

class DT_Hull final : public DT_GeneralConvex
{
public:
    DT_Hull(const OwnedConvex& first, const OwnedConvex& second) : m_first(first), m_second(second) {}

    Vector Support(const Vector& direction, std::uint32_t&) const override
    {
        const Vector a = FullSupport(m_first.convex, direction);
        const Vector b = FullSupport(m_second.convex, direction);
        // The farthest point of a hull is the farther one of its parts. The centres count here,
        // because the parts lie apart.
        return Dot(direction, a) > Dot(direction, b) ? a : b;
    }

private:
    OwnedConvex m_first;
    OwnedConvex m_second;
};

class DT_Minkowski final : public DT_GeneralConvex
{
public:
    DT_Minkowski(const OwnedConvex& first, const OwnedConvex& second) : m_first(first), m_second(second) {}

    Vector Support(const Vector& direction, std::uint32_t&) const override
    {
        std::uint32_t firstHint = 0;
        std::uint32_t secondHint = 0;
        // The farthest point of a sum is the sum of the farthest points. Centres and balls are
        // left out, since MakeMinkowski adds them to the result.
        return CoreSupport(m_first.convex, direction, firstHint) + CoreSupport(m_second.convex, direction, secondHint);
    }

private:
    OwnedConvex m_first;
    OwnedConvex m_second;
};

bool IsDisk(const DT_Convex& convex)
{
    return convex.kind == DT_Convex::Kind::Rings && convex.ringRadius[0] == convex.ringRadius[1] &&
           convex.ringHeight[0] == convex.ringHeight[1];
}

/// Adds the core of one convex to another where that gives a plain convex.
bool AddCore(DT_Convex& sum, const DT_Convex& core)
{
    using Kind = DT_Convex::Kind;
    // Only the core's kind is added below, so ellipsoids it brings besides would be lost. Wherever
    // the answer is false, the sum is unchanged.
    if (core.ellipsoidCount != 0)
        return false;
    // A ball is a point with a radius, and the caller adds the radius.
    if (core.kind == Kind::Point)
        return true;
    if (core.kind == Kind::Ellipsoid && sum.ellipsoidCount == 0)
    {
        sum.AddEllipsoid({{core.axis[0], core.axis[1], core.axis[2]}});
        return true;
    }
    // Radii and heights are measured along the axes, so they add up only if all three axes are
    // equal. Rings of radius 0 and 2 with a disk of radius 0.5 become 0.5 and 2.5.
    if (IsDisk(core) && sum.kind == Kind::Rings && std::ranges::equal(core.axis, sum.axis))
    {
        for (int i = 0; i < 2; ++i)
        {
            sum.ringRadius[i] += core.ringRadius[i];
            sum.ringHeight[i] += core.ringHeight[i];
        }
        return true;
    }
    return false;
}

} // namespace

OwnedConvex MakePlaced(const OwnedConvex& shape, const DT_Placement& placement)
{
    // A scale of zero stands for a basis without a single scale, as in PlaceInto.
    const double scale = UniformScale(placement.basis);
    OwnedConvex placed = shape;
    placed.convex = Placed(shape.convex, placement, scale);
    // A shape may bring one ellipsoid only, and stretching can make another of its ball. A hull hides both.
    return scale > 0 ? placed : MakeHull(placed, placed);
}

OwnedConvex MakeHull(const OwnedConvex& first, const OwnedConvex& second)
{
    const Vector middle = (first.convex.centre + second.convex.centre) * 0.5;
    OwnedConvex a = first;
    OwnedConvex b = second;
    a.convex.centre = first.convex.centre - middle;
    b.convex.centre = second.convex.centre - middle;
    // What both have of a ball belongs to the hull as a whole.
    const double radius = std::min(first.convex.radius, second.convex.radius);
    // With radii 3 and 1 the hull takes 1, and the parts keep 2 and 0 for FullSupport to add.
    a.convex.radius -= radius;
    b.convex.radius -= radius;
    // The middle is equally far from both centres, so one length serves for both. Centres 4 apart
    // with sizes 1 and 2 give 2 + 2 = 4.
    OwnedConvex hull(std::make_shared<DT_Hull>(a, b), middle,
                     Length(a.convex.centre) + std::max(first.convex.size, second.convex.size));
    hull.convex.radius = radius;
    return hull;
}

OwnedConvex MakeMinkowski(const OwnedConvex& first, const OwnedConvex& second)
{
    OwnedConvex sum = first;
    if (!AddCore(sum.convex, second.convex))
    {
        // AddCore isn't symmetric: a point can be added to a box but not a box to a point. So the
        // other order is tried before the general sum.
        sum = second;
        if (!AddCore(sum.convex, first.convex))
            sum = OwnedConvex(std::make_shared<DT_Minkowski>(first, second), {}, 0);
    }
    // These add up in the same way on each path. They are read from the two inputs, as the sum may
    // have started from either.
    sum.convex.centre = first.convex.centre + second.convex.centre;
    sum.convex.radius = first.convex.radius + second.convex.radius;
    sum.convex.size = first.convex.size + second.convex.size;
    return sum;
}

} // namespace convex
