#pragma once

#include "cadcam/tools/kxExtrudedTool.h"
#include "cadcam/tools/kxToolKind.h"

namespace cadcam
{

struct kxGenericExtrudedParameters
{
    kxCuttingPartDefinition<double> cuttingPart;

    static constexpr std::tuple fields{field::Part(&kxGenericExtrudedParameters::cuttingPart)};
};

/// A turning tool whose insert and holder are free solids. Both stand where their solids put them; it has no arbor.
class kxGenericExtrudedTool : public kxToolKind<kxGenericExtrudedTool, kxExtrudedTool, kxGenericExtrudedParameters>
{
public:
    static constexpr ToolType type = ToolType::GenericExtruded;

    /// Metric and empty.
    kxGenericExtrudedTool();
    kxGenericExtrudedTool(const kxCuttingPartDefinition<double>& cuttingPart, const Holder& holder,
                          measures::Units units);

    const kxCuttingPartDefinition<double>& GetCuttingPart() const { return m_parameters.cuttingPart; }

    Box& GetBoundingBox(Box& box, std::int32_t partMask) const override;
    /// From the extruded holder, or without a holder from the extruded insert; 0 for other solids.
    double GetHeightBelowHolder() const override;
};

} // namespace cadcam
