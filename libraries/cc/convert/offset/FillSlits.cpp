/*
 * Finds where a shrunk tool has lost more than the shrinking depth and fills those places with
 * cones. FillSlits takes the stacks of the source part in turn; SlitFiller cuts the height of a
 * stack into bands, probes them against the eroded outline, and follows that outline with chords
 * where the shrunk tool falls short. The cones then go into the vector of the shrunk part that
 * lies nearest in height. ErodedOutline works out the wanted radius at a height from the sides of
 * the unshrunk tool.
 */
#include "cc/convert/offset/FillSlits.h"

#include "cc/primitives/contact/StandingCone.h"
#include "cc/primitives/shapes/OffsetMode.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace cc
{

namespace
{

constexpr double thinnestBand = 1e-6;
constexpr double smallestRadius = 1e-6;
constexpr double overlap = 1e-8;
constexpr double depthAtCorners = 1.5; // a little more than a sharp corner at a right angle loses
constexpr double accuracy = 0.02;      // as a share of the depth
constexpr int probesInBand = 4;
constexpr int mostHalvings = 8;

// Holds the three outlines by reference, so they must outlive it. Cones have to be made from the
// bottom up, because Add compares a new one with the last one only.
class SlitFiller
{
public:
    // The slack is 2% of the depth, but no more than the tolerance and no less than 1e-6: a depth
    // of 0.5 with a tolerance of 0.005 gives 0.005 rather than 0.01.
    SlitFiller(const ErodedOutline& tool, const StackOutline& shrunk, const StackOutline& own, double depth,
               double tolerance)
        : m_tool(tool), m_shrunk(shrunk), m_own(own), m_depth(depth),
          m_slack(std::max(std::min(accuracy * depth, tolerance), smallestRadius))
    {
    }

    std::vector<StandingCone> Fill(double bottom, double top)
    {
        const std::vector<double> heights = GetBandEnds(bottom, top);
        // Ends that coincide give bands without height, which the check on thickness drops. Probe
        // relies on that check too, as it steps inwards from both ends.
        for (std::size_t i = 1; i < heights.size(); ++i)
            if (heights[i] - heights[i - 1] > thinnestBand && IsLacking(heights[i - 1], heights[i]))
                Follow(heights[i - 1], heights[i], mostHalvings);
        return std::move(m_cones);
    }

private:
    /// Between them neither outline jumps or has a corner.
    std::vector<double> GetBandEnds(double bottom, double top) const
    {
        std::vector<double> heights = {bottom, top};
        // The ball starts or ceases to touch a side one depth below or above its ends, so the
        // eroded outline can bend there as well.
        for (const auto& side : m_tool.GetSides())
            for (const double end : {side.bottom, side.top})
                heights.insert(heights.end(), {end - m_depth, end, end + m_depth});
        for (const auto& side : m_shrunk.GetSides())
            heights.insert(heights.end(), {side.bottom, side.top});
        std::erase_if(heights, [&](double z) { return z < bottom || z > top; });
        std::ranges::sort(heights);
        return heights;
    }

    /// Just within the band, since the outlines may jump at its ends.
    static double Probe(double bottom, double top, double share)
    {
        return std::lerp(bottom + 0.25 * thinnestBand, top - 0.25 * thinnestBand, share);
    }

    bool IsLacking(double bottom, double top) const
    {
        for (int i = 0; i <= probesInBand; ++i)
        {
            const double z = Probe(bottom, top, double(i) / probesInBand);
            const double present = m_shrunk.GetRadiusAt(z) + smallestRadius;
            // The slightly greater depth hides shortfalls that stay within the slack.
            const auto [needed, isAtCorner] = m_tool.GetReach(z, m_depth + m_slack);
            if (needed <= present)
                continue;
            const double deep = depthAtCorners * m_depth;
            // Next to a corner a shortfall passes if the shrunk tool still holds what lies 1.5
            // depths deep. Two faces at a right angle that each draw back by 0.1 leave 0.141 at
            // their corner, which is less than 0.15.
            if (!isAtCorner || needed > present + deep || m_tool.GetReach(z, deep).radius > present)
                return true;
        }
        return false;
    }

    /// Chords of the eroded outline.
    void Follow(double bottom, double top, int halvings)
    {
        const auto radiusAt = [&](double share)
        { return std::max(m_tool.GetReach(Probe(bottom, top, share), m_depth).radius, smallestRadius); };
        const StandingCone cone = {bottom, top, radiusAt(0.0), radiusAt(1.0)};
        // Turns a difference in radius into a distance from the chord: on a slope of 45 degrees,
        // 0.01 in radius counts as 0.007.
        const double cosine = (top - bottom) / std::hypot(top - bottom, cone.topRadius - cone.bottomRadius);
        const auto strays = [&](double share)
        { return cosine * std::abs(radiusAt(share) - std::lerp(cone.bottomRadius, cone.topRadius, share)) > m_slack; };
        // Eight halvings limit a band to 256 cones; after the last one the chord is kept even if
        // it strays.
        if (halvings > 0 && top - bottom > 2.0 * thinnestBand && (strays(0.1) || strays(0.5) || strays(0.9)))
        {
            Follow(bottom, 0.5 * (bottom + top), halvings - 1);
            Follow(0.5 * (bottom + top), top, halvings - 1);
        }
        else if (std::max(cone.bottomRadius, cone.topRadius) > smallestRadius)
            Add(cone);
    }

    /// Unless it runs outside the part, as beyond the top of flutes whose tip is higher. One that goes straight on from
    /// the last lengthens it.
    void Add(const StandingCone& cone)
    {
        if (m_own.GetRadiusAt(0.5 * (cone.bottom + cone.top)) + smallestRadius <
            0.5 * (cone.bottomRadius + cone.topRadius))
            return;
        if (!m_cones.empty() && cone.bottom - m_cones.back().top <= 2.0 * thinnestBand)
        {
            StandingCone& last = m_cones.back();
            const StandingCone both = {last.bottom, cone.top, last.bottomRadius, cone.topRadius};
            const double radius = both.GetRadiusAt(last.top);
            // The joined cone must meet both radii at the seam within a tenth of the slack, since
            // the chords may have used up the slack already.
            if (std::max(std::abs(radius - last.topRadius), std::abs(radius - cone.bottomRadius)) <= 0.1 * m_slack)
            {
                last = both;
                return;
            }
        }
        m_cones.push_back(cone);
    }

    const ErodedOutline& m_tool;
    const StackOutline& m_shrunk;
    const StackOutline& m_own;
    double m_depth;
    double m_slack;
    std::vector<StandingCone> m_cones;
};

kxPrimitiveVector& FindNearestVector(kxCollToolPart& part, double z)
{
    if (part.vectors.empty())
        return part.vectors.emplace_back(part.tolerance);
    if (part.vectors.size() == 1) // which may be long
        return part.vectors.front();
    return *std::ranges::min_element(part.vectors, {},
                                     [z](const kxPrimitiveVector& vector)
                                     {
                                         // Negative within the vector, and the distance to it
                                         // outside: for one from 0 to 10, height 4 gives -4 and
                                         // height 12 gives 2.
                                         return std::max(vector.GetLowestPrimitive()->GetBottomHeight() - z,
                                                         z - vector.GetHighestPrimitive()->GetTopHeight());
                                     });
}

} // namespace

/// The ball about the point touches a side at one of its ends, or where their normals agree.
auto ErodedOutline::GetReach(double z, double depth) const -> Reach
{
    if (m_sides.empty() || z - depth < m_sides.front().bottom || z + depth > m_sides.back().top)
        return {0.0, false};
    Reach reach = {std::numeric_limits<double>::infinity(), false};
    // The search and the end of the loop both need the sides in order from the bottom up.
    const auto first = std::ranges::upper_bound(m_sides, z - depth, {}, &Side::top);
    for (auto side = first; side != m_sides.end() && side->bottom < z + depth; ++side)
    {
        const auto touch = [&](double height)
        {
            const double at = std::clamp(std::clamp(height, z - depth, z + depth), side->bottom, side->top);
            const double radius = side->GetRadiusAt(at) - std::sqrt(std::max(depth * depth - (at - z) * (at - z), 0.0));
            if (radius < reach.radius)
                reach = {radius, at == side->bottom || at == side->top};
        };
        // Where the normals agree: with depth 1, a straight side of slope 0 is touched at z and
        // one of slope 1 at z - 0.707. An arc of radius 5 is touched 0.5 above z if z lies 2 above
        // its centre.
        if (side->arcRadius == 0.0)
            touch(z - depth * side->slope / std::hypot(1.0, side->slope));
        else if (side->arcRadius > depth)
            touch(z + (z - side->height) * depth / (side->arcRadius - depth));
        touch(side->bottom);
        touch(side->top);
    }
    return reach;
}

void FillSlits(const ErodedOutline& tool, const StackOutline& shrunkTool, double depth, const kxCollToolPart& source,
               kxCollToolPart& shrunk)
{
    StackOutline own;
    own.Add(source.vectors);
    for (const kxPrimitiveVector& vector : source.vectors)
    {
        SlitFiller filler(tool, shrunkTool, own, depth, shrunk.tolerance.GetTolerance());
        // Each cone is 1e-8 longer at either end, so that rounding can't open a gap to its
        // neighbour.
        for (const auto& [bottom, top, bottomRadius, topRadius] :
             filler.Fill(vector.GetLowestPrimitive()->GetBottomHeight(), vector.GetHighestPrimitive()->GetTopHeight()))
            FindNearestVector(shrunk, 0.5 * (bottom + top))
                .AddCone(bottomRadius, topRadius, top - bottom + 2.0 * overlap, bottom - overlap,
                         OffsetMode::CoveredEnds);
    }
}

} // namespace cc
