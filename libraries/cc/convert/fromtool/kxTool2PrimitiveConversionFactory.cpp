#include "cc/convert/fromtool/kxTool2PrimitiveConversionFactory.h"

#include "cadcam/approximations/MillForWire.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/tools/AllTools.h"
#include "cadcam/tools/PartBases.h"
#include "cc/convert/describe/PrimitiveFamilyVisitor.h"
#include "cc/convert/describe/StackOutline.h"
#include "cc/convert/fromtool/Solid2PrimitiveConverter.h"
#include "cc/primitives/shapes/OffsetMode.h"
#include "cc/primitives/shapes/kxCollConicGeo.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

constexpr double tolerance = 1e-12;
constexpr double thinnestBand = 1e-8;
constexpr double infinity = std::numeric_limits<double>::infinity();

kxPrimitiveVector& GetOnlyVector(kxCollToolPart& part)
{
    return part.vectors.empty() ? part.vectors.emplace_back(part.tolerance) : part.vectors.back();
}

/// Copies what lies between two heights. The ends there are covered by the rest.
class BandCopier : public PrimitiveFamilyVisitor
{
public:
    BandCopier(double bottom, double top, kxPrimitiveVector& output) : m_bottom(bottom), m_top(top), m_output(output) {}

    using PrimitiveFamilyVisitor::Visit;
    void Visit(const kxCollLens& lens) override
    {
        const auto [lower, upper] = GetCaps(lens);
        VisitRound(lower);
        VisitRound(upper);
    }
    // No typed tool has these in its form.
    void Visit(const CollisionHollowGeometry&) override {}
    void Visit(const kxCollMesh&) override {}
    void Visit(const kxCollPrimitiveGeo&) override {}

private:
    void VisitConic(const kxCollConicGeo& conic) override
    {
        const StandingCone& cone = conic.GetSolid();
        const double bottom = std::max(cone.bottom, m_bottom), top = std::min(cone.top, m_top);
        if (top - bottom > thinnestBand)
            m_output.AddCone(cone.GetRadiusAt(bottom), cone.GetRadiusAt(top), top - bottom, bottom,
                             bottom == cone.bottom ? conic.GetMode() : OffsetMode::CoveredEnds);
    }
    void VisitRound(const RoundPiece& piece) override
    {
        RoundPiece band = piece;
        band.cuts.lower = std::max(piece.cuts.lower, m_bottom - piece.position);
        band.cuts.upper = std::min(piece.cuts.upper, m_top - piece.position);
        band.isTruncated = true;
        if (band.cuts.upper - band.cuts.lower > thinnestBand)
            band.AddTo(m_output);
    }

    double m_bottom;
    double m_top;
    kxPrimitiveVector& m_output;
};

void AppendBand(const kxPrimitiveVector& form, double bottom, double top, kxPrimitiveVector& output)
{
    BandCopier copier(bottom, top, output);
    for (const auto& primitive : form)
        if (primitive->GetBottomHeight() >= bottom && primitive->GetTopHeight() <= top)
            output.Add(primitive->Clone());
        else
            primitive->Accept(copier);
}

void ValidateParts(const cadcam::kxTool& tool)
{
    kxTool2PrimitiveConversionFactory::ToolPartValidator validator;
    tool.GetHolder().GetSolidDefinition()->AcceptVisitor(validator);
    tool.GetArbor().GetSolidDefinition()->AcceptVisitor(validator);
}

void ValidateParts(const cadcam::kxGenericRevolvedTool& tool)
{
    ValidateParts(static_cast<const cadcam::kxTool&>(tool));
    for (const auto& part : tool.GetShaftParts())
        CollCoreGenericRevolvedToolProfileValidation().Validate(
            cadcam::ExtractSolid<cadcam::kxRevolvedSolidDefinition<double>>(*part->GetSolidDefinition()).GetProfile());
}

} // namespace

void kxTool2PrimitiveConversionFactory::ToolPartValidator::Visit(const cadcam::kxRevolvedSolidDefinition<double>& solid)
{
    cadcam::kxToolPartProfileValidation().Validate(solid.GetProfile());
}

