#include "kxOrvexCollisionChecker/objects/LowerEnvelope.h"

#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/polylines/PolyLineReduction.h"
#include "cadcam/toolmesh/RevolveProfile.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <cmath>

using Profile = cadcam::kx3dPolyLine<double>;
using Point = cadcam::kxTPoint3d<double>;

namespace
{

constexpr double level = 1e-9; // steps have no height

/// Follows a profile upwards.
class Climber
{
public:
    explicit Climber(const Profile& profile) : m_points(profile.GetPoints())
    {
        for (std::size_t i = 1; i < m_points.size(); ++i)
            if (m_points[i].z < m_points[i - 1].z - level)
                throw misc::kxException(0, L"The profile turns down");
    }

    /// The radii at the ends of a range in which it has no joint. Ranges must ascend.
    std::pair<double, double> GetRadii(double bottom, double top)
    {
        const double middle = (bottom + top) / 2;
        while (m_next + 1 < m_points.size() && m_points[m_next].z < middle)
            ++m_next;
        const Point &from = m_points[m_next - 1], &to = m_points[m_next];
        const auto radiusAt = [&](double z)
        { return std::lerp(from.x, to.x, std::clamp((z - from.z) / (to.z - from.z), 0.0, 1.0)); };
        if (middle < from.z || to.z - from.z <= level)
            return middle < from.z ? std::pair(from.x, from.x) : std::pair(to.x, to.x);
        return {radiusAt(bottom), radiusAt(top)};
    }

private:
    const std::vector<Point>& m_points;
    std::size_t m_next = 1;
};

} // namespace

Profile GetLowerEnvelope(const Profile& first, const Profile& second)
{
    if (first.GetPoints().size() < 2 || second.GetPoints().size() < 2)
        return {};
    Climber onFirst(first), onSecond(second);
    const double bottom = first.GetPoints().front().z, top = first.GetPoints().back().z;
    std::vector<double> heights;
    for (const Profile* profile : {&first, &second})
        for (const Point& point : profile->GetPoints())
            heights.push_back(std::clamp(point.z, bottom, top));
    std::ranges::sort(heights);

    cadcam::kx2dPolyLine<double> envelope;
    const auto add = [&](double radius, double z) { cadcam::AddPointIfDistinct(envelope, {radius, z}); };
    for (std::size_t i = 1; i < heights.size(); ++i)
    {
        const double low = heights[i - 1], high = heights[i];
        if (high - low <= level)
            continue;
        const auto [a, b] = onFirst.GetRadii(low, high);
        const auto [c, d] = onSecond.GetRadii(low, high);
        add(std::min(a, c), low);
        if ((a < c) != (b < d))
        {
            const double share = (c - a) / ((c - a) + (b - d));
            add(std::lerp(a, b, share), std::lerp(low, high, share));
        }
        add(std::min(b, d), high);
    }
    // Where one profile is inside, the joints of the other go.
    return cadcam::ToRevolveProfile<double>(cadcam::ReducePolyLineIteratively(envelope, level));
}
