/*
 * Translates between the helix of the geometry library and the vectors that moves use. A helix can
 * be taken apart into its origin and axes and put together again from a changed frame, and one can
 * be fitted between two points. The handedness of the axes is not assumed; IsRightHanded tells it.
 */
#include "cadcam/moves/helix/HelixFrame.h"

#include "cadcam/geodef/kxTCSijkGetter.h"
#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/algebra/VectorHelpers.h"

#include <numbers>

namespace cadcam
{

namespace
{

using Vector = kxTPoint3d<double>;

Vector Convert(const Helix::Vector& vector)
{
    return {vector[0], vector[1], vector[2]};
}

Helix::Vector Convert(const Vector& vector)
{
    return {vector.x, vector.y, vector.z};
}

} // namespace

HelixFrame HelixFrame::Of(const Helix& helix)
{
    const geoDef::kxTCSijkGetter<double> axes(helix.GetCoordSystem());
    return {Convert(axes.GetOrigin()), Convert(axes.GetI()), Convert(axes.GetJ()), Convert(axes.GetK())};
}

Helix HelixFrame::MakeHelix(const geoDef::kxTHelixBase<double>& base) const
{
    return Helix(base, *geoDef::CreateCoordSystem(Convert(origin), Convert(i), Convert(j), Convert(k)));
}

Vector GetHelixPoint(const Helix& helix, double angle)
{
    return Convert(helix.GetPointAtAngle(angle));
}

bool IsRightHanded(const Helix& helix)
{
    const HelixFrame frame = HelixFrame::Of(helix);
    // For perpendicular axes the angle is 0 or pi, so a limit halfway between leaves ample room
    // for rounding.
    return GetAngleInRad3d(frame.k, CrossProduct(frame.i, frame.j)) < std::numbers::pi / 2;
}

Helix FitHelix(const Vector& start, const Vector& end, const Vector& axis, double bulge)
{
    // The end is brought down to the level of the start, because an arc is flat; the height lost
    // by that returns as the rise per radian.
    const Vector levelEnd = ProjectPointOnPlane(end, axis, DotProduct(axis, start));
    const geoDef::kxTArcCircle<double, geoDef::kxTAbstractCoordSystem3d<double>> arc(Convert(start), Convert(levelEnd),
                                                                                     Convert(axis), bulge);
    // The length has no sign, so it is taken from the direction along the axis. From (10, 0, 0) to
    // (-10, 0, -5) about z the height is -5, and a sweep of pi makes that -5 / pi per radian.
    // Dividing by the signed sweep makes rise times sweep give the height again, whichever way the
    // arc runs.
    const double height = std::copysign((end - levelEnd).Length(), DotProduct(end - start, axis));
    return Helix(arc, height / arc.GetBaseGeometry().GetSweepAngle());
}

} // namespace cadcam
