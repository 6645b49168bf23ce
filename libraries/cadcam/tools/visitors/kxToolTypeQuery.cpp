/*
 * Sorts tools into families by their ToolType. Identify holds the whole mapping, and the family
 * questions, kxToolFinder and kxToolTypeQuery all read it. Two questions need more than the type:
 * IsTurningTool looks into the cutting parts of a generic tool, and HasArbor sends a visitor.
 */
#include "cadcam/tools/visitors/kxToolTypeQuery.h"

#include "cadcam/tools/generic/kxGenericTool.h"
#include "cadcam/tools/turning/TurningTools.h"
#include "cadcam/tools/turning/kxContourTurningTool.h"
#include "misc/errors/kxException.h"

#include <algorithm>

namespace cadcam
{

namespace
{

kxToolIdentity Identify(ToolType type)
{
    using enum ToolType;
    switch (type)
    {
    case GenericRevolved:
        return {type, ToolFamily::Revolved, false};
    case GenericExtruded:
        return {type, ToolFamily::Extruded, false};
    case GenericSawing:
        return {type, ToolFamily::Sawing, false};
    case Generic:
        return {type, ToolFamily::Generic, false};
// Each turning class supplies its own type as a case label, so a class added to that list is
// covered here without further work.
#define KX_CASE(Tool) case Tool::type:
        KX_TURNING_TOOL_CLASSES(KX_CASE)
#undef KX_CASE
        return {type, ToolFamily::Extruded, true};
    case Wire:
    case FiniteWire:
        return {type, ToolFamily::Wire, true};
    case ChainSaw:
        return {type, ToolFamily::Sawing, true};
    case OpticDiamond:
        return {type, ToolFamily::OpticDiamond, true};
    case SpeedShape:
        return {type, ToolFamily::SpeedShape, true};
    // A type without a case of its own counts as a typed revolved tool, so a new type of another
    // family must be listed above.
    default:
        return {type, ToolFamily::Revolved, true};
    }
}

ToolFamily GetFamily(const kxTool& tool)
{
    return Identify(tool.GetType()).family;
}

bool IsUprightPrism(const kxGenericTool::CuttingPartPlacement& entry)
{
    // The minor drops the last row and column, so a part may be shifted but not turned. The
    // comparison with the identity is exact, without tolerance.
    return entry.part->GetSolidDefinition()->GetKind() == SolidKind::Extruded &&
           entry.placement->GetMinor(3, 3) == kxMatrix<double, 3, 3>();
}

} // namespace

void kxToolFinder::Default(const kxTool& tool)
{
    m_identity = Identify(tool.GetType());
}

const kxToolIdentity& kxToolTypeQuery::Examine(const kxTool& tool)
{
    // Replaces the previous answer. The reference points into this object and shows the new tool
    // after the next call.
    return m_identity.emplace(Identify(tool.GetType()));
}

const kxToolIdentity& kxToolTypeQuery::GetIdentity() const
{
    if (!m_identity)
        throw misc::kxException(0, L"No tool provided yet.");
    return *m_identity;
}

bool IsRevolvedTool(const kxTool& tool)
{
    return GetFamily(tool) == ToolFamily::Revolved;
}

bool IsWireTool(const kxTool& tool)
{
    return GetFamily(tool) == ToolFamily::Wire;
}

bool IsSawingTool(const kxTool& tool)
{
    return GetFamily(tool) == ToolFamily::Sawing;
}

bool IsOpticDiamondTool(const kxTool& tool)
{
    return GetFamily(tool) == ToolFamily::OpticDiamond;
}

bool IsSpeedShapeTool(const kxTool& tool)
{
    return GetFamily(tool) == ToolFamily::SpeedShape;
}

bool IsTypedTurningTool(const kxTool& tool)
{
    const kxToolIdentity identity = Identify(tool.GetType());
    // The second condition leaves out GenericExtruded, which is of the same family.
    return identity.family == ToolFamily::Extruded && identity.isTyped;
}

bool IsGenericRevolvedTool(const kxTool& tool)
{
    return tool.GetType() == ToolType::GenericRevolved;
}

bool IsSameToolFamily(const kxTool& first, const kxTool& second)
{
    return GetFamily(first) == GetFamily(second);
}

bool IsTurningTool(const kxTool& tool)
{
    if (tool.GetType() != ToolType::Generic)
        return GetFamily(tool) == ToolFamily::Extruded;
    const kxGenericTool::CuttingParts& parts = static_cast<const kxGenericTool&>(tool).GetCuttingParts();
    // all_of is true for an empty list, so a generic tool without cutting parts has to be ruled
    // out first.
    return !parts.empty() && std::ranges::all_of(parts, IsUprightPrism);
}

bool HasArbor(const kxTool& tool)
{
    kxToolPartChecker checker;
    tool.AcceptVisitor(checker);
    return checker.HasArbor();
}

bool HasHolder(const kxTool& tool)
{
    // kxToolPartChecker keeps one flag for both parts, so the answers can't differ.
    return HasArbor(tool);
}

} // namespace cadcam
