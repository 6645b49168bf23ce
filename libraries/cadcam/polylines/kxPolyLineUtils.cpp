#include "cadcam/polylines/kxPolyLineUtils.h"

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <cmath>

namespace cadcam::kxPolyLineUtils
{

namespace
{

[[noreturn]] void Refuse(const wchar_t* operation, const wchar_t* text)
{
    throw misc::kxException(0, misc::kxstring(L"cadcam::kxPolyLineUtils::") + operation + L": " + text);
}

/// Consecutive points as in the sums of the polyline itself.
template <class PolyLine>
ScalarOf<PolyLine> SumLengths(const PolyLine& polyLine, std::size_t first, std::size_t last)
{
    const auto& points = polyLine.GetPoints();
    ScalarOf<PolyLine> length = 0;
    for (std::size_t i = first + 1; i < last; ++i)
        length += (points[i] - points[i - 1]).Length();
    return length;
}

template <class PolyLine, class Function>
void ForEachLength(const PolyLine& polyLine, const Function& function)
{
    const auto& points = polyLine.GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i)
        function((points[i] - points[i - 1]).Length());
}

} // namespace

template <class PolyLine>
PointOf<PolyLine> GetPointOnPolylineFromParameter(const PolyLine& polyLine, ScalarOf<PolyLine> t)
{
    using T = ScalarOf<PolyLine>;
    const auto& points = polyLine.GetPoints();
    if (!(t > 0))
        return polyLine.GetStartPoint();
    if (points.empty() || t >= static_cast<T>(points.size() - 1))
        return polyLine.GetEndPoint();
    const T next = std::ceil(t);
    const T share = t - next + 1;
    const auto i = static_cast<std::size_t>(next);
    return (1 - share) * points[i - 1] + share * points[i];
}

template <class PolyLine>
ScalarOf<PolyLine> GetParameterOnPolylineFromPoint(const PolyLine& polyLine, const PointOf<PolyLine>& point)
{
    using T = ScalarOf<PolyLine>;
    if (polyLine.GetPoints().size() < 2)
        return 0;
    auto segment = polyLine.GetPoints().begin();
    T share;
    kxMinSquaredDistance::CalculateToGeometry(point, polyLine, segment, share);
    return static_cast<T>(segment - polyLine.GetPoints().begin()) + share;
}

template <class PolyLine>
ScalarOf<PolyLine> GetLengthOnPolylineFromStartToParameter(const PolyLine& polyLine, ScalarOf<PolyLine> t)
{
    using T = ScalarOf<PolyLine>;
    const auto& points = polyLine.GetPoints();
    if (!(t > 0))
        return 0;
    if (t >= static_cast<T>(points.size()))
        return polyLine.GetLength();
    const auto segment = static_cast<std::size_t>(t);
    const PointOf<PolyLine> point = GetPointOnPolylineFromParameter(polyLine, t);
    return SumLengths(polyLine, 0, segment + 1) + (point - points[segment]).Length();
}

template <class PolyLine>
ScalarOf<PolyLine> GetLengthOnPolylineFromStartToPoint(const PolyLine& polyLine, const PointOf<PolyLine>& point,
                                                       ScalarOf<PolyLine> tolerance)
{
    const auto& points = polyLine.GetPoints();
    ScalarOf<PolyLine> length = 0;
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        const typename SpaceOf<PolyLine>::Line segment(points[i - 1], points[i]);
        if (std::sqrt(kxMinSquaredDistance::CalculateToGeometry(point, segment)) <= tolerance)
            return length + (point - points[i - 1]).Length();
        length += segment.GetLength();
    }
    Refuse(L"GetLengthOnPolylineFromStartToPoint", L"Point does not belong to polyline");
}

template <class Contour>
ScalarOf<Contour> GetLengthOnContourFromStartToPoint(const Contour& contour, const PointOf<Contour>& point,
                                                     ScalarOf<Contour> tolerance)
{
    ScalarOf<Contour> t;
    PointOf<Contour> closest;
    if (!(std::sqrt(kxMinSquaredDistance::CalculateToGeometry(point, contour, t, closest)) <= tolerance))
        Refuse(L"GetLengthOnContourFromStartToPoint", L"point does not belong to contour");
    return contour.GetLength() * t;
}

template <class PolyLine>
ScalarOf<PolyLine> GetMaxSegmentLength(const PolyLine& polyLine)
{
    if (polyLine.GetPoints().size() < 2)
        Refuse(L"GetMaxSegmentLength", L"Unable to find max segment length in zero length polygon");
    ScalarOf<PolyLine> longest = 0;
    ForEachLength(polyLine, [&](ScalarOf<PolyLine> length) { longest = std::max(longest, length); });
    return longest;
}

template <class PolyLine>
ScalarOf<PolyLine> GetMaxSegmentLength(const std::vector<PolyLine>& polyLines)
{
    ScalarOf<PolyLine> longest = 0;
    for (const PolyLine& polyLine : polyLines)
        longest = std::max(longest, GetMaxSegmentLength(polyLine));
    return longest;
}

template <class PolyLine>
ScalarOf<PolyLine> GetMinSegmentLength(const PolyLine& polyLine)
{
    if (polyLine.GetPoints().size() < 2)
        Refuse(L"GetMinSegmentLength", L"Unable to find min segment length in zero length polygon");
    auto shortest = GeometryConstants<ScalarOf<PolyLine>>::noDistance;
    ForEachLength(polyLine, [&](ScalarOf<PolyLine> length) { shortest = std::min(shortest, length); });
    return shortest;
}

template <class PolyLine>
bool HasSegmentsLessLength(const PolyLine& polyLine, ScalarOf<PolyLine> length)
{
    if (polyLine.GetPoints().size() < 2)
        Refuse(L"HasSegmentsLessLength", L"Unexpected polyline point count");
    return GetMinSegmentLength(polyLine) < length;
}

