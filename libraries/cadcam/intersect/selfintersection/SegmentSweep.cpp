/*
 * Sorts the end points of all segments into events and keeps the segments under the sweep line in
 * an ordered set. A start inserts a segment and compares it with the ones above and below; an end
 * removes it and compares the two that become neighbours. The first meeting stops the run, which
 * the set depends on, since its order holds only among segments that haven't met.
 */
#include "cadcam/intersect/selfintersection/SegmentSweep.h"

#include "cadcam/intersect/segments/SegmentIntersection.h"
#include "cadcam/intersect/selfintersection/SweepOrder.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <iterator>
#include <set>

namespace cadcam
{

namespace
{

/// Whether two segments that the sweep line cuts share more than an end point.
template <class T>
bool DoMeet(const SweepSegment<T>& a, const SweepSegment<T>& b)
{
    // Both run in sweep order, so from a common start they overlap as soon as they lie on one
    // line, like (0,0)-(2,0) and (0,0)-(1,0). A segment that starts where the other ends never
    // gets here, because Leave comes before Enter at equal points.
    if (a.start == b.start)
        return a.GetSide(b.end) == 0;
    if (a.end == b.end)
        return a.GetSide(b.start) == 0;
    // The plain test also notices a touch that rounding has pulled apart.
    return (a.GetSide(b.start) * a.GetSide(b.end) <= 0 && b.GetSide(a.start) * b.GetSide(a.end) <= 0) ||
           kxIsIntersect::CheckSegments(a.start, a.end, b.start, b.end);
}

template <class T>
class Sweep
{
public:
    explicit Sweep(const std::vector<kx2dLine<T>>& segments)
    {
        m_segments.reserve(segments.size());
        for (const kx2dLine<T>& segment : segments)
        {
            const kxTPoint2d<T>& a = segment.GetStartPoint();
            const kxTPoint2d<T>& b = segment.GetEndPoint();
            // Points that aren't finite have no place in the order of the sweep.
            if (a == b || !std::isfinite(a.x + a.y + b.x + b.y))
                continue;
            m_segments.push_back(IsPassedBefore(a, b) ? SweepSegment<T>{a, b} : SweepSegment<T>{b, a});
        }
        m_places.resize(m_segments.size());
    }

    bool Run()
    {
        std::vector<Event> events;
        events.reserve(2 * m_segments.size());
        for (std::size_t i = 0; i < m_segments.size(); ++i)
        {
            events.push_back({m_segments[i].start, i, true});
            events.push_back({m_segments[i].end, i, false});
        }
        std::sort(events.begin(), events.end(),
                  [](const Event& a, const Event& b)
                  { return a.point == b.point ? a.isStart < b.isStart : IsPassedBefore(a.point, b.point); });

        for (std::size_t i = 0; i < events.size(); ++i)
        {
            // Equal points are adjacent after sorting, so comparing with the event two places back
            // finds a third end at the same point.
            const bool isThird = i >= 2 && events[i].point == events[i - 2].point;
            if (isThird || (events[i].isStart ? Enter(events[i]) : Leave(events[i])))
                return true;
        }
        return false;
    }

private:
    struct Event
    {
        kxTPoint2d<T> point;
        std::size_t segment;
        bool isStart;
    };
    using Status = std::set<const SweepSegment<T>*, SweepSegmentLess<T>>;

    /// Both tell whether a meeting was found.
    bool Enter(const Event& event)
    {
        const SweepSegment<T>& segment = m_segments[event.segment];
        // The first segment that doesn't run below the point. If the point lies on it, that is a
        // touch, unless both merely start there.
        const auto above = m_status.lower_bound(event.point);
        if (above != m_status.end() && (*above)->start != event.point && (*above)->GetSide(event.point) == 0)
            return true;
        const auto [place, isNew] = m_status.insert(&segment);
        // The set refuses a segment that is neither above nor below another one, which means that
        // they lie on each other.
        if (!isNew)
            return true;
        m_places[event.segment] = place;
        return IsMeetingNext(place) || (place != m_status.begin() && IsMeetingNext(std::prev(place)));
    }
    bool Leave(const Event& event)
    {
        // erase returns the segment above the gap. Its predecessor is the one below, and these two
        // are now neighbours.
        const auto above = m_status.erase(m_places[event.segment]);
        return above != m_status.begin() && IsMeetingNext(std::prev(above));
    }
    bool IsMeetingNext(typename Status::const_iterator place) const
    {
        const auto next = std::next(place);
        return next != m_status.end() && DoMeet(**place, **next);
    }

    // Must not grow once Run has begun, as m_status holds pointers into it.
    std::vector<SweepSegment<T>> m_segments;
    Status m_status; ///< the segments that the sweep line cuts
    // Set by Enter and used by Leave. Iterators of a set survive the insertion and removal of
    // other elements.
    std::vector<typename Status::const_iterator> m_places;
};

} // namespace

template <class T>
bool DoSegmentsMeet(const std::vector<kx2dLine<T>>& segments)
{
    return Sweep<T>(segments).Run();
}

template bool DoSegmentsMeet(const std::vector<kx2dLine<float>>&);
template bool DoSegmentsMeet(const std::vector<kx2dLine<double>>&);

} // namespace cadcam
