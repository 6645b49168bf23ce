#pragma once

#include "cc/primitives/shapes/CollisionInteriorGeometry.h"
#include "cc/primitives/shapes/kxCollConicGeo.h"

namespace cc
{

/// A cylinder or cone with a cavity along its axis that is open at both ends. What lies within the cavity doesn't
/// collide.
class CollisionHollowGeometry : public kxCollPrimitiveGeo
{
public:
    /// Clones the outer piece. Throws CollCoreException when that is no cylinder or cone, and for a cavity of another
    /// height, one that is wider than the piece at an end, or one that comes to a point.
    CollisionHollowGeometry(const kxCollPrimitiveGeo& outer, const CollisionInteriorGeometry& interior);
    CollisionHollowGeometry(const CollisionHollowGeometry& other);
    CollisionHollowGeometry& operator=(CollisionHollowGeometry other) noexcept;

    const kxCollConicGeo& GetOuter() const { return *m_outer; }
    const CollisionInteriorGeometry& GetInterior() const { return m_interior; }

    void Accept(kxCollPrimitiveGeoConstVisitor& visitor) const override { visitor.Visit(*this); }
    void Accept(kxCollPrimitiveGeoVisitor& visitor) override { visitor.Visit(*this); }
    std::unique_ptr<kxCollPrimitiveGeo> Clone() const override
    {
        return std::make_unique<CollisionHollowGeometry>(*this);
    }

    void SetMotion(const kxFrameMove& move) override { m_outer->SetMotion(move); }
    void SetPosition(const kxFrame& frame) override { m_outer->SetPosition(frame); }
    const kxFrameMove& GetMotion() const override { return m_outer->GetMotion(); }
    const kxFrame& GetPosition() const override { return m_outer->GetPosition(); }
    bool IsMoving() const override { return m_outer->IsMoving(); }

    double GetEnclosingRadius() const override { return m_outer->GetEnclosingRadius(); }
    double GetBottomHeight() const override { return m_outer->GetBottomHeight(); }
    double GetTopHeight() const override { return m_outer->GetTopHeight(); }
    double GetBottomRadius() const override { return m_outer->GetBottomRadius(); }
    double GetTopRadius() const override { return m_outer->GetTopRadius(); }
    const kxTolerance& GetTolerance() const override { return m_outer->GetTolerance(); }
    bool NeedsSubdivision(int minimumPieces = 0) const override { return m_outer->NeedsSubdivision(minimumPieces); }
    kxDynamicPosVector GetDynamicPositions(int minimumPieces = 0) const override
    {
        return m_outer->GetDynamicPositions(minimumPieces);
    }

    kxCheckRes CheckTriangleImpl(const collTri& triangle, double t0, double t1) const override;
    /// These throw misc::kxException: hollow pieces only know triangles.
    kxCheckRes CheckPointImpl(const Point& point, double t0, double t1) const override;
    kxCheckRes CheckLineImpl(const Point& start, const Point& end) const override;

private:
    /// At rest: whether the triangle keeps within the cavity or beyond its openings.
    bool Encloses(const collTri& triangle) const;

    std::unique_ptr<kxCollConicGeo> m_outer;
    CollisionInteriorGeometry m_interior;
    std::shared_ptr<const prof::Werkzeug> m_cavity; ///< never changes, so copies share it
};

} // namespace cc
