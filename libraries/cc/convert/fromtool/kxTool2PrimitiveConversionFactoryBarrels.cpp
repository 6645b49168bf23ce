/*
 * Builds the primitives of tools whose side or tip is a large arc. The barrels are worked out
 * upwards from the tip at height 0: a corner as far as the point where it touches the arc, the arc
 * from there on, and a cylinder where the profile ends in one. ConvertLensTip, shared by two
 * tools, starts with the arc and sets the corner around it. Each height found for one piece is
 * where the next begins, so the pieces have to be changed together. Finish comes last, as it also
 * deals with the corners gathered before it.
 */
#include "cc/convert/fromtool/kxTool2PrimitiveConversionFactory.h"

#include "cadcam/tools/revolved/BarrelMillProfiles.h"
#include "cadcam/tools/revolved/BarrelMills.h"
#include "cc/convert/describe/PrimitiveFamilyVisitor.h"
#include "cc/primitives/shapes/OffsetMode.h"
#include "cc/primitives/shapes/kxCollLens.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

using Point = cadcam::kxTPoint2d<double>;

// Heights closer than this count as equal, so that rounding alone makes no barrel.
constexpr double tolerance = 1e-12;
constexpr double smallestCorner = 1e-6;
constexpr double thinnestLens = 1e-9;

/// The barrel of an arc between two heights of the tool.
ArcProfile MakeBand(const Point& center, double radius, double bottom, double top)
{
    // The arc's centre is counted from the bottom of the band: a centre at height 12 over a bottom
    // at 2 gives 10.
    return {top - bottom, radius, center.x, center.y - bottom};
}

} // namespace

void kxTool2PrimitiveConversionFactory::ConvertBarrelMill(const cadcam::kxBarrelMill& tool)
{
    const double radius = 0.5 * tool.GetDiameter();
    const double arcRadius = tool.GetProfileRadius();
    const double corner = tool.GetCornerRadius();
    // Puts the widest point of the arc on the tool's radius. Diameter 10 and arc radius 50 give a
    // centre at 5 - 50 = -45, beyond the axis, and -45 + 50 = 5 at the centre's height.
    const Point center(radius - arcRadius, tool.GetProfileCenterAxialPosition());
    double bottom = 0.0;
    if (corner > smallestCorner)
    {
        const auto fillet = cadcam::GetBarrelMillFilletParameters(radius, arcRadius, corner, center.y);
        // The corner ends and the barrel begins where the two arcs touch. Without a corner the
        // barrel begins at height 0.
        bottom = fillet.arcTangentPoint.y;
        AddCorner(m_tip, fillet.filletCenter.x + corner, corner, 0.0, 0.0, bottom);
    }
    if (tool.GetFluteLength() > bottom + tolerance)
        Tip().AddBarrel(MakeBand(center, arcRadius, bottom, tool.GetFluteLength()), bottom);
    // The arc may draw in again above its widest point, so the shaft goes on from the upper
    // diameter, not from the nominal one.
    Finish(tool, 0.5 * tool.GetUpperDiameter());
}

/// A barrel that doesn't pass its widest section is a truncated one.
void kxTool2PrimitiveConversionFactory::ConvertBarrelAdvancedMill(const cadcam::kxBarrelAdvancedMill& tool)
{
    const double arcRadius = tool.GetProfileRadius();
    const double corner = tool.GetCornerRadius();
    const double top = tool.GetFluteLength();
    const Point center(tool.GetProfileCenterRadialPosition(), tool.GetProfileCenterAxialPosition());
    double bottom = 0.0;
    if (tool.GetCornerRadiusType() != cadcam::CornerRadiusType::None && corner > smallestCorner)
    {
        // Takes the height of the arc's centre before its distance from the axis, the reverse of a
        // Point.
        const auto fillet = cadcam::GetBarrelAdvancedMillFilletParameters(arcRadius, corner, center.y, center.x);
        bottom = fillet.arcTangentPoint.y;
        AddCorner(m_tip, fillet.filletCenter.x + corner, corner, 0.0, 0.0, bottom);
    }
    // The widest section has to lie strictly between the ends. With a bottom at 1 and a top at 20,
    // a centre at 10 makes a full barrel and one at 25 a truncated one. The truncated band is
    // measured from height 0, because its real ends are passed separately.
    if (bottom < center.y - tolerance && center.y < top - tolerance)
        Tip().AddBarrelAdvanced(MakeBand(center, arcRadius, bottom, top), bottom);
    else if (top > bottom + tolerance)
        Tip().AddTruncatedBarrelAdvanced(MakeBand(center, arcRadius, 0.0, top), bottom,
                                         {bottom, top, OffsetMode::CoveredEnds});
    Finish(tool, 0.5 * tool.GetUpperDiameter());
}

void kxTool2PrimitiveConversionFactory::ConvertBarrelTangentMill(const cadcam::kxBarrelTangentMill& tool)
{
    const double radius = 0.5 * tool.GetDiameter();
    const double arcRadius = tool.GetProfileRadius();
    const double corner = tool.GetCornerRadius();
    const Point center(tool.GetProfileCenterRadialPosition(), tool.GetProfileCenterAxialPosition());
    const double bottom =
        cadcam::GetBarrelAdvancedMillFilletParameters(arcRadius, corner, center.y, center.x).arcTangentPoint.y;
    // An outer radius equal to the corner's puts the centre of the corner on the axis, so the tip
    // is part of a ball.
    AddCorner(m_tip, corner, corner, 0.0, 0.0, bottom);
    if (center.y > bottom + tolerance)
        Tip().AddBarrelAdvanced(MakeBand(center, arcRadius, bottom, center.y), bottom);
    // At the height of its centre the arc stands upright, so the cylinder goes on without a kink
    // if center.x + arcRadius is the tool's radius.
    AddBodyCylinder(radius, center.y, tool.GetFluteLength(), OffsetMode::CoveredWhenGrowing);
    Finish(tool, radius);
}

