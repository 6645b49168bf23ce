#pragma once

#include "cadcam/toolparts/turning/kxContourTurningSolidDefinition.h"
#include "cadcam/tools/kxToolKind.h"
#include "cadcam/tools/turning/kxTypedExtrudedTool.h"

namespace cadcam
{

struct kxContourInsert
{
    kx2dContour<double> contour;

    bool operator==(const kxContourInsert& other) const;
    void Scale(measures::Units units, double factor);
};

/// A turning tool whose insert has a free outline, and so has its holder: a kxContourTurningSolidDefinition, which
/// says how both stand. Neither is checked here. The tool takes its units from the holder.
class kxContourTurningTool : public kxToolKind<kxContourTurningTool, kxTypedExtrudedTool, kxContourInsert>
{
public:
    static constexpr ToolType type = ToolType::ContourTurning;

    /// Both outlines are empty.
    explicit kxContourTurningTool(measures::Units units = measures::Units::METRIC);
    kxContourTurningTool(const Holder& holder, const kx2dContour<double>& contour, double thickness);

    const kx2dContour<double>& GetContour() const { return m_parameters.contour; }
};

} // namespace cadcam
