#pragma once

#include "cadcam/geometry/algebra/kxTPoint3d.h"
#include "misc/memory/kxAutoPointer.h"

#include <vector>

/// One safety distance of a pair.
struct ProximityZone
{
    cadcam::kxTPoint3d<double> limits; ///< along x, y and z
    int zoneIdx = -1;                  ///< its place in the pair's list; -1 for the checker's own distance
};

/// How near the two objects of a pair may come before the host is warned: one or more zones, the outermost first.
class ProximityThreshold
{
public:
    virtual ~ProximityThreshold() = default;

    /// For each zone, how much both objects must grow to touch at its limits. A positive offset widens the zones.
    virtual std::vector<cadcam::kxTPoint3d<double>> GetZoneMargins(const double& offset) const = 0;
    /// misc::kxException for an index outside.
    virtual ProximityZone GetZone(const std::size_t& index) const = 0;
    virtual cadcam::kxTPoint3d<double> GetOutermostLimits() const = 0;
};

/// A distance of 0 gives no zone, and without zones the pointer is empty. A distance that is negative or not finite
/// throws misc::kxException.
class ProximityThresholdFactory
{
public:
    static misc::kxAutoPointer<ProximityThreshold> Create(const double& value);
    static misc::kxAutoPointer<ProximityThreshold> Create(const cadcam::kxTPoint3d<double>& limits);
    static misc::kxAutoPointer<ProximityThreshold> Create(const std::vector<double>& values);
    static misc::kxAutoPointer<ProximityThreshold> Create(const std::vector<cadcam::kxTPoint3d<double>>& limits);

private:
    class ProximityThresholdImpl;
};

/// Whether the first limits are at least the second along every axis.
inline bool EnclosesLimits(const cadcam::kxTPoint3d<double>& outer, const cadcam::kxTPoint3d<double>& inner)
{
    return outer.x >= inner.x && outer.y >= inner.y && outer.z >= inner.z;
}
