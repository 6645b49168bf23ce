/*
 * Finds the gap between two cores directly when one of them is a single point. That point is
 * expressed in the other core's own axes, clamped to its extent and mapped back. Radii play no
 * part in the gap, so callers compare it with their sum. On false the gap is left untouched and
 * callers search instead.
 */
#include "solid/convex/queries/BallDistance.h"

#include <algorithm>

namespace convex
{

namespace
{

bool IsBall(const DT_Convex& convex)
{
    return convex.kind == DT_Convex::Kind::Point && convex.ellipsoidCount == 0;
}

/// Coordinates along three axes that are at right angles but for rounding, which a second step makes up for.
Vector Measure(const Vector* axis, const Vector& point)
{
    const auto perSquare = [](const Vector& v)
    {
        const double length2 = Dot(v, v);
        // An axis without length gets the factor 0, so its coordinate becomes 0 and nothing is
        // divided by zero.
        return length2 > 0 ? 1 / length2 : 0;
    };
    const Vector factor{perSquare(axis[0]), perSquare(axis[1]), perSquare(axis[2])};
    const auto along = [&](const Vector& v) {
        return Vector{Dot(axis[0], v) * factor.x, Dot(axis[1], v) * factor.y, Dot(axis[2], v) * factor.z};
    };
    const Vector first = along(point);
    return first + along(point - (axis[0] * first.x + axis[1] * first.y + axis[2] * first.z));
}

/// The core's point nearest to a place, both seen from its centre.
bool FindNearest(const DT_Convex& convex, const Vector& place, Vector& nearest)
{
    if (convex.kind == DT_Convex::Kind::Point)
    {
        nearest = {};
        return true;
    }
    const bool isBox = convex.kind == DT_Convex::Kind::Box;
    const bool isCylinder = convex.kind == DT_Convex::Kind::Rings && convex.ringRadius[0] == convex.ringRadius[1];
    // Clamping in these coordinates gives the nearest point only while the axes are at right
    // angles.
    if (!(isBox || isCylinder) || convex.isSheared)
        return false;

    const Vector* axis = convex.axis;
    Vector own = Measure(axis, place);
    if (isBox)
        own = Max({-1, -1, -1}, Min({1, 1, 1}, own));
    else
    {
        const double across = std::sqrt(own.x * own.x + own.z * own.z);
        // With radius 2, a place at x 3 and z 4 is 5 across, so 0.4 brings it to 1.2 and 1.6.
        const double inwards = across > convex.ringRadius[0] ? convex.ringRadius[0] / across : 1;
        own = {own.x * inwards, std::clamp(own.y, convex.ringHeight[0], convex.ringHeight[1]), own.z * inwards};
    }
    nearest = axis[0] * own.x + axis[1] * own.y + axis[2] * own.z;
    return true;
}

} // namespace

bool FindBallGap(const DT_Convex& a, const DT_Convex& b, CoreGap& gap)
{
    const Vector toA = a.centre - b.centre;
    Vector nearest;
    if (IsBall(a) && b.ellipsoidCount == 0 && FindNearest(b, toA, nearest))
    {
        gap = {{}, toA - nearest};
        return true;
    }
    if (IsBall(b) && a.ellipsoidCount == 0 && FindNearest(a, -toA, nearest))
    {
        // From b's centre to a's is toA, and nearest leads on to a's point.
        gap = {nearest, toA + nearest};
        return true;
    }
    return false;
}

} // namespace convex
