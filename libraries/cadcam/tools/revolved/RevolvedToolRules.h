#pragma once

#include "cadcam/toolparts/DefaultToolParts.h"
#include "cadcam/tools/ToolChecks.h"
#include "cadcam/tools/revolved/kxTypedRevolvedTool.h"
#include "misc/units/Angles.h"

/// What the sources of the typed revolved tools share.

namespace cadcam::rules
{

using enum kxcadcamException::Code;
using measures::Units;
using Dimensions = kxTypedRevolvedTool::Dimensions;
using Shoulder = kxTypedRevolvedTool::Shoulder;

// Of angles in degrees.
inline double Sin(double angle)
{
    return std::sin(angle * measures::radiansPerDegree<double>);
}
inline double Cos(double angle)
{
    return std::cos(angle * measures::radiansPerDegree<double>);
}
inline double Tan(double angle)
{
    return std::tan(angle * measures::radiansPerDegree<double>);
}

/// The radius that a type stands for.
inline double ResolveCornerRadius(CornerRadiusType type, double givenRadius, double fullRadius)
{
    Require(type <= CornerRadiusType::Full, unknownCornerRadiusType);
    return type == CornerRadiusType::None ? 0 : type == CornerRadiusType::Given ? givenRadius : fullRadius;
}

/// Stores that radius, and the normalized type.
template <class Parameters>
void ResolveCorner(Parameters& parameters, double fullRadius = 0)
{
    parameters.cornerRadius = ResolveCornerRadius(parameters.cornerRadiusType, parameters.cornerRadius, fullRadius);
    parameters.cornerRadiusType = NormalizeCornerRadiusType(parameters.cornerRadiusType, parameters.cornerRadius);
}

inline void RequireCornerRadius(double radius)
{
    Require(radius >= -dimensionTolerance, negativeCornerRadius);
}

inline void RequireCornerWithin(double radius, double diameter)
{
    Require(2 * radius - dimensionTolerance <= diameter, diameterBelowTwoCornerRadii);
}

inline void RequireTaperAngle(double angle, double largest = 89)
{
    Require(angle >= 0.1 && angle <= largest, invalidTaperAngle);
}

inline void RequireDiameter(const kxTypedRevolvedTool& tool)
{
    tool.ValidateDiameter(tool.GetDiameter());
}

/// For a tool that is given no shoulder.
inline void DeriveShoulder(Dimensions& dimensions, double diameter, double baseLength)
{
    if (!dimensions.shoulder)
        dimensions.shoulder.emplace(diameter, baseLength, dimensions.units);
}

// The parts of the default tools.
inline kxTool::Arbor MakeArbor(std::initializer_list<kxTPoint2d<double>> points = {{5, 0}, {6, 10}})
{
    return CreateArborFromPoints(points, Units::METRIC);
}
inline kxTool::Arbor MakeSmallArbor(double length = 0.5)
{
    return CreateArborFromCylinder(1, length, Units::METRIC);
}
inline kxTool::Holder MakeEmptyHolder()
{
    return kxTool::Holder(Units::METRIC);
}

} // namespace cadcam::rules
