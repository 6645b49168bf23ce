/*
 * Describes a helix fit by points, orientations and an axis about which a positive sweep is
 * counter-clockwise. GetHelixFitInfo sends a visitor to the fit, whose type selects the Visit that
 * runs.
 */
#include "cadcam/moves/helix/kxHelixFitInfoGetter.h"

#include "cadcam/geometry/algebra/VectorHelpers.h"
#include "cadcam/moves/helix/kxTPHelixFit.h"

namespace cadcam::kxHelixFitInfoGetter
{

void HelixFitInfoGetter::Visit(const kxTPHelixFit& fit)
{
    // GetHelix throws for a fit without moves, so the first and last move exist below.
    const Helix& helix = *fit.GetHelix();
    const HelixFrame frame = HelixFrame::Of(helix);
    // In a left-handed system, turning from i to j is clockwise about k. The axis is then
    // reversed, and the height with it: 2 per radian over pi becomes -2 pi along -k, which is the
    // same climb.
    const double side = IsRightHanded(helix) ? 1 : -1;
    sweepAngle = helix.GetBaseGeometry().GetSweepAngle();
    height = side * helix.GetBaseGeometry().GetHeightPerRadian() * sweepAngle;
    axis = side * frame.k;
    startPoint = GetHelixPoint(helix, 0);
    endPoint = GetHelixPoint(helix, sweepAngle);
    startOrientation = fit.front()->GetOrientation();
    endOrientation = fit.back()->GetOrientation();
    // Needs the axis and the start point set above.
    center = ProjectPointOnPlane(frame.origin, axis, DotProduct(axis, startPoint));
}

void HelixFitInfoGetter::Visit(const kxTPPolyLineFit&)
{
    throw kxcadcamException(kxcadcamException::unexpectedSectionType);
}

misc::kxAutoPointer<HelixFitInfoGetter> GetHelixFitInfo(const kxTPSectionFit& fit)
{
    const misc::kxAutoPointer<HelixFitInfoGetter> info(new HelixFitInfoGetter);
    fit.AcceptVisitor(*info);
    return info;
}

} // namespace cadcam::kxHelixFitInfoGetter
