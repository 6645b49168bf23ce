/*
 * Supplies the turning inserts with default dimensions and with the rules that given dimensions
 * must meet. A kxTurningKind built from defaults skips Check, so the defaults have to meet those
 * rules on their own. One built from given dimensions first has its holder matched to the shape
 * and then runs Check, under the code from GetTurningToolFailure. Each Check tests single values
 * before it relates them to one another, so the fit tests of kxTurningToolHelper get positive
 * lengths.
 */
#include "cadcam/tools/turning/TurningTools.h"

#include "cadcam/turning/kxTurningToolHelper.h"

namespace cadcam
{
namespace
{

using Tool = kxTypedExtrudedTool;

template <class Insert>
Insert Choose(measures::Units units, const Insert& metric, const Insert& inch)
{
    // Units other than METRIC get the inch set; the sets are rounded separately, not converted
    // from each other.
    return units == measures::Units::METRIC ? metric : inch;
}

void CheckSeat(const Tool& tool, double diameter)
{
    ValidateHolderAgainstInsertDiameter(kxTurningToolHelper::GetHolderTurningSolidDefinition(tool), diameter);
}

} // namespace

std::uint32_t GetTurningToolFailure(InsertType insertType)
{
    using Error = kxcadcamException;
    // The insert type is the index, so the entries must keep the order of InsertType's values.
    constexpr std::uint32_t codes[] = {
        Error::cannotConstructTriangleTurningTool,      Error::cannotConstructDiamondTurningTool,
        Error::cannotConstructParallelogramTurningTool, Error::cannotConstructSquareTurningTool,
        Error::cannotConstructOctagonalTurningTool,     Error::cannotConstructPentagonalTurningTool,
        Error::cannotConstructRoundTurningTool,         Error::cannotConstructHexagonalTurningTool,
        Error::cannotConstructGrooveTurningTool};
    // Must come before the lookup, as a type beyond Groove would read past the end of the table.
    Require(insertType <= InsertType::Groove, Error::invalidInsertType);
    return codes[std::size_t(insertType)];
}

kxPolygonInsert kxPolygonInsert::GetDefaults(measures::Units units)
{
    return Choose<Own>(units, {1, 10}, {0.039, 0.39});
}

void kxPolygonInsert::Check(const Tool& tool, InsertType shape) const
{
    Tool::ValidateCornerRadius(cornerRadius);
    Tool::ValidateInscribedCircleDiameter(inscribedCircleDiameter);
    Tool::ValidateCornerRadiusForInscribedCircle(cornerRadius, inscribedCircleDiameter);
    // Only shapes of the Round holder family have their inscribed circle checked against the
    // holder's seat; the others skip this.
    if (GetHolderFamily(shape) == HolderFamily::Round)
        CheckSeat(tool, inscribedCircleDiameter);
}

kxDiamondInsert kxDiamondInsert::GetDefaults(measures::Units units)
{
    return Choose<Own>(units, {1, 10, 55}, {0.039, 0.39, 55});
}

void kxDiamondInsert::Check(const Tool&, InsertType) const
{
    Tool::ValidateCornerRadius(cornerRadius);
    Tool::ValidateInscribedCircleDiameter(inscribedCircleDiameter);
    Tool::ValidateFormAngle(angle);
    Tool::ValidateCornerRadiusForInscribedCircle(cornerRadius, inscribedCircleDiameter);
}

kxParallelogramInsert kxParallelogramInsert::GetDefaults(measures::Units units)
{
    return Choose<Own>(units, {1, 85, 10, 12}, {0.039, 85, 0.39, 0.47});
}

void kxParallelogramInsert::Check(const Tool&, InsertType) const
{
    Tool::ValidateCornerRadius(cornerRadius);
    Tool::ValidateFormAngle(angle);
    Tool::ValidateWidth(width);
    Tool::ValidateCuttingEdgeDistance(cuttingEdgeDistance);
    // The radius is tested against angle, width and edge length together, since a radius that is
    // fine for one of them may not suit the rest.
    Require(kxTurningToolHelper::IsCornerRadiusValid(cornerRadius, angle, width, cuttingEdgeDistance),
            kxcadcamException::cornerRadiusDoesNotFit);
}

kxRoundInsert kxRoundInsert::GetDefaults(measures::Units units)
{
    return Choose<kxRoundInsert>(units, {10}, {0.39});
}

void kxRoundInsert::Check(const Tool& tool, InsertType) const
{
    Require(diameter > roundingTolerance, kxcadcamException::roundInsertDiameterNotPositive);
    CheckSeat(tool, diameter);
}

kxGrooveInsert kxGrooveInsert::GetDefaults(measures::Units units, GrooveType grooveType)
{
    using enum GrooveType;
    switch (grooveType)
    {
    case Square:
        return Choose<Own>(units, {Square, 0.5, 8, 4, 5, 6, 0}, {Square, 0.02, 0.32, 0.16, 0.2, 0.24, 0});
    case Tapered:
        return Choose<Own>(units, {Tapered, 0.5, 8, 1, 3, 6, 10}, {Tapered, 0.02, 0.32, 0.04, 0.12, 0.24, 10});
    case Pointed:
        return Choose<Own>(units, {Pointed, 0.5, 7, 2, 5, 6, 50}, {Pointed, 0.02, 0.28, 0.08, 0.2, 0.24, 50});
    case Dovetail:
    case SlantedDovetail:
        // Both dovetails share their dimensions and differ only in E, 0 or 20 degrees. A case
        // label added below this initialised variable would not compile unless this case gets
        // braces.
        const double angle = grooveType == Dovetail ? 0 : 20;
        return Choose<Own>(units, {grooveType, 0.5, 10, 4, 5, 2, angle},
                           {grooveType, 0.02, 0.39, 0.16, 0.2, 0.08, angle});
    }
    // Reached by a number that matches no case, such as 5.
    throw kxcadcamException(kxcadcamException::invalidGrooveType);
}

void kxGrooveInsert::Check(const Tool&, InsertType) const
{
    // Comes first because the comparison with Dovetail below would take any larger number for a
    // dovetail.
    Require(grooveType <= GrooveType::SlantedDovetail, kxcadcamException::invalidGrooveType);
    Tool::ValidateCornerRadius(cornerRadius);
    for (const double length : {a, b, c, d})
        Require(length > roundingTolerance, kxcadcamException::parameterNotPositive);
    // E may be 0, or below it by the tolerance, but has to stay under 90 by more than the
    // tolerance.
    Require(e >= -roundingTolerance && e < 90 - roundingTolerance, kxcadcamException::angleENotAcute);
    // Head and body share the overall length A and C is one of the two, so the other, A - C, must
    // be left positive: 8 - 4 = 4 for the metric Square.
    Require(a > c + roundingTolerance, kxcadcamException::parameterANotAboveC);
    // Compares the body's width D with the head's width B. By the metric defaults, Tapered has 6
    // above 3 and a dovetail 2 below 5, while Square has 6 against 5 and could also have them
    // equal.
    if (grooveType == GrooveType::Tapered)
        Require(d > b + roundingTolerance, kxcadcamException::parameterDNotAboveB);
    else if (grooveType >= GrooveType::Dovetail)
        Require(d < b - roundingTolerance, kxcadcamException::parameterBNotAboveD);
    else
        Require(d >= b - roundingTolerance, kxcadcamException::parameterDBelowB);
    Require(kxTurningToolHelper::IsCornerRadiusValid(cornerRadius, grooveType, a, b, c, d, e),
            kxcadcamException::cornerRadiusDoesNotFit);
}

} // namespace cadcam
