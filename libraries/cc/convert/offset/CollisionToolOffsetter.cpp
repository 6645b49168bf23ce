/*
 * Fills the destination parts of a collision tool with offset versions of the source parts. The
 * constructor checks the offsets and gathers the primitives of the whole tool and of its active
 * parts; the visit of the tool then goes from holder and arbor to the non-cutting and cutting
 * parts. A part with nothing to offset is copied whole. The others go through the list factory as
 * primitives, or through their solid definitions, as holder, arbor and the shaft parts of a
 * generic revolved tool do unless they are a single cylinder.
 */
#include "cc/convert/offset/CollisionToolOffsetter.h"

#include "cadcam/tools/PartBases.h"
#include "cadcam/tools/generic/kxGenericRevolvedTool.h"
#include "cc/convert/fromtool/Solid2PrimitiveConverter.h"
#include "cc/convert/fromtool/kxTool2PrimitiveConversionFactory.h"
#include "cc/convert/offset/SolidDefinitionOffsetter.h"
#include "cc/primitives/kxCollPrimitiveTypeTeller.h"

namespace cc
{

using cadcam::ToolPartFlag;
using enum cadcam::ToolPartFlag;

namespace
{

bool HasOffsetRule(cadcam::ToolType type)
{
    using enum cadcam::ToolType;
    constexpr cadcam::ToolType GenericRevolvedTool = GenericRevolved;
    switch (type)
    {
#define KX_CASE(Name) case Name:
        // The case labels come from a macro list, so a tool type added there is accepted here
        // without another change.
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

} // namespace

CollisionToolOffsetter::CollisionToolOffsetter(const kxCollToolSettings& settings, bool threeAxis, bool roughOffset,
                                               const Parts& sources, Parts& destinations,
                                               const SolidCheckerContext& context)
    : m_sources(sources), m_destinations(destinations),
      m_listFactory(threeAxis ? std::make_unique<kxPrimitiveListOffsetFactory3ax>()
                              : std::make_unique<kxPrimitiveListOffsetFactory>()),
      m_settings(settings), m_roughOffset(roughOffset), m_context(context)
{
    // One infinite or NaN offset makes the whole sum infinite or NaN, even when two infinities
    // have opposite signs, so a single test covers all three.
    const auto isFinite = [](const kxCollToolPartSettings& part)
    { return std::isfinite(part.offsets.lowerRadial + part.offsets.upperRadial + part.offsets.axial); };
    if (!std::ranges::all_of(settings.parts, isFinite) || !isFinite(settings.extender))
        throw misc::kxException(0, L"Invalid offset");
    for (const kxCollToolPart& part : sources)
    {
        m_wholeTool.Add(part.vectors);
        if (part.active)
            m_checked.Add(part.vectors);
    }
}

void CollisionToolOffsetter::Default(const cadcam::kxTool& tool)
{
    if (!HasOffsetRule(tool.GetType()))
        throw misc::kxException(0, L"CollisionToolOffsetter: Not implemented");
    OffsetToolParts(tool);
}

// True means that the part is finished. On false the destination is untouched and the source has
// at least one vector, which OffsetHolderAndArbor needs for its calls of front().
bool CollisionToolOffsetter::CopyIfUnchanged(ToolPartFlag part) const
{
    if (!m_sources[part].vectors.empty() && m_settings.parts[part].offsets.IsNonZero())
        return false;
    m_destinations[part] = m_sources[part];
    return true;
}

void CollisionToolOffsetter::OffsetToolParts(const cadcam::kxTool& tool) const
{
    OffsetHolderAndArbor(tool);
    for (const ToolPartFlag part : {NON_CUTTING_PART, CUTTING_PART})
        if (!CopyIfUnchanged(part))
        {
            const kxOffsetTriple& offsets = m_settings.parts[part].offsets;
            // A part whose upper offset is positive is offset against the primitives of the active
            // parts, any other against those of the whole tool.
            m_listFactory->OffsetVectors(m_sources[part].vectors, m_destinations[part], offsets, m_roughOffset,
                                         offsets.GetUpper() > 0.0 ? &m_checked : &m_wholeTool);
        }
}

void CollisionToolOffsetter::Visit(const cadcam::kxGenericRevolvedTool& tool)
{
    OffsetHolderAndArbor(tool);
    OffsetShaftParts(NON_CUTTING_PART, tool.GetShaftNonCuttingPartPlacements());
    OffsetShaftParts(CUTTING_PART, tool.GetShaftCuttingPartPlacements());
}

void CollisionToolOffsetter::OffsetHolderAndArbor(const cadcam::kxTool& tool) const
{
    if (!CopyIfUnchanged(HOLDER_PART))
        OffsetPartBySolidDefinition(HOLDER_PART, m_sources[HOLDER_PART].vectors.front(),
                                    *tool.GetHolder().GetSolidIn(tool.GetUnits()), GetHolderBase(tool));
    if (!CopyIfUnchanged(ARBOR_PART))
        OffsetPartBySolidDefinition(ARBOR_PART, m_sources[ARBOR_PART].vectors.front(),
                                    *tool.GetArbor().GetSolidIn(tool.GetUnits()), GetArborBase(tool));
}

/// A part without primitives has no vector in the source.
void CollisionToolOffsetter::OffsetShaftParts(ToolPartFlag kind, const cadcam::kxToolShaft::Placements& parts) const
{
    if (CopyIfUnchanged(kind))
        return;
    const std::vector<kxPrimitiveVector>& sources = m_sources[kind].vectors;
    auto vector = sources.begin();
    for (const auto& [part, baseHeight] : parts)
    {
        const cadcam::kxSolidDefinition<double>& solid = *part->GetSolidDefinition();
        // Converting the solid again shows whether it has a vector. The iterator moves on only for
        // those that do: if the second of three parts has no primitives, the third takes the
        // second vector. The test for the end has to come first, since the tolerance is read from
        // the vector.
        if (vector != sources.end() && ConvertSolid(solid, vector->GetTolerance(), baseHeight).GetSize() > 0)
            OffsetPartBySolidDefinition(kind, *vector++, solid, baseHeight);
    }
}

void CollisionToolOffsetter::OffsetPartBySolidDefinition(ToolPartFlag part, const kxPrimitiveVector& source,
                                                         const cadcam::kxSolidDefinition<double>& solid,
                                                         double baseHeight) const
{
    if (source.GetSize() == 0)
        return;
    const kxOffsetTriple& offsets = m_settings.parts[part].offsets;
    kxCollToolPart& destination = m_destinations[part];
    // A single cylinder is offset directly as a primitive and heeds the rough setting, which the
    // solid offsetter below isn't given.
    if (source.GetSize() == 1 && kxPrimitiveTypeInfo(source[0]).IsCylinder())
        return m_listFactory->OffsetVectors({source}, destination, offsets, m_roughOffset);
    SolidDefinitionOffsetter offsetter(baseHeight, m_settings.parts[CUTTING_PART].tolerance.GetTolerance(), offsets,
                                       destination.tolerance, m_context);
    solid.AcceptVisitor(offsetter);
    // Without a result the source primitives are appended unchanged, so the part doesn't vanish
    // from the destination.
    destination.Append(offsetter.GetResult() ? std::move(*offsetter.GetResult()) : kxPrimitiveVector(source));
}

void CollisionToolOffsetter::OffsetPartRecord(const kxCollToolPart& source, kxCollToolPart& destination,
                                              const kxOffsetTriple& offsets) const
{
    m_listFactory->OffsetVectors(source.vectors, destination, offsets, m_roughOffset);
}

} // namespace cc
