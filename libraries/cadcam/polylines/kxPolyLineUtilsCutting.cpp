#include "cadcam/polylines/kxPolyLineUtils.h"

#include "misc/errors/kxException.h"

#include <algorithm>
#include <cmath>

namespace cadcam::kxPolyLineUtils
{

namespace
{

template <class PolyLine, class Iterator>
PolyLine CopyPoints(Iterator begin, Iterator end)
{
    PolyLine copy;
    copy.Reserve(static_cast<std::size_t>(end - begin) + 1);
    for (; begin != end; ++begin)
        AddPointIfDistinct(copy, *begin);
    return copy;
}

template <class Point>
auto GetLargestCoordinate(const Point& point)
{
    auto largest = std::max(std::abs(point.x), std::abs(point.y));
    if constexpr (requires { point.z; })
        largest = std::max(largest, std::abs(point.z));
    return largest;
}

} // namespace

template <class PolyLine>
PolyLine GetSubPolyline(const PolyLine& polyLine, std::size_t first, std::size_t last)
{
    const auto& points = polyLine.GetPoints();
    if (first >= points.size() || last > points.size())
        throw misc::kxException(0,
                                L"cadcam::kxPolyLineUtils::GetSubPolyline: Can't get subpolyline. Index out of range");
    return CopyPoints<PolyLine>(points.data() + first, points.data() + std::max(first, last));
}

template <class PolyLine>
void SplitPolylineAtParameter(const PolyLine& polyLine, ScalarOf<PolyLine> t, PolyLine& firstPart, PolyLine& secondPart)
{
    using T = ScalarOf<PolyLine>;
    const auto& points = polyLine.GetPoints();
    // Either part may be the polyline itself.
    PolyLine before, after;
    if (!(t > 0))
        after = polyLine;
    else if (t >= static_cast<T>(points.size()))
        before = polyLine;
    else
    {
        const auto next = static_cast<std::size_t>(std::ceil(t));
        const PointOf<PolyLine> point = GetPointOnPolylineFromParameter(polyLine, t);
        before = CopyPoints<PolyLine>(points.data(), points.data() + next);
        AddPointIfDistinct(before, point);
        after.Reserve(points.size() - next + 1);
        after.GetPoints().push_back(point);
        for (std::size_t i = next; i < points.size(); ++i)
            AddPointIfDistinct(after, points[i]);
    }
    firstPart = std::move(before);
    secondPart = std::move(after);
}

template <class PolyLine>
PolyLine SplitPolylineAtPoint(PolyLine& polyLine, typename PolyLine::PointIterator point)
{
    auto& points = polyLine.GetPoints();
    if (polyLine.IsClosed())
    {
        polyLine.SetBegin(point);
        return {};
    }
    if (point == points.end())
        return {};
    PolyLine tail = CopyPoints<PolyLine>(point, points.end());
    points.erase(point + 1, points.end());
    return tail;
}

template <class PolyLine>
void SetBeginAtParameter(std::type_identity_t<ScalarOf<PolyLine>> t, PolyLine& polyLine)
{
    using T = ScalarOf<PolyLine>;
    auto& points = polyLine.GetPoints();
    if (!(t > 0) || t >= static_cast<T>(points.size()))
        return;
    if (!polyLine.IsClosed())
        polyLine.SetBegin(points.begin()); // throws before anything has changed
    const PointOf<PolyLine> point = GetPointOnPolylineFromParameter(polyLine, t);
    auto begin = points.begin() + static_cast<std::ptrdiff_t>(std::ceil(t));
    if (DoPointsCoincide(point, *(begin - 1)))
        --begin;
    else if (begin == points.end() || !DoPointsCoincide(point, *begin))
        begin = points.insert(begin, point);
    polyLine.SetBegin(begin);
}

template <class PolyLine>
void SetBeginAtBoundingBoxMinimum(PolyLine& polyLine)
{
    auto& points = polyLine.GetPoints();
    const auto corner = std::ranges::find(points, polyLine.GetBoundingBox().min);
    if (corner != points.end())
        polyLine.SetBegin(corner);
}

template <class PolyLine>
void SnapEndToStart(PolyLine& polyLine, ScalarOf<PolyLine> tolerance)
{
    auto& points = polyLine.GetPoints();
    if (points.size() > 2 && (points.back() - points.front()).Length() < tolerance)
        points.back() = points.front();
}

template <class PolyLine>
void TrimPolylineStart(PolyLine& polyLine, ScalarOf<PolyLine> length)
{
    using T = ScalarOf<PolyLine>;
    auto& points = polyLine.GetPoints();
    const auto& box = polyLine.GetBoundingBox();
    const T scale =
        std::max({T(1), polyLine.GetLength(), GetLargestCoordinate(box.min), GetLargestCoordinate(box.max)});
    const T tolerance = scale * GeometryConstants<T>::relativeTolerance;
    if (points.empty() || !(length > tolerance))
        return;

    // The first point that stays, and how far along the polyline it lies.
    std::size_t first = 0;
    T passed = 0;
    while (first + 1 < points.size() && length - tolerance > passed)
    {
        passed += (points[first + 1] - points[first]).Length();
        ++first;
    }
    if (passed > length + tolerance)
    {
        const PointOf<PolyLine> back = points[first - 1] - points[first];
        const PointOf<PolyLine> cut = points[first] + back / back.Length() * (passed - length);
        if (!DoPointsCoincide(cut, points[first]))
            points[--first] = cut;
    }
    points.erase(points.begin(), points.begin() + static_cast<std::ptrdiff_t>(first));
}

template <class PolyLine>
void TrimPolylineEnd(PolyLine& polyLine, ScalarOf<PolyLine> length)
{
    polyLine.Reverse();
    TrimPolylineStart(polyLine, length);
    polyLine.Reverse();
}

template <class PolyLine>
void IncreaseLinesNumberInPolyline(PolyLine& polyLine, std::size_t minimumLines)
{
    using T = ScalarOf<PolyLine>;
    const T length = polyLine.GetLength();
    if (!(length > GeometryConstants<T>::relativeTolerance))
        return;
    if (minimumLines == 0)
        throw misc::kxException(0, L"cadcam::kxPolyLineUtils::IncreaseLinesNumberInPolyline: Min number of lines "
                                   L"should be greater than 0");
    if (!std::isfinite(length))
        throw misc::kxException(0, L"cadcam::kxPolyLineUtils::IncreaseLinesNumberInPolyline: The polyline has no end");
    const T step = length / static_cast<T>(minimumLines);
    const auto& points = polyLine.GetPoints();
    PolyLine refined;
    AddPointIfDistinct(refined, points.front());
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        const auto parts = static_cast<std::size_t>(std::ceil((points[i] - points[i - 1]).Length() / step));
        for (std::size_t part = 1; part <= parts; ++part)
        {
            const T share = static_cast<T>(part) / static_cast<T>(parts);
            AddPointIfDistinct(refined, (1 - share) * points[i - 1] + share * points[i]);
        }
    }
    polyLine.GetPoints().swap(refined.GetPoints());
}

