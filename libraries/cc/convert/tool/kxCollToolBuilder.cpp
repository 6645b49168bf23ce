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

namespace
{

constexpr double tolerance = 1e-12;

kxCollToolPart MakePart(const kxCollToolPartSettings& settings)
{
    return {settings.tolerance, settings.active};
}

double GetNominalRadius(const cadcam::kxTool& tool)
{
    if (const auto* revolved = dynamic_cast<const cadcam::kxRevolvedTool*>(&tool))
        return 0.5 * revolved->GetDiameter();
    const auto* wire = dynamic_cast<const cadcam::kxWireTool*>(&tool);
    return wire ? 0.5 * wire->GetDiameter() : 0.0;
}

double GetBottom(const kxPrimitiveVector& vector)
{
    return vector.GetLowestPrimitive()->GetBottomHeight();
}

double GetTop(const kxPrimitiveVector& vector)
{
    return vector.GetHighestPrimitive()->GetTopHeight();
}

/// Stacking leaves the first primitive in its place, so the lowest has to come first.
void SortAndJoin(kxPrimitiveVector& vector)
{
    kxPrimitiveVector sorted(vector.GetTolerance());
    sorted.Add(vector.GetLowestPrimitive()->Clone());
    vector.RemoveLowestPrimitive();
    sorted.Combine(vector);
    sorted.StackPrimitives();
    vector = std::move(sorted);
}

/// Hangs a cone under the upper part, so that nothing slips in between it and a thin part below.
void AddConeExtension(kxCollToolPart& upper, const kxCollToolPart& lower)
try
{
    if (!upper.IsPresent() || !lower.IsPresent())
        return;
    const kxPrimitiveVector& lowest = *std::ranges::min_element(upper.vectors, {}, GetBottom);
    const double top = GetBottom(lowest);
    const double radius = kxCollTool::GetRadiusFromBottomElem(lowest);
    double lowerHeight = 0.0;
    for (const kxPrimitiveVector& vector : lower.vectors)
        lowerHeight += GetTop(vector) - GetBottom(vector);
    const double room = top - GetBottom(*std::ranges::min_element(lower.vectors, {}, GetBottom)) - 0.5 * lowerHeight;
    if (room <= tolerance)
        return;

    const double height = std::min({0.5 * radius, room, 0.5 * lowerHeight});
    kxPrimitiveVector cone(upper.tolerance);
    cone.AddCone(upper.tolerance.GetTolerance(), radius, height, top - height, OffsetMode::CoveredEnds);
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
    Builder(kxCollTool& result, const kxCollToolSettings& settings)
        : m_result(result), m_settings(settings), m_holder(MakePart(settings.holder)),
          m_arbor(MakePart(settings.arbor)), m_nonCutting(MakePart(settings.nonCutting)),
          m_cutting(MakePart(settings.cutting)), m_tip(settings.cutting.tolerance, settings.tipActive),
          m_body(MakePart(settings.cutting))
    {
    }

    void Convert(const cadcam::kxTool& tool, const SolidCheckerContext& context)
    {
        kxTool2PrimitiveConversionFactory factory(&m_holder, &m_arbor, &m_tip, &m_body, &m_nonCutting, context);
        tool.AcceptVisitor(factory);
        // Inactive flutes count where the shaft may have to close a seam with them, or must not be joined across them.
        const bool isActive = m_body.active;
        if (!isActive && (GetParts().front().GetDepth() > 0.0 || m_nonCutting.vectors.size() > 1))
            m_body.active = m_tip.active = true;
        m_cutting = GetActiveVectorsSum(m_body, m_tip);
        m_cutting.active = isActive;
        for (const Part& part : GetParts())
            for (kxPrimitiveVector& vector : part.nominal->vectors)
                vector.SimplifyTruncatedPrimitives();
    }

    void Offset(const cadcam::kxTool& tool, bool roughOffset, const SolidCheckerContext& context)
    {
        m_offsetter.emplace(
            m_settings, m_result.m_threeAxis, roughOffset,
            CollisionToolOffsetter::Parts<const kxCollToolPart>{&m_cutting, &m_nonCutting, &m_arbor, &m_holder},
            CollisionToolOffsetter::Parts<kxCollToolPart>{&m_result.m_cutting, &m_result.m_nonCutting,
                                                          &m_result.m_arbor, &m_result.m_holder},
            context);
        for (const kxCollToolPart* part : {&m_tip, &m_body})
            if (!part->active)
                m_offsetter->AddUnchecked(*part);
        tool.AcceptVisitor(*m_offsetter);
    }

    /// The first steps of those that CloseSeams.h lists. JoinParts and StackParts take the others.
    void CloseShrunkSeams()
    {
        const std::array<Part, 4> parts = GetParts();
        if (std::ranges::none_of(parts, [](const Part& part) { return part.GetDepth() > 0.0; }))
            return;
        std::array sources = {m_cutting, m_nonCutting, m_arbor, m_holder};
        BridgeThinGaps(std::array{&sources[0], &sources[1], &sources[2], &sources[3]});
        StackOutline nominal, shrunk;
        for (const kxCollToolPart& source : sources)
            nominal.Add(source.vectors);
        StretchCylindersOverGaps(m_result.GetParts(), nominal);
        for (const Part& part : parts)
            shrunk.Add(part.result->vectors);
        const ErodedOutline eroded(nominal);
        for (std::size_t i = 0; i < parts.size(); ++i)
            if (parts[i].GetDepth() > 0.0)
                FillSlits(eroded, shrunk, parts[i].GetDepth(), sources[i], *parts[i].result);
        ThreadGaps(m_result.GetParts());
    }

    void AddConeExtensions()
    {
        AddConeExtension(m_result.m_holder, m_result.m_arbor);
        AddConeExtension(m_result.m_arbor, m_result.m_nonCutting);
        AddConeExtension(m_result.m_nonCutting, m_result.m_cutting);
    }

    void JoinParts()
    {
        OverlapSeams(m_result.GetParts());
        std::vector<kxPrimitiveVector*> vectors;
        for (const Part& part : GetParts())
            for (kxPrimitiveVector& vector : part.result->vectors)
                vectors.push_back(&vector);
        std::ranges::stable_sort(vectors, {}, [](const kxPrimitiveVector* vector) { return GetBottom(*vector); });
        // One may end below the top of another that began lower.
        kxPrimitiveVector* highest = nullptr;
        for (kxPrimitiveVector* next : vectors)
        {
            if (highest)
                JoinPrimitiveVectors(*highest, *next);
            if (!highest || GetTop(*next) > GetTop(*highest))
                highest = next;
        }
    }

    /// It is as wide as the highest active part was before its offsets, and has its own.
    void AddExtender()
    {
        const std::array<Part, 4> parts = GetParts();
        const auto top =
            std::find_if(parts.rbegin(), parts.rend(), [](const Part& part) { return part.result->IsPresent(); });
        if (!m_settings.extender.active || top == parts.rend())
            return;
        kxCollToolPart nominal = MakePart(m_settings.extender);
        MakeInfiniteExtender(GetTopmostVector(top->nominal->vectors), m_settings, nominal);
        kxCollToolPart& extender = m_result.m_extender;
        if (m_settings.extender.offsets.IsNonZero())
            m_offsetter->OffsetPartRecord(nominal, extender, m_settings.extender.offsets);
        else
            extender = std::move(nominal);
        if (extender.IsPresent())
            JoinPrimitiveVectors(GetTopmostVector(top->result->vectors), extender.vectors.front());
    }

    void StackParts()
    {
        for (kxCollToolPart* part : m_result.GetParts())
            std::ranges::for_each(part->vectors, SortAndJoin);
    }

    void DropInactiveParts()
    {
        for (kxCollToolPart* part : m_result.GetParts())
            if (!part->active)
                part->vectors.clear();
    }

private:
    struct Part
    {
        kxCollToolPart* nominal;
        kxCollToolPart* result;
        const kxOffsetTriple& offsets;

        /// How far it shrinks all round. One that is also shortened has moved away from its nominal outline.
        double GetDepth() const
        {
            const double depth = -std::min(offsets.GetLower(), offsets.GetUpper());
            return depth > tolerance && offsets.GetAxialRest() >= -tolerance ? depth : 0.0;
        }
    };

    /// From the tip upwards.
    std::array<Part, 4> GetParts()
    {
        return {{{&m_cutting, &m_result.m_cutting, m_settings.cutting.offsets},
                 {&m_nonCutting, &m_result.m_nonCutting, m_settings.nonCutting.offsets},
                 {&m_arbor, &m_result.m_arbor, m_settings.arbor.offsets},
                 {&m_holder, &m_result.m_holder, m_settings.holder.offsets}}};
    }

    kxCollTool& m_result;
    const kxCollToolSettings& m_settings;
    kxCollToolPart m_holder;
    kxCollToolPart m_arbor;
    kxCollToolPart m_nonCutting;
    kxCollToolPart m_cutting; ///< the sum of the next two
    kxCollToolPart m_tip;
    kxCollToolPart m_body;
    std::optional<CollisionToolOffsetter> m_offsetter;
};

kxCollTool::kxCollTool(const cadcam::kxTool& tool, const kxCollToolSettings& settings, bool threeAxis, bool roughOffset,
                       double rotationAngle, double clipValue, double clipLower, double clipUpper,
                       const SolidCheckerContext& solidCheckerContext, bool coneExtensions)
    : m_holder(MakePart(settings.holder)), m_arbor(MakePart(settings.arbor)),
      m_nonCutting(MakePart(settings.nonCutting)), m_cutting(MakePart(settings.cutting)),
      m_extender(MakePart(settings.extender)), m_toolRadius(GetNominalRadius(tool)), m_threeAxis(threeAxis)
{
    TranslateKernelFailures(
        [&]
        {
            Builder builder(*this, settings);
            builder.Convert(tool, solidCheckerContext);
            builder.Offset(tool, roughOffset, solidCheckerContext);
            builder.CloseShrunkSeams();
            if (coneExtensions)
                builder.AddConeExtensions();
            const std::array parts = {&m_holder, &m_arbor, &m_cutting, &m_nonCutting, &m_extender};
            RotationClearance(parts, rotationAngle);
            ClipParts(parts, clipValue, clipLower, clipUpper);
            builder.JoinParts();
            builder.AddExtender();
            builder.StackParts();
            builder.DropInactiveParts();
        });
    m_boxDiagonal = GetBoundingBox(kxFrame()).GetDiagonal();
}

} // namespace cc
