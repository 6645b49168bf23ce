/*
 * Answers questions about turning tools by finding out at run time which kind of holder solid or
 * insert a tool has. The functions that return or measure a tool's holder ask for its solid in the
 * tool's units, so that lengths can be added up. A kind that doesn't fit ends in an exception.
 */
#include "cadcam/turning/kxTurningToolHelper.h"

#include "cadcam/tools/visitors/kxToolCaster.h"

#include <string>

namespace cadcam
{
namespace
{

// Never returns, so callers may use a pointer after the null check that leads here.
[[noreturn]] void Fail(const std::wstring& function, const std::wstring& text)
{
    throw misc::kxException(0, (L"cadcam::kxTurningToolHelper::" + function + L": " + text).c_str());
}

} // namespace

// Casting the pointer gives null on a mismatch, and so this message instead of std::bad_cast. The
// result refers to the argument and must not outlive it.
const kxTypedExtrudedSolidDefinition<double>&
kxTurningToolHelper::GetTypedExtrudedSolidDefinition(const kxSolidDefinition<double>& solid)
{
    const auto* const holder = dynamic_cast<const kxTypedExtrudedSolidDefinition<double>*>(&solid);
    if (!holder)
        throw misc::kxException(
            0, L"`anonymous-namespace'::TypedExtrudedSolidDefinitionGetter::Default: Unexpected solid!");
    return *holder;
}

kxTurningSolidDefinition<double> kxTurningToolHelper::GetTurningSolidDefinition(const kxSolidDefinition<double>& solid)
{
    return ExtractSolid<kxTurningSolidDefinition<double>>(solid);
}

kxTurningSolidDefinition<double> kxTurningToolHelper::GetHolderTurningSolidDefinition(const kxTool& tool)
{
    return GetTurningSolidDefinition(*tool.GetHolder().GetSolidIn(tool.GetUnits()));
}

kxContourTurningSolidDefinition<double> kxTurningToolHelper::GetHolderContourTurningSolidDefinition(const kxTool& tool)
{
    return ExtractSolid<kxContourTurningSolidDefinition<double>>(*tool.GetHolder().GetSolidIn(tool.GetUnits()));
}

TurningHand kxTurningToolHelper::GetHand(const kxTool& tool)
{
    // The hand doesn't depend on units, so no conversion is asked for.
    return GetTypedExtrudedSolidDefinition(*tool.GetHolder().GetSolidDefinition()).GetHand();
}

double kxTurningToolHelper::GetHolderLength(const kxTool& tool, double length)
{
    const auto solid = tool.GetHolder().GetSolidIn(tool.GetUnits());
    if (const auto* const holder = GetSolidIf<kxTurningSolidDefinition<double>>(*solid))
        return length + holder->GetA();
    const auto* const holder = GetSolidIf<kxContourTurningSolidDefinition<double>>(*solid);
    if (!holder)
        Fail(L"HolderLengthCalculator::Default", L"Unexpected solid!");
    // Without an initialized box there is nothing to measure. A contour from y = -100 to 20 adds
    // 120 to the given length.
    if (!holder->GetContour().GetBoundingBox().IsInitialized())
        Fail(L"HolderLengthCalculator::Visit", L"Can't calculate the length!");
    return length + holder->GetContour().GetBoundingBox().GetSizeY();
}

double kxTurningToolHelper::GetCuttingPartLength(const kxTool& tool)
{
    // Refuses tools that aren't typed, so the 0 below is left to typed ones without a groove head.
    Require(kxToolCaster::IsTypedExtruded(tool), kxcadcamException::visitNotImplemented);
    const auto* const groove = dynamic_cast<const kxGrooveTurningTool*>(&tool);
    return groove ? groove->GetParameters().GetHeadLength() : 0;
}

} // namespace cadcam
