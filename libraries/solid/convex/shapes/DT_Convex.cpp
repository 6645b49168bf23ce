#include "solid/convex/shapes/DT_Convex.h"

namespace convex
{

DT_Convex Grown(const DT_Convex& convex, const DT_Margin& margin)
{
    DT_Convex grown = convex;
    const Vector& m = margin.Extent();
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
    placed.centre = placement * convex.centre;
    for (Vector& axis : placed.axis)
        axis = placement.basis * axis;
    for (int i = 0; i < convex.ellipsoidCount; ++i)
        placed.ellipsoid[i] = placement.basis * convex.ellipsoid[i];
    placed.radius = convex.radius * scale;
    placed.size = convex.size * scale;
    const Vector* column = placement.basis.column;
    if (scale == 0)
        placed.size =
            convex.size * std::sqrt(Dot(column[0], column[0]) + Dot(column[1], column[1]) + Dot(column[2], column[2]));
    if (scale == 0 && convex.radius != 0)
    {
        placed.AddEllipsoid({{column[0] * convex.radius, column[1] * convex.radius, column[2] * convex.radius}});
    }
    return placed;
}

AxisBox BoxOf(const DT_Convex& convex, const Matrix& transposedBasis)
{
    AxisBox box;
    std::uint32_t hint = 0;
    for (int i = 0; i < 3; ++i)
    {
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
    return BoxOf(convex, Matrix());
}

Matrix OwnDirections(const DT_Convex& convex)
{
    const auto isLong = [&](const Vector& v) { return Dot(v, v) > 1e-12 * convex.size * convex.size; };
    const Vector* axis = convex.axis;
    Vector first = isLong(axis[1]) ? axis[1] : isLong(axis[0]) ? axis[0] : axis[2];
    if (!isLong(first))
        return {};
    first = Normalised(first);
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
    if (std::abs(w.y) * ballRadius < height * length)
    {
        const double scale = ballRadius / length;
        return axis[0] * (w.x * scale) + axis[1] * (w.y * scale) + axis[2] * (w.z * scale);
    }
    const double across = std::sqrt(w.x * w.x + w.z * w.z);
    const double scale = across > 0 ? convex.ringRadius[0] / across : 0;
    return axis[0] * (w.x * scale) + axis[1] * std::copysign(height, w.y) + axis[2] * (w.z * scale);
}

Vector GeneralSupport(const DT_Convex& convex, const Vector& direction, std::uint32_t& hint)
{
    const Vector* axis = convex.axis;
    const Vector w{Dot(axis[0], direction), Dot(axis[1], direction), Dot(axis[2], direction)};
    const Vector point = convex.general->Support(w, hint);
    return axis[0] * point.x + axis[1] * point.y + axis[2] * point.z;
}

Vector EllipsoidsSupport(const DT_Convex& convex, const Vector& direction)
{
    Vector point;
    for (int i = 0; i < convex.ellipsoidCount; ++i)
        point += EllipsoidSupport(convex.ellipsoid[i].column, direction);
    return point;
}

} // namespace convex
