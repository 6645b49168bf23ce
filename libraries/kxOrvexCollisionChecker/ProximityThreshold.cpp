/*
 * Turns safety distances, given as one number, one point or a list of either, into zones sorted
 * from the outside in. The public Create overloads widen numbers to points and number the list
 * entries, then the Impl validates, sorts and drops zeros. The finished object has no method that
 * changes its zones.
 */
#include "kxOrvexCollisionChecker/ProximityThreshold.h"

#include "misc/errors/kxException.h"

#include <algorithm>
#include <cmath>

using Limits = cadcam::kxTPoint3d<double>;

class ProximityThresholdFactory::ProximityThresholdImpl : public ProximityThreshold
{
public:
    static misc::kxAutoPointer<ProximityThreshold> Create(const std::vector<ProximityZone>& zones)
    {
        ProximityThresholdImpl threshold;
        for (const ProximityZone& zone : zones)
            threshold.Insert(zone);
        if (threshold.m_zones.empty())
            return nullptr;
        // Reached with at least one zone, which GetOutermostLimits relies on when it takes
        // front().
        return misc::kxAutoPointer<ProximityThreshold>(new ProximityThresholdImpl(std::move(threshold)));
    }

    std::vector<Limits> GetZoneMargins(const double& offset) const override
    {
        const double extra = offset > 0 ? offset : 0;
        std::vector<Limits> margins;
        // Half each, because both objects grow: limits of 4 with an offset of 1 give (4 + 1) / 2 =
        // 2.5 per object.
        for (const ProximityZone& zone : m_zones)
            margins.push_back((zone.limits + Limits(extra, extra, extra)) / 2);
        return margins;
    }

    ProximityZone GetZone(const std::size_t& index) const override
    {
        if (index >= m_zones.size())
            throw misc::kxException(0, L"Index exceeds proximity threshold size");
        return m_zones[index];
    }

    Limits GetOutermostLimits() const override { return m_zones.front().limits; }

private:
    /// Zones that don't enclose one another have no order, so this is no job for a set.
    void Insert(const ProximityZone& zone)
    {
        // NaN fails every comparison and so ends here as well.
        if (!EnclosesLimits(zone.limits, {}))
            throw misc::kxException(0, L"Negative proximity thresholds are not allowed!");
        // Infinity passes the test above and is caught here, as is a finite value whose square
        // overflows, such as 1e200.
        if (!std::isfinite(zone.limits.SquaredLength()))
            throw misc::kxException(0, L"Proximity thresholds must be finite");
        if (zone.limits.IsZero())
            return;
        const auto isEnclosed = [&](const ProximityZone& other) { return EnclosesLimits(zone.limits, other.limits); };
        // Goes before the first zone it encloses, or to the end: 2, 5, 3 grow into 2, then 5 2,
        // then 5 3 2.
        m_zones.insert(std::ranges::find_if(m_zones, isEnclosed), zone);
    }

    std::vector<ProximityZone> m_zones;
};

misc::kxAutoPointer<ProximityThreshold> ProximityThresholdFactory::Create(const double& value)
{
    return Create(Limits(value, value, value));
}

misc::kxAutoPointer<ProximityThreshold> ProximityThresholdFactory::Create(const Limits& limits)
{
    return ProximityThresholdImpl::Create({ProximityZone{limits}});
}

misc::kxAutoPointer<ProximityThreshold> ProximityThresholdFactory::Create(const std::vector<double>& values)
{
    std::vector<Limits> limits;
    for (const double value : values)
        limits.emplace_back(value, value, value);
    return Create(limits);
}

misc::kxAutoPointer<ProximityThreshold> ProximityThresholdFactory::Create(const std::vector<Limits>& limits)
{
    std::vector<ProximityZone> zones;
    // Numbered before zeros are dropped and zones sorted, so that zoneIdx stays the caller's
    // position: {0, 5} leaves a single zone with index 1.
    for (const Limits& next : limits)
        zones.push_back({next, static_cast<int>(zones.size())});
    return ProximityThresholdImpl::Create(zones);
}
