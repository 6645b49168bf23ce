#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/mesh/kxTMesh.h"

#include <list>

namespace cadcam
{

/// What is used here of the object of the sibling simulation library. That library is loaded at run time, and exports
///
///     std::uint32_t GetVolumexVersion();
///     kxVolumex* CreateVolumex();
///     kxVolumex* CreateVolumexDebug(void* argument);
///     void FreeVolumex(kxVolumex* object);
///
/// What the numbers of its options mean is its own affair.
class kxVolumex
{
public:
    using Point = kxTPoint3d<float>;
    using Pieces = std::list<kx2dContour<float>>;

    virtual void SetModelOption(std::int32_t option) = 0;
    virtual void SetTolerance(float tolerance) = 0;
    virtual void SetMesh(misc::kxAutoPointer<kxTMesh<float>> mesh, float value, const Point& first,
                         const Point& second) = 0;
    /// Only what lies in the box counts.
    virtual void SetBox(bool isUsed, const Point& lower, const Point& upper) = 0;
    virtual void SetFirstProfileOption(std::int32_t option) = 0;
    virtual void SetSecondProfileOption(std::int32_t option) = 0;
    /// Closed contours that together cover the mesh turned about z: x is the HEIGHT here, y the radius.
    virtual misc::kxAutoPointer<Pieces> GetRotationalProfile(float tolerance) = 0;
    virtual void SetStartOption(std::int32_t option) = 0;

protected:
    ~kxVolumex() = default;
};

} // namespace cadcam
