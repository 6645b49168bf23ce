#pragma once

#include "cadcam/approximations/OutlinePen.h"

/// The outline of each typed revolved tool, from its tip to the top of its non-cutting part.
///
/// Under an offset the centres of arcs keep their places and the heights of the parts stay. Most tools refuse one that
/// leaves nothing of their radius.
namespace cadcam
{

#define KX_DECLARE_OUTLINE(Tool) void DrawOutline(const Tool& tool, OutlinePen& pen);
KX_TYPED_REVOLVED_TOOL_CLASSES(KX_DECLARE_OUTLINE)
#undef KX_DECLARE_OUTLINE

/// The refusal of the ball mill and the counterbore.
inline constexpr const wchar_t* offsetTooLargeForCorner = L"profile tolerance larger than toolRadius or cornerRadius";

/// How far a flank at this angle from the axis, in degrees, moves away from it for a unit of height.
double GetFlankWidening(double angle);
/// And how far it rises for a unit of radius.
inline double GetFlankRise(double angle)
{
    return GetFlankWidening(90 - angle);
}

/// A corner and a flank that leans inwards up to the top of the cutting part, as if the pen had started lower by the
/// given amount.
void DrawUndercut(OutlinePen& pen, double cornerRadius, double taperAngle, double lowering);

} // namespace cadcam
