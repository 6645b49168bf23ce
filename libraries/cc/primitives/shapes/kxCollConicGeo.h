#pragma once

#include "cc/primitives/contact/StandingCone.h"
#include "cc/primitives/shapes/kxCollAnalyticGeo.h"

#include <cstdint>

namespace cc
{

/// What cylinders and cones have in common. Their bottom lies at the axial position.
class kxCollConicGeo : public kxCollAnalyticGeo
{
public:
    /// In the frame's coordinates.
    const StandingCone& GetSolid() const { return m_solid; }
    double GetBottomRadius() const override { return m_solid.bottomRadius; }
    double GetTopRadius() const override { return m_solid.topRadius; }
    double GetHeight() const { return m_solid.top - m_solid.bottom; }
    /// An OffsetMode.
    std::uint32_t GetMode() const { return m_mode; }

    /// Where the kernel fails along a move, a contact that CheckTriangleAnalytic finds stands. Otherwise the
    /// failure does, for that check can miss a shallow contact in a turn.
    kxCheckRes CheckTriangleImpl(const collTri& triangle, double t0, double t1) const override;
    /// The same check without the kernel. Along a move it takes much longer.
    kxCheckRes CheckTriangleAnalytic(const collTri& triangle, double t0 = 0.0, double t1 = 1.0) const;

protected:
    kxCollConicGeo(const StandingCone& solid, std::uint32_t mode, const kxTolerance& tolerance,
                   std::shared_ptr<const prof::Werkzeug> shape);

    bool ContainsPoint(const Point& point) const override;
    bool TouchesTriangle(const collTri& triangle) const override;

private:
    StandingCone m_solid;
    std::uint32_t m_mode;
};

} // namespace cc
