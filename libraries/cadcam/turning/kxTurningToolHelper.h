#pragma once

#include "cadcam/tools/turning/TurningTools.h"
#include "cadcam/tools/turning/kxContourTurningTool.h"

namespace cadcam
{

/// Questions about turning tools. Angles are in degrees, lengths in the units of the tool.
class kxTurningToolHelper
{
public:
    // Whether the corner radius fits into the insert. Dimensions that are negative or don't make an insert throw
    // kxException.

    static bool IsCornerRadiusValid(double cornerRadius, double inscribedCircleDiameter);
    static bool IsCornerRadiusValid(double cornerRadius, double formAngle, double width, double length);
    static bool IsCornerRadiusValid(double cornerRadius, GrooveType grooveType, double a, double b, double c, double d,
                                    double e);

    /// The same object; kxException for a solid that is no turning holder.
    static const kxTypedExtrudedSolidDefinition<double>&
    GetTypedExtrudedSolidDefinition(const kxSolidDefinition<double>& solid);
    /// These three throw the kxcadcamException of the kind for any other.
    static kxTurningSolidDefinition<double> GetTurningSolidDefinition(const kxSolidDefinition<double>& solid);
    static kxTurningSolidDefinition<double> GetHolderTurningSolidDefinition(const kxTool& tool);
    static kxContourTurningSolidDefinition<double> GetHolderContourTurningSolidDefinition(const kxTool& tool);
    static TurningHand GetHand(const kxTool& tool);

    static bool IsContourTurningTool(const kxTool& tool) { return tool.GetType() == ToolType::ContourTurning; }
    static bool IsGrooveTurningTool(const kxTool& tool) { return tool.GetType() == ToolType::GrooveTurning; }

    /// Along its shank, plus the given length.
    static double GetHolderLength(const kxTool& tool, double length = 0);
    /// Of the head of a groove insert; 0 for the other typed turning tools.
    static double GetCuttingPartLength(const kxTool& tool);
    /// The holder's length, and what the insert reaches beyond the centre of its cutting corner.
    static double GetToolLength(const kxTool& tool);
    /// Among the arcs of the insert; kxException when it has none.
    static double GetMinCornerRadius(const kxTypedExtrudedTool& tool);

    /// The tip that a control measures: a corner of the box round the insert's head, which is mirrored when the hand
    /// is Left and the flag set, or neither, and then turned clockwise by the angle.
    static kxTPoint2d<double> GetRefPointType1(const kxTool& tool, double angle, bool mirror);
    static kxTPoint2d<double> GetOppositeRefPointType1(const kxTool& tool, double angle, bool mirror)
    {
        return GetRefPointType1(tool, angle + 180, mirror);
    }

    /// Of the directions in which the origin sees a contour of lines and arcs, the one nearest to the X axis, on the
    /// side where most of the contour lies.
    static double GetMinPolarAngle(const kx2dContour<double>& contour);
};

} // namespace cadcam