template <class PolyLine>
ScalarOf<PolyLine> GetSubPolylineLength(const PolyLine& polyLine, std::size_t first, std::size_t last)
{
    if (first >= polyLine.GetPoints().size() || last > polyLine.GetPoints().size())
        Refuse(L"GetSubPolylineLength", L"Index out of range");
    return SumLengths(polyLine, first, last);
}

template <class PolyLine>
std::vector<typename SpaceOf<PolyLine>::Line> PolyLineToLines(const PolyLine& polyLine)
{
    return {polyLine.LinesBegin(), polyLine.LinesEnd()};
}

template <class PolyLine>
std::vector<typename SpaceOf<PolyLine>::Line> PolyLinesToLines(const std::vector<PolyLine>& polyLines)
{
    std::vector<typename SpaceOf<PolyLine>::Line> lines;
    for (const PolyLine& polyLine : polyLines)
        lines.insert(lines.end(), polyLine.LinesBegin(), polyLine.LinesEnd());
    return lines;
}

template <class T>
kx2dPolyLine<T> PointsToPolyLine(const std::vector<kxTPoint2d<T>>& points)
{
    kx2dPolyLine<T> polyLine;
    for (const auto& point : points)
        AddPointIfDistinct(polyLine, point);
    return polyLine;
}

template <class T>
kx3dPolyLine<T> PointsToPolyLine(const std::vector<kxTPoint3d<T>>& points)
{
    kx3dPolyLine<T> polyLine;
    for (const auto& point : points)
        AddPointIfDistinct(polyLine, point);
    return polyLine;
}

template <class PolyLine>
std::size_t GetTotalPointCount(const std::vector<PolyLine>& polyLines)
{
    std::size_t count = 0;
    for (const PolyLine& polyLine : polyLines)
        count += polyLine.GetPoints().size();
    return count;
}

template <class PolyLine>
bool AreEqualWithinTolerance(const PolyLine& polyLine1, const PolyLine& polyLine2)
{
    return std::ranges::equal(polyLine1.GetPoints(), polyLine2.GetPoints(),
                              [](const auto& a, const auto& b) { return DoPointsCoincide(a, b); });
}

template <class PolyLine>
bool AreEqualWithinTolerance(const std::vector<PolyLine>& polyLines1, const std::vector<PolyLine>& polyLines2)
{
    return std::ranges::equal(polyLines1, polyLines2,
                              [](const PolyLine& a, const PolyLine& b) { return AreEqualWithinTolerance(a, b); });
}

#define KX_INSTANTIATE(PolyLine)                                                                                       \
    template PointOf<PolyLine> GetPointOnPolylineFromParameter(const PolyLine&, ScalarOf<PolyLine>);                   \
    template ScalarOf<PolyLine> GetParameterOnPolylineFromPoint(const PolyLine&, const PointOf<PolyLine>&);            \
    template ScalarOf<PolyLine> GetLengthOnPolylineFromStartToParameter(const PolyLine&, ScalarOf<PolyLine>);          \
    template ScalarOf<PolyLine> GetLengthOnPolylineFromStartToPoint(const PolyLine&, const PointOf<PolyLine>&,         \
                                                                    ScalarOf<PolyLine>);                               \
    template ScalarOf<PolyLine> GetMaxSegmentLength(const PolyLine&);                                                  \
    template ScalarOf<PolyLine> GetMaxSegmentLength(const std::vector<PolyLine>&);                                     \
    template ScalarOf<PolyLine> GetMinSegmentLength(const PolyLine&);                                                  \
    template bool HasSegmentsLessLength(const PolyLine&, ScalarOf<PolyLine>);                                          \
    template ScalarOf<PolyLine> GetSubPolylineLength(const PolyLine&, std::size_t, std::size_t);                       \
    template std::vector<SpaceOf<PolyLine>::Line> PolyLineToLines(const PolyLine&);                                    \
    template std::vector<SpaceOf<PolyLine>::Line> PolyLinesToLines(const std::vector<PolyLine>&);                      \
    template std::size_t GetTotalPointCount(const std::vector<PolyLine>&);                                             \
    template bool AreEqualWithinTolerance(const PolyLine&, const PolyLine&);                                           \
    template bool AreEqualWithinTolerance(const std::vector<PolyLine>&, const std::vector<PolyLine>&);
KX_INSTANTIATE(kx2dPolyLine<float>)
KX_INSTANTIATE(kx2dPolyLine<double>)
KX_INSTANTIATE(kx3dPolyLine<float>)
KX_INSTANTIATE(kx3dPolyLine<double>)
#undef KX_INSTANTIATE

#define KX_INSTANTIATE(Contour)                                                                                        \
    template ScalarOf<Contour> GetLengthOnContourFromStartToPoint(const Contour&, const PointOf<Contour>&,             \
                                                                  ScalarOf<Contour>);
KX_INSTANTIATE(kx2dContour<float>)
KX_INSTANTIATE(kx2dContour<double>)
KX_INSTANTIATE(kx3dContour<float>)
KX_INSTANTIATE(kx3dContour<double>)

template kx2dPolyLine<float> PointsToPolyLine(const std::vector<kxTPoint2d<float>>&);
template kx2dPolyLine<double> PointsToPolyLine(const std::vector<kxTPoint2d<double>>&);
template kx3dPolyLine<float> PointsToPolyLine(const std::vector<kxTPoint3d<float>>&);
template kx3dPolyLine<double> PointsToPolyLine(const std::vector<kxTPoint3d<double>>&);

} // namespace cadcam::kxPolyLineUtils
