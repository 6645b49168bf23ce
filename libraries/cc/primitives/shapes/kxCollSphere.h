#pragma once

#include "cc/primitives/shapes/kxCollAnalyticGeo.h"

namespace cc
{

/// A solid ball on the axis. Its lowest point lies at the axial position.
class kxCollSphere : public kxCollKind<kxCollSphere>
{
public:
    static constexpr const wchar_t* className = L"kxCollSphere";

    /// A negative radius becomes 0. Throws CollCoreException for numbers that aren't finite.
    kxCollSphere(double axialPosition, double radius, const kxTolerance& tolerance);

    double GetBottomRadius() const override { return m_radius; }
    double GetTopRadius() const override { return m_radius; }
    double GetRadius() const { return m_radius; }
    /// At rest.
    Point GetCenter() const { return GetPosition().GetAxisPoint(GetBottomHeight() + m_radius); }

protected:
    bool ContainsPoint(const Point& point) const override;
    bool TouchesTriangle(const collTri& triangle) const override;

private:
    double m_radius;
};

} // namespace cc
