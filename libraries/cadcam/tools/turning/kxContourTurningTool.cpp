/*
 * Compares, scales and builds tools whose insert is a free contour.
 */
#include "cadcam/tools/turning/kxContourTurningTool.h"

#include "cadcam/geometry/generic/kxIsEqual.h"
#include "cadcam/geometry/plane/FitArcToEnds.h"
#include "cadcam/transform/ProfileTransformations.h"

namespace cadcam
{

bool kxContourInsert::operator==(const kxContourInsert& other) const
{
    return kxIsEqual::IsEqual<double>(contour, other.contour, false);
}

void kxContourInsert::Scale(measures::Units, double factor)
{
    // A factor of exactly 1 leaves the contour untouched, so no rounding creeps in.
    if (factor != 1)
        contour = ScaleContour(contour, factor);
}

kxContourTurningTool::kxContourTurningTool(measures::Units units)
    : kxToolKind({}, Holder(kxContourTurningSolidDefinition<double>(units)), units)
{
}

kxContourTurningTool::kxContourTurningTool(const Holder& holder, const kx2dContour<double>& contour, double thickness)
    : kxToolKind({contour}, holder, thickness, holder.GetUnits())
{
    // Adjusts the tool's own copy, so GetContour may differ slightly from the contour passed in,
    // which stays as it was.
    FitArcsToEnds(m_parameters.contour);
}

} // namespace cadcam
