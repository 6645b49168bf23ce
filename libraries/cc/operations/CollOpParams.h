#pragma once

#include <cstdint>

namespace cc
{

/// By how much one request wants the whole tool shrunk, and grown across and along its axis.
struct kxCollOpToolParams
{
    double subtractedOffset = 0.0;
    double xyOffset = 0.0;
    double zOffset = 0.0;

    /// The growth in every direction. Throws misc::kxException when XY and Z differ by more than 1e-12.
    double GetOffsetValue() const;
};

/// Which parts of the tool an operation checks, and how they are shaped beyond the offsets of a request.
struct kxCollOpPartParams
{
    /// The parts of a mask as they are. The tip goes with the cutting part.
    static kxCollOpPartParams OfParts(std::uint32_t mask);

    bool operator==(const kxCollOpPartParams&) const = default;

    std::uint32_t activeParts = 0; ///< a mask of cadcam::ToolPartFlag
    bool extenderActive = false;   ///< a cylinder that continues the tool upwards
    double extenderLength = 0.0;

    /// Radial growth at the lower and the upper end of a part. The lower one acts along the axis, too.
    double holderLowerOffset = 0.0;
    double holderUpperOffset = 0.0;
    double arborLowerOffset = 0.0;
    double arborUpperOffset = 0.0;
    double nonCuttingLowerOffset = 0.0;
    double nonCuttingUpperOffset = 0.0;

    bool tipActive = true;
    double rotationAngle = 0.0; ///< in degrees: the tool is widened so that it may lean by this much

    /// Only the heights from clipLower to clipUpper are kept, and shifted by clipValue.
    double clipValue = 0.0;
    double clipLower = -1e308;
    double clipUpper = 1e308;
};

} // namespace cc
