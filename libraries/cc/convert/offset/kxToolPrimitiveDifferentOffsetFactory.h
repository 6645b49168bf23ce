#pragma once

#include "cc/convert/describe/PrimitiveFamilyVisitor.h"

namespace cc
{

/// Offsets primitives in one direction only: away from the axis, or downwards. Every primitive that accepts this
/// visitor leaves what it becomes in the output; without any offset, a copy.
///
/// Throws misc::kxException for hollow and mesh primitives, and for barrels other than the advanced ones.
class kxToolPrimitiveDifferentOffsetFactory : public PrimitiveFamilyVisitor
{
public:
    /// Throws misc::kxException when both offsets are given.
    kxToolPrimitiveDifferentOffsetFactory(kxPrimitiveVector& output, double radialOffset, double axialOffset);

    using PrimitiveFamilyVisitor::Visit;
    void Visit(const kxCollLens& lens) override;
    void Visit(const CollisionHollowGeometry& hollow) override;
    void Visit(const kxCollMesh& mesh) override;
    void Visit(const kxCollPrimitiveGeo& primitive) override;

private:
    void VisitConic(const kxCollConicGeo& conic) override;
    void VisitRound(const RoundPiece& piece) override;

    /// What a section covers while it is lowered.
    void AddSweptDisc(double radius, double height, std::uint32_t mode);

    kxPrimitiveVector& m_output;
    double m_radial; ///< at least one of the two is 0
    double m_axial;
};

} // namespace cc
