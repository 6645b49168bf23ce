/*
 * Takes measures from insert outlines: a reference point on the bounding box, the tool length that
 * follows from it, the smallest corner radius and the smallest polar angle; it also orients
 * outlines. Hand and mirror flag are merged into one factor of 1 or -1, which the orienting and
 * the reference point share. The polar angle is found on a contour moved to the first quadrant and
 * is mapped back at the end.
 */
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "cadcam/turning/InsertContours.h"
#include "cadcam/turning/TurningGeometry.h"
#include "cadcam/turning/kxTurningToolHelper.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{

using namespace turning;
using Arc = kx2dArc<double>;

constexpr double epsilon = roundingTolerance;

/// Null for a line. Everything else throws "Not implemented".
const Arc* AsArc(const kx2dGeometry<double>& element)
{
    const Arc* const arc = dynamic_cast<const Arc*>(&element);
    if (!arc && !dynamic_cast<const kx2dLine<double>*>(&element))
        ThrowNotImplemented();
    return arc;
}

// Changing either the flag or the hand flips the sign; a hand other than Left gives 1 with the
// flag set.
double GetMirrorFactor(const kxTool& tool, bool mirror)
{
    return (kxTurningToolHelper::GetHand(tool) == TurningHand::Left) == mirror ? -1 : 1;
}

kx2dBoundingBox<double> GetOrientedInsertBox(const kxTool& tool, double angle, double mirrorFactor)
{
    // A tapered groove insert is measured at its left corner alone.
    const auto* const groove = dynamic_cast<const kxGrooveTurningTool*>(&tool);
    if (groove && groove->GetGrooveType() == GrooveType::Tapered)
    {
        // A circle round the origin has the same box however it is turned or mirrored, so angle
        // and factor play no part.
        const Point corner(groove->GetCornerRadius(), groove->GetCornerRadius());
        return {-corner, corner};
    }
    return MirrorAndTurn(GetCuttingPartContour(tool, InsertExtent::HeadOnly), mirrorFactor, -angle).GetBoundingBox();
}

/// In (-180, 180]; the origin itself has the largest.
double GetPolarAngle(const Point& point)
{
    // For the origin atan2 would give 0, which could win the search for the smallest angle.
    if (DoPointsCoincide(point, Point()))
        return 180;
    double angle = std::atan2(point.y, point.x) * measures::degreesPerRadian<double>;
    measures::NormalizeAngleDeg180(angle);
    return angle;
}

bool IsOnArc(const Point& point, const Arc& arc)
{
    const double tolerance = epsilon * std::max({1.0, std::abs(point.x), std::abs(point.y)});
    return kxMinSquaredDistance::CalculateToGeometry(point, arc) <= tolerance * tolerance;
}

double GetSmallestPolarAngle(const kx2dGeometry<double>& element)
{
    double smallest = std::min(GetPolarAngle(element.GetStartPoint()), GetPolarAngle(element.GetEndPoint()));
    const Arc* const arc = AsArc(element);
    if (!arc)
        return smallest;

    const Point& center = arc->GetCenter();
    const Point across(-center.y, center.x);
    // At the origin the arc's direction is that of its tangent, taken upwards, or along +x when it
    // is level: centre (2, 0) gives 90 degrees and centre (0, 2) gives 0.
    if (IsOnArc({}, *arc))
        return GetPolarAngle(center.x < -epsilon || (center.x <= epsilon && center.y > epsilon) ? -across : across);
    const double sine = arc->GetRadius() / center.Length();
    // Seen from outside the circle, the extreme angles are at the tangent points, which count only
    // if the arc reaches them. Centre (5, 0) and radius 3 give sine 0.6 and the points (3.2, -2.4)
    // and (3.2, 2.4).
    if (arc->GetRadius() + epsilon < center.Length())
        for (const double side : {-1, 1})
        {
            const Point tangent = (1 - sine * sine) * center + side * sine * std::sqrt(1 - sine * sine) * across;
            if (IsOnArc(tangent, *arc))
                smallest = std::min(smallest, GetPolarAngle(tangent));
        }
    return smallest;
}

} // namespace