void kxTool2PrimitiveConversionFactory::ConvertBarrelTaperMill(const cadcam::kxBarrelTaperMill& tool)
{
    const double radius = 0.5 * tool.GetDiameter();
    const double upperCorner = tool.GetUpperCornerRadius();
    const cadcam::kxBarrelTaperProfile profile = cadcam::GetBarrelTaperMillProfileParameters(
        tool.GetDiameter(), tool.GetTaperAngle(), tool.GetCornerRadius(), tool.GetProfileRadius(), upperCorner);
    const double bottom = profile.tipTangentPoint.y;
    const double top = profile.upperTangentPoint.y;
    // The upper fillet stands upright at the height of its centre, and there the cylinder takes
    // over. With radius 5, an upper corner of 3 is a torus from shank - 3, seen between top and
    // shank. One of 8 would have its centre at -3, across the axis, and becomes a barrel.
    const double shank = profile.upperCenter.y;
    AddCorner(m_tip, tool.GetCornerRadius(), tool.GetCornerRadius(), 0.0, 0.0, bottom);
    Tip().AddTruncatedBarrelAdvanced(MakeBand(profile.arcCenter, tool.GetProfileRadius(), 0.0, top), bottom,
                                     {bottom, top, OffsetMode::CoveredEnds});
    // A fillet wider than the tool is no part of a whole torus.
    if (upperCorner > radius + smallestCorner)
        Body().AddBarrelAdvanced(MakeBand(profile.upperCenter, upperCorner, top, shank), top);
    else if (upperCorner > smallestCorner)
        AddCorner(m_body, radius, upperCorner, shank - upperCorner, top, shank);
    AddBodyCylinder(radius, shank, tool.GetFluteLength(), OffsetMode::CoveredWhenGrowing);
    Finish(tool, radius);
}

void kxTool2PrimitiveConversionFactory::ConvertLensTip(const cadcam::kxTypedRevolvedTool& tool, double tipRadius,
                                                       double cornerRadius, double flatnessRadius)
{
    const double radius = 0.5 * tool.GetDiameter();
    const double corner = cornerRadius > smallestCorner ? cornerRadius : 0.0;
    // What is left for the arc between the flat and the centre of the corner. If nothing is left,
    // the sine is 0 and the tip flat.
    const double width = radius - corner - flatnessRadius;
    // Of the angle at which the tip's arc ends.
    const double sine = width > tolerance ? width / (tipRadius - corner) : 0.0;
    // Written as a negation so that NaN throws too. A sine barely above 1 passes, and is cut to 1
    // below.
    if (!(sine >= 0.0 && sine <= 1.0 + tolerance))
        throw misc::kxException(0, L"Incorrect ConvexMill params.");
    // This is 1 - cos for a radius of 1, in a form that keeps its digits at small angles.
    const double sagitta = sine * sine / (1.0 + std::sqrt(std::max(1.0 - sine * sine, 0.0)));
    // Height of the corner's centre. Radius 5, corner 1, tip radius 6 and no flat give sine 4 / 5
    // = 0.8, sagitta 0.4 and side 1 + 5 * 0.4 = 3. The lens then reaches 6 * 0.4 = 2.4, and the
    // corner goes on from 2.4 to 3.
    const double side = corner + (tipRadius - corner) * sagitta;

    if (tipRadius * sagitta > thinnestLens)
    {
        // The lens is kept like a corner: whole, with the one cap that shows as its band.
        Corner lens = {&m_tip, kxPrimitiveVector(m_tip.tolerance), kxPrimitiveVector(m_tip.tolerance)};
        lens.whole.AddLens(2.0 * (flatnessRadius + std::min(sine, 1.0) * tipRadius), tipRadius, 0.0,
                           LensMode::TipWithCorner, flatnessRadius, corner, tool.GetFluteLength());
        // The cast holds because AddLens has just filled this vector. The cap has to be taken
        // before the lens is moved away.
        GetCaps(static_cast<const kxCollLens&>(lens.whole[0])).first.AddTo(lens.band);
        m_corners.push_back(std::move(lens));
    }
    if (corner > 0.0)
        AddCorner(m_tip, radius, corner, side - corner, tipRadius * sagitta, side);
    AddBodyCylinder(radius, side, tool.GetFluteLength(), OffsetMode::CoveredWhenGrowing);
    Finish(tool, radius);
}

void kxTool2PrimitiveConversionFactory::ConvertConvexTipMill(const cadcam::kxConvexTipMill& tool)
{
    ConvertLensTip(tool, tool.GetConvexTipRadius(), tool.GetCornerRadius(), tool.GetFlatnessRadius());
}

void kxTool2PrimitiveConversionFactory::ConvertBarrelLensMill(const cadcam::kxBarrelLensMill& tool)
{
    // Without a flat, the centre of the arc lies on the axis.
    ConvertLensTip(tool, tool.GetProfileRadius(), tool.GetCornerRadius(), 0.0);
}

} // namespace cc
