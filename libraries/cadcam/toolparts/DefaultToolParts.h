#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/toolparts/kxToolPartDefinition.h"

#include <initializer_list>

/// Revolved arbors and holders of simple shapes. In a profile X is the radius and Y the height. Nothing is validated
/// before the part reaches a tool.

namespace cadcam
{

/// A shape without height or without any diameter has an empty profile.
kx2dPolyLine<double> MakeCylinderProfile(double diameter, double length);
kx2dPolyLine<double> MakeConeProfile(double bottomDiameter, double topDiameter, double height);
/// Leaves out a point that repeats the one before.
kx2dPolyLine<double> MakeProfileFromPoints(const kxTPoint2d<double>* points, std::int32_t count);

kxArborDefinition<double> CreateArborFromCylinder(double diameter, double length, measures::Units units);
kxArborDefinition<double> CreateArborFromCone(double bottomDiameter, double topDiameter, double height,
                                              measures::Units units);
kxArborDefinition<double> CreateArborFromPoints(const kxTPoint2d<double>* points, std::int32_t count,
                                                measures::Units units);
kxArborDefinition<double> CreateArborFromPoints(std::initializer_list<kxTPoint2d<double>> points,
                                                measures::Units units);

kxHolderDefinition<double> CreateHolderFromCylinder(double diameter, double length, measures::Units units);
kxHolderDefinition<double> CreateHolderFromCone(double bottomDiameter, double topDiameter, double height,
                                                measures::Units units);
kxHolderDefinition<double> CreateHolderFromPoints(const kxTPoint2d<double>* points, std::int32_t count,
                                                  measures::Units units);
kxHolderDefinition<double> CreateHolderFromPoints(std::initializer_list<kxTPoint2d<double>> points,
                                                  measures::Units units);

/// The holder of the default tools: 50 mm wide and 30 mm high, its bottom face starting at the given radius.
kxHolderDefinition<double> CreateStandardHolder(double innerRadius = 6);

} // namespace cadcam
