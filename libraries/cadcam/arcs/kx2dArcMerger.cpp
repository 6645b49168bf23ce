/*
 * Joins neighbouring arcs that lie on one circle and turn the same way. MergeTwoArcs does the
 * geometry: it estimates a common circle from points of both arcs, builds a candidate from the
 * start of the first to the end of the second, and accepts it only if the points lie on it.
 * MergeArcs applies this to a list from front to back, so a merged arc is tried again with the
 * element after it. MergeContourArcs may first rotate a closed contour, so that a run of arcs
 * across its start becomes a run inside the list.
 */
#include "cadcam/arcs/kx2dArcMerger.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/algebra/ArcNumerics.h"
#include "cadcam/geometry/kinds/ArcOrLineVisitors.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <array>
#include <ranges>

namespace cadcam
{

namespace
{

/// The mean centre of the circles through both points and each of the samples.
template <class T, std::size_t count>
bool GetAverageCenter(const std::array<kxTPoint2d<T>, count>& samples, const kxTPoint2d<T>& a, const kxTPoint2d<T>& b,
                      kxTPoint2d<T>& center)
{
    kxTPoint2d<T> sum;
    int found = 0;
    for (const kxTPoint2d<T>& sample : samples)
    {
        kxTPoint2d<T> single;
        T radius;
        // A sample that gives no circle with the two points is left out, and the mean is taken
        // over the rest. If none gives one, the result is false and the centre stays as it was.
        if (!GetCircleThroughPoints(a, b, sample, single, radius))
            continue;
        sum += single;
        ++found;
    }
    if (found > 0)
        center = sum * (T(1) / found);
    return found > 0;
}

// No coordinate on the circle is larger than this, so it gives the scale for rounding errors. A
// centre of (300, -40) with radius 10 gives 310.
template <class T>
T GetExtent(const kx2dArc<T>& arc)
{
    return std::max(std::abs(arc.GetCenter().x), std::abs(arc.GetCenter().y)) + arc.GetRadius();
}

} // namespace

template <class T>
bool kx2dArcMerger::MergeTwoArcs(const kx2dArc<T>& first, const kx2dArc<T>& second, T tolerance, kx2dArc<T>& merged)
{
    constexpr T epsilon = GeometryConstants<T>::relativeTolerance;
    const bool clockwise = first.IsClockwise();
    // Arcs of opposite direction can't be one arc, even on the same circle.
    if (clockwise != second.IsClockwise())
        return false;

    const kxTPoint2d<T> start = first.GetStartPoint();
    const kxTPoint2d<T> end = second.GetEndPoint();
    // The last sample lies midway between the end of the first arc and the start of the second. A
    // gap there puts it inside the circle: with radius 10 and ends 2 apart it is off by about
    // 0.05.
    const std::array samples{kxGeometryEvaluator::GetPointFromParameter(first, T(0.3)),
                             kxGeometryEvaluator::GetPointFromParameter(first, T(0.6)),
                             kxGeometryEvaluator::GetPointFromParameter(second, T(0.3)),
                             kxGeometryEvaluator::GetPointFromParameter(second, T(0.6)),
                             (first.GetEndPoint() + second.GetStartPoint()) * T(0.5)};
    // Two arcs that close a circle, or nearly so, have no chord that could carry it.
    const auto distanceFromStart = [&](const kxTPoint2d<T>& point) { return (point - start).SquaredLength(); };
    // Reversed, so that among equally distant samples the later one wins, beginning with the point
    // where the arcs meet.
    const kxTPoint2d<T> farthest = *std::ranges::max_element(std::views::reverse(samples), {}, distanceFromStart);
    // The distances are squared, so the factor 100 means a tenth in length. If the farthest sample
    // is 20 away from the start, the arcs count as closing once the end is less than 2 away.
    const bool isClosing = distanceFromStart(end) * 100 < distanceFromStart(farthest);
    const kxTPoint2d<T> chordEnd = isClosing ? farthest : end;
    kxTPoint2d<T> center;
    if (!GetAverageCenter(samples, start, chordEnd, center))
        return false;

    const T startRadius = (start - center).Length();
    const T endRadius = (end - center).Length();
    // Large arcs don't even hold their own points as exactly as small ones.
    const T rounding = std::max({T(1), GetExtent(first), GetExtent(second)}) * epsilon;
    // A tolerance below the rounding error of the coordinates would refuse arcs that do match, so
    // it is raised to that error.
    const T allowed = std::max(tolerance, rounding);
    const auto isOffCircle = [&](const kxTPoint2d<T>& sample)
    { return std::abs((sample - center).Length() - startRadius) > allowed; };
    // The new arc has to hold its ends as exactly as its own size demands, which may be far less than theirs.
    const T extent = std::max({T(1), std::abs(center.x), std::abs(center.y)}) + startRadius;
    // The samples may be off by the whole tolerance, but both ends must have nearly the same
    // distance from the centre, because the new arc keeps them as its exact ends and has just one
    // radius.
    if (std::ranges::any_of(samples, isOffCircle) ||
        std::abs(startRadius - endRadius) > std::min(rounding, 2 * extent * epsilon))
        return false;

    const T total = first.GetSweepAngle() + second.GetSweepAngle();
    // Brought into the range from 0 up to, but not including, 360. For a counterclockwise quarter
    // the clockwise turn is 270, which gives a sweep of 360 - 270 = 90.
    const T clockwiseTurn = measures::FloorModulo<T>(GetClockwiseAngleDeg2d(start - center, end - center), 360);
    T sweep = clockwise ? -clockwiseTurn : 360 - clockwiseTurn;
    // With equal ends the angle between them is 0 and can't tell a full circle from nothing, so
    // the sweep is set here. The comparison with the total below then refuses arcs that don't add
    // up to a full turn.
    if (start == end)
        sweep = clockwise ? -360 : 360;
    // The candidate must follow both arcs. Ends that pass each other by a hair make no full circle.
    const bool isFullCircle = std::abs(sweep) == 360;
    // The angle between the ends says nothing of whole turns. Two counterclockwise arcs of 200
    // degrees add up to 400, while their ends give only 40, so they are refused.
    if (std::abs(sweep - total) > 30 || (isFullCircle && !(start == end)))
        return false;
    const kx2dArc<T> candidate(center, (startRadius + endRadius) * T(0.5), GetPolarAngleDeg2d(start - center), sweep,
                               start, end);
    // An arc that runs back over the other one leaves the circle where it turns.
    const auto isOffArc = [&](const kxTPoint2d<T>& sample)
    { return std::sqrt(kxMinSquaredDistance::CalculateToGeometry(sample, candidate)) > allowed + rounding; };
    // The earlier test measures the distance from the whole circle, this one the distance from the
    // part that the candidate covers.
    if (std::ranges::any_of(samples, isOffArc))
        return false;
    // Written only on success, so the caller's arc is unchanged whenever the result is false.
    merged = candidate;
    return true;
}

// One pass is enough, since each arc is tried against the last result, which may itself be merged
// already. Three quarters of one circle become a half and then an arc of 270 degrees.
template <class T>
void kx2dArcMerger::MergeArcs(std::vector<misc::kxAutoPointer<kx2dGeometry<T>>>& geometries, T tolerance)
{
    std::vector<misc::kxAutoPointer<kx2dGeometry<T>>> result;
    for (const auto& geometry : geometries)
    {
        // The first element has nothing before it to merge with. For a line the pointer is null,
        // which ends a run of arcs.
        const kx2dArc<T>* const arc = result.empty() ? nullptr : FindArc(*geometry);
        const kx2dArc<T>* const previous = arc ? FindArc(*result.back()) : nullptr;
        kx2dArc<T> merged;
        // The merged arc is a new object. The element it replaces may be shared with the caller's
        // contour and must not be changed.
        if (previous && MergeTwoArcs(*previous, *arc, tolerance, merged))
            result.back() = misc::kxAutoPointer<kx2dGeometry<T>>(new kx2dArc<T>(merged));
        else
            result.push_back(geometry);
    }
    // The list is replaced only at the end, so it is still whole if an element throws on the way.
    geometries.swap(result);
}

template <class T>
kx2dContour<T> kx2dArcMerger::MergeContourArcs(const kx2dContour<T>& contour, bool keepFirst)
{
    const kx2dContour<T> copy = contour;
    std::vector geometries(copy.GetElements().begin(), copy.GetElements().end());
    T tolerance = GeometryConstants<T>::relativeTolerance;
    // With fewer than three elements, or when the first must stay, the order is kept and the
    // tolerance remains the smallest one.
    if (geometries.size() >= 3 && !keepFirst && contour.IsClosed())
    {
        // No run of arcs of one radius may go on across the start.
        std::size_t begin = 0;
        // Moves the start on while the element there and the one before it are arcs of equal
        // radius. For an arc, a line and another arc of that radius it stops at the line, and
        // after the rotation the two arcs are neighbours. If all radii match, begin reaches the
        // count and the rotation changes nothing.
        for (const std::size_t count = geometries.size(); begin < count; ++begin)
        {
            const kx2dArc<T>* const first = FindArc(*geometries[begin]);
            const kx2dArc<T>* const last = FindArc(*geometries[(begin + count - 1) % count]);
            if (!first || !last)
                break;
            const T allowed = std::min(first->GetRadius(), last->GetRadius()) * T(1e-9);
            // The tolerance for merging grows with the radii compared here: a radius of 1000
            // allows 1e-6. It is raised before the radii are compared, so the pair that ends the
            // search counts too.
            tolerance = std::max(tolerance, allowed);
            if (std::abs(last->GetRadius() - first->GetRadius()) > allowed)
                break;
        }
        std::ranges::rotate(geometries, geometries.begin() + static_cast<std::ptrdiff_t>(begin));
    }
    MergeArcs(geometries, tolerance);

    kx2dContour<T> result;
    for (const auto& geometry : geometries)
        result.AddGeometry(geometry);
    return result;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template void kx2dArcMerger::MergeArcs(std::vector<misc::kxAutoPointer<kx2dGeometry<T>>>&, T);                     \
    template kx2dContour<T> kx2dArcMerger::MergeContourArcs(const kx2dContour<T>&, bool);                              \
    template bool kx2dArcMerger::MergeTwoArcs(const kx2dArc<T>&, const kx2dArc<T>&, T, kx2dArc<T>&);
// The template bodies are in this source file, so a further number type needs its own line here.
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)

} // namespace cadcam
