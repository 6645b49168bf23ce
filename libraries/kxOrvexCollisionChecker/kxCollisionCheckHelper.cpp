/*
 * Reads the tool part out of a component id and scales a tolerance into depth thresholds.
 */
#include "kxOrvexCollisionChecker/kxCollisionCheckHelper.h"

#include "kxOrvexCollisionChecker/objects/ToolPartNames.h"

cadcam::ToolPartFlag kxCollisionCheckHelper::GetToolPartSelector(const misc::kxstring& id)
{
    for (const cadcam::ToolPartFlag part : cadcam::PartsOf(cadcam::ALL_TOOL_PARTS))
        if (id.find(GetToolPartName(part)) != id.npos)
            return part;
    return cadcam::ALL_TOOL_PARTS;
}

std::set<double> kxCollisionCheckHelper::GetAdditionalDepthThresholds(double tolerance, const std::set<double>& factors)
{
    std::set<double> thresholds;
    // With factors 2, 3 and 10, 0.1 gives 0.2, 0.3 and 1, while -0.6 gives -0.3, -0.2 and -0.06.
    for (const double factor : factors)
        thresholds.insert(tolerance >= 0 ? factor * tolerance : tolerance / factor);
    return thresholds;
}
