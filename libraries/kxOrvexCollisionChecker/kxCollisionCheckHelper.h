#pragma once

#include "cadcam/toolparts/kxToolPartDefinition.h"
#include "misc/text/kxstring.h"

#include <set>

/// The names by which events tell the parts of a tool, and a recipe for depth thresholds.
class kxCollisionCheckHelper
{
public:
    static misc::kxstring GetToolCuttingPartID() { return L"Flute Part"; }
    static misc::kxstring GetToolNonCuttingPartID() { return L"Shaft Part"; }
    static misc::kxstring GetToolArborPartID() { return L"Arbor Part"; }
    static misc::kxstring GetToolHolderPartID() { return L"Holder Part"; }

    /// The lowest part whose name occurs in the id; all parts when none does.
    static cadcam::ToolPartFlag GetToolPartSelector(const misc::kxstring& id);

    /// The tolerance times each factor. A negative one is divided, so that the thresholds lie deeper as well.
    static std::set<double> GetAdditionalDepthThresholds(double tolerance, const std::set<double>& factors);
};
