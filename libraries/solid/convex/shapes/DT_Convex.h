#pragma once

#include "solid/convex/math/AxisBox.h"
#include "solid/convex/math/DT_Placement.h"
#include "solid/convex/shapes/DT_Margin.h"

#include <cstdint>

namespace convex
{

/// A convex that a few numbers can't describe: the hull of many points, the hull or sum of others.
/// It answers in the frame in which it was built, around its own centre.
class DT_GeneralConvex
{
public:
    virtual ~DT_GeneralConvex() = default;

    /// The farthest point in a direction of any length. The hint is where the caller's last search
    /// ended (0 at first); a search for a similar direction is short from there.
    virtual Vector Support(const Vector& direction, std::uint32_t& hint) const = 0;
};

/// Any convex, in its own frame or already placed: a core, given by its kind and three vectors,
/// grown by a ball and by ellipsoids. Placing a convex changes the vectors and never the kind, so the
/// queries see one small record without pointers to follow, however an object is turned or scaled.
///
/// The ball is kept apart because it costs nothing: two convexes meet when their cores come as close
/// as the two radii. A sphere is a point with a ball, and so is most of what margins add.
struct DT_Convex
{
    enum class Kind : std::uint8_t
    {
        Point,
        Segment,   ///< from -axis[0] to axis[0]
        Box,       ///< the sums of the three axes, each taken with either sign
        Rings,     ///< the hull of two circles about axis[1]: cylinder, cone, truncated cone, disk
        Ellipsoid, ///< by its semi-axes
        Barrel,    ///< a ball about the centre between two planes across axis[1]
        Triangle,  ///< the axes are its corners
        General    ///< the axes map the frame of the general convex
    };

    Kind kind = Kind::Point;
    std::uint8_t ellipsoidCount = 0;
    bool isSheared = false; ///< or stretched unevenly, by a placement
    double radius = 0;
    /// No point is farther from the centre than this.
    double size = 0;
    Vector centre;
    Vector axis[3];
    /// Radius and position along axis[1] of both circles, the first as far below the centre as the second is above. For
    /// a barrel: of its flat faces (their position on the upper side), then the radius of the ball.
    double ringRadius[2] = {0, 0};
    double ringHeight[2] = {0, 0};
    const DT_GeneralConvex* general = nullptr;
    /// The semi-axes: one of the shape, one of the margin, one of a ball under an uneven scaling, one of a safety
    /// distance.
    Matrix ellipsoid[4];

    void AddEllipsoid(const Matrix& semiAxes) { ellipsoid[ellipsoidCount++] = semiAxes; }
};

/// The convex grown by a margin in its own frame.
DT_Convex Grown(const DT_Convex& convex, const DT_Margin& margin);

/// The scale is UniformScale of the placement's basis.
DT_Convex Placed(const DT_Convex& convex, const DT_Placement& placement, double scale);

/// The same into a convex that is a copy of the first, or has been placed from it before: only what a placement
/// changes is written.
void PlaceInto(const DT_Convex& convex, const DT_Placement& placement, double scale, DT_Convex& placed);

/// How far the convex, with its ball, reaches from its centre along a unit vector.
double ExtentAlong(const DT_Convex& convex, const Vector& direction);

/// The box around a convex; with a basis, around its image under the transposed basis.
AxisBox BoxOf(const DT_Convex& convex);
AxisBox BoxOf(const DT_Convex& convex, const Matrix& transposedBasis);

/// Three directions at right angles along which the convex fits a box well.
Matrix OwnDirections(const DT_Convex& convex);

inline Vector EllipsoidSupport(const Vector* axis, const Vector& direction)
{
    const Vector w{Dot(axis[0], direction), Dot(axis[1], direction), Dot(axis[2], direction)};
    const double length2 = Dot(w, w);
    const double scale = length2 > 0 ? 1 / std::sqrt(length2) : 0;
    return axis[0] * (w.x * scale) + axis[1] * (w.y * scale) + axis[2] * (w.z * scale);
}

/// The kinds that are rare or slow anyway.
Vector BarrelSupport(const DT_Convex& convex, const Vector& direction);
Vector GeneralSupport(const DT_Convex& convex, const Vector& direction, std::uint32_t& hint);
Vector EllipsoidsSupport(const DT_Convex& convex, const Vector& direction);

/// The support point: the farthest point of the core and its ellipsoids in a direction of any length, seen from the
/// centre and without the ball. The queries spend most of their time here.
[[gnu::always_inline]] inline Vector CoreSupport(const DT_Convex& convex, const Vector& direction, std::uint32_t& hint)
{
    const Vector* axis = convex.axis;
    Vector point;
    switch (convex.kind)
    {
    case DT_Convex::Kind::Point:
        break;
    case DT_Convex::Kind::Segment:
        point = axis[0] * std::copysign(1.0, Dot(axis[0], direction));
        break;
    case DT_Convex::Kind::Box:
        point = axis[0] * std::copysign(1.0, Dot(axis[0], direction)) +
                axis[1] * std::copysign(1.0, Dot(axis[1], direction)) +
                axis[2] * std::copysign(1.0, Dot(axis[2], direction));
        break;
    case DT_Convex::Kind::Rings:
    {
        const Vector w{Dot(axis[0], direction), Dot(axis[1], direction), Dot(axis[2], direction)};
        const double across2 = w.x * w.x + w.z * w.z;
        const double across = std::sqrt(across2);
        const bool ring = convex.ringRadius[1] * across + convex.ringHeight[1] * w.y >
                          convex.ringRadius[0] * across + convex.ringHeight[0] * w.y;
        // The division doesn't wait for the root.
        const double scale = across2 > 0 ? convex.ringRadius[ring] * (across * (1 / across2)) : 0;
        point = axis[0] * (w.x * scale) + axis[1] * convex.ringHeight[ring] + axis[2] * (w.z * scale);
        break;
    }
    case DT_Convex::Kind::Ellipsoid:
        point = EllipsoidSupport(axis, direction);
        break;
    case DT_Convex::Kind::Triangle:
    {
        const double first = Dot(axis[0], direction);
        const double second = Dot(axis[1], direction);
        const double third = Dot(axis[2], direction);
        point = second > first ? (third > second ? axis[2] : axis[1]) : (third > first ? axis[2] : axis[0]);
        break;
    }
    case DT_Convex::Kind::Barrel:
        point = BarrelSupport(convex, direction);
        break;
    case DT_Convex::Kind::General:
        point = GeneralSupport(convex, direction, hint);
        break;
    }
    if (convex.ellipsoidCount != 0)
        point += EllipsoidsSupport(convex, direction);
    return point;
}

} // namespace convex
