#include "cadcam/tools/turning/kxContourTurningTool.h"

#include "cadcam/geometry/generic/kxIsEqual.h"
#include "cadcam/transform/kx2dContourTransformationVisitor.h"

namespace cadcam
{

bool kxContourInsert::operator==(const kxContourInsert& other) const
{
    return kxIsEqual::IsEqual<double>(contour, other.contour, false);
}

void kxContourInsert::Scale(measures::Units, double factor)
{
    contour = kx2dContourTransformationVisitor<double>::TransformContour(
        contour, kxMatrix<double, 3, 3>({factor, 0, 0, 0, factor, 0, 0, 0, 1}));
}

kxContourTurningTool::kxContourTurningTool(measures::Units units)
    : kxToolKind({}, Holder(kxContourTurningSolidDefinition<double>(units)), units)
{
}

kxContourTurningTool::kxContourTurningTool(const Holder& holder, const kx2dContour<double>& contour, double thickness)
    : kxToolKind({contour}, holder, thickness, holder.GetUnits())
{
}

} // namespace cadcam