void kxTool2PrimitiveConversionFactory::ToolPartValidator::VisitOther(cadcam::SolidKind kind)
{
    throw misc::kxException(
        0, misc::kxstring(L"cc::kxTool2PrimitiveConversionFactory::ToolPartValidator::Visit: ") +
               (kind == cadcam::SolidKind::Unknown ? L"Visit called for base class" : L"not implemented"));
}

kxTool2PrimitiveConversionFactory::kxTool2PrimitiveConversionFactory(kxCollToolPart* holder, kxCollToolPart* arbor,
                                                                     kxCollToolPart* cuttingTip,
                                                                     kxCollToolPart* cuttingBody,
                                                                     kxCollToolPart* nonCutting,
                                                                     const SolidCheckerContext& context)
    : m_holder(*holder), m_arbor(*arbor), m_tip(*cuttingTip), m_body(*cuttingBody), m_nonCutting(*nonCutting),
      m_context(context)
{
    if (m_tip.active && !m_body.active)
        throw kxcollCoreException(kxcollCoreException::toolHasGaps);
}

#define KX_DEFINE_VISIT(Name)                                                                                          \
    void kxTool2PrimitiveConversionFactory::Visit(const cadcam::kx##Name& tool)                                        \
    {                                                                                                                  \
        ValidateParts(tool);                                                                                           \
        Convert##Name(tool);                                                                                           \
    }
KX_CONVERTIBLE_TOOLS(KX_DEFINE_VISIT)
#undef KX_DEFINE_VISIT

void kxTool2PrimitiveConversionFactory::Visit(const cadcam::kxWireTool& tool)
{
    if (tool.IsInfinite())
        throw misc::kxException(0, L"Can't convert infinite wire tool to primitive.");
    ConvertEndMill(cadcam::MakeMillForWire<cadcam::kxEndMill>(tool));
}

void kxTool2PrimitiveConversionFactory::Default(const cadcam::kxTool&)
{
    throw misc::kxException(0, L"kxTool2PrimitiveConversionFactory: Not Implemented");
}

kxPrimitiveVector& kxTool2PrimitiveConversionFactory::Tip()
{
    return GetOnlyVector(m_tip);
}

kxPrimitiveVector& kxTool2PrimitiveConversionFactory::Body()
{
    return GetOnlyVector(m_body);
}

kxPrimitiveVector& kxTool2PrimitiveConversionFactory::NonCutting()
{
    return GetOnlyVector(m_nonCutting);
}

void kxTool2PrimitiveConversionFactory::ConvertHolderAndArbor(const cadcam::kxTool& tool)
{
    const auto convert = [&](const cadcam::kxToolPartDefinition<double>& part, double baseHeight)
    { return ConvertSolid(*part.GetSolidIn(tool.GetUnits()), m_body.tolerance, baseHeight, m_context); };
    m_holder.Append(convert(tool.GetHolder(), GetHolderBase(tool)));
    m_arbor.Append(convert(tool.GetArbor(), GetArborBase(tool)));
}

void kxTool2PrimitiveConversionFactory::ConvertNonCuttingPart(double toolHeight, double cuttingHeight, double radius,
                                                              const Shoulder& shoulder)
{
    const double thinnest = m_nonCutting.tolerance.GetTolerance() + tolerance;
    const double shoulderRadius = 0.5 * shoulder.GetShoulderDiameter();
    double bottom = cuttingHeight;
    if (shoulder.GetShoulderBaseLength() - bottom > thinnest && std::abs(radius - shoulderRadius) > tolerance)
    {
        bottom = shoulder.GetShoulderBaseLength();
        NonCutting().AddCone(radius, shoulderRadius, bottom - cuttingHeight, cuttingHeight, OffsetMode::CoveredEnds);
    }
    if (toolHeight - bottom > thinnest)
        NonCutting().AddCylinder(shoulderRadius, toolHeight - bottom, bottom, OffsetMode::CoveredEnds);
}

void kxTool2PrimitiveConversionFactory::AddCorner(kxCollToolPart& part, double outerRadius, double cornerRadius,
                                                  double bottom, double from, double to)
{
    Corner corner = {&part, kxPrimitiveVector(part.tolerance), kxPrimitiveVector(part.tolerance)};
    corner.whole.AddTorus(outerRadius, cornerRadius, bottom);
    if (to - from > thinnestBand)
        corner.band.AddTruncatedTorus(outerRadius, cornerRadius, from,
                                      {from - bottom, to - bottom, OffsetMode::CoveredEnds});
    m_corners.push_back(std::move(corner));
}

double kxTool2PrimitiveConversionFactory::MoveToShaft(double flutes, double limit)
{
    double top = flutes;
    const auto measure = [&](const kxPrimitiveVector& form)
    {
        if (form.GetSize() > 0)
            top = std::max(top, form.GetHighestPrimitive()->GetTopHeight());
    };
    for (const kxCollToolPart* part : {&m_tip, &m_body})
        std::ranges::for_each(part->vectors, measure);
    for (const Corner& corner : m_corners)
        measure(corner.band);
    if (top <= flutes + thinnestBand)
        return flutes;

    const auto cut = [&](kxPrimitiveVector& form)
    {
        AppendBand(form, flutes, limit, NonCutting());
        kxPrimitiveVector kept(form.GetTolerance());
        AppendBand(form, -infinity, flutes, kept);
        form = std::move(kept);
    };
    for (kxCollToolPart* part : {&m_tip, &m_body})
    {
        std::ranges::for_each(part->vectors, cut);
        std::erase_if(part->vectors, [](const kxPrimitiveVector& vector) { return vector.GetSize() == 0; });
    }
    for (Corner& corner : m_corners)
        if (corner.band.GetSize() > 0 && corner.band.GetHighestPrimitive()->GetTopHeight() > flutes + thinnestBand)
        {
            cut(corner.band);
            corner.whole = corner.band;
        }
    if (NonCutting().GetSize() == 0)
        m_nonCutting.vectors.clear();
    return std::max(flutes, std::min(top, limit));
}

void kxTool2PrimitiveConversionFactory::Finish(const cadcam::kxTypedRevolvedTool& tool, double radius)
{
    FinishWithin(tool, radius,
                 tool.HasShoulderExtension() ? tool.GetShoulderDefinitionExtender().GetShoulderBaseLength()
                                             : tool.GetToolHeight());
}

/// A whole solid is checked faster than a band, and is a solid shape too. But it mustn't stand out from the parts that
/// are checked with it.
void kxTool2PrimitiveConversionFactory::FinishWithin(const cadcam::kxTypedRevolvedTool& tool, double radius,
                                                     double formLimit)
{
    ConvertHolderAndArbor(tool);
    // A tool that names no shoulder carries the diameter of its tip there.
    Shoulder shoulder = tool.GetShoulderDefinitionExtender();
    if (!tool.HasShoulderExtension())
        shoulder.SetShoulderDiameter(2.0 * radius);
    ConvertNonCuttingPart(tool.GetToolHeight(), MoveToShaft(tool.GetCuttingPartHeight(), formLimit), radius, shoulder);

    StackOutline outline;
    for (const kxCollToolPart* part : {&m_tip, &m_body, &m_nonCutting, &m_arbor, &m_holder})
        if (part->active)
            outline.Add(part->vectors);
    for (const Corner& corner : m_corners)
        outline.Add(corner.band);
    for (const Corner& corner : std::exchange(m_corners, {}))
        if (const kxPrimitiveVector& chosen =
                corner.whole.GetSize() == 1 && outline.Covers(corner.whole[0]) ? corner.whole : corner.band;
            chosen.GetSize() > 0)
            GetOnlyVector(*corner.part).Combine(chosen);
}

void kxTool2PrimitiveConversionFactory::AddBodyCylinder(double radius, double bottom, double top, std::uint32_t mode)
{
    if (top - bottom > tolerance)
        Body().AddCylinder(radius, top - bottom, bottom, mode);
}

void kxTool2PrimitiveConversionFactory::ConvertGenericRevolvedTool(const cadcam::kxGenericRevolvedTool& tool)
{
    ConvertHolderAndArbor(tool);
    for (const auto& [part, baseHeight] : tool.GetShaftNonCuttingPartPlacements())
        m_nonCutting.Append(ConvertSolid(*part->GetSolidDefinition(), m_body.tolerance, baseHeight, m_context));
    for (const auto& [part, baseHeight] : tool.GetShaftCuttingPartPlacements())
        m_body.Append(ConvertSolid(*part->GetSolidDefinition(), m_body.tolerance, baseHeight, m_context));
}

} // namespace cc
