#pragma once

#include "cc/convert/describe/PrimitiveFamilyVisitor.h"
#include "cc/convert/tool/kxCollToolPart.h"

#include <span>

namespace cc
{

/// Cuts parts to the heights from lower to upper, and raises what is left by the shift. Does nothing for the shift 0
/// and the range from -1e308 to 1e308. Throws misc::kxException for mesh primitives.
void ClipParts(std::span<kxCollToolPart* const> parts, double shift, double lower, double upper);

/// Does that for every primitive that accepts it. Round ones that are cut become truncated ones.
class kxToolPrimitiveClippingFactory : public PrimitiveFamilyVisitor
{
public:
    kxToolPrimitiveClippingFactory(kxPrimitiveVector& output, double shift, double lower, double upper)
        : m_output(output), m_shift(shift), m_lower(lower), m_upper(upper)
    {
    }

    using PrimitiveFamilyVisitor::Visit;
    void Visit(const kxCollLens& lens) override;
    void Visit(const CollisionHollowGeometry& hollow) override;
    void Visit(const kxCollMesh& mesh) override;
    void Visit(const kxCollPrimitiveGeo&) override {}

private:
    void VisitConic(const kxCollConicGeo& conic) override;
    void VisitRound(const RoundPiece& piece) override;

    bool KeepsAll(double bottom, double top) const;

    kxPrimitiveVector& m_output;
    double m_shift;
    double m_lower;
    double m_upper;
};

} // namespace cc
