#include "cadcam/offset/ChangingOffset.h"

#include "cadcam/cutters/ParameterIntervals.h"
#include "cadcam/geometry/bounds/kxBoundingBoxesTree.h"
#include "cadcam/geometry/plane/kx2dLine.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <numeric>
#include <optional>

namespace cadcam
{

namespace
{

using Point = OffsetCurve::Point;
using Box = kx2dBoundingBox<double>;
using Curves = std::vector<OffsetCurve>;

constexpr double fullTurn = 2 * std::numbers::pi;

OffsetCurve MakeLine(const Point& start, const Point& end)
{
    return OffsetCurve(kx2dLine<double>(start, end));
}

/// Reports where the carriers of two curves meet; arcs run counter-clockwise. Where they touch within the margin that
/// is one point, since rounding would move two crossings far along them.
template <class Report>
void ForEachMeeting(const OffsetCurve& a, const OffsetCurve& b, double margin, const Report& report)
{
    const auto& [flat, round] =
        std::minmax(a, b, [](const auto& x, const auto& y) { return x.curvature < y.curvature; });
    if (round.curvature == 0)
    {
        if (const double sine = CrossProduct(a.direction, b.direction); sine != 0)
            report(a.start + CrossProduct(b.start - a.start, b.direction) / sine * a.direction);
        return;
    }
    // The meetings lie on a line, which passes the centre of the rounder curve at a height along its normal.
    const double radius = 1 / round.curvature;
    const Point center = round.start + radius * TurnLeft(round.direction);
    Point normal = TurnLeft(flat.direction);
    double height = DotProduct(normal, flat.start - center);
    if (flat.curvature != 0)
    {
        const double otherRadius = 1 / flat.curvature;
        const Point apart = flat.start + otherRadius * normal - center;
        const double distance = apart.Length();
        if (distance < margin)
            return;
        normal = 1 / distance * apart;
        height = (distance + (radius - otherRadius) * (radius + otherRadius) / distance) / 2;
    }
    const double depth = radius - std::abs(height);
    if (std::abs(depth) < margin / 2)
        report(center + height * normal);
    else if (depth > 0)
        for (const double side : {-1, 1})
            report(center + height * normal + side * std::sqrt(depth * (2 * radius - depth)) * TurnLeft(normal));
}

/// Holds what is too close: the band between both sides of a segment, or the disc about a corner.
class Cover
{
public:
    /// A band is round at an open end of the way.
    Cover(const OffsetCurve& axis, double startDistance, double endDistance, bool startIsOpen, bool endIsOpen)
        : m_axis(axis), m_startDistance(startDistance), m_endDistance(endDistance),
          m_startsRound(startIsOpen && startDistance > 0), m_endsRound(endIsOpen && endDistance > 0)
    {
        const Point right = TurnRight(axis.direction);
        const Point corners[] = {axis.start + startDistance * right, axis.end + endDistance * right,
                                 axis.end - endDistance * right, axis.start - startDistance * right};
        for (const int i : {0, 2, 1, 3})
            if (corners[i] != corners[(i + 1) % 4])
                AddBorder(MakeLine(corners[i], corners[(i + 1) % 4]));
        if (m_startsRound)
            AddCircle(axis.start, startDistance);
        if (m_endsRound)
            AddCircle(axis.end, endDistance);
    }
    /// The offset goes round it from a direction on, counter-clockwise by the sweep.
    Cover(const Point& center, double radius, const Point& direction = {1, 0}, double sweep = 0)
        : m_startDistance(radius), m_endDistance(radius), m_sweep(sweep)
    {
        m_axis.start = m_axis.end = center;
        AddCircle(center, radius, direction);
    }

    bool IsDisc() const { return m_axis.length == 0; }
    bool IsEmpty() const { return m_startDistance == 0 && m_endDistance == 0; }
    bool ReachesZero() const { return m_startDistance == 0 || m_endDistance == 0; }
    const OffsetCurve& GetAxis() const { return m_axis; }
    const Box& GetBoundingBox() const { return m_box; }

