#include "kxOrvexCollisionChecker/kxCollisionCheckHelper.h"

#include "kxOrvexCollisionChecker/objects/ToolPartNames.h"

cadcam::ToolPartFlag kxCollisionCheckHelper::GetToolPartSelector(const misc::kxstring& id)
{
    for (const NamedToolPart& part : namedToolParts)
        if (id.find(part.getName()) != id.npos)
            return part.flag;
    return cadcam::ALL_TOOL_PARTS;
}

std::set<double> kxCollisionCheckHelper::GetAdditionalDepthThresholds(double tolerance, const std::set<double>& factors)
{
    std::set<double> thresholds;
    for (const double factor : factors)
        thresholds.insert(tolerance >= 0 ? factor * tolerance : tolerance / factor);
    return thresholds;
}
