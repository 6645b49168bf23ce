/*
 * Turns a typed turning tool into a generic one by extruding the outlines of insert and holder in
 * the tool's units. The visitor serves callers that don't know the kind of their tool: it copies
 * one that is generic already, hands a typed one to the static converter, and keeps the outcome in
 * m_result until Convert fetches it.
 */
#include "cadcam/turning/kxTypedExtrudedToGenericExtrudedConverter.h"

#include "cadcam/toolparts/solids/kxExtrudedSolidDefinition.h"
#include "cadcam/turning/HolderContours.h"
#include "cadcam/turning/InsertContours.h"
#include "cadcam/turning/TurningGeometry.h"
#include "cadcam/turning/kxTurningToolHelper.h"

namespace cadcam
{

/// In millimetres. Keeps the faces of insert and holder out of one plane.
constexpr double holderOffset = 0.005;

misc::kxAutoPointer<kxGenericExtrudedTool>
kxTypedExtrudedToGenericExtrudedConverter::Convert(const kxTypedExtrudedTool& tool, double profileTolerance)
{
    // The negated comparison refuses NaN along with tolerances that are too small.
    if (!(profileTolerance > roundingTolerance))
        throw misc::kxException(0, L"cadcam::kxTypedExtrudedToGenericExtrudedConverter::Convert: "
                                   L"Profile tolerance must be greater than zero.");
    const turning::Contour insertContour = GetCuttingPartContour(tool);
    const turning::Contour holderContour = GetHolderContour(tool);
    // Kept in a variable because holder refers to it, and extrude reads the hand through that
    // reference.
    const auto holderSolid = tool.GetHolder().GetSolidIn(tool.GetUnits());
    const auto& holder = kxTurningToolHelper::GetTypedExtrudedSolidDefinition(*holderSolid);

    const auto extrude = [&](const turning::Contour& contour, double length, double offset)
    {
        // The mirroring comes before the half turn: (2, 1) goes to (-2, -1) for a left hand and to
        // (2, -1) for others.
        const turning::Contour placed =
            turning::MirrorAndTurn(contour, holder.GetHand() == TurningHand::Left ? 1 : -1, 180);
        return kxExtrudedSolidDefinition<double>::CreateFromContours(
            {placed}, profileTolerance, kx3dPoint<double>(0, 0, -length), -offset, tool.GetUnits());
    };
    // Only the holder is offset. The scale factor turns the millimetres into the tool's units,
    // about 0.0002 in inches.
    return misc::kxAutoPointer<kxGenericExtrudedTool>(new kxGenericExtrudedTool(
        kxCuttingPartDefinition<double>(extrude(insertContour, tool.GetThickness(), 0)),
        kxTool::Holder(extrude(holderContour, holder.GetHeight(),
                               holderOffset * measures::GetScaleFactor(measures::Units::METRIC, tool.GetUnits()))),
        tool.GetUnits()));
}

misc::kxAutoPointer<kxGenericExtrudedTool> TypedToGenericExtrudedConverter::Convert(const kxTool& tool,
                                                                                    double profileTolerance)
{
    TypedToGenericExtrudedConverter converter(profileTolerance);
    tool.AcceptVisitor(converter);
    return converter.GetResult();
}

// The tolerance plays no part here, as the solids are taken over as they are.
void TypedToGenericExtrudedConverter::Visit(const kxGenericExtrudedTool& tool)
{
    m_result = misc::kxAutoPointer<kxGenericExtrudedTool>(new kxGenericExtrudedTool(tool));
}

// Tells typed tools by a cast to their common base, so it needn't name their concrete classes.
void TypedToGenericExtrudedConverter::Default(const kxTool& tool)
{
    const auto* const typed = dynamic_cast<const kxTypedExtrudedTool*>(&tool);
    if (!typed)
        throw misc::kxException(0, L"cadcam::TypedToGenericExtrudedConverter::Default: Unsupported tool type.");
    m_result = kxTypedExtrudedToGenericExtrudedConverter::Convert(*typed, m_profileTolerance);
}

} // namespace cadcam