    /// What of the border can be a part of the offset: all but the ends of a band, or only what is on the right of the
    /// way. It runs with the cover on its left.
    Curves GetSides(bool onlyRight) const
    {
        const OffsetCurve& first = m_border[0];
        if (!IsDisc())
            return onlyRight || IsEmpty() ? Curves{first} : Curves{first, m_border[1]};
        Curves sides;
        const double right = m_sweep * m_startDistance;
        if (m_sweep > 0)
            sides.emplace_back(first.start, first.direction, first.curvature, right);
        // On its own, so that the little that the neighbours leave of either side has a small box.
        if (!onlyRight && m_sweep < fullTurn)
            sides.emplace_back(first.GetPoint(right), first.GetDirection(right), first.curvature, first.length - right);
        return sides;
    }

    bool Holds(const Point& point) const
    {
        const Point fromStart = point - m_axis.start;
        if (IsDisc())
            return fromStart.Length() < m_startDistance;
        const double along = DotProduct(m_axis.direction, fromStart);
        if (along < 0)
            return m_startsRound && fromStart.Length() < m_startDistance;
        if (along > m_axis.length)
            return m_endsRound && (point - m_axis.end).Length() < m_endDistance;
        return std::abs(CrossProduct(m_axis.direction, fromStart)) <
               std::lerp(m_startDistance, m_endDistance, along / m_axis.length);
    }

    /// A quick test, which says false in some cases where it doesn't come that near.
    bool IsApartFrom(const OffsetCurve& curve, double margin) const
    {
        if (IsDisc())
            return curve.GetDistance(m_axis.start) > m_startDistance + margin;
        if ((m_startsRound && curve.GetDistance(m_axis.start) <= m_startDistance + margin) ||
            (m_endsRound && curve.GetDistance(m_axis.end) <= m_endDistance + margin))
            return false;
        const double along = DotProduct(m_axis.direction, 0.5 * (curve.start + curve.end) - m_axis.start);
        if (std::abs(along - m_axis.length / 2) > (m_axis.length + curve.length) / 2 + margin)
            return true;
        // A band lies wholly to the left of a line or inside a circle when its corners do.
        const auto [least, most] = std::minmax({curve.GetSide(m_border[0].start), curve.GetSide(m_border[0].end),
                                                curve.GetSide(m_border[1].start), curve.GetSide(m_border[1].end)});
        return least > margin || (curve.curvature == 0 && most < -margin);
    }

    /// Adds the places where the curve may enter or leave.
    void AddCuts(const OffsetCurve& curve, double margin, std::vector<double>& cuts) const
    {
        for (const OffsetCurve& border : m_border)
            ForEachMeeting(curve, border, margin,
                           [&](const Point& point)
                           {
                               if (const double place = curve.GetPlace(point); 0 < place && place < curve.length)
                                   cuts.push_back(place);
                           });
    }

private:
    void AddBorder(const OffsetCurve& line)
    {
        m_border.push_back(line);
        m_box.Extend(line.start);
        m_box.Extend(line.end);
    }
    void AddCircle(const Point& center, double radius, const Point& direction = {1, 0})
    {
        m_border.emplace_back(center + radius * direction, TurnLeft(direction), 1 / radius, fullTurn * radius);
        m_box.Extend(Box(center, center).Inflate(radius, radius));
    }

