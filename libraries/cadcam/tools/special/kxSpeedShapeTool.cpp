/*
 * Works out the body's box from the tool's dimensions and passes it with the part mask to
 * StackOnBody.
 */
#include "cadcam/tools/special/kxSpeedShapeTool.h"

#include "misc/units/Angles.h"

#include <cmath>

namespace cadcam
{

kxTool::Box& kxSpeedShapeTool::GetBoundingBox(Box& box, std::int32_t partMask) const
{
    constexpr double degree = measures::radiansPerDegree<double>;
    const Parameters& own = m_parameters;
    // The flanks widen upwards: width 10, height 2 and 45 degrees give 5 + 2 = 7.
    const double halfWidth = own.width / 2 + std::tan(own.flankAngle * degree) * own.height;
    const Box body({-std::cos(own.riseAngle * degree) * own.width, -halfWidth, 0}, {0, halfWidth, own.height});
    return StackOnBody(box, partMask, body);
}

} // namespace cadcam
