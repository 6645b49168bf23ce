#pragma once

#include "cadcam/moves/toolpath/kxTPSectionFit.h"

namespace cadcam::kxHelixFitInfoGetter
{

/// A helix fit as a machine's circular move describes it.
struct HelixFitInfo
{
    kxCNCMove::Vector startPoint;
    kxCNCMove::Vector endPoint;
    kxCNCMove::Vector startOrientation; ///< of the first move
    kxCNCMove::Vector endOrientation;
    kxCNCMove::Vector center; ///< level with the start point
    kxCNCMove::Vector axis;   ///< a positive sweep runs counter-clockwise about it
    double height = 0;
    double sweepAngle = 0; ///< in radians
};

/// Fills itself from the fit that it visits; kxcadcamException 2247 for a polyline fit.
class HelixFitInfoGetter : public kxTPSFitVisitor, public HelixFitInfo
{
public:
    using kxTPSFitVisitor::Visit;
    void Visit(const kxTPHelixFit& fit) override;
    void Visit(const kxTPPolyLineFit& fit) override;
};

misc::kxAutoPointer<HelixFitInfoGetter> GetHelixFitInfo(const kxTPSectionFit& fit);

} // namespace cadcam::kxHelixFitInfoGetter