    OffsetCurve m_axis;
    double m_startDistance;
    double m_endDistance;
    bool m_startsRound = false;
    bool m_endsRound = false;
    double m_sweep = 0;
    Curves m_border; ///< of a band the right side, the left side, then the ends
    Box m_box;
};

using Covers = std::vector<Cover>;

/// A band for each segment, and a disc behind it where the way turns.
void AddCovers(const std::vector<Point>& points, const std::vector<double>& distances, Covers& covers)
{
    const bool isOpen = points.front() != points.back();
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        const OffsetCurve axis = MakeLine(points[i - 1], points[i]);
        const bool isLast = i + 1 == points.size();
        covers.emplace_back(axis, distances[i - 1], distances[i], isOpen && i == 1, isOpen && isLast);
        if (distances[i] == 0 || (isLast && isOpen))
            continue;
        const Point back = -axis.direction, ahead = (points[isLast ? 1 : i + 1] - points[i]).GetNormalized();
        // From one segment to the other, which is more than the arc between their sides: a band that gets narrower
        // leaves some of that bare. Where both are one, it goes round.
        const double sweep = std::atan2(CrossProduct(back, ahead), DotProduct(back, ahead));
        if (ahead != axis.direction)
            covers.emplace_back(points[i], distances[i], back, sweep < 1e-14 ? sweep + fullTurn : sweep);
    }
}

/// Cuts the borders of covers with each other.
class CoverTrimmer
{
public:
    CoverTrimmer(const Covers& covers, double margin) : m_margin(margin), m_covers(covers), m_tree(GetAddresses(covers))
    {
    }

    /// For the covers of one closed way. Unless that crosses itself, the offset is to be the whole border of what they
    /// hold together with all that is on its left.
    void BoundRegion()
    {
        if (CrossesItself())
            return;
        double area = 0;
        for (const Cover& cover : m_covers)
            area += CrossProduct(cover.GetAxis().start, cover.GetAxis().end);
        m_turnsOnRight = area < -m_margin * m_covers[0].GetAxis().length ? -1 : 0;
    }

    Curves Trim() const
    {
        Curves offset;
        for (std::size_t i = 0; i < m_covers.size(); ++i)
            for (const OffsetCurve& side : m_covers[i].GetSides(!m_turnsOnRight))
                Trim(side, i, offset);
        return offset;
    }

private:
    using Tree = kxBoundingBoxesTree<const Cover, std::add_pointer_t>;

    static Tree::Items GetAddresses(const Covers& covers)
    {
        Tree::Items addresses;
        for (const Cover& cover : covers)
            addresses.push_back(&cover);
        return addresses;
    }

    bool CrossesItself() const
    {
        const auto parts = [&](const OffsetCurve& line, const OffsetCurve& other)
        {
            const auto [least, most] = std::minmax({CrossProduct(line.direction, other.start - line.start),
                                                    CrossProduct(line.direction, other.end - line.start)});
            return least < -m_margin && most > m_margin;
        };
        bool crosses = false;
        for (auto cover = m_covers.begin(); cover != m_covers.end() && !crosses; ++cover)
        {
            if (cover->IsDisc())
                continue;
            const OffsetCurve& axis = cover->GetAxis();
            const Box axisBox(axis.start, axis.end);
            m_tree.Search([&](const Box& box) { return box.Overlaps(axisBox); },
                          [&](const Cover& other)
                          {
                              crosses = parts(axis, other.GetAxis()) && parts(other.GetAxis(), axis);
                              return !crosses;
                          });
        }
        return crosses;
    }

    /// How often the way runs round the point, counter-clockwise.
    int CountTurns(const Point& point) const
    {
        int turns = 0;
        m_tree.Search([&](const Box& box)
                      { return box.min.y <= point.y && point.y <= box.max.y && point.x <= box.max.x; },
                      [&](const Cover& cover)
                      {
                          const OffsetCurve& axis = cover.GetAxis();
                          const int upwards = (axis.end.y > point.y) - (axis.start.y > point.y);
                          if (upwards * CrossProduct(axis.direction, point - axis.start) > 0)
                              turns += upwards;
                          return true;
                      });
        return turns;
    }

    /// Just off the curve: to its right, or to its left for -1.
    Point GetPointBeside(const OffsetCurve& curve, double place, double side) const
    {
        return curve.GetPoint(place) + side * m_margin * TurnRight(curve.GetDirection(place));
    }

