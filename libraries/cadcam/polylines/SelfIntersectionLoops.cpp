/*
 * Cuts a polyline into pieces where a later segment meets an earlier one. Repeated points are
 * dropped first; then a finder works out on demand which later segment is the first to meet a
 * given one, and remembers it. The split walks the segments from the front, cuts a loop once it
 * counts as innermost, and resumes behind it. Segment i runs from point i to point i + 1. Cuts are
 * made at given points, which neighbouring pieces share; no intersection point is added.
 */
#include "cadcam/polylines/SelfIntersectionLoops.h"

#include "cadcam/intersect/segments/LineRayIntersection.h"
#include "cadcam/intersect/segments/SegmentIntersection.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "cadcam/polylines/kxPolyLineUtils.h"

#include <algorithm>
#include <optional>

namespace cadcam
{

namespace
{

template <class T>
constexpr T epsilon = GeometryConstants<T>::relativeTolerance;

// Keeps a reference to the points, so the polyline must outlive it. There must be at least one
// point, as the unsigned GetCount would wrap round on none.
template <class T>
class LoopFinder
{
public:
    LoopFinder(const kx2dPolyLine<T>& polyLine, T tolerance)
        : m_points(polyLine.GetPoints()), m_tolerance(tolerance), m_meeting(GetCount())
    {
    }

    std::size_t GetCount() const { return m_points.size() - 1; }

    /// The first segment behind this one that meets it, or the number of segments.
    std::size_t FindSegmentIntersection(std::size_t segment)
    {
        // A miss is stored too, as GetCount(), so the search runs once for a segment although
        // IsInnermost asks for the same ones repeatedly.
        if (!m_meeting[segment])
        {
            std::size_t other = segment + 1;
            while (other < GetCount() && !DoMeet(segment, other))
                ++other;
            m_meeting[segment] = other;
        }
        return *m_meeting[segment];
    }

    /// Whether the loop that the segment closes holds no smaller one.
    bool IsInnermost(std::size_t segment)
    {
        const std::size_t end = FindSegmentIntersection(segment);
        for (std::size_t inner = segment + 1; inner < end; ++inner)
        {
            const std::size_t innerEnd = FindSegmentIntersection(inner);
            // Segments that meet nothing don't count, nor does the next one if it meets the same
            // end, as when the crossing lies at the corner between the two. The first other one
            // decides: if segment 0 meets 5 and segment 2 meets 4, the loop from 0 is an outer
            // one; if 2 meets 7, the loop from 0 may be cut.
            if (innerEnd == GetCount() || (inner == segment + 1 && innerEnd == end))
                continue;
            return innerEnd >= end;
        }
        return true;
    }

private:
    kx2dLine<T> GetLine(std::size_t segment) const { return {m_points[segment], m_points[segment + 1]}; }

    /// The segment as long as it may be where it misses another one.
    kx2dLine<T> GetExtendedLine(std::size_t segment) const
    {
        // The extension grows with the segment: a tolerance of 0.01 on a length of 10 adds 0.1 at
        // each end.
        const kxTPoint2d<T> beyond = m_tolerance * (m_points[segment + 1] - m_points[segment]);
        return {m_points[segment] - beyond, m_points[segment + 1] + beyond};
    }

    static bool DoShareAPoint(const kx2dLine<T>& a, const kx2dLine<T>& b)
    {
        return kxIsIntersect::CheckSegments(a.GetStartPoint(), a.GetEndPoint(), b.GetStartPoint(), b.GetEndPoint());
    }

    bool DoMeet(std::size_t first, std::size_t second) const
    {
        // They share a point and don't cross anywhere else.
        if (second == first + 1)
            return false;
        const kx2dLine<T> line1 = GetLine(first);
        const kx2dLine<T> line2 = GetLine(second);
        // The first and last segments of a closed polyline touch at its ends, which would make all
        // of it one loop. So this pair must truly cross, and gets neither the extension nor the
        // touch test below.
        if (first == 0 && second + 1 == GetCount())
            return DoShareAPoint(line1, line2) && DoCrossInside(line1, line2);
        // Segments that run along one line don't come closer to each other when they are longer.
        const kxTPoint2d<T> way1 = line1.GetEndPoint() - line1.GetStartPoint();
        const kxTPoint2d<T> way2 = line2.GetEndPoint() - line2.GetStartPoint();
        // The cross product over both lengths is the sine of the angle, so the limit means the
        // same for long and short segments.
        const bool areParallel = std::abs(CrossProduct(way1, way2)) <= epsilon<T> * way1.Length() * way2.Length();
        if (areParallel ? DoShareAPoint(line1, line2) : DoShareAPoint(GetExtendedLine(first), GetExtendedLine(second)))
            return true;
        const auto isTouching = [&](const kxTPoint2d<T>& end)
        { return std::sqrt(kxMinSquaredDistance::CalculateToGeometry(end, line1)) <= epsilon<T>; };
        return isTouching(line2.GetStartPoint()) || isTouching(line2.GetEndPoint());
    }

    /// Ends that touch are where a polyline closes.
    static bool DoCrossInside(const kx2dLine<T>& line1, const kx2dLine<T>& line2)
    {
        // Keeps epsilon away from both ends, so a meeting at 0 on the first segment and 1 on the
        // last, where the outline closes, is left out.
        const auto isInside = [](T t) { return t - epsilon<T> > 0 && 1 - epsilon<T> > t; };
        T t1, t2;
        return kxIsIntersect::GetLinesIntersectionParameters<T>(line1, line2, t1, t2) && isInside(t1) && isInside(t2);
    }

    const std::vector<kxTPoint2d<T>>& m_points;
    T m_tolerance;
    std::vector<std::optional<std::size_t>> m_meeting; ///< found so far
};

} // namespace

template <class T>
void SplitAtSelfIntersectionLoops(const kx2dPolyLine<T>& polyLine, std::vector<kx2dPolyLine<T>>& pieces, T tolerance)
{
    // Neighbours never count as meeting, so the smallest loop takes segments 0 and 2, and with
    // them four points.
    if (polyLine.GetPoints().size() < 4)
    {
        pieces.push_back(polyLine);
        return;
    }
    // A repeated point would part the segments beside it, which then seem to meet there.
    const kx2dPolyLine<T> distinct = kxPolyLineUtils::PointsToPolyLine(polyLine.GetPoints());
    if (distinct.GetPoints().size() < 4)
    {
        pieces.push_back(distinct);
        return;
    }
    const auto appendSegments = [&](kx2dPolyLine<T>& piece, std::size_t first, std::size_t end)
    {
        // Both ends are included: points first to end are the segments first to end - 1.
        for (std::size_t point = first; point <= end; ++point)
            AddPointIfDistinct(piece, distinct.GetPoints()[point]);
    };
    const auto addPiece = [&](std::size_t first, std::size_t end)
    {
        kx2dPolyLine<T> piece;
        appendSegments(piece, first, end);
        pieces.push_back(std::move(piece));
    };

    LoopFinder<T> loops(distinct, tolerance);
    const std::size_t count = loops.GetCount();
    std::size_t start = 0;
    // Say segment 2 of 9 meets segment 5, and nothing else meets. Points 0 to 2 become a piece,
    // points 2 to 6 the loop, the search resumes at segment 6, and points 6 to 9 are the rest.
    for (std::size_t segment = 0; segment + 1 < count;)
    {
        const std::size_t end = loops.FindSegmentIntersection(segment);
        if (end == count || !loops.IsInnermost(segment))
        {
            ++segment;
            continue;
        }
        if (start < segment)
            addPiece(start, segment);
        // Set before the break, so that the rest begins with the loop. Cutting such a loop below
        // would move start to count and leave a last piece of a single point.
        start = segment;
        // A loop that takes the last segment is the rest.
        if (end + 1 == count)
            break;
        addPiece(segment, end + 1);
        start = segment = end + 1;
    }
    // Pieces cut above have points, so an empty one at the back came from the caller. It is filled
    // instead of followed by another.
    if (!pieces.empty() && pieces.back().GetPoints().empty())
        appendSegments(pieces.back(), start, count);
    else
        addPiece(start, count);
}

template void SplitAtSelfIntersectionLoops(const kx2dPolyLine<float>&, std::vector<kx2dPolyLine<float>>&, float);
template void SplitAtSelfIntersectionLoops(const kx2dPolyLine<double>&, std::vector<kx2dPolyLine<double>>&, double);

} // namespace cadcam
