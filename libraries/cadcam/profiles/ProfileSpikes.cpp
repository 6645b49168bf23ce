/*
 * Cleans a profile in two passes over its chain of elements. The first takes out neighbouring
 * lines that run out and back over each other, and puts one line in their place where the ends
 * stay apart. The second rebuilds the chain into a new contour, holding the latest line back so
 * that following lines can lengthen it, while a narrowing range of directions tells how long that
 * may go on. Spikes have to go before the merging, because the merger won't lengthen a line that
 * turns back.
 */
#include "cadcam/contours/pieces/ContourFlattening.h"
#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "cadcam/profiles/ProfileSupport.h"
#include "cadcam/profiles/kxRevolvedProfileNormalization.h"
#include "cadcam/profiles/kxRevolvedProfileValidation.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace cadcam::kxRevolvedProfileNormalization
{

using namespace kxRevolvedProfileValidation;
using namespace profiles;

namespace
{

/// By how much the diagonal of a profile may shrink with a spike.
template <class T>
constexpr T extentTolerance = T(2e-5);

template <class T>
bool IsOnSegment(const kxTPoint2d<T>& point, const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, T tolerance)
{
    T parameter;
    kxTPoint2d<T> closest;
    // The distance comes back squared, hence the squared tolerance. The comparison is strict: with
    // a tolerance of 0 not even a point on the segment counts.
    return kxMinSquaredDistance::CalculatePointToSegment(point, a, b, parameter, closest) < tolerance * tolerance;
}

// Checking both ends is enough: the points within a tolerance of a segment form a convex area, so
// the line between two of them stays in it.
template <class T>
bool LiesOn(const kx2dLine<T>& line, const kx2dLine<T>& other, T tolerance)
{
    return IsOnSegment(line.GetStartPoint(), other.GetStartPoint(), other.GetEndPoint(), tolerance) &&
           IsOnSegment(line.GetEndPoint(), other.GetStartPoint(), other.GetEndPoint(), tolerance);
}

template <class T>
bool IsRemovableSpike(const kx2dGeometry<T>& out, const kx2dGeometry<T>& back, T tolerance, SpikeRemoval spikes)
{
    if (!kxGeometryUtils::Is2dLine(out) || !kxGeometryUtils::Is2dLine(back) ||
        !AreLinesOverlapping(static_cast<const kx2dLine<T>&>(out), static_cast<const kx2dLine<T>&>(back), tolerance))
        return false;
    // A disc is a horizontal line that runs outward. Out from (0, 5) to (3, 5) and back is one and
    // goes only with SpikeRemoval::All, while a spike that starts from (3, 5) towards the axis is
    // removable in every mode.
    const bool isDisc = std::abs(out.GetEndPoint().y - out.GetStartPoint().y) <= tolerance &&
                        out.GetEndPoint().x > out.GetStartPoint().x + tolerance;
    return spikes == SpikeRemoval::All || !isDisc;
}

/// The directions in which a line from one point passes a row of joints within a tolerance.
template <class T>
class SightLines
{
public:
    SightLines(const kxTPoint2d<T>& start, T tolerance) : m_start(start), m_tolerance(tolerance) {}

    void Pass(const kxTPoint2d<T>& joint)
    {
        const kxTPoint2d<double> way = GetWay(joint);
        const double distance = way.Length();
        // A joint this near to the start permits every direction, and the quotient below would
        // reach 1 or more, beyond which asin gives NaN.
        if (distance <= m_tolerance)
            return;
        // The first joint fixes the axis that angles are measured from. That keeps them near 0 for
        // a nearly straight row, away from the jump of atan2 at half a turn.
        if (m_reach == 0)
            m_axis = way;
        const double angle = GetAngle(way), play = std::asin(m_tolerance / distance);
        // The range can only shrink. With a tolerance of 0.1, a joint at (10, 0) from the start
        // allows about -0.01 to 0.01. One at (20, 0.2) allows 0.005 to 0.015, which leaves 0.005
        // to 0.01, so a line to (30, 0) is refused.
        m_least = std::max(m_least, angle - play);
        m_greatest = std::min(m_greatest, angle + play);
        m_reach = std::max(m_reach, distance);
    }

    bool CanEndAt(const kxTPoint2d<T>& end) const
    {
        const kxTPoint2d<double> way = GetWay(end);
        const double angle = m_reach == 0 ? 0 : GetAngle(way);
        // The length check refuses an end that falls back behind the farthest joint, which the
        // angle alone would let through.
        return way.Length() >= m_reach - m_tolerance && angle >= m_least && angle <= m_greatest;
    }

private:
    kxTPoint2d<double> GetWay(const kxTPoint2d<T>& point) const
    {
        return {double(point.x) - m_start.x, double(point.y) - m_start.y};
    }
    /// From the first joint.
    double GetAngle(const kxTPoint2d<double>& way) const
    {
        return std::atan2(CrossProduct(m_axis, way), DotProduct(m_axis, way));
    }

    kxTPoint2d<T> m_start;
    double m_tolerance;
    kxTPoint2d<double> m_axis;
    // Beyond the range of atan2, which ends at pi, so nothing is refused before the first joint.
    double m_least = -4;
    double m_greatest = 4;
    double m_reach = 0;
};

/// Rebuilds a flat profile. The last line waits, from m_start to m_end, for lines that continue it.
template <class T>
class kx2dContourSegmentsMerger
{
public:
    explicit kx2dContourSegmentsMerger(T tolerance) : m_tolerance(tolerance) {}

    kx2dContour<T> Merge(const kx2dContour<T>& profile)
    {
        for (const auto& element : profile.GetElements())
        {
            if (const auto* arc = dynamic_cast<const kx2dArc<T>*>(&*element))
                AddArc(*arc);
            else if (kxGeometryUtils::Is2dLine(*element))
                AddLine(element->GetStartPoint(), element->GetEndPoint());
            else if (kxGeometryUtils::IsGeometry<kx2dPoint<T>>(*element))
                AddPoint(element->GetStartPoint());
            else
                throw misc::kxException(0, L"Merging of abstract kx2dCurve is not implemented.");
        }
        // The start of the output can differ from that of the profile, because short lines at the
        // front are dropped. A closed profile is therefore led back to where the output starts.
        // After an arc, m_start holds the arc's end, so the flush adds a closing line just where
        // one is needed.
        if (m_isPending ? IsClosedWithinTolerance(profile, m_tolerance) : !IsEmpty(m_output) && profile.IsClosed())
            m_end = m_output.GetStartPoint();
        FlushPendingLine();
        return std::move(m_output);
    }

private:
    using Point = kxTPoint2d<T>;

    void FlushPendingLine()
    {
        // Leaves m_start and m_end as they are. Callers go on from m_end after the flush.
        if (m_start != m_end)
            m_output.AddGeometry(MakeLine(m_start, m_end));
    }

    void AddLine(const Point& start, const Point& end)
    {
        if ((end - start).Length() <= m_tolerance)
        {
            // A short line moves the end of a pending one, so many of them add up instead of
            // getting lost. With nothing pending it is dropped, and the next element makes up for
            // the gap.
            if (m_isPending)
                Extend(end);
            return;
        }
        // A pending line without length comes from a lone point. It is stretched to the new line's
        // start, so the two connect however far apart they are.
        if (m_isPending && m_start == m_end)
            m_end = start;
        if (!m_isPending)
        {
            // With output but nothing pending, the last element was an arc and m_start is its end.
            // Starting there rather than at the line's own start takes in short lines dropped in
            // between.
            if (IsEmpty(m_output))
                m_start = start;
            StartAt(m_start);
            m_end = end;
            m_isPending = true;
        }
        else if (AreWithin(start, m_end, m_tolerance))
            Extend(end);
        else
        {
            // A gap wider than the tolerance between two lines stays a gap.
            FlushPendingLine();
            StartAt(start);
            m_end = end;
        }
    }

    void StartAt(const Point& start)
    {
        m_start = start;
        m_sightLines = {start, m_tolerance};
    }

    /// Leads the pending line to the end if all joints since its start lie near it. The last one alone doesn't tell:
    /// many small steps follow a curve.
    void Extend(const Point& end)
    {
        // The old end becomes a joint of the longer line, so it has to be passed before m_end is
        // overwritten.
        m_sightLines.Pass(m_end);
        if (!m_sightLines.CanEndAt(end))
        {
            FlushPendingLine();
            StartAt(m_end);
        }
        m_end = end;
    }

    void AddArc(const kx2dArc<T>& arc)
    {
        const Point& start = arc.GetStartPoint();
        // Its chord takes the place of an arc that is too small or flat, or there would be a gap.
        if (std::min({std::abs(arc.GetSweepAngle()), arc.GetRadius(), arc.GetLength()}) <= m_tolerance)
            return AddLine(start, arc.GetEndPoint());

        if (m_isPending)
        {
            // Ends the line exactly on the arc, which is copied unchanged and can't give way.
            if (m_start == m_end || AreWithin(start, m_end, m_tolerance))
                m_end = start;
            FlushPendingLine();
        }
        // Unlike a gap between lines, one before an arc is filled. Without any output m_end says
        // nothing yet.
        if (!IsEmpty(m_output) && m_end != start)
            m_output.AddGeometry(MakeLine(m_end, start));
        m_output.AddGeometry(typename kx2dContour<T>::Element(new kx2dArc<T>(arc)));
        m_start = m_end = arc.GetEndPoint();
        m_isPending = false;
    }

    void AddPoint(const Point& point)
    {
        if (m_isPending || !IsEmpty(m_output))
            return AddLine(Point(m_end), point);
        // A first point waits as a line without length until the next element gives it an end.
        StartAt(point);
        m_end = point;
        m_isPending = true;
    }

    kx2dContour<T> m_output;
    T m_tolerance;
    Point m_start;
    Point m_end;
    // Declared after m_start and m_tolerance, since its initializer reads both and members are
    // initialized in order of declaration.
    SightLines<T> m_sightLines{m_start, m_tolerance};
    bool m_isPending = false;
};

} // namespace

template <class T>
void MergeSegments(kx2dContour<T>& profile, std::type_identity_t<T> tolerance, SpikeRemoval spikes)
{
    RemoveOverlappingLinePairs(profile, tolerance, spikes);
    profile = kx2dContourSegmentsMerger<T>(tolerance).Merge(profile);
}

template <class T>
void RemoveOverlappingLinePairs(kx2dContour<T>& profile, std::type_identity_t<T> tolerance, SpikeRemoval spikes)
{
    // The search compares direct neighbours in one list, so it would miss a spike that spans
    // nested contours.
    if (HasNestedItems(profile))
        profile = kx2dContourUtils::FlattenContour(profile);
    if (profile.GetElements().size() < 2)
        return;
    const bool wasContinuous = profile.IsContinuous(0);
    const T leastExtent = profile.GetBoundingBox().GetDiagonal() - extentTolerance<T>;

    const auto& elements = profile.GetElements();
    auto current = elements.begin();
    while (current != elements.end() && std::next(current) != elements.end())
    {
        const auto next = std::next(current);
        if (!IsRemovableSpike(**current, **next, tolerance, spikes))
        {
            current = next;
            continue;
        }

        const auto after = std::next(next);
        typename kx2dContour<T>::Elements spike;
        // Splicing moves the list nodes, so current and next stay valid inside spike and can be
        // moved back.
        spike.splice(spike.end(), profile.ChangeElements(), current, after);
        const kxTPoint2d<T>& start = spike.front()->GetStartPoint();
        const kxTPoint2d<T>& end = spike.back()->GetEndPoint();
        auto rest = after;
        // Up (4, 0) to (4, 10) and down to (4, 3) becomes one line from (4, 0) to (4, 3). If both
        // ends coincide within the tolerance, nothing takes the place of the pair.
        if (!AreWithin(start, end, tolerance))
            rest = profile.ChangeElements().insert(after, MakeLine(start, end));

        // The removal is tried first and measured afterwards. The test for an empty list keeps a
        // profile that is nothing but a spike, and comes before its box is asked for.
        if (spikes == SpikeRemoval::KeepExtent &&
            (elements.empty() || profile.GetBoundingBox().GetDiagonal() < leastExtent))
        {
            // Takes out the replacement line, or nothing if rest is still after, and then puts the
            // pair back in its old place.
            profile.ChangeElements().erase(rest, after);
            profile.ChangeElements().splice(after, spike);
            current = next;
        }
        else
            current = rest != after || after == elements.begin() ? rest : std::prev(after);
    }
    // Ends that coincide just within the tolerance were joined without a line, which can break an
    // exact chain. A profile that had gaps from the start isn't touched.
    if (wasContinuous && !profile.IsContinuous(0))
        MakeContinuous(profile, profileTolerance<T>);
}

template <class T>
bool AreLinesOverlapping(const kx2dLine<T>& first, const kx2dLine<T>& second, std::type_identity_t<T> tolerance)
{
    if (!LiesOn(second, first, tolerance) && !LiesOn(first, second, tolerance))
        return false;
    // Matters when the second line is the longer one. For a first line from (1, 1) to (2, 2), a
    // second from (0, 0) to (5, 5) has no end beside the box and doesn't count, but one from (1,
    // 1) to (5, 5) does.
    const kx2dBoundingBox<T> box(first.GetStartPoint(), first.GetEndPoint());
    const auto isBeside = [&](const kxTPoint2d<T>& point)
    {
        return (point.x >= box.min.x - tolerance && point.x <= box.max.x + tolerance) ||
               (point.y >= box.min.y - tolerance && point.y <= box.max.y + tolerance);
    };
    return isBeside(second.GetStartPoint()) || isBeside(second.GetEndPoint());
}

#define KX_INSTANTIATE(T)                                                                                              \
    template void MergeSegments(kx2dContour<T>&, T, SpikeRemoval);                                                     \
    template void RemoveOverlappingLinePairs(kx2dContour<T>&, T, SpikeRemoval);                                        \
    template bool AreLinesOverlapping(const kx2dLine<T>&, const kx2dLine<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxRevolvedProfileNormalization
