/*
 * Builds a kxCollTool by driving a Builder through a fixed series of steps. The tool is visited
 * twice: Convert fills m_nominal with primitives at nominal size, then Offset has the offset ones
 * written into the result's own parts. The later steps rework the result and go back to m_nominal
 * where they need the original outline: for the seams of shrunk parts and for the width of the
 * extender. Inactive parts stay until the last step, because their neighbours are shaped against
 * them.
 */
#include "cc/convert/tool/kxCollTool.h"

#include "cadcam/tools/revolved/kxRevolvedTool.h"
#include "cadcam/tools/special/kxWireTool.h"
#include "cc/convert/fromtool/kxTool2PrimitiveConversionFactory.h"
#include "cc/convert/offset/CollisionToolOffsetter.h"
#include "cc/convert/offset/FillSlits.h"
#include "cc/convert/reshape/ClipParts.h"
#include "cc/convert/reshape/CloseSeams.h"
#include "cc/convert/reshape/RotationClearance.h"
#include "cc/primitives/shapes/OffsetMode.h"

#include <algorithm>
#include <optional>

namespace cc
{

using cadcam::PartsOf;
using cadcam::ToolPartFlag;
using enum cadcam::ToolPartFlag;

namespace
{

constexpr double tolerance = 1e-12;

kxCollToolPart MakePart(const kxCollToolPartSettings& settings)
{
    return {settings.tolerance, settings.active};
}

cadcam::ToolParts<kxCollToolPart> MakeParts(const kxCollToolSettings& settings)
{
    return cadcam::MakeToolParts([&](ToolPartFlag part) { return MakePart(settings.parts[part]); });
}

// A revolved tool of diameter 10 gives 5. A tool that is neither revolved nor a wire gives 0.
double GetNominalRadius(const cadcam::kxTool& tool)
{
    if (const auto* revolved = dynamic_cast<const cadcam::kxRevolvedTool*>(&tool))
        return 0.5 * revolved->GetDiameter();
    const auto* wire = dynamic_cast<const cadcam::kxWireTool*>(&tool);
    return wire ? 0.5 * wire->GetDiameter() : 0.0;
}

// The vector must hold a primitive, as it does when it came in through kxCollToolPart::Append. The
// same goes for GetTop.
double GetBottom(const kxPrimitiveVector& vector)
{
    return vector.GetLowestPrimitive()->GetBottomHeight();
}

double GetTop(const kxPrimitiveVector& vector)
{
    return vector.GetHighestPrimitive()->GetTopHeight();
}

/// Hangs a cone under the upper part, so that nothing slips in between it and a thin part below.
void AddConeExtension(kxCollToolPart& upper, const kxCollToolPart& lower)
try
{
    // Past this check both parts have at least one vector, which min_element needs before its
    // result may be dereferenced.
    if (!upper.IsPresent() || !lower.IsPresent())
        return;
    const kxPrimitiveVector& lowest = *std::ranges::min_element(upper.vectors, {}, GetBottom);
    const double top = GetBottom(lowest);
    const double radius = kxCollTool::GetRadiusFromBottomElem(lowest);
    double lowerHeight = 0.0;
    for (const kxPrimitiveVector& vector : lower.vectors)
        lowerHeight += GetTop(vector) - GetBottom(vector);
    // This is the way from the upper part's bottom down to half the summed height of the lower
    // stacks. If the lower part is one stack from 0 to 40 and the upper begins at 40, it is 40 - 0
    // - 20 = 20. If the upper part begins at or below that middle, there is no cone.
    const double room = top - GetBottom(*std::ranges::min_element(lower.vectors, {}, GetBottom)) - 0.5 * lowerHeight;
    if (room <= tolerance)
        return;

    // With radius 10, room 20 and half height 20 the cone is min(5, 20, 20) = 5 high and spans 35
    // to 40. It is thus never higher than half its radius, and it never reaches below the middle
    // computed above.
    const double height = std::min({0.5 * radius, room, 0.5 * lowerHeight});
    kxPrimitiveVector cone(upper.tolerance);
    cone.AddCone(upper.tolerance.GetTolerance(), radius, height, top - height, OffsetMode::CoveredEnds);
    // The cone becomes a stack of its own in front of the others, which keep their primitives.
    upper.vectors.insert(upper.vectors.begin(), std::move(cone));
}
catch (const misc::kxException&)
{
    throw misc::kxException(0, L"kxCollTool : Can't create cone extention");
}

} // namespace

/// Holds the tool's primitives at their nominal size while the steps of building it run. Inactive parts take part in
/// them, so that their neighbours end where they should.
class kxCollTool::Builder
{
public:
    // Both arguments are kept as references, so they must outlive the builder. Tip and body share
    // the tolerance of the cutting part, without which GetActiveVectorsSum would refuse to add
    // them.
    Builder(kxCollTool& result, const kxCollToolSettings& settings)
        : m_result(result), m_settings(settings), m_nominal(MakeParts(settings)),
          m_tip(settings.parts[CUTTING_PART].tolerance, settings.tipActive),
          m_body(MakePart(settings.parts[CUTTING_PART]))
    {
    }

    void Convert(const cadcam::kxTool& tool, const SolidCheckerContext& context)
    {
        kxTool2PrimitiveConversionFactory factory(&m_nominal[HOLDER_PART], &m_nominal[ARBOR_PART], &m_tip, &m_body,
                                                  &m_nominal[NON_CUTTING_PART], context);
        tool.AcceptVisitor(factory);
        // Inactive flutes count where the shaft may have to close a seam with them.
        const bool isActive = m_body.active;
        if (!isActive && GetDepth(CUTTING_PART) > 0.0)
            m_body.active = m_tip.active = true;
        // The sum takes only active operands, hence the flags raised above. It also takes its own
        // flag from the body, so the next line puts the real one back.
        m_nominal[CUTTING_PART] = GetActiveVectorsSum(m_body, m_tip);
        m_nominal[CUTTING_PART].active = isActive;
        for (kxCollToolPart& part : m_nominal)
            for (kxPrimitiveVector& vector : part.vectors)
                vector.SimplifyTruncatedPrimitives();
        // The openings are found on the nominal parts, before any offset moves an edge, and kept
        // for JoinParts.
        m_openings = FindOpenings(GetNominalParts(m_nominal));
    }

    void Offset(const cadcam::kxTool& tool, bool roughOffset, const SolidCheckerContext& context)
    {
        // The offsetter is kept as a member because AddExtender needs it once more. It is created
        // only here since it works from m_nominal, which Convert has to fill first.
        m_offsetter.emplace(m_settings, m_result.m_threeAxis, roughOffset, m_nominal, m_result.m_parts, context);
        for (const kxCollToolPart* part : {&m_tip, &m_body})
            if (!part->active)
                m_offsetter->AddUnchecked(*part);
        tool.AcceptVisitor(*m_offsetter);
    }

    /// The first steps of those that CloseSeams.h lists. JoinParts takes the last.
    void CloseShrunkSeams()
    {
        if (!(GetLargestDepth() > 0.0))
            return;
        // Gaps are bridged in a copy, so that m_nominal keeps its shape for AddExtender.
        cadcam::ToolParts<kxCollToolPart> sources = m_nominal;
        BridgeThinGaps(GetNominalParts(sources));
        StackOutline nominal, shrunk;
        for (const kxCollToolPart& source : sources)
            nominal.Add(source.vectors);
        const ErodedOutline eroded(nominal);
        for (const ToolPartFlag part : PartsOf(ALL_TOOL_PARTS))
            if (const double depth = GetDepth(part); depth > 0.0)
                CutBareEnds(m_result.m_parts[part], eroded, depth);
        // This runs before the shrunk outline is recorded, so that FillSlits and BridgeHiddenGaps
        // work from the cut and stretched primitives.
        StretchCylindersOverGaps(m_result.GetParts(), eroded, GetLargestDepth());
        for (const kxCollToolPart& part : m_result.m_parts)
            shrunk.Add(part.vectors);
        for (const ToolPartFlag part : PartsOf(ALL_TOOL_PARTS))
            if (const double depth = GetDepth(part); depth > 0.0)
                FillSlits(eroded, shrunk, depth, sources[part], m_result.m_parts[part]);
        for (kxCollToolPart& part : m_result.m_parts)
            for (kxPrimitiveVector& vector : part.vectors)
                BridgeHiddenGaps(vector, shrunk);
    }

    void AddConeExtensions()
    {
        auto& [cutting, nonCutting, arbor, holder] = m_result.m_parts.values;
        AddConeExtension(holder, arbor);
        AddConeExtension(arbor, nonCutting);
        AddConeExtension(nonCutting, cutting);
    }

    /// A tool mostly hits with its tip, so checks are faster where each stack begins with its lowest primitives.
    void JoinParts()
    {
        CloseGaps(m_result.GetParts(), m_openings, GetLargestDepth());
        for (kxCollToolPart& part : m_result.m_parts)
            for (kxPrimitiveVector& vector : part.vectors)
                vector.SortByBottom();
    }

