/*
 * Offsets polylines by way of contours: the offseter returns contours, which are then turned back
 * into polylines within the tolerance.
 */
#include "cadcam/offset/PolyLineOffset.h"

#include "cadcam/contours/repair/kxPolygonizerUtils.h"
#include "cadcam/offset/kx2dPolygonOffseter.h"

#include <cmath>

namespace cadcam
{

// T follows from the polylines alone, so a double distance can be passed along with float
// polylines.
template <class T>
std::vector<kx2dPolyLine<T>> OffsetPolyLines(const std::vector<kx2dPolyLine<T>>& polyLines,
                                             std::type_identity_t<T> distance, std::int32_t positiveOffset,
                                             std::type_identity_t<T> tolerance)
{
    // Moves no larger than the tolerance, in either direction, return an unchanged copy.
    if (std::abs(distance) <= tolerance)
        return polyLines;
    const kx2dPolygonOffseter<T> offseter(positiveOffset, 1, 1);
    return ContoursToPolyLines<T>(offseter.OffsetToContours(polyLines, distance), {tolerance, tolerance / 4, true});
}

// The template body is only visible here, so other sources can link just these two types.
template std::vector<kx2dPolyLine<float>> OffsetPolyLines(const std::vector<kx2dPolyLine<float>>&, float, std::int32_t,
                                                          float);
template std::vector<kx2dPolyLine<double>> OffsetPolyLines(const std::vector<kx2dPolyLine<double>>&, double,
                                                           std::int32_t, double);

} // namespace cadcam
