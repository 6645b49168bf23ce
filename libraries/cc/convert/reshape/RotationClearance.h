#pragma once

#include "cadcam/contours/pieces/kxUpperEnvelope.h"
#include "cadcam/geometry/algebra/kxTPoint2d.h"
#include "cc/convert/describe/PrimitiveFamilyVisitor.h"
#include "cc/convert/tool/kxCollToolPart.h"

#include <span>

namespace cc
{

/// Widens a tool for a tilt: its profile leans outwards by the angle, in degrees, about a point near the tip, and is
/// revolved anew. Lenses stay as they are, and vectors of which nothing is left go. Throws misc::kxException for mesh
/// primitives.
void RotationClearance(std::span<kxCollToolPart* const> parts, double angle);

/// Does that for the primitives of one stack.
class kxToolPrimitiveClearanceFactory : public PrimitiveFamilyVisitor
{
public:
    kxToolPrimitiveClearanceFactory(kxPrimitiveVector& output, double centreHeight, double centreRadius, double angle);

    /// After the last primitive: a cone for each tilted top face that stands out from all else.
    void AddRoofCones();

    using PrimitiveFamilyVisitor::Visit;
    void Visit(const kxCollLens& lens) override;
    void Visit(const CollisionHollowGeometry& hollow) override;
    void Visit(const kxCollMesh& mesh) override;
    void Visit(const kxCollPrimitiveGeo&) override {}

private:
    using Point = cadcam::kxTPoint2d<double>; ///< distance from the axis and height

    void VisitConic(const kxCollConicGeo& conic) override;
    void VisitRound(const RoundPiece& piece) override;

    /// With a negative sense the other way.
    Point Tilt(const Point& point, double sense = 1.0) const;
    /// Both take points that aren't tilted yet.
    void RecordSide(const Point& lower, const Point& upper);
    void RecordTop(const Point& edge);

    kxPrimitiveVector& m_output;
    Point m_centre;
    double m_cosine;
    double m_sine;
    cadcam::kxUpperEnvelope<double> m_envelope; ///< the radius over the height; only top faces have ids
    std::int64_t m_topLineCount = 0;
};

} // namespace cc