kx2dContour<double> OrientInsertContour(const kx2dContour<double>& contour, const kxTool& tool, double angle,
                                        bool mirror, bool quarterTurn, bool halfTurn, bool mirrorAgain)
{
    return MirrorAndTurn(contour, GetMirrorFactor(tool, mirror != mirrorAgain),
                         (halfTurn ? 180 : 0) + (quarterTurn ? -180 : 90) - angle);
}

double kxTurningToolHelper::GetToolLength(const kxTool& tool)
{
    // At 360 degrees the shank points along -y, so this y is the height of a box corner above the
    // origin.
    return GetHolderLength(tool, GetRefPointType1(tool, 360, true).y);
}

double kxTurningToolHelper::GetMinCornerRadius(const kxTypedExtrudedTool& tool)
{
    const Contour insert = GetCuttingPartContour(tool);
    std::vector<double> radii;
    for (const auto& element : insert.GetElements())
        if (const Arc* const arc = AsArc(*element))
            radii.push_back(arc->GetRadius());
    if (radii.empty())
        throw misc::kxException(0, L"cadcam::kxTurningToolHelper::GetMinCornerRadius: No arc found!");
    return std::ranges::min(radii);
}

kxTPoint2d<double> kxTurningToolHelper::GetRefPointType1(const kxTool& tool, double angle, bool mirror)
{
    const double mirrorFactor = GetMirrorFactor(tool, mirror);
    const kx2dBoundingBox<double> box = GetOrientedInsertBox(tool, angle, mirrorFactor);
    const Point shank(-SinDeg(angle), -CosDeg(angle));

    std::vector<Point> corners{{box.min.x, box.max.y}, box.max, {box.max.x, box.min.y}, box.min};
    // Only corners on the side away from the shank remain; one level with the origin goes too.
    std::erase_if(corners,
                  [&](const Point& corner) { return !(DotProduct(corner.GetNormalized(), shank) < -epsilon); });
    if (corners.empty())
        throw misc::kxException(0, L"`anonymous-namespace'::FindRefPointType1: No any reference points provided!");
    // The mirror factor picks the side. A lone corner is exempt from that test: at 45 degrees a
    // square box round the origin keeps only its upper right corner, which lies straight ahead
    // with a cross product of 0.
    for (const Point& corner : corners)
        if (corners.size() == 1 || mirrorFactor * CrossProduct(corner.GetNormalized(), shank) > epsilon)
            return corner;
    throw misc::kxException(0, L"`anonymous-namespace'::FindRefPointType1: Can't find reference point type 1!");
}

double kxTurningToolHelper::GetMinPolarAngle(const kx2dContour<double>& contour)
{
    const kx2dBoundingBox<double>& box = contour.GetBoundingBox();
    const bool isLeft = std::abs(box.min.x) > std::abs(box.max.x);
    const bool isBelow = std::abs(box.min.y) > std::abs(box.max.y);
    // The upper left needs the mirroring alone, the lower left the half turn alone, and the lower
    // right both.
    const Contour firstQuadrant = MirrorAndTurn(contour, isLeft != isBelow ? -1 : 1, isBelow ? 180 : 0);

    double angle = 180;
    for (const auto& element : firstQuadrant.GetElements())
        angle = std::min(angle, GetSmallestPolarAngle(*element));
    // On the -x axis 180 and -180 are the same direction, so the larger vertical extent decides,
    // and equal extents give -180.
    if (isLeft && std::abs(angle) <= epsilon)
        return std::abs(box.max.y) <= std::abs(box.min.y) ? -180 : 180;
    // Undoes the move to the first quadrant: 30 degrees become 150 at the upper left, -150 at the
    // lower left and -30 at the lower right.
    if (isLeft)
        angle = 180 - angle;
    return isBelow ? -angle : angle;
}

} // namespace cadcam
