/*
 * Grows, places and bounds convexes, and finds the farthest points of some of their cores. A
 * convex is a core spanned by three axes, with ellipsoids and a ball added, around a centre.
 * Supports are offsets from the centre without the ball, so whoever needs the real surface adds
 * both. The size has to grow along with whatever is added or stretched.
 */
#include "solid/convex/shapes/DT_Convex.h"

namespace convex
{

DT_Convex Grown(const DT_Convex& convex, const DT_Margin& margin)
{
    DT_Convex grown = convex;
    const Vector& m = margin.Extent();
    // The largest extent is enough for the size: a margin of 1, 2 and 3 adds 3. An even margin is
    // a ball and needs no ellipsoid. An uneven one lies along the axes of the current space, and
    // placing the convex later turns it too.
    grown.size += std::max({m.x, m.y, m.z});
    if (margin.IsUniform())
        grown.radius += m.x;
    else
        grown.AddEllipsoid({{{m.x, 0, 0}, {0, m.y, 0}, {0, 0, m.z}}});
    return grown;
}

DT_Convex Placed(const DT_Convex& convex, const DT_Placement& placement, double scale)
{
    DT_Convex placed = convex;
    PlaceInto(convex, placement, scale, placed);
    return placed;
}

// Writes only what a placement changes. The kind, the rings and the general core must already be
// in the target, which is why Placed copies first.
void PlaceInto(const DT_Convex& convex, const DT_Placement& placement, double scale, DT_Convex& placed)
{
    const Matrix basis = placement.basis;
    placed.centre = basis * convex.centre + placement.origin;
    for (int i = 0; i < 3; ++i)
        placed.axis[i] = basis * convex.axis[i];
    placed.ellipsoidCount = convex.ellipsoidCount;
    for (int i = 0; i < convex.ellipsoidCount; ++i)
        placed.ellipsoid[i] = basis * convex.ellipsoid[i];
    placed.isSheared = convex.isSheared || scale == 0;
    placed.radius = convex.radius * scale;
    placed.size = convex.size * scale;
    if (scale != 0)
        return;
    // Without a single scale a ball becomes an ellipsoid: radius 2 stretched by 1, 1 and 3 has
    // half axes 2, 2 and 6. The radius is zero by now, so the ball doesn't count twice, and the
    // size takes the norm of the basis instead of the scale.
    const Vector* column = basis.column;
    placed.size = convex.size * Norm(basis);
    if (convex.radius != 0)
        placed.AddEllipsoid({{column[0] * convex.radius, column[1] * convex.radius, column[2] * convex.radius}});
}

double ExtentAlong(const DT_Convex& convex, const Vector& direction)
{
    std::uint32_t hint = 0;
    // Measured from the centre of the convex. The direction must have length one, since the radius
    // is added as it is.
    return Dot(direction, CoreSupport(convex, direction, hint)) + convex.radius;
}

AxisBox BoxOf(const DT_Convex& convex, const Matrix& transposedBasis)
{
    AxisBox box;
    std::uint32_t hint = 0;
    for (int i = 0; i < 3; ++i)
    {
        // A column of the transposed basis is a row of the basis, so its product with a point is
        // the point's coordinate i after the basis. This bounds the turned convex without placing
        // it. The row may not have length one, so the radius is scaled: 3 under a row of length 2
        // reaches 6.
        const Vector& axis = transposedBasis.column[i];
        const double centre = Dot(axis, convex.centre);
        const double radius = convex.radius * Length(axis);
        box.high[i] = centre + Dot(axis, CoreSupport(convex, axis, hint)) + radius;
        box.low[i] = centre + Dot(axis, CoreSupport(convex, -axis, hint)) - radius;
    }
    return box;
}

AxisBox BoxOf(const DT_Convex& convex)
{
    using Kind = DT_Convex::Kind;
    const bool isPlain = convex.kind == Kind::Point || convex.kind == Kind::Box || convex.kind == Kind::Rings;
    if (!isPlain || convex.ellipsoidCount != 0)
        return BoxOf(convex, Matrix());

    // Every move asks for the box, so the kinds that tools are made of have it in closed form.
    const Vector* axis = convex.axis;
    // A point keeps this empty extent, and only the ball is added to it.
    AxisBox box{{}, {}};
    if (convex.kind == Kind::Box)
    {
        box.high = Abs(axis[0]) + Abs(axis[1]) + Abs(axis[2]);
        box.low = -box.high;
    }
    else if (convex.kind == Kind::Rings)
    {
        const auto length = [](double a, double b) { return std::sqrt(a * a + b * b); };
        // A ring of radius one reaches as far along x as the root of the squares of both its axes'
        // x: 3 and 4 give 5. The box of the whole then covers both rings, whichever is wider or
        // higher.
        const Vector across{length(axis[0].x, axis[2].x), length(axis[0].y, axis[2].y), length(axis[0].z, axis[2].z)};
        const Vector first = axis[1] * convex.ringHeight[0];
        const Vector second = axis[1] * convex.ringHeight[1];
        box.low = Min(first - across * convex.ringRadius[0], second - across * convex.ringRadius[1]);
        box.high = Max(first + across * convex.ringRadius[0], second + across * convex.ringRadius[1]);
    }
    const Vector ball{convex.radius, convex.radius, convex.radius};
    return {convex.centre + box.low - ball, convex.centre + box.high + ball};
}

Matrix OwnDirections(const DT_Convex& convex)
{
    // Long means more than a millionth of the size, compared in squares. The comparison is strict,
    // so zero axes fail even when the size is zero.
    const auto isLong = [&](const Vector& v) { return Dot(v, v) > 1e-12 * convex.size * convex.size; };
    const Vector* axis = convex.axis;
    Vector first = isLong(axis[1]) ? axis[1] : isLong(axis[0]) ? axis[0] : axis[2];
    if (!isLong(first))
        return {};
    first = Normalised(first);
    // What is left of the third axis at a right angle to the first. It vanishes if both are
    // parallel or the first was the third axis itself, and then any perpendicular will do.
    Vector second = axis[2] - first * Dot(first, axis[2]);
    if (!isLong(second))
        second = AnyPerpendicular(first);
    second = Normalised(second);
    return {{first, second, Cross(first, second)}};
}

Vector BarrelSupport(const DT_Convex& convex, const Vector& direction)
{
    const Vector* axis = convex.axis;
    const Vector w{Dot(axis[0], direction), Dot(axis[1], direction), Dot(axis[2], direction)};
    const double length2 = Dot(w, w);
    const double length = std::sqrt(length2);
    const double height = convex.ringHeight[0];
    const double ballRadius = convex.ringRadius[1];
    // The ball answers while its farthest point lies below the cut. Both sides are multiplied by
    // the length, so a zero direction fails the test and nothing is divided by zero. With ball 5,
    // height 3 and rim 4, the direction (1, 0, 0) gives (5, 0, 0), but (3, 4, 0) would reach
    // height 4 and gets the rim at (4, 3, 0).
    if (std::abs(w.y) * ballRadius < height * length)
    {
        const double scale = ballRadius / length;
        return axis[0] * (w.x * scale) + axis[1] * (w.y * scale) + axis[2] * (w.z * scale);
    }
    const double across = std::sqrt(w.x * w.x + w.z * w.z);
    // Straight along the axis no point of the rim is preferred, and the middle of the flat end is
    // the answer.
    const double scale = across > 0 ? convex.ringRadius[0] / across : 0;
    return axis[0] * (w.x * scale) + axis[1] * std::copysign(height, w.y) + axis[2] * (w.z * scale);
}

Vector GeneralSupport(const DT_Convex& convex, const Vector& direction, std::uint32_t& hint)
{
    const Vector* axis = convex.axis;
    // The products with the axes take the direction into the core's own space, and the axes bring
    // the point back. This also holds for axes that are stretched or not at right angles.
    const Vector w{Dot(axis[0], direction), Dot(axis[1], direction), Dot(axis[2], direction)};
    const Vector point = convex.general->Support(w, hint);
    return axis[0] * point.x + axis[1] * point.y + axis[2] * point.z;
}

Vector EllipsoidsSupport(const DT_Convex& convex, const Vector& direction)
{
    Vector point;
    // The ellipsoids are added to each other, so their farthest points add up. Without any the
    // result is zero.
    for (int i = 0; i < convex.ellipsoidCount; ++i)
        point += EllipsoidSupport(convex.ellipsoid[i].column, direction);
    return point;
}

} // namespace convex
