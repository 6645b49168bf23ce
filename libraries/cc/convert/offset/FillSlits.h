#pragma once

#include "cc/convert/describe/StackOutline.h"
#include "cc/convert/tool/kxCollToolPart.h"

namespace cc
{

/// What is left of a solid of revolution when all goes that is no deeper in it than a depth: its erosion by a ball.
class ErodedOutline
{
public:
    using Side = StackOutline::Side;

    explicit ErodedOutline(const StackOutline& solid) : m_sides(solid.GetVisibleSides()) {}

    struct Reach
    {
        double radius;   ///< not positive where nothing is left
        bool isAtCorner; ///< whether a corner of the solid keeps it from reaching further
    };
    Reach GetReach(double z, double depth) const;

    const std::vector<Side>& GetSides() const { return m_sides; }

private:
    std::vector<Side> m_sides;
};

/// Primitives that shrink one by one draw back from their seams, and leave notches and slits where the tool is solid.
/// This adds cones to a shrunk part wherever the shrunk tool lacks what lies deeper than the depth in the tool as it
/// was; next to a concave corner, half as deep again. The source tells what the part has to fill: where it runs within
/// another, as a spigot does, that one closes the slit.
///
/// This is one of the steps that CloseSeams.h lists.
void FillSlits(const ErodedOutline& tool, const StackOutline& shrunkTool, double depth, const kxCollToolPart& source,
               kxCollToolPart& shrunk);

} // namespace cc
