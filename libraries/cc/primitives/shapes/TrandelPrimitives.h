/*
 * Gives cylinders and cones a variant whose tests at rest are those of kxCollAnalyticGeo, which
 * ask the kernel shape. Only the two hooks for rest are replaced; everything else comes from the
 * ordinary primitive.
 */
#pragma once

#include "cc/primitives/shapes/kxCollCone.h"
#include "cc/primitives/shapes/kxCollCylinder.h"

namespace cc
{

/// Cylinders and cones that leave checks at rest to the exact kernel too.
class kxCollCylinderTrandel : public kxCollKind<kxCollCylinderTrandel, kxCollCylinder>
{
public:
    static constexpr const wchar_t* className = L"kxCollCylinderTrandel";

    using kxCollKind::kxCollKind;
    explicit kxCollCylinderTrandel(const kxCollCylinder& cylinder) : kxCollKind(cylinder) {}

protected:
    // The qualified name calls the base version directly. An unqualified call would come back here
    // and never end.
    bool ContainsPoint(const Point& point) const override { return kxCollAnalyticGeo::ContainsPoint(point); }
    bool TouchesTriangle(const collTri& triangle) const override
    {
        return kxCollAnalyticGeo::TouchesTriangle(triangle);
    }
};

class kxCollConeTrandel : public kxCollKind<kxCollConeTrandel, kxCollCone>
{
public:
    static constexpr const wchar_t* className = L"kxCollConeTrandel";

    using kxCollKind::kxCollKind;
    // Explicit, so an ordinary cone doesn't turn into this kind unnoticed.
    explicit kxCollConeTrandel(const kxCollCone& cone) : kxCollKind(cone) {}

protected:
    bool ContainsPoint(const Point& point) const override { return kxCollAnalyticGeo::ContainsPoint(point); }
    bool TouchesTriangle(const collTri& triangle) const override
    {
        return kxCollAnalyticGeo::TouchesTriangle(triangle);
    }
};

} // namespace cc
