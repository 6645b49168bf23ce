#pragma once

#include "mmedia/arena/overlays/OverlayItems.h"
#include "platform/view/WindowMessages.h"

/// The flat shapes behind and around texts, drawn within a 2D overlay.
namespace mmedia
{

void ApplyLabelBlending(const kxLabelStyle& style);
/// Filled and framed.
void DrawStyledQuad(const kxLabelStyle& style, const Point2d& a, const Point2d& b, const Point2d& c, const Point2d& d);
/// Along the bottom and right edges of a box, if the style has one.
void DrawLabelShadow(const Point2d& bottomLeft, const Point2d& topRight, const kxLabelStyle& style);

/// In the current colour, reaching this far beyond the rectangle, whose top is the greater y.
void DrawChamferedPanel(const platform::Rect& rect, int border);
/// White.
void DrawTranslucentQuad(float left, float right, float bottom, float top);
/// Black, along one side and the bottom or top of a rectangle, with a tick at either end.
void DrawBracket(float left, float right, float bottom, float top, float size, bool opensLeft, bool opensDownwards);

} // namespace mmedia
