/*
 * Places a finished tool and measures it, and supplies the static helpers with which the builder
 * reads the end of a stack and sets a cylinder on it. Placing goes through all five parts, the
 * extender included, while the bounding box is gathered from m_parts alone. Both helpers pass the
 * end primitive through RequireRadius before they ask for its radius.
 */
#include "cc/convert/tool/kxCollTool.h"

#include "cc/convert/describe/BoundingBoxFactory.h"
#include "cc/primitives/kxCollPrimitiveTypeTeller.h"
#include "cc/primitives/shapes/OffsetMode.h"

namespace cc
{

namespace
{

/// Null can't have a radius, nor can a lens: both throw in the name of the caller.
const kxCollPrimitiveGeo& RequireRadius(const kxCollPrimitiveGeo* primitive, const misc::kxstring& caller)
{
    if (!primitive)
        throw misc::kxException(0, caller + L" exception");
    const kxCollPrimitiveType type = GetPrimitiveType(*primitive);
    if (type == kxCollPrimitiveType::Lens || type == kxCollPrimitiveType::Other)
        throw misc::kxException(0, caller + L" exception 2");
    return *primitive;
}

} // namespace

// The angle and the shift are 0 and the clip range is unlimited, so only the offsets in the
// settings shape the tool.
kxCollTool::kxCollTool(const cadcam::kxTool& tool, const kxCollToolSettings& settings)
    : kxCollTool(tool, settings, false, false, 0.0, 0.0, -unclipped, unclipped, {}, false)
{
}

void kxCollTool::SetPosition(const kxFrame& frame)
{
    for (kxCollToolPart* part : GetParts())
        part->SetPosition(frame);
}

void kxCollTool::SetMotion(const kxFrameMove& move)
{
    for (kxCollToolPart* part : GetParts())
        part->SetMotion(move);
}

kxCollTool::Box kxCollTool::GetPartBoundingBox(const kxCollToolPart& part, const kxFrame& frame)
{
    // For an inactive part, or one without primitives, the box is returned as it was constructed.
    Box box;
    if (part.active)
        for (const kxPrimitiveVector& vector : part.vectors)
            for (const auto& primitive : vector)
                box.Extend(BoundingBoxFactory::CreateStatic(*primitive, frame));
    return box;
}

kxCollTool::Box kxCollTool::GetBoundingBox(const kxFrame& frame) const
{
    Box box;
    for (const kxCollToolPart& part : m_parts)
        box.Extend(GetPartBoundingBox(part, frame));
    return box;
}

double kxCollTool::GetRadiusFromBottomElem(const kxPrimitiveVector& vector)
{
    return RequireRadius(vector.GetLowestPrimitive(), L"kxCollTool::GetRadiusFromBottomElem").GetBottomRadius();
}

/// On a ball or a torus it begins at the widest section. It stands on all of a face that is level but for rounding.
void kxCollTool::MakeInfiniteExtender(const kxPrimitiveVector& vector, const kxCollToolSettings& settings,
                                      kxCollToolPart& extender)
{
    const kxCollPrimitiveGeo& top = RequireRadius(vector.GetHighestPrimitive(), L"kxCollTool::MakeInfiniteExtender");
    const kxPrimitiveTypeInfo type(top);
    // A ball from height 0 to 10 starts the cylinder at 5, so the two overlap; other shapes start
    // it at their top height.
    const double bottom =
        type.IsSphere() || type.IsTorus() ? 0.5 * (top.GetBottomHeight() + top.GetTopHeight()) : top.GetTopHeight();
    // Radii 10 and 4 over a height of 0.01 give 6 > 1: a face, so the cylinder gets radius 10.
    // Over a height of 0.1 it is 6 > 10, which fails, and the radius is 4.
    constexpr double flattestSide = 100.0; // by how much it narrows over its height
    const bool isFace =
        top.GetBottomRadius() - top.GetTopRadius() > flattestSide * (top.GetTopHeight() - top.GetBottomHeight());
    kxPrimitiveVector cylinder(extender.tolerance);
    cylinder.AddCylinder(isFace ? top.GetBottomRadius() : top.GetTopRadius(), settings.extenderLength, bottom,
                         OffsetMode::CoveredEnds);
    extender.Append(std::move(cylinder));
}

} // namespace cc
