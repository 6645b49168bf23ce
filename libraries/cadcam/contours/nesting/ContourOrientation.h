#pragma once

#include "cadcam/contours/nesting/ContourNesting.h"

/// Makes closed contours or polylines turn the way they should. One without area counts as
/// counter-clockwise. Whoever fails changes nothing.
namespace cadcam::kx2dContourUtils
{

template <class Chain>
bool IsCounterClockwise(const Chain& chain);

/// An open one throws kxException.
template <class Chain>
void SetOrientation(Chain& chain, bool clockwise);

/// Members at even depths turn one way, those at odd depths the other. Without depths they are taken
/// from the nesting of the members; else there must be one for each.
template <class Chain>
void SetNestedOrientation(std::vector<Chain>& members, bool outerClockwise, const Indices& depths = {});
/// Leaves out the open members.
template <class Chain>
void SetClosedOrientation(std::vector<Chain>& members, bool outerClockwise);
/// Each root keeps its way, and what lies inside it follows. Leaves out the open members.
template <class Chain>
void OrientNestedContours(std::vector<Chain>& members);

} // namespace cadcam::kx2dContourUtils
