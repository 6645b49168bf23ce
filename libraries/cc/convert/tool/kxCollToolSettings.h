#pragma once

#include "cadcam/toolparts/ToolParts.h"
#include "cc/primitives/reshape/kxOffsetTriple.h"
#include "cc/primitives/results/kxTolerance.h"

namespace cc
{

/// How one part of a tool is built: how exactly, how much larger or smaller, and whether at all.
struct kxCollToolPartSettings
{
    kxCollToolPartSettings(const kxTolerance& tolerance, const kxOffsetTriple& offsets, bool active)
        : tolerance(tolerance), offsets(offsets), active(active)
    {
    }
    kxCollToolPartSettings(const kxTolerance& tolerance, double lowerRadial, double upperRadial, double axial,
                           bool active)
        : kxCollToolPartSettings(tolerance, {lowerRadial, upperRadial, axial}, active)
    {
    }

    kxTolerance tolerance;
    kxOffsetTriple offsets;
    bool active;
};

/// The same for all parts of a kxCollTool.
struct kxCollToolSettings
{
    kxCollToolSettings(const kxCollToolPartSettings& holder, const kxCollToolPartSettings& arbor,
                       const kxCollToolPartSettings& nonCutting, const kxCollToolPartSettings& cutting,
                       const kxCollToolPartSettings& extender, double extenderLength, bool tipActive)
        : parts{cutting, nonCutting, arbor, holder}, extender(extender), extenderLength(extenderLength),
          tipActive(tipActive)
    {
    }

    cadcam::ToolParts<kxCollToolPartSettings> parts;
    kxCollToolPartSettings extender; ///< a cylinder on top of the tool that stands for the spindle
    double extenderLength;
    bool tipActive; ///< whether the cutting part includes its rounded tip

    /// From all three offsets of every part. An inactive one shrinks too: else a part would leave a seam to its
    /// neighbour that the neighbour, built without it, leaves to the part.
    void SubtractFromOffsets(double value)
    {
        const auto subtract = [=](kxOffsetTriple& offsets) {
            offsets = {offsets.lowerRadial - value, offsets.upperRadial - value, offsets.axial - value};
        };
        for (kxCollToolPartSettings& part : parts)
            subtract(part.offsets);
        subtract(extender.offsets);
    }
};

} // namespace cc
