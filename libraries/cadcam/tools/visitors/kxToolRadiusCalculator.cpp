/*
 * Works out tool radii from the dimensions that a tool stores. The corner and flat radius go
 * through VisitTool, which calls a generic lambda with the tool's own class, so that the formula
 * is chosen at compile time; barrel and groove tools continue in the GetFlatRadius overloads. The
 * radius on a height starts from the flat radius and adds the corner arc and the cone. The holder
 * and arbor are measured by the boxes of their profiles instead.
 */
#include "cadcam/tools/visitors/kxToolRadiusCalculator.h"

#include "cadcam/intersect/regions/PointLocation.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/tools/revolved/RevolvedToolRules.h"
#include "cadcam/tools/visitors/VisitTool.h"
#include "cadcam/tools/visitors/kxToolCaster.h"

#include <algorithm>

namespace cadcam
{

using namespace rules;

namespace
{

/// How near a free insert's box must be to that of its corner circle for the insert to count as round.
constexpr double roundInsertTolerance = 0.001;

[[noreturn]] void Fail(const misc::kxstring& text)
{
    throw misc::kxException(0, L"cadcam::kxToolRadiusCalculator::" + text);
}

/// The origin of a free insert is the centre of its cutting corner.
double GetContourCornerRadius(const kx2dContour<double>& insert)
{
    const kxTPoint2d<double> origin;
    // The distance measured next is the corner's radius only if it is taken from within the
    // insert.
    if (GetPointLocation(origin, insert, roundingTolerance) != PointLocation::Inside)
        Fail(L"kxToolCornerRadiusVisitor::Visit: Arc corner center must be inside insert.");
    // The nearest point of the contour lies on the cutting corner. The lower limit of zero keeps a
    // rounding error from giving the root a negative number.
    const double radius = std::sqrt(std::max(0.0, kxMinSquaredDistance::CalculateToGeometry(origin, insert)));
    const kx2dBoundingBox<double>& box = insert.GetBoundingBox();
    // A circle's box is two radii wide and high. With a radius of 4, a box of 8 by 8.0005 counts
    // as round and gives 0, while one of 8 by 12 gives 4.
    const bool isRound = std::abs(box.GetSizeX() - 2 * radius) <= roundInsertTolerance &&
                         std::abs(box.GetSizeY() - 2 * radius) <= roundInsertTolerance;
    return isRound ? 0 : radius;
}

/// Where the corner below a barrel's arc meets the tip plane.
double GetBarrelFlatRadius(const auto& barrel, double centerRadius)
{
    return GetBarrelAdvancedMillFilletParameters(barrel.GetProfileRadius(), barrel.GetCornerRadius(),
                                                 barrel.GetProfileCenterAxialPosition(), centerRadius)
        .tipPlanePoint.x;
}

double GetFlatRadius(const kxBarrelMill& barrel)
{
    // The arc's centre lies one profile radius inward from the widest point. Diameter 10 and
    // profile radius 50 put it at 5 - 50 = -45, beyond the axis.
    return GetBarrelFlatRadius(barrel, barrel.GetDiameter() / 2 - barrel.GetProfileRadius());
}

double GetFlatRadius(const kxBarrelAdvancedMill& barrel)
{
    const double centerRadius = barrel.GetProfileCenterRadialPosition();
    if (barrel.GetCornerRadiusType() == CornerRadiusType::None)
        return barrel.GetReferenceDiameter() / 2;
    // A centre on the axis, or beyond it, leaves no flat.
    if (barrel.GetCornerRadiusType() == CornerRadiusType::Full)
        return centerRadius > roundingTolerance ? centerRadius : 0;

    // A value below zero by no more than roundingTolerance is returned unchanged, so the result
    // can be very slightly negative.
    const double radius = GetBarrelFlatRadius(barrel, centerRadius);
    if (radius < -roundingTolerance)
        Fail(L"kxFlatRadiusCalcVisitor::Visit: Incorrect BarellAdvanced tool, negative flat radius");
    return radius;
}

double GetFlatRadius(const kxGrooveTurningTool& groove)
{
    // With B = 6 and a corner radius of 0.5, a square or dovetail groove tool gives 3 - 0.5 = 2.5
    // and a tapered one gives 3.
    switch (groove.GetGrooveType())
    {
    case GrooveType::Square:
    case GrooveType::Dovetail:
        return groove.GetB() / 2 - groove.GetCornerRadius();
    case GrooveType::Tapered:
        return groove.GetB() / 2;
    default:
        return 0;
    }
}

/// Of a mill with a corner and then a cone.
template <class Mill>
double GetRadiusOnHeight(const Mill& mill, double height)
{
    // Written as a negation so that NaN is refused too.
    if (!(height >= 0))
        Fail(L"kxToolRadOnHeightVisitor::Visit: Can't find tool radius on negative height.");
    const double flatRadius = kxToolRadiusCalculator::CalcFlatRadius(mill);
    if (height <= roundingTolerance)
        return flatRadius;

    // The cone's angle from the tip plane, in degrees. The corner arc turns through this angle
    // before it runs smoothly into the cone, which fixes the arc's height. A taper of 30 and a
    // corner of 2 give an angle of 60 and a height of (1 - 0.5) * 2 = 1.
    const double angle = 90 - mill.GetTaperAngle();
    const double corner = mill.GetCornerRadius();
    const double cornerHeight = (1 - Cos(angle)) * corner;
    // Still on the arc. With a corner of 2, height 0.5 adds sqrt(4 - 2.25), about 1.32, to the
    // flat radius.
    if (cornerHeight - roundingTolerance > height)
        return flatRadius + std::sqrt(corner * corner - (corner - height) * (corner - height));
    // The chamfer mill's cone is measured from its sharp corner at height zero, so the rounding
    // drops out, and it stops at the outside diameter. With diameter 10, outside diameter 16 and a
    // taper of 45, height 2 gives 7, and height 5 gives 8 instead of 10. For a taper mill, the
    // cone starts where the arc ends.
    if constexpr (std::is_same_v<Mill, kxChamferMill>)
        return std::min(mill.GetDiameter() / 2 + height / Tan(angle), mill.GetOutsideDiameter() / 2);
    else
        return flatRadius + Sin(angle) * corner + (height - cornerHeight) / Tan(angle);
}

} // namespace

double kxToolRadiusCalculator::CalcCornerRadius(const kxTool& anyTool)
{
    // The explicit double is needed: a branch that only throws would otherwise return void, and
    // VisitTool couldn't store that. The named classes come first because the requires branch
    // takes whatever has a GetCornerRadius.
    return VisitTool(anyTool,
                     []<class Tool>(const Tool& tool) -> double
                     {
                         if constexpr (OneOf<Tool, kxEndMill, kxGenericRevolvedTool>)
                             return 0;
                         else if constexpr (OneOf<Tool, kxRoundTurningTool>)
                             return tool.GetDiameter() / 2;
                         else if constexpr (OneOf<Tool, kxContourTurningTool>)
                             return GetContourCornerRadius(tool.GetContour());
                         else if constexpr (requires { tool.GetCornerRadius(); })
                             return tool.GetCornerRadius();
                         else
                             throw kxcadcamException(visitNotImplemented);
                     });
}

double kxToolRadiusCalculator::CalcFlatRadius(const kxTool& anyTool)
{
    return VisitTool(anyTool,
                     []<class Tool>(const Tool& tool) -> double
                     {
                         if constexpr (OneOf<Tool, kxEndMill>)
                             return tool.GetDiameter() / 2;
                         else if constexpr (OneOf<Tool, kxBullMill, kxBoreBar, kxDoveMill, kxSlotMill>)
                             return tool.GetDiameter() / 2 - tool.GetCornerRadius();
                         else if constexpr (OneOf<Tool, kxConvexTipMill>)
                             return tool.GetFlatnessRadius();
                         else if constexpr (OneOf<Tool, kxBarrelTangentMill, kxBarrelTaperMill, kxBarrelLensMill,
                                                  kxLolMill, kxSpherMill, kxDrill, kxSpotDrill, kxCtrDrill>)
                             return 0;
                         else if constexpr (OneOf<Tool, kxChamferMill, kxTaperMill>)
                         {
                             // A chamfer mill's diameter is that of its sharp corner.
                             const double share = OneOf<Tool, kxChamferMill> ? Tan((90 - tool.GetTaperAngle()) / 2) : 1;
                             const CornerRadiusType type = tool.GetCornerRadiusType();
                             // The stored corner radius counts only when the type is Given.
                             const double corner = type == CornerRadiusType::Given ? tool.GetCornerRadius() : 0;
                             // Rounding a sharp corner moves the end of the flat inward by the
                             // tangent of half the angle times the radius. For diameter 10, taper
                             // 45 and corner 1, a chamfer mill gives 5 - 0.414 = 4.586, and a
                             // taper mill gives 5 - 1 = 4.
                             return type == CornerRadiusType::Full ? 0 : tool.GetDiameter() / 2 - share * corner;
                         }
                         else if constexpr (OneOf<Tool, kxBarrelMill, kxBarrelAdvancedMill, kxGrooveTurningTool>)
                             return GetFlatRadius(tool);
                         else
                             Fail(L"kxFlatRadiusCalcVisitor::Default: kxFlatRadiusCalcVisitor: improper tool!");
                     });
}

// Answers for chamfer and taper mills and throws visitNotImplemented for the rest. The class found
// here also selects the cone formula.
double kxToolRadiusCalculator::CalcRadiusOnHeight(const kxTool& tool, double height)
{
    if (const auto* const mill = dynamic_cast<const kxChamferMill*>(&tool))
        return GetRadiusOnHeight(*mill, height);
    if (const auto* const mill = dynamic_cast<const kxTaperMill*>(&tool))
        return GetRadiusOnHeight(*mill, height);
    throw kxcadcamException(visitNotImplemented);
}

double kxToolRadiusCalculator::CalcMaxHolderArborRadius(const kxTool& tool)
{
    // Called only for its exception; the reference isn't needed.
    kxToolCaster::CastToTypedRevolved(tool);
    // A profile's x is the distance from the axis, so the right edge of its box is the largest
    // radius. The solid is requested in the tool's units to make the two radii comparable.
    const auto getRadius = [&](const kxToolPartDefinition<double>& part)
    { return CastToRevolvedSolidDefinition(*part.GetSolidIn(tool.GetUnits())).GetProfile().GetBoundingBox().max.x; };
    const double holderRadius = getRadius(tool.GetHolder());
    return std::max(holderRadius, getRadius(tool.GetArbor()));
}

bool kxToolRadiusCalculator::IsFullCornerRadius(double diameter, double cornerRadius)
{
    // For diameter 10, a corner of 5 is full, which leaves no flat.
    return std::abs(diameter / 2 - cornerRadius) < roundingTolerance;
}

bool kxToolRadiusCalculator::IsZeroCornerRadius(double, double cornerRadius)
{
    return cornerRadius < roundingTolerance;
}

// For diameter 10, a corner of 1 is a bull corner, while 0 and 5 are not.
bool kxToolRadiusCalculator::IsBullCornerRadius(double diameter, double cornerRadius)
{
    return !IsFullCornerRadius(diameter, cornerRadius) && !IsZeroCornerRadius(diameter, cornerRadius);
}

} // namespace cadcam
