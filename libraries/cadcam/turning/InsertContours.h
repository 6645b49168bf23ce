#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/tools/turning/TurningTools.h"

/// The outlines of turning inserts, each turned as its holder carries it, for either hand, with the shank along
/// -y. The origin is the centre of the arc at the cutting corner; of round inserts and of polygons with five sides
/// and more it is the centre.
namespace cadcam
{

enum class InsertExtent
{
    Whole,
    HeadOnly ///< a groove insert without its body
};

/// Closed, in either sense; that of a contour turning tool as it was given. kxException for a tool without insert.
kx2dContour<double> GetCuttingPartContour(const kxTool& tool, InsertExtent extent = InsertExtent::Whole);

kx2dContour<double> BuildGrooveInsertContour(const kxGrooveTurningTool& tool, InsertExtent extent);
/// 90 degrees in the holder that grooves along the spindle, else 0.
double GetGrooveRotatedAngle(const kxTool& tool);

/// A copy of an outline of the tool, mirrored in x when the hand is Left and `mirror` set, or neither;
/// `mirrorAgain` reverses that. Then it is turned by 90 degrees less the angle: with `quarterTurn` by -180 less the
/// angle, and with `halfTurn` by 180 more.
kx2dContour<double> OrientInsertContour(const kx2dContour<double>& contour, const kxTool& tool, double angle,
                                        bool mirror, bool quarterTurn, bool halfTurn, bool mirrorAgain);

class kxTypedExtrudedToolConverterHelper
{
public:
    /// Where the left bottom corner of a groove insert's body lies before the insert is turned.
    static kxTPoint2d<double> GetTranslatePoint(const kxGrooveTurningTool& tool);
};

} // namespace cadcam
