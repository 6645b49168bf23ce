/*
 * Turns a half profile into a closed section, offsets it and brings the result back to the right
 * of the axis. The steps follow each other as GetHalfFromAxis, JoinWithMirrorImage, OffsetSection
 * and CutAtAxis, and AppendAlongAxis then links pieces that have come apart. The functions share
 * no state: what one returns is handed to the next.
 */
#include "cadcam/approximations/SectionThroughAxis.h"

#include "cadcam/contours/repair/kxParallelSegmentsEliminator.h"
#include "cadcam/offset/ContourOffset.h"
#include "cadcam/split/kx2dContourSplit.h"

#include <ranges>

namespace cadcam
{

namespace
{

template <class T>
void BeginAtLowestAxisPoint(kx2dPolyLine<T>& closed)
{
    auto& points = closed.GetPoints();
    auto lowest = points.end();
    for (auto point = points.begin(); point != points.end(); ++point)
        if (IsOnAxis(*point) &&
            (lowest == points.end() || point->y <= lowest->y + GeometryConstants<T>::relativeTolerance))
            lowest = point;
    // Without a point on the axis, lowest is still the end and nothing moves. The last point of a
    // closed polyline repeats the first, so a hit there means that it already begins in the right
    // place.
    if (lowest != points.begin() && lowest < points.end() - 1)
        closed.SetBegin(lowest);
}

} // namespace

template <class T>
kx2dPolyLine<T> GetHalfFromAxis(kx2dPolyLine<T> profile)
{
    auto& points = profile.GetPoints();
    if (points.size() > 2 && DoPointsCoincide(points.front(), points.back()))
    {
        profile.Close();
        BeginAtLowestAxisPoint(profile);
    }
    // One point is left over even if the whole profile lies on the axis. The closed (0,0), (5,0),
    // (5,10), (0,10), (0,0) loses its last point here and is left as a half from axis to axis.
    while (points.size() > 1 && IsOnAxis(points.back()) && IsOnAxis(points[points.size() - 2]))
        points.pop_back();
    while (points.size() > 1 && IsOnAxis(points[0]) && IsOnAxis(points[1]))
        points.erase(points.begin());
    return profile;
}

template <class T>
kx2dPolyLine<T> JoinWithMirrorImage(const kx2dPolyLine<T>& half)
{
    kx2dPolyLine<T> section;
    for (const kxTPoint2d<T>& point : half.GetPoints())
        AddPointIfDistinct(section, point);
    // Points on the axis keep their x, even one of 5e-7, so the way back starts at the very point
    // where the way out ended, and it isn't added twice.
    for (const kxTPoint2d<T>& point : half.GetPoints() | std::views::reverse)
        AddPointIfDistinct(section, IsOnAxis(point) ? point : kxTPoint2d<T>(-point.x, point.y));
    if (!section.GetPoints().empty())
        section.Close();
    return section;
}

template <class T>
std::vector<kx2dContour<T>> OffsetSection(kx2dPolyLine<T> section, std::type_identity_t<T> distance)
{
    if (!section.IsClosed())
        section.Close();
    kxParallelSegmentsEliminator::EliminateOnPolyLine(section, T(1e-6), false);
    return Offset2dPolyLines(std::vector{std::move(section)}, distance);
}

template <class T>
kx2dContour<T> CutAtAxis(const kx2dContour<T>& section)
{
    const kx2dBoundingBox<T>& box = section.GetBoundingBox();
    const T reach = box.GetSizeY();
    kx2dContour<T> beyond, kept;
    // The line runs upwards, which puts positive x on its right. It overshoots the box by the full
    // height at both ends: from -10 to 20 for a section between 0 and 10. Elements along the axis
    // can't be split and go to the kept side.
    intersect::kx2dContourSplit<T>(&beyond, &kept, {{0, box.min.y - reach}, {0, box.max.y + reach}},
                                   intersect::ImpossibleSplitOption::TO_RIGHT)
        .Visit(section);
    return kept;
}

template <class T>
void AppendAlongAxis(kx2dPolyLine<T>& profile, const kx2dPolyLine<T>& piece)
{
    if (!profile.GetPoints().empty() && !piece.GetPoints().empty())
    {
        // An end at (3,10) and a start at (2,15) are linked through (0,10) and (0,15). Ends that
        // are on the axis already add no double point.
        AddPointIfDistinct(profile, {0, profile.GetEndPoint().y});
        AddPointIfDistinct(profile, {0, piece.GetStartPoint().y});
    }
    for (const kxTPoint2d<T>& point : piece.GetPoints())
        AddPointIfDistinct(profile, point);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kx2dPolyLine<T> GetHalfFromAxis(kx2dPolyLine<T>);                                                         \
    template kx2dPolyLine<T> JoinWithMirrorImage(const kx2dPolyLine<T>&);                                              \
    template std::vector<kx2dContour<T>> OffsetSection(kx2dPolyLine<T>, T);                                            \
    template kx2dContour<T> CutAtAxis(const kx2dContour<T>&);                                                          \
    template void AppendAlongAxis(kx2dPolyLine<T>&, const kx2dPolyLine<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
