/*
 * Keeps the sides of stacked primitives as lines and arcs over height and answers how wide the
 * stack is at a height and which sides lie outermost. Add collects the sides through SideCollector
 * and then sorts them, which also rebuilds m_tops; the queries rely on the two lists matching.
 * GetVisibleSides and Covers cut the height at the ends of the sides and probe between those.
 */
#include "cc/convert/describe/StackOutline.h"

#include "cc/convert/describe/PrimitiveFamilyVisitor.h"
#include "cc/primitives/shapes/kxCollConicGeo.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace cc
{

namespace
{

using Side = StackOutline::Side;

constexpr double equalHeights = 1e-7;
constexpr double equalRadii = 1e-6;
constexpr int probesBetweenEnds = 16;
constexpr double infinity = std::numeric_limits<double>::infinity();

class SideCollector : public PrimitiveFamilyVisitor
{
public:
    explicit SideCollector(std::vector<Side>& sides) : m_sides(sides) {}

    using PrimitiveFamilyVisitor::Visit;
    void Visit(const kxCollLens& lens) override
    {
        const auto [lower, upper] = GetCaps(lens);
        VisitRound(lower);
        VisitRound(upper);
    }
    void Visit(const CollisionHollowGeometry&) override {}
    void Visit(const kxCollMesh&) override {}
    void Visit(const kxCollPrimitiveGeo&) override {}

private:
    void VisitConic(const kxCollConicGeo& conic) override
    {
        const auto& [bottom, top, bottomRadius, topRadius] = conic.GetSolid();
        // A cone without height has no side, and its slope would divide by zero.
        if (top > bottom)
            m_sides.push_back({bottom, top, bottomRadius, bottom, (topRadius - bottomRadius) / (top - bottom), 0.0});
    }
    void VisitRound(const RoundPiece& piece) override
    {
        m_sides.push_back({piece.GetBottom(), piece.GetTop(), piece.profile.centerRadius, piece.GetCenterHeight(), 0.0,
                           piece.profile.arcRadius});
    }

    std::vector<Side>& m_sides;
};

/// Ascending, and none of them equal.
std::vector<double> GetEnds(const std::vector<Side>& sides)
{
    std::vector<double> ends;
    for (const Side& side : sides)
        ends.insert(ends.end(), {side.bottom, side.top});
    std::ranges::sort(ends);
    // Compares with the last end that was kept, so neighbours end up more than equalHeights apart;
    // 5 and 5.00000005 become 5.
    ends.erase(std::unique(ends.begin(), ends.end(), [](double a, double b) { return b - a <= equalHeights; }),
               ends.end());
    return ends;
}

/// Where one side, which is the wider at the lower height, gives way to another.
double FindCrossing(const Side& lowerSide, const Side& upperSide, double lower, double upper)
{
    // Each halving moves the end at which its side still leads, so lower stays with the first side
    // and upper with the second. Fifty of them shrink the gap to rounding size.
    for (int i = 0; i < 50; ++i)
    {
        const double middle = 0.5 * (lower + upper);
        (lowerSide.GetRadiusAt(middle) >= upperSide.GetRadiusAt(middle) ? lower : upper) = middle;
    }
    return lower;
}

} // namespace

double StackOutline::Side::GetRadiusAt(double z) const
{
    // Outside the side its nearer end counts, which GetRadiusAbove and GetRadiusBelow need for
    // sides that begin or end a hair off z.
    const double rise = std::clamp(z, bottom, top) - height;
    // One formula serves both forms: a line has no arcRadius, so the product is minus rise squared
    // and is raised to zero, while an arc has no slope. An arc radius of 5 and a rise of 3 add √(2
    // * 8) = 4 to the centre's radius.
    return radius + slope * rise + std::sqrt(std::max((arcRadius - rise) * (arcRadius + rise), 0.0));
}

double StackOutline::Side::GetWidestHeight() const
{
    return arcRadius > 0.0 ? std::clamp(height, bottom, top) : slope > 0.0 ? top : bottom;
}

void StackOutline::Add(const kxCollPrimitiveGeo& primitive)
{
    Append(primitive);
    Sort();
}

void StackOutline::Add(const kxPrimitiveVector& vector)
{
    for (const auto& primitive : vector)
        Append(*primitive);
    Sort();
}

void StackOutline::Add(const std::vector<kxPrimitiveVector>& vectors)
{
    for (const kxPrimitiveVector& vector : vectors)
        Add(vector);
}

void StackOutline::Append(const kxCollPrimitiveGeo& primitive)
{
    SideCollector collector(m_sides);
    primitive.Accept(collector);
}

void StackOutline::Sort()
{
    std::ranges::stable_sort(m_sides, {}, &Side::bottom);
    m_tops.clear();
    // Each entry is the highest top so far, which makes the list ascending and fit for a binary
    // search: tops of 10, 4 and 12 give 10, 10 and 12.
    for (const Side& side : m_sides)
        m_tops.push_back(m_tops.empty() ? side.top : std::max(side.top, m_tops.back()));
}

template <class Action>
void StackOutline::ForSidesBetween(double lower, double upper, Action action) const
{
    const auto end = std::ranges::upper_bound(m_sides, lower, {}, &Side::bottom) - m_sides.begin();
    // Sides before the first i end below upper, and those from end on start above lower. One in
    // between can still be too short, as m_tops holds a maximum, hence the check.
    for (auto i = std::ranges::lower_bound(m_tops, upper) - m_tops.begin(); i < end; ++i)
        if (m_sides[i].top >= upper)
            action(m_sides[i]);
}

std::vector<Side> StackOutline::GetVisibleSides() const
{
    static constexpr Side axis = {0.0, 0.0, 0.0, 0.0, 0.0, 0.0};
    std::vector<Side> visible;
    const Side* last = nullptr;
    const auto show = [&](const Side* side, double bottom, double top)
    {
        // Successive strips of the same side extend the last entry, which works because the strips
        // come in ascending order without gaps.
        if (std::exchange(last, side) != side)
        {
            visible.push_back(*side);
            visible.back().bottom = bottom;
        }
        visible.back().top = top;
    };

    const std::vector<double> ends = GetEnds(m_sides);
    for (std::size_t i = 1; i < ends.size(); ++i)
    {
        const double middle = 0.5 * (ends[i - 1] + ends[i]);
        std::vector<const Side*> present;
        ForSidesBetween(middle, middle, [&](const Side& side) { present.push_back(&side); });
        if (present.empty())
            present.push_back(&axis);
        const auto findWidest = [&](double z)
        { return *std::ranges::max_element(present, {}, [z](const Side* side) { return side->GetRadiusAt(z); }); };

        const Side* widest = findWidest(ends[i - 1]);
        double from = ends[i - 1];
        for (int probe = 1; probe <= probesBetweenEnds; ++probe)
        {
            const double z = std::lerp(ends[i - 1], ends[i], double(probe) / probesBetweenEnds);
            const Side* next = findWidest(z);
            // The margin keeps sides of equal width from taking turns through rounding.
            if (next->GetRadiusAt(z) <= widest->GetRadiusAt(z) + equalRadii)
                continue;
            // For a cylinder of radius 5 and a cone from 2 to 7, both between the heights 0 and
            // 10, the cone first leads at the probe at 6.25. The search between 0 and 6.25 then
            // finds 6, where the cylinder gives way.
            const double crossing = FindCrossing(*widest, *next, from, z);
            if (crossing > from + equalHeights)
            {
                show(widest, from, crossing);
                from = crossing;
            }
            widest = next;
        }
        show(widest, from, ends[i]);
    }
    return visible;
}

double StackOutline::GetRadiusAt(double z) const
{
    double radius = 0.0;
    ForSidesBetween(z, z, [&](const Side& side) { radius = std::max(radius, side.GetRadiusAt(z)); });
    return radius;
}

double StackOutline::GetRadiusAbove(double z) const
{
    const double above = z + equalHeights;
    double radius = 0.0;
    // Takes sides that reach higher than above, so one that ends at z is left out. Where a
    // cylinder of radius 5 is followed by one of radius 3, GetRadiusAt gives 5 and this gives 3.
    ForSidesBetween(above, std::nextafter(above, infinity),
                    [&](const Side& side) { radius = std::max(radius, side.GetRadiusAt(z)); });
    return radius;
}

double StackOutline::GetRadiusBelow(double z) const
{
    const double below = z - equalHeights;
    double radius = 0.0;
    ForSidesBetween(std::nextafter(below, -infinity), below,
                    [&](const Side& side) { radius = std::max(radius, side.GetRadiusAt(z)); });
    return radius;
}

bool StackOutline::Covers(const kxCollPrimitiveGeo& primitive) const
{
    StackOutline own;
    own.Add(primitive);
    std::vector<Side> both = m_sides;
    both.insert(both.end(), own.m_sides.begin(), own.m_sides.end());
    const std::vector<double> ends = GetEnds(both);
    for (std::size_t i = 1; i < ends.size(); ++i)
    {
        if (ends[i] < primitive.GetBottomHeight() || ends[i - 1] > primitive.GetTopHeight())
            continue;
        for (int probe = 0; probe <= probesBetweenEnds; ++probe)
        {
            // The probes stay half a tolerance inside the strip, since at a step GetRadiusAt gives
            // the wider side and would hide a narrower one next to it. Neighbouring ends lie more
            // than a whole tolerance apart, so the range can't turn over.
            const double z = std::lerp(ends[i - 1] + 0.5 * equalHeights, ends[i] - 0.5 * equalHeights,
                                       double(probe) / probesBetweenEnds);
            if (own.GetRadiusAt(z) > GetRadiusAt(z) + equalRadii)
                return false;
        }
    }
    return true;
}

} // namespace cc