    /// Whether a place on the border of one cover is lost to another.
    bool IsHidden(const OffsetCurve& curve, double place, const Cover& own, const Cover& other) const
    {
        const auto holds = [&](double side) { return other.Holds(GetPointBeside(curve, place, side)); };
        // Of borders that run on top of each other, a region needs the first, and neither if they face each other.
        return m_turnsOnRight ? holds(1) || ((&other < &own || own.IsEmpty()) && holds(-1)) : holds(1) && holds(-1);
    }

    /// Takes those stretches between the cuts away from the kept ones whose middle is lost.
    template <class IsLost>
    void Subtract(std::vector<double>& kept, std::vector<double>& cuts, const IsLost& isLost) const
    {
        std::ranges::sort(cuts);
        for (std::size_t i = 1; i < cuts.size() && !kept.empty(); ++i)
            if (cuts[i] > kept.front() && cuts[i - 1] < kept.back() && isLost((cuts[i - 1] + cuts[i]) / 2))
                intersect::SubtractInterval(kept, cuts[i - 1], cuts[i], 10 * m_margin);
    }

    /// Appends what the other covers leave of a border of one of them.
    void Trim(const OffsetCurve& curve, std::size_t own, Curves& offset) const
    {
        std::vector<double> kept{0, curve.length}, cuts, sideCuts;
        OffsetCurve rest; // from the first kept place to the last
        Box restBox;
        const auto narrowDown = [&]
        {
            rest = OffsetCurve(curve.GetPoint(kept.front()), curve.GetDirection(kept.front()), curve.curvature,
                               kept.back() - kept.front());
            restBox = rest.GetBox(0, rest.length).Inflate(2 * m_margin, 2 * m_margin);
        };
        narrowDown();
        const auto cutWith = [&](const Cover& other)
        {
            if (kept.empty() || &other == &m_covers[own] || other.IsApartFrom(rest, 2 * m_margin))
                return !kept.empty();
            cuts = {0, curve.length};
            other.AddCuts(curve, m_margin, cuts);
            // Only where the distance is nothing can a curve come to the other side of the way without being covered.
            if (other.ReachesZero())
                sideCuts.insert(sideCuts.end(), cuts.begin(), cuts.end());
            Subtract(kept, cuts, [&](double place) { return IsHidden(curve, place, m_covers[own], other); });
            if (!kept.empty() && kept.back() - kept.front() < rest.length)
                narrowDown();
            return !kept.empty();
        };
        // The neighbours take most of what goes, and leave a small box to search with.
        for (const std::size_t step : {1, 2})
        {
            cutWith(m_covers[(own + step) % m_covers.size()]);
            cutWith(m_covers[(own + 2 * m_covers.size() - step) % m_covers.size()]);
        }
        if (!kept.empty())
            m_tree.Search([&](const Box& box) { return box.Overlaps(restBox); }, cutWith);
        if (m_turnsOnRight)
        {
            sideCuts.insert(sideCuts.end(), kept.begin(), kept.end());
            Subtract(kept, sideCuts,
                     [&](double place) { return CountTurns(GetPointBeside(curve, place, 1)) > *m_turnsOnRight; });
        }

        for (std::size_t i = 0; i < kept.size(); i += 2)
            offset.push_back(curve.GetPart(kept[i], kept[i + 1], curve.GetPoint(kept[i]),
                                           kept[i + 1] < curve.length ? curve.GetPoint(kept[i + 1]) : curve.end));
    }

