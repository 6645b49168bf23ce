#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <cstdint>
#include <type_traits>
#include <vector>

namespace cadcam
{

/// What is as far from polylines as the distance, on their right for a positive side, else on their left: a polyline
/// for every run without gaps. Rings that are flat for the tolerance are left out. By no more than the tolerance
/// the polylines come back as they are. kxcadcamException 2181 for a distance beyond that, but negative.
template <class T>
std::vector<kx2dPolyLine<T>> OffsetPolyLines(const std::vector<kx2dPolyLine<T>>& polyLines,
                                             std::type_identity_t<T> distance, std::int32_t positiveOffset,
                                             std::type_identity_t<T> tolerance);
/// A polyline without points comes back, too.
template <class T>
std::vector<kx2dPolyLine<T>> OffsetPolyLine(const kx2dPolyLine<T>& polyLine, std::type_identity_t<T> distance,
                                            std::int32_t positiveOffset, std::type_identity_t<T> tolerance)
{
    return polyLine.GetPoints().empty() ? std::vector{polyLine}
                                        : OffsetPolyLines(std::vector{polyLine}, distance, positiveOffset, tolerance);
}

} // namespace cadcam
