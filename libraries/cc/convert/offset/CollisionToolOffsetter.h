#pragma once

#include "cadcam/toolparts/kxToolShaft.h"
#include "cadcam/tools/visitors/kxToolVisitor.h"
#include "cc/convert/describe/StackOutline.h"
#include "cc/convert/offset/kxPrimitiveListOffsetFactory.h"
#include "cc/convert/tool/SolidCheckerContext.h"
#include "cc/convert/tool/kxCollToolSettings.h"

namespace cc
{

/// Grows or shrinks the primitives of the tool that accepts it, each part by its own offsets. Flutes and shanks of
/// typed tools are offset primitive by primitive; holders, arbors and free profiles are made anew from their offset
/// solids. A part without offsets is copied.
///
/// Throws misc::kxException for tools that have no primitives, saws excepted.
class CollisionToolOffsetter : public cadcam::kxToolVisitor
{
public:
    using Parts = cadcam::ToolParts<kxCollToolPart>;

    /// Sources and destinations stay the caller's.
    CollisionToolOffsetter(const kxCollToolSettings& settings, bool threeAxis, bool roughOffset, const Parts& sources,
                           Parts& destinations, const SolidCheckerContext& context);

    /// For a piece of the tool that the sources leave out. It keeps a seam with one of them that shrinks closed.
    void AddUnchecked(const kxCollToolPart& part) { m_wholeTool.Add(part.vectors); }

    using kxToolVisitor::Visit;
    void Visit(const cadcam::kxTool& tool) override { OffsetToolParts(tool); }
    void Visit(const cadcam::kxGenericRevolvedTool& tool) override;
    void Default(const cadcam::kxTool& tool) override;

    /// Any other part, primitive by primitive.
    void OffsetPartRecord(const kxCollToolPart& source, kxCollToolPart& destination,
                          const kxOffsetTriple& offsets) const;

private:
    void OffsetToolParts(const cadcam::kxTool& tool) const;
    void OffsetHolderAndArbor(const cadcam::kxTool& tool) const;
    void OffsetShaftParts(cadcam::ToolPartFlag kind, const cadcam::kxToolShaft::Placements& parts) const;
    void OffsetPartBySolidDefinition(cadcam::ToolPartFlag part, const kxPrimitiveVector& source,
                                     const cadcam::kxSolidDefinition<double>& solid, double baseHeight) const;
    /// False when there is something to offset.
    bool CopyIfUnchanged(cadcam::ToolPartFlag part) const;

    const Parts& m_sources;
    Parts& m_destinations;
    std::unique_ptr<kxPrimitiveListOffsetFactory> m_listFactory;
    kxCollToolSettings m_settings;
    bool m_roughOffset;
    SolidCheckerContext m_context;
    StackOutline m_checked; ///< only these parts warn in the place of a neighbour whose end they cover
    StackOutline m_wholeTool;
};

} // namespace cc
