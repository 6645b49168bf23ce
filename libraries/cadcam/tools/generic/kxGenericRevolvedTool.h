#pragma once

#include "cadcam/toolparts/kxToolShaft.h"
#include "cadcam/tools/kxToolKind.h"
#include "cadcam/tools/revolved/kxRevolvedTool.h"

#include "misc/text/kxstring.h"

namespace cadcam
{

struct kxGenericRevolvedParameters
{
    kxToolShaft shaft;
    misc::kxstring text;

    using Own = kxGenericRevolvedParameters;
    static constexpr std::tuple fields{field::Part(&Own::shaft), field::Plain(&Own::text)};
};

/// A revolved tool whose cutting and non-cutting parts are free profiles. Shaft parts in other units than the tool's
/// are held as converted copies, so that they stack.
class kxGenericRevolvedTool : public kxToolKind<kxGenericRevolvedTool, kxRevolvedTool, kxGenericRevolvedParameters>
{
public:
    static constexpr ToolType type = ToolType::GenericRevolved;
    using PartList = kxToolShaft::PartList;

    /// Metric, with nothing but a small arbor.
    kxGenericRevolvedTool();
    /// Shares the shaft's parts with the caller.
    kxGenericRevolvedTool(const Holder& holder, const Arbor& arbor, const PartList& shaftParts, measures::Units units);
    kxGenericRevolvedTool(const Holder& holder, const Arbor& arbor,
                          const kxNonCuttingPartDefinition<double>& nonCuttingPart,
                          const kxCuttingPartDefinition<double>& cuttingPart, measures::Units units);

    const kxToolShaft& GetShaft() const { return m_parameters.shaft; }
    const PartList& GetShaftParts() const { return GetShaft().GetParts(); }
    auto GetShaftCuttingPartCopies() const { return GetShaft().GetCuttingPartCopies(); }
    auto GetShaftNonCuttingPartCopies() const { return GetShaft().GetNonCuttingPartCopies(); }
    auto GetShaftCuttingPartPlacements() const { return GetShaft().GetCuttingPartPlacements(); }
    auto GetShaftNonCuttingPartPlacements() const { return GetShaft().GetNonCuttingPartPlacements(); }
    auto GetShaftPartPlacements() const { return GetShaft().GetPartPlacements(); }
    double GetShaftMinZ() const { return GetShaft().GetMinZ(); }

    /// The tool's name.
    const misc::kxstring& GetText() const { return m_parameters.text; }
    void SetText(const misc::kxstring& text) { m_parameters.text = text; }

    /// The largest of the cutting parts.
    double GetDiameter() const override { return GetShaft().GetMaxCuttingDiameter(); }
    Box& GetBoundingBox(Box& box, std::int32_t partMask) const override;
};

} // namespace cadcam
