/*
 * Draws the outlines of barrel, lens and convex tip mills, shrunk by the pen's offset, from the
 * axis outwards and up into the shaft. The radii are reduced, the fillet functions or DrawLens
 * place centres and tangent points, and the pen joins the arcs. The fillet functions work with the
 * tip at height 0, so the offset is taken off the centre heights they get, and Lift adds it to the
 * points they return. The drawing order matters, because the pen goes on from where the last piece
 * ended.
 */
#include "cadcam/approximations/ToolOutlines.h"

#include "cadcam/tools/revolved/BarrelMills.h"
#include "misc/units/Angles.h"

#include <algorithm>

namespace cadcam
{

namespace
{

using Point = OutlinePen::Point;

/// The points of a barrel's profile are computed for a tip at height 0.
Point Lift(const Point& point, const OutlinePen& pen)
{
    return {point.x, point.y + pen.GetOffset()};
}

// Refuses an offset that uses up the large arc. A corner may shrink to 0 instead, as ArcBetween
// then leaves it out and a line takes its place.
double GetArcRadius(double profileRadius, const OutlinePen& pen)
{
    if (!(pen.Reduce(profileRadius) > OutlinePen::nothing))
        OutlinePen::ThrowOffsetTooLarge();
    return pen.Reduce(profileRadius);
}

/// The flat tip, the corner, and the arc as far as the direction of the given point.
void DrawBarrel(OutlinePen& pen, const kxBarrelFillet& fillet, double corner, double arc, const Point& end)
{
    const Point tangent = Lift(fillet.arcTangentPoint, pen);
    pen.ArcBetween(Lift(fillet.filletCenter, pen), corner, Lift(fillet.tipPlanePoint, pen), tangent);
    // The end gives just a direction: the arc stops on its own circle, and what the caller draws
    // next goes on from there.
    pen.ArcBetween(Lift(fillet.arcCenter, pen), arc, tangent, end);
}

/// For the barrels that know the centre of their arc.
template <class Mill>
void DrawBarrel(const Mill& mill, OutlinePen& pen, const Point& end)
{
    const double arc = GetArcRadius(mill.GetProfileRadius(), pen);
    const double corner = pen.Reduce(mill.GetCornerRadius());
    const kxBarrelFillet fillet = GetBarrelAdvancedMillFilletParameters(
        arc, corner, mill.GetProfileCenterAxialPosition() - pen.GetOffset(), mill.GetProfileCenterRadialPosition());
    DrawBarrel(pen, fillet, corner, arc, end);
}

/// A bottom that is flat up to a radius, curves up along a large arc and turns into the side by a corner.
void DrawLens(OutlinePen& pen, double toolRadius, double flatRadius, double lensRadius, double cornerRadius)
{
    // The corner's circle touches the lens's from inside, so their centres are lensRadius -
    // cornerRadius apart. With a tool radius of 10, no flat, a lens of 20 and a corner of 2, the
    // sine is 8 / 18, the turn 26.4 degrees, and the corner's centre lies at (8, 3.88). These are
    // sizes before the offset: the centres stay and the arcs shrink around them.
    const double sine = (toolRadius - flatRadius - cornerRadius) / (lensRadius - cornerRadius);
    const double turn = std::asin(std::clamp(sine, 0.0, 1.0));
    const double sweep = turn * measures::degreesPerRadian<double>;
    const Point cornerCenter(toolRadius - cornerRadius, lensRadius - (lensRadius - cornerRadius) * std::cos(turn));
    pen.Corner(flatRadius, pen.Reduce(lensRadius), sweep);
    // A corner that the offset uses up becomes a line to the side, at the height of its centre.
    if (cornerRadius > pen.GetOffset())
        pen.Arc(cornerCenter, pen.Reduce(cornerRadius), 270 + sweep, 90 - sweep);
    else
        pen.LineUpTo({pen.GetToolRadius(), std::max(cornerCenter.y, pen.GetOffset())});
    pen.CreateShaftContour();
}

} // namespace

void DrawOutline(const kxBarrelMill& mill, OutlinePen& pen)
{
    const double radius = pen.GetToolRadius();
    const double arc = GetArcRadius(mill.GetProfileRadius(), pen);
    const double corner = pen.Reduce(mill.GetCornerRadius());
    const double centerHeight = mill.GetProfileCenterAxialPosition() - pen.GetOffset();
    const Point top(pen.Reduce(mill.GetUpperDiameter() / 2), pen.GetCuttingHeight());
    DrawBarrel(pen, GetBarrelMillFilletParameters(radius, arc, corner, centerHeight), corner, arc, top);
    pen.LineUpTo(top);
    pen.CreateShaftContour();
}

void DrawOutline(const kxBarrelAdvancedMill& mill, OutlinePen& pen)
{
    const Point top(std::min(pen.GetToolRadius(), pen.Reduce(mill.GetUpperDiameter() / 2)), pen.GetCuttingHeight());
    DrawBarrel(mill, pen, top);
    pen.LineUpTo(top);
    pen.CreateShaftContour();
}

void DrawOutline(const kxBarrelTangentMill& mill, OutlinePen& pen)
{
    // Aiming at the height of the arc's centre ends the arc at its widest, where it runs upright.
    DrawBarrel(mill, pen, {pen.GetToolRadius(), mill.GetProfileCenterAxialPosition()});
    pen.CreateShaftContour();
}

void DrawOutline(const kxBarrelTaperMill& mill, OutlinePen& pen)
{
    const double radius = pen.GetToolRadius();
    const double tip = pen.Reduce(mill.GetCornerRadius());
    const double arc = GetArcRadius(mill.GetProfileRadius(), pen);
    const double corner = pen.Reduce(mill.GetUpperCornerRadius());
    const kxBarrelTaperProfile profile =
        GetBarrelTaperMillProfileParameters(2 * radius, mill.GetTaperAngle(), tip, arc, corner);
    const Point lower = Lift(profile.tipTangentPoint, pen), upper = Lift(profile.upperTangentPoint, pen);
    const Point cornerCenter = Lift(profile.upperCenter, pen);
    pen.ArcBetween(Lift(profile.tipCenter, pen), tip, Lift({0, 0}, pen), lower);
    pen.ArcBetween(Lift(profile.arcCenter, pen), arc, lower, upper);
    pen.ArcBetween(cornerCenter, corner, upper, {radius, cornerCenter.y});
    pen.CreateShaftContour();
}

void DrawOutline(const kxBarrelLensMill& mill, OutlinePen& pen)
{
    const double radius = mill.GetDiameter() / 2;
    if (radius - pen.GetOffset() - mill.GetCornerRadius() < -OutlinePen::nothing)
        throw misc::kxException(0, L"Corner radius too large");
    DrawLens(pen, pen.GetToolRadius() + pen.GetOffset(), 0, mill.GetProfileRadius(), mill.GetCornerRadius());
}

void DrawOutline(const kxConvexTipMill& mill, OutlinePen& pen)
{
    const double radius = mill.GetDiameter() / 2;
    // The flat shrinks in proportion to the tool: with a radius of 10, a flat of 4 and an offset
    // of 1 it becomes 4 * 9 / 10 = 3.6.
    const double flat = mill.GetFlatnessRadius() * (radius - pen.GetOffset()) / radius;
    if (flat - OutlinePen::nothing > radius - pen.GetOffset() - mill.GetCornerRadius())
        throw misc::kxException(0, L"profile flathnes to large");
    // However the flat shrinks, the arc must still reach the side.
    DrawLens(pen, pen.GetToolRadius() + pen.GetOffset(), std::max(flat, radius - mill.GetConvexTipRadius()),
             mill.GetConvexTipRadius(), mill.GetCornerRadius());
}

} // namespace cadcam