#define KX_INSTANTIATE(PolyLine)                                                                                       \
    template PolyLine GetSubPolyline(const PolyLine&, std::size_t, std::size_t);                                       \
    template void SplitPolylineAtParameter(const PolyLine&, ScalarOf<PolyLine>, PolyLine&, PolyLine&);                 \
    template void SetBeginAtParameter(ScalarOf<PolyLine>, PolyLine&);                                                  \
    template void SnapEndToStart(PolyLine&, ScalarOf<PolyLine>);                                                       \
    template void TrimPolylineStart(PolyLine&, ScalarOf<PolyLine>);                                                    \
    template void TrimPolylineEnd(PolyLine&, ScalarOf<PolyLine>);
KX_INSTANTIATE(kx2dPolyLine<float>)
KX_INSTANTIATE(kx2dPolyLine<double>)
KX_INSTANTIATE(kx3dPolyLine<float>)
KX_INSTANTIATE(kx3dPolyLine<double>)

template kx2dPolyLine<double> SplitPolylineAtPoint(kx2dPolyLine<double>&, kx2dPolyLine<double>::PointIterator);
template void SetBeginAtBoundingBoxMinimum(kx2dPolyLine<double>&);
template void IncreaseLinesNumberInPolyline(kx2dPolyLine<double>&, std::size_t);

} // namespace cadcam::kxPolyLineUtils