    double m_margin; ///< below it, rounding decides
    const Covers& m_covers;
    Tree m_tree;
    std::optional<int> m_turnsOnRight; ///< of a way that bounds a region: -1 if that is on its right, else 0
};

/// Puts behind each curve the one that starts nearest to its end, if that is within reach, and lets them meet. Runs
/// that are no longer than the reach are left out, and so are curves of which no more than rounding remains.
std::vector<Curves> Chain(const Curves& curves, double margin, double reach)
{
    std::multimap<double, std::size_t> waiting;
    // Along a direction that profiles don't favour.
    const auto getKey = [](const Point& point) { return 0.6 * point.x + 0.8 * point.y; };
    std::vector<std::multimap<double, std::size_t>::iterator> entries;
    for (std::size_t i = 0; i < curves.size(); ++i)
        entries.push_back(waiting.emplace(getKey(curves[i].start), i));
    const auto take = [&](std::size_t i)
    {
        waiting.erase(std::exchange(entries[i], waiting.end()));
        return curves[i];
    };
    const auto findNext = [&](const Point& end, double nearest)
    {
        std::optional<std::size_t> next;
        const auto last = waiting.upper_bound(getKey(end) + nearest);
        for (auto entry = waiting.lower_bound(getKey(end) - nearest); entry != last; ++entry)
            if (const double distance = (curves[entry->second].start - end).Length(); distance < nearest)
            {
                nearest = distance;
                next = entry->second;
            }
        return next;
    };
    const auto startAt = [](const OffsetCurve& curve, const Point& start)
    {
        // By next to no distance, the reach is longer than an arc.
        if ((start - curve.start).Length() > curve.length)
            return MakeLine(start, curve.end);
        return curve.GetPart(DotProduct(curve.direction, start - curve.start), curve.length, start, curve.end);
    };

    // An open run has to be taken up at its beginning.
    std::vector<bool> follows(curves.size());
    for (const OffsetCurve& curve : curves)
        if (const auto next = findNext(curve.end, reach))
            follows[*next] = true;
    std::vector<std::size_t> order(curves.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_partition(order, [&](std::size_t i) { return !follows[i]; });

    const double shortest = 100 * margin;
    std::vector<Curves> runs;
    for (const std::size_t first : order)
    {
        if (entries[first] == waiting.end())
            continue;
        Curves run{take(first)};
        double length = run.back().length;
        const auto getGap = [&] { return length > reach ? (run.back().end - run.front().start).Length() : reach; };
        while (const auto next = findNext(run.back().end, std::min(reach, getGap())))
            if (const OffsetCurve curve = startAt(take(*next), run.back().end); curve.length > shortest)
            {
                run.push_back(curve);
                length += curve.length;
            }
        if (getGap() < reach)
            run.front() = startAt(run.front(), run.back().end);
        if (run.size() > 1 && run.front().length <= shortest)
        {
            run[1] = startAt(run[1], run.front().start);
            run.erase(run.begin());
        }
        if (length > reach)
            runs.push_back(std::move(run));
    }
    return runs;
}

struct Tolerances
{
    Tolerances(double size, double distance)
        : margin(1e-13 * (size + distance)), reach(4 * std::sqrt(margin * std::max(distance, 1e-6 * size)))
    {
    }

    double margin; ///< below it, rounding decides
    double reach;  ///< curves that touch stay within the margin of each other for about this long
};

double GetSize(const std::vector<Point>& points)
{
    double size = 0;
    for (const Point& point : points)
        size = std::max(size, point.Length());
    return size;
}

} // namespace

std::vector<Curves> OffsetByDistances(const std::vector<Point>& points, std::vector<double> distances)
{
    const auto [margin, reach] = Tolerances(GetSize(points), std::ranges::max(distances));
    std::ranges::replace_if(
        distances, [least = 100 * margin](double distance) { return distance < least; }, 0);
    Covers covers;
    AddCovers(points, distances, covers);
    CoverTrimmer trimmer(covers, margin);
    if (points.front() == points.back())
        trimmer.BoundRegion();
    return Chain(trimmer.Trim(), margin, reach);
}

std::vector<Curves> OffsetByDistance(const std::vector<std::vector<Point>>& ways, double distance)
{
    Covers covers;
    double size = 0;
    for (const std::vector<Point>& points : ways)
    {
        size = std::max(size, GetSize(points));
        AddCovers(points, std::vector(points.size(), distance), covers);
        if (points.size() == 1)
            covers.emplace_back(points.front(), distance);
    }
    if (covers.empty())
        return {};
    const auto [margin, reach] = Tolerances(size, distance);
    return Chain(CoverTrimmer(covers, margin).Trim(), margin, reach);
}

} // namespace cadcam
