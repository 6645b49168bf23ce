#include "cc/convert/offset/CollisionToolOffsetter.h"

#include "cadcam/tools/PartBases.h"
#include "cadcam/tools/generic/kxGenericRevolvedTool.h"
#include "cc/convert/fromtool/Solid2PrimitiveConverter.h"
#include "cc/convert/fromtool/kxTool2PrimitiveConversionFactory.h"
#include "cc/convert/offset/SolidDefinitionOffsetter.h"
#include "cc/primitives/kxCollPrimitiveTypeTeller.h"

namespace cc
{

namespace
{

bool HasOffsetRule(cadcam::ToolType type)
{
    using enum cadcam::ToolType;
    constexpr cadcam::ToolType GenericRevolvedTool = GenericRevolved;
    switch (type)
    {
#define KX_CASE(Name) case Name:
        KX_CONVERTIBLE_TOOLS(KX_CASE)
#undef KX_CASE
    case Wire:
    case FiniteWire:
    case GenericSawing:
    case ChainSaw:
        return true;
    default:
        return false;
    }
}

/// False when there is something to offset.
bool CopyIfUnchanged(const kxCollToolPart& source, kxCollToolPart& destination, const kxOffsetTriple& offsets)
{
    if (!source.vectors.empty() && offsets.IsNonZero())
        return false;
    destination = source;
    return true;
}

} // namespace

CollisionToolOffsetter::CollisionToolOffsetter(const kxCollToolSettings& settings, bool threeAxis, bool roughOffset,
                                               const Parts<const kxCollToolPart>& sources,
                                               const Parts<kxCollToolPart>& destinations,
                                               const SolidCheckerContext& context)
    : m_sources(sources), m_destinations(destinations),
      m_listFactory(threeAxis ? std::make_unique<kxPrimitiveListOffsetFactory3ax>()
                              : std::make_unique<kxPrimitiveListOffsetFactory>()),
      m_settings(settings), m_roughOffset(roughOffset), m_context(context)
{
    for (const auto* part :
         {&settings.cutting, &settings.nonCutting, &settings.arbor, &settings.holder, &settings.extender})
        if (!std::isfinite(part->offsets.lowerRadial + part->offsets.upperRadial + part->offsets.axial))
            throw misc::kxException(0, L"Invalid offset");
    for (const kxCollToolPart* part : {sources.cutting, sources.nonCutting, sources.arbor, sources.holder})
    {
        m_wholeTool.Add(part->vectors);
        if (part->active)
            m_checked.Add(part->vectors);
    }
}

void CollisionToolOffsetter::Default(const cadcam::kxTool& tool)
{
    if (!HasOffsetRule(tool.GetType()))
        throw misc::kxException(0, L"CollisionToolOffsetter: Not implemented");
    OffsetToolParts(tool);
}

void CollisionToolOffsetter::OffsetToolParts(const cadcam::kxTool& tool) const
{
    const auto offset = [this](const kxCollToolPart& source, kxCollToolPart& destination, const kxOffsetTriple& offsets)
    {
        if (!CopyIfUnchanged(source, destination, offsets))
            m_listFactory->OffsetVectors(source.vectors, destination, offsets, m_roughOffset,
                                         offsets.GetUpper() > 0.0 ? &m_checked : &m_wholeTool);
    };
    OffsetHolderAndArbor(tool);
    offset(*m_sources.nonCutting, *m_destinations.nonCutting, m_settings.nonCutting.offsets);
    offset(*m_sources.cutting, *m_destinations.cutting, m_settings.cutting.offsets);
}

void CollisionToolOffsetter::Visit(const cadcam::kxGenericRevolvedTool& tool)
{
    OffsetHolderAndArbor(tool);
    OffsetShaftParts(tool.GetShaftNonCuttingPartPlacements(), *m_sources.nonCutting, *m_destinations.nonCutting,
                     m_settings.nonCutting.offsets);
    OffsetShaftParts(tool.GetShaftCuttingPartPlacements(), *m_sources.cutting, *m_destinations.cutting,
                     m_settings.cutting.offsets);
}

void CollisionToolOffsetter::OffsetHolderAndArbor(const cadcam::kxTool& tool) const
{
    if (!CopyIfUnchanged(*m_sources.holder, *m_destinations.holder, m_settings.holder.offsets))
        OffsetPartBySolidDefinition(m_sources.holder->vectors.front(), m_settings.holder.offsets,
                                    *tool.GetHolder().GetSolidIn(tool.GetUnits()), GetHolderBase(tool),
                                    *m_destinations.holder);
    if (!CopyIfUnchanged(*m_sources.arbor, *m_destinations.arbor, m_settings.arbor.offsets))
        OffsetPartBySolidDefinition(m_sources.arbor->vectors.front(), m_settings.arbor.offsets,
                                    *tool.GetArbor().GetSolidIn(tool.GetUnits()), GetArborBase(tool),
                                    *m_destinations.arbor);
}

/// A part without primitives has no vector in the source.
void CollisionToolOffsetter::OffsetShaftParts(const cadcam::kxToolShaft::Placements& parts,
                                              const kxCollToolPart& source, kxCollToolPart& destination,
                                              const kxOffsetTriple& offsets) const
{
    if (CopyIfUnchanged(source, destination, offsets))
        return;
    auto vector = source.vectors.begin();
    for (const auto& [part, baseHeight] : parts)
    {
        const cadcam::kxSolidDefinition<double>& solid = *part->GetSolidDefinition();
        if (vector != source.vectors.end() && ConvertSolid(solid, vector->GetTolerance(), baseHeight).GetSize() > 0)
            OffsetPartBySolidDefinition(*vector++, offsets, solid, baseHeight, destination);
    }
}

void CollisionToolOffsetter::OffsetPartBySolidDefinition(const kxPrimitiveVector& source, const kxOffsetTriple& offsets,
                                                         const cadcam::kxSolidDefinition<double>& solid,
                                                         double baseHeight, kxCollToolPart& destination) const
{
    if (source.GetSize() == 0)
        return;
    if (source.GetSize() == 1 && kxPrimitiveTypeInfo(source[0]).IsCylinder())
        return m_listFactory->OffsetVectors({source}, destination, offsets, m_roughOffset);
    SolidDefinitionOffsetter offsetter(baseHeight, m_settings.cutting.tolerance.GetTolerance(), offsets,
                                       destination.tolerance, m_context);
    solid.AcceptVisitor(offsetter);
    destination.Append(offsetter.GetResult() ? std::move(*offsetter.GetResult()) : kxPrimitiveVector(source));
}

void CollisionToolOffsetter::OffsetPartRecord(const kxCollToolPart& source, kxCollToolPart& destination,
                                              const kxOffsetTriple& offsets) const
{
    m_listFactory->OffsetVectors(source.vectors, destination, offsets, m_roughOffset);
}

} // namespace cc
