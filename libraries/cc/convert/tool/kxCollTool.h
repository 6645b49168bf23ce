#pragma once

#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "cc/convert/tool/SolidCheckerContext.h"
#include "cc/convert/tool/kxCollToolPart.h"
#include "cc/convert/tool/kxCollToolSettings.h"

#include <array>

namespace cadcam
{
class kxTool;
}

namespace cc
{

/// A cutting tool as collision checks see it: five parts of exact primitives, stacked along the axis without gaps, with
/// the tip at the origin of its frame. Each part is grown or shrunk by offsets of its own.
///
/// Once built it changes only by being placed, so one thread at a time places and checks it.
class kxCollTool
{
public:
    using Box = cadcam::kx3dBoundingBox<double>;

    /// The end of a range of heights that cuts nothing off.
    static constexpr double unclipped = 1e308;

    /// threeAxis and roughOffset choose how primitives are offset, see kxToolPrimitiveOffsetFactory. The tool is then
    /// widened for a tilt by the rotation angle, in degrees; cut to the heights from clipLower to clipUpper; and raised
    /// by clipValue. With coneExtensions a cone leads from each part into the one below.
    ///
    /// Throws misc::kxException for tools that have no primitives, such as taps, saws and turning tools, for invalid
    /// profiles, and for offsets that a primitive can't take.
    kxCollTool(const cadcam::kxTool& tool, const kxCollToolSettings& settings, bool threeAxis, bool roughOffset,
               double rotationAngle, double clipValue, double clipLower, double clipUpper,
               const SolidCheckerContext& solidCheckerContext, bool coneExtensions);
    /// With nothing but the offsets.
    kxCollTool(const cadcam::kxTool& tool, const kxCollToolSettings& settings);

    /// Both place the active parts.
    void SetPosition(const kxFrame& frame);
    void SetMotion(const kxFrameMove& move);

    /// Inactive parts are empty, and no vector is.
    const kxCollToolPart& GetPart(cadcam::ToolPartFlag part) const { return m_parts[part]; }
    const kxCollToolPart& GetExtender() const { return m_extender; }

    /// From the tip upwards, as checks walk them. In a mask of parts the one at index i has the bit 1 << i.
    std::array<kxCollToolPart*, 5> GetParts()
    {
        auto& [cutting, nonCutting, arbor, holder] = m_parts.values;
        return {&cutting, &nonCutting, &arbor, &holder, &m_extender};
    }
    std::array<const kxCollToolPart*, 5> GetParts() const
    {
        const auto& [cutting, nonCutting, arbor, holder] = m_parts.values;
        return {&cutting, &nonCutting, &arbor, &holder, &m_extender};
    }

    /// Of the active parts without the extender.
    Box GetBoundingBox(const kxFrame& frame) const;
    static Box GetPartBoundingBox(const kxCollToolPart& part, const kxFrame& frame);
    /// Of the box at the default frame; 0 when that is empty.
    double GetBoxDiagonal() const { return m_boxDiagonal; }
    /// Half the nominal diameter of a revolved tool or a wire.
    double GetToolRadius() const { return m_toolRadius; }
    bool IsThreeAxis() const { return m_threeAxis; }

    /// How wide a stack is where it begins. Throws misc::kxException when it is empty or begins with a lens.
    static double GetRadiusFromBottomElem(const kxPrimitiveVector& vector);
    /// Appends the cylinder that goes on from the top of a stack. Throws likewise.
    static void MakeInfiniteExtender(const kxPrimitiveVector& vector, const kxCollToolSettings& settings,
                                     kxCollToolPart& extender);

private:
    class Builder;

    cadcam::ToolParts<kxCollToolPart> m_parts;
    kxCollToolPart m_extender;
    double m_boxDiagonal = 0.0;
    double m_toolRadius = 0.0;
    bool m_threeAxis;
};

} // namespace cc
