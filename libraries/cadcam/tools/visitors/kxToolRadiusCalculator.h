#pragma once

#include "cadcam/tools/kxTool.h"

namespace cadcam
{

/// The radii of a tool, in its units. Each question throws for the tools that have no answer to it.
class kxToolRadiusCalculator
{
public:
    /// Of the corner at the tip.
    static double CalcCornerRadius(const kxTool& tool);
    /// Of the flat bottom inside the corner.
    static double CalcFlatRadius(const kxTool& tool);
    /// Of a chamfer or taper mill, at a height above its tip.
    static double CalcRadiusOnHeight(const kxTool& tool, double height);
    /// Of a typed revolved tool whose holder and arbor are revolved; -1e308 when both are empty.
    static double CalcMaxHolderArborRadius(const kxTool& tool);

    static bool IsFullCornerRadius(double diameter, double cornerRadius);
    static bool IsZeroCornerRadius(double diameter, double cornerRadius);
    /// Neither of the two.
    static bool IsBullCornerRadius(double diameter, double cornerRadius);
};

} // namespace cadcam
