/*
 * Checks cones and cylinders with the kernel first and falls back on closed formulas for the same
 * solid. At rest the triangle is brought into the frame's coordinates; along a move it stays in
 * the world and the motion goes with it.
 */
#include "cc/primitives/shapes/kxCollConicGeo.h"

#include "cc/primitives/contact/ConeTriangleContact.h"

#include <algorithm>
#include <cmath>

namespace cc
{

// The end farther from the frame's origin sets the subdivision, as it swings widest in a turn: 10
// for heights from -2 to 10.
kxCollConicGeo::kxCollConicGeo(const StandingCone& solid, std::uint32_t mode, const kxTolerance& tolerance,
                               std::shared_ptr<const prof::Werkzeug> shape)
    : kxCollAnalyticGeo(solid.bottom, solid.top, tolerance, std::move(shape),
                        std::max(std::abs(solid.bottom), std::abs(solid.top))),
      m_solid(solid), m_mode(mode)
{
}

kxCheckRes kxCollConicGeo::CheckTriangleImpl(const collTri& triangle, double t0, double t1) const
{
    try
    {
        // The catch takes only CollCoreException, so kernel failures must be translated inside the
        // try.
        return TranslateKernelFailures([&] { return kxCollAnalyticGeo::CheckTriangleImpl(triangle, t0, t1); });
    }
    catch (const CollCoreException&)
    {
        if (IsMoving())
            if (kxCheckRes result = CheckTriangleAnalytic(triangle, t0, t1); result.collides)
                return result;
        throw;
    }
}

kxCheckRes kxCollConicGeo::CheckTriangleAnalytic(const collTri& triangle, double t0, double t1) const
{
    // The qualified call keeps to the closed form even if a derived kind overrides
    // TouchesTriangle.
    if (!IsMoving())
        return kxCheckRes::AtRest(!IsOutOfReach(triangle) && kxCollConicGeo::TouchesTriangle(triangle));
    return IsOutOfSweep(triangle) ? kxCheckRes() : FindConeTriangleContact(m_solid, GetMotion(), triangle, t0, t1);
}

bool kxCollConicGeo::ContainsPoint(const Point& point) const
{
    return m_solid.Contains(ToFrame(point));
}

bool kxCollConicGeo::TouchesTriangle(const collTri& triangle) const
{
    return m_solid.TouchesTriangle(ToFrame(triangle.GetVertex(0)), ToFrame(triangle.GetVertex(1)),
                                   ToFrame(triangle.GetVertex(2)));
}

} // namespace cc