    /// It is as wide as the highest active part was before its offsets, and has its own.
    void AddExtender()
    {
        // The loop doesn't stop at a hit: the last present part remains. Without any present part
        // there is nothing to stand on and no extender.
        std::optional<ToolPartFlag> top;
        for (const ToolPartFlag part : PartsOf(ALL_TOOL_PARTS))
            if (m_result.m_parts[part].IsPresent())
                top = part;
        if (!m_settings.extender.active || !top)
            return;
        kxCollToolPart nominal = MakePart(m_settings.extender);
        MakeInfiniteExtender(GetTopmostVector(m_nominal[*top].vectors), m_settings, nominal);
        kxCollToolPart& extender = m_result.m_extender;
        // Without offsets the nominal cylinder is moved over as it is.
        if (m_settings.extender.offsets.IsNonZero())
            m_offsetter->OffsetPartRecord(nominal, extender, m_settings.extender.offsets);
        else
            extender = std::move(nominal);
        // Offsetting may leave nothing, and then front() would have no vector to return.
        if (extender.IsPresent())
            JoinPrimitiveVectors(GetTopmostVector(m_result.m_parts[*top].vectors), extender.vectors.front());
    }

    // This has to come last: the steps before it still use the stacks of inactive parts.
    void DropInactiveParts()
    {
        for (kxCollToolPart* part : m_result.GetParts())
            if (!part->active)
                part->vectors.clear();
    }

private:
    // The array points into the argument, which must therefore outlive it.
    static std::array<kxCollToolPart*, 4> GetNominalParts(cadcam::ToolParts<kxCollToolPart>& parts)
    {
        return cadcam::MakeToolParts([&](ToolPartFlag part) { return &parts[part]; }).values;
    }

    /// How far a part shrinks all round. One that is also shortened has moved away from its nominal outline.
    double GetDepth(ToolPartFlag part) const
    {
        const kxOffsetTriple& offsets = m_settings.parts[part].offsets;
        // The end that shrinks more decides: offsets of -0.3 and -0.1 give 0.3, while 0.2 and -0.1
        // give 0.1. Where both grow the value is negative, and the result is 0.
        const double depth = -std::min(offsets.GetLower(), offsets.GetUpper());
        return depth > tolerance && offsets.GetAxialRest() >= -tolerance ? depth : 0.0;
    }
    // The extender isn't among these parts, so its offsets never count here.
    double GetLargestDepth() const
    {
        double largest = 0.0;
        for (const ToolPartFlag part : PartsOf(ALL_TOOL_PARTS))
            largest = std::max(largest, GetDepth(part));
        return largest;
    }

    kxCollTool& m_result;
    const kxCollToolSettings& m_settings;
    cadcam::ToolParts<kxCollToolPart> m_nominal; ///< the cutting part is the sum of the next two
    kxCollToolPart m_tip;
    kxCollToolPart m_body;
    std::vector<HeightRange> m_openings;
    std::optional<CollisionToolOffsetter> m_offsetter;
};

kxCollTool::kxCollTool(const cadcam::kxTool& tool, const kxCollToolSettings& settings, bool threeAxis, bool roughOffset,
                       double rotationAngle, double clipValue, double clipLower, double clipUpper,
                       const SolidCheckerContext& solidCheckerContext, bool coneExtensions)
    : m_parts(MakeParts(settings)), m_extender(MakePart(settings.extender)), m_toolRadius(GetNominalRadius(tool)),
      m_threeAxis(threeAxis)
{
    // The initialisers above have already set m_threeAxis and the empty parts, which Offset reads
    // and fills.
    TranslateKernelFailures(
        [&]
        {
            Builder builder(*this, settings);
            builder.Convert(tool, solidCheckerContext);
            builder.Offset(tool, roughOffset, solidCheckerContext);
            builder.CloseShrunkSeams();
            // The cones come before the tilt and the clipping, so that both apply to them as well.
            if (coneExtensions)
                builder.AddConeExtensions();
            // The shaft goes after the flutes: of parts that begin equally low, the last one is tilted about.
            const std::array parts = {&m_parts[HOLDER_PART], &m_parts[ARBOR_PART], &m_parts[CUTTING_PART],
                                      &m_parts[NON_CUTTING_PART], &m_extender};
            // The extender in this list is still empty; AddExtender fills it later.
            RotationClearance(parts, rotationAngle);
            ClipParts(parts, clipValue, clipLower, clipUpper);
            builder.JoinParts();
            builder.AddExtender();
            builder.DropInactiveParts();
        });
    // Measured after the inactive parts are gone and the active ones have their final shape.
    m_boxDiagonal = GetBoundingBox(kxFrame()).GetDiagonal();
}

} // namespace cc
