#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <type_traits>
#include <vector>

namespace cadcam
{

/// Adds closed polylines to groups: first an outer one, then all that lie inside it, however deep.
/// Groups that were there before get none.
template <class T>
void GroupByContainment(const std::vector<kx2dPolyLine<T>>& polyLines,
                        std::vector<std::vector<kx2dPolyLine<T>>>& groups);

/// By the even-odd rule; the boundaries count as inside.
template <class T>
bool IsPointInsidePolyLines(const std::vector<kx2dPolyLine<T>>& polyLines, const kxTPoint2d<T>& point,
                            std::type_identity_t<T> tolerance);

} // namespace cadcam
