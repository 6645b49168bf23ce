#pragma once

#include "cc/convert/describe/PrimitiveFamilyVisitor.h"

namespace cc
{

/// Finds the point of a tool's profile about which it is thought to tilt. That belongs to the lowest primitive that
/// accepts this visitor, the last of equals: the edge of a flat bottom, or the centre of a rounded corner. Lenses don't
/// count. Throws misc::kxException for mesh primitives.
class kxToolRotationCenterFinder : public PrimitiveFamilyVisitor
{
public:
    bool IsFound() const { return m_found; }
    double GetCentreRadius() const { return m_centreRadius; }
    double GetCentreHeight() const { return m_centreHeight; }

    using PrimitiveFamilyVisitor::Visit;
    void Visit(const kxCollLens&) override {}
    void Visit(const CollisionHollowGeometry& hollow) override;
    void Visit(const kxCollMesh& mesh) override;
    void Visit(const kxCollPrimitiveGeo&) override {}

private:
    void VisitConic(const kxCollConicGeo& conic) override;
    void VisitRound(const RoundPiece& piece) override;
    void Offer(double bottom, double radius, double height);

    bool m_found = false;
    double m_centreHeight = 0.0;
    double m_centreRadius = 0.0;
    double m_lowestBottom = 0.0;
};

} // namespace cc
