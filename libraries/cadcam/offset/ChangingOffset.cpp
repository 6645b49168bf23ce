#include "cadcam/offset/ChangingOffset.h"

#include "cadcam/geometry/kx2dLine.h"
#include "cadcam/geometry/kxBoundingBoxesTree.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>

namespace cadcam
{

namespace
{

using Point = OffsetCurve::Point;

/// Holds what is too close: the band between both sides of a segment, or the disc about a corner.
class Cover
{
public:
    Cover(const OffsetCurve& axis, double startDistance, double endDistance)
        : m_axis(axis), m_startDistance(startDistance), m_endDistance(endDistance)
    {
        const Point right = TurnRight(axis.direction);
        const Point corners[] = {axis.start + startDistance * right, axis.end + endDistance * right,
                                 axis.end - endDistance * right, axis.start - startDistance * right};
        for (int i = 0; i < 4; ++i)
            if (corners[i] != corners[(i + 1) % 4])
                AddBorder(OffsetCurve(kx2dLine<double>(corners[i], corners[(i + 1) % 4])));
    }
    /// Without a radius it holds nothing.
    Cover(const Point& center, double radius) : m_startDistance(radius)
    {
        m_axis.start = center;
        if (radius > 0)
            AddBorder(OffsetCurve(center + Point(radius, 0), {0, 1}, 1 / radius, 2 * std::numbers::pi * radius));
    }

    const kx2dBoundingBox<double>& GetBoundingBox() const { return m_box; }
    /// The right side of a band is the first.
    const std::vector<OffsetCurve>& GetBorder() const { return m_border; }

    /// By more than the margin.
    bool Holds(const Point& point, double margin) const
    {
        const Point fromStart = point - m_axis.start;
        if (IsDisc())
            return fromStart.Length() < m_startDistance - margin;
        const double along = DotProduct(m_axis.direction, fromStart);
        return margin < along && along < m_axis.length - margin &&
               std::abs(CrossProduct(m_axis.direction, fromStart)) <
                   std::lerp(m_startDistance, m_endDistance, along / m_axis.length) - margin;
    }
    /// Says true in some cases where it only comes near.
    bool Reaches(const OffsetCurve& curve, double margin) const
    {
        return !IsDisc() || curve.GetDistance(m_axis.start) < m_startDistance - margin;
    }

private:
    bool IsDisc() const { return m_axis.length == 0; }
    void AddBorder(const OffsetCurve& curve)
    {
        m_border.push_back(curve);
        m_box.Extend(curve.GetBox(0, curve.length));
    }

    OffsetCurve m_axis;
    double m_startDistance;
    double m_endDistance = 0;
    std::vector<OffsetCurve> m_border;
    kx2dBoundingBox<double> m_box;
};

using Covers = std::vector<const Cover*>;

class ChangingOffset
{
public:
    ChangingOffset(const std::vector<Point>& points, const std::vector<double>& distances)
        : m_points(points), m_distances(distances), m_count(points.size() - 1)
    {
        kx2dBoundingBox<double> box;
        for (const Point& point : points)
            box.Extend(point);
        m_margin = 1e-13 * (box.GetDiagonal() + *std::ranges::max_element(distances));

        m_covers.reserve(2 * m_count);
        for (std::size_t i = 0; i < m_count; ++i)
            m_covers.emplace_back(OffsetCurve(kx2dLine<double>(points[i], points[i + 1])), distances[i],
                                  distances[i + 1]);
        for (std::size_t i = 0; i < m_count; ++i)
            m_covers.emplace_back(points[i], HasArc(i) ? distances[i] : 0);
    }

    std::vector<OffsetCurve> Trim() const
    {
        Covers covers;
        for (const Cover& cover : m_covers)
            covers.push_back(&cover);
        const kxBoundingBoxesTree<const Cover, std::add_pointer_t> tree(std::move(covers));
        std::vector<OffsetCurve> offset;
        const auto add = [&](const OffsetCurve& curve)
        {
            Covers near;
            const kx2dBoundingBox<double> curveBox = curve.GetBox(0, curve.length);
            tree.Search([&](const auto& box) { return box.Overlaps(curveBox); },
                        [&](const Cover& cover)
                        {
                            if (cover.Reaches(curve, m_margin))
                                near.push_back(&cover);
                            return true;
                        });
            std::ranges::move(CutAway(curve, near), std::back_inserter(offset));
        };
        for (std::size_t i = 0; i < m_count; ++i)
        {
            add(m_covers[i].GetBorder().front());
            const std::size_t corner = (i + 1) % m_count;
            if (!HasArc(corner))
                continue;
            // The neighbours cover most of it.
            const std::size_t next = (corner + 1) % m_count;
            for (const OffsetCurve& part :
                 CutAway(MakeArc(corner),
                         {&m_covers[i], &m_covers[corner], &m_covers[m_count + i], &m_covers[m_count + next]}))
                add(part);
        }
        return offset;
    }

private:
    const Point& GetPointBefore(std::size_t corner) const { return m_points[corner > 0 ? corner - 1 : m_count - 1]; }

    /// By how far the way from the corner back turns left into the way ahead. Where both are one, it goes round.
    double GetSweep(std::size_t corner) const
    {
        const Point back = GetPointBefore(corner) - m_points[corner], ahead = m_points[corner + 1] - m_points[corner];
        const double sweep = std::atan2(CrossProduct(back, ahead), DotProduct(back, ahead));
        return sweep < 1e-14 ? sweep + 2 * std::numbers::pi : sweep;
    }
    bool HasArc(std::size_t corner) const
    {
        return (corner > 0 || m_points.front() == m_points.back()) &&
               m_distances[corner] * std::abs(GetSweep(corner) - std::numbers::pi) > 10 * m_margin;
    }
    /// From one segment to the other. It holds the arc between their sides, and more.
    OffsetCurve MakeArc(std::size_t corner) const
    {
        const double radius = m_distances[corner];
        const Point back = (GetPointBefore(corner) - m_points[corner]).GetNormalized();
        return {m_points[corner] + radius * back, TurnLeft(back), 1 / radius, radius * GetSweep(corner)};
    }

    bool IsCovered(const Point& point, const Covers& covers) const
    {
        return std::ranges::any_of(covers, [&](const Cover* cover) { return cover->Holds(point, m_margin); });
    }

    /// What the covers leave of a curve.
    std::vector<OffsetCurve> CutAway(const OffsetCurve& curve, const Covers& covers) const
    {
        std::vector<double> cuts{0, curve.length};
        for (const Cover* cover : covers)
            for (const OffsetCurve& border : cover->GetBorder())
                for (const bool toTheLeft : {false, true})
                    if (const OffsetCrossing crossing = FindCrossing(curve, border, toTheLeft, curve.start);
                        crossing.exists && 0 < crossing.place && crossing.place < curve.length)
                        cuts.push_back(crossing.place);
        std::ranges::sort(cuts);

        std::vector<OffsetCurve> rest;
        double from = 0;
        const auto keepUpTo = [&](double to)
        {
            if (to - from > 10 * m_margin)
                rest.push_back(curve.GetPart(from, to, from > 0 ? curve.GetPoint(from) : curve.start,
                                             to < curve.length ? curve.GetPoint(to) : curve.end));
        };
        for (std::size_t i = 1; i < cuts.size(); ++i)
        {
            // One place could just touch the border of what covers the rest.
            if (!IsCovered(curve.GetPoint((cuts[i - 1] + cuts[i]) / 2), covers) &&
                !IsCovered(curve.GetPoint(0.73 * cuts[i - 1] + 0.27 * cuts[i]), covers))
                continue;
            keepUpTo(cuts[i - 1]);
            from = cuts[i];
        }
        keepUpTo(curve.length);
        return rest;
    }

    const std::vector<Point>& m_points;
    const std::vector<double>& m_distances;
    std::size_t m_count;         ///< of segments
    double m_margin;             ///< below it, rounding decides
    std::vector<Cover> m_covers; ///< the bands, then the disc about the start of each segment
};

} // namespace

std::vector<OffsetCurve> OffsetByDistances(const std::vector<Point>& points, const std::vector<double>& distances)
{
    return ChangingOffset(points, distances).Trim();
}

} // namespace cadcam
