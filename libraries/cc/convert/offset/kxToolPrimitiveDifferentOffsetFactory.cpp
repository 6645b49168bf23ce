/*
 * Moves tool primitives either away from the axis or along it and writes the outcome straight to
 * the output list. The constructor fixes both offsets and lets at most one differ from 0, so the
 * visiting methods apply both terms without asking which one is meant. Lowering a shape as a whole
 * would uncover the space under its old top, so AddSweptDisc fills that with a cylinder.
 */
#include "cc/convert/offset/kxToolPrimitiveDifferentOffsetFactory.h"

#include "cc/primitives/shapes/OffsetMode.h"
#include "cc/primitives/shapes/kxCollConicGeo.h"
#include "cc/primitives/shapes/kxCollLens.h"

#include <cmath>

namespace cc
{

namespace
{

constexpr double smallestOffset = 1e-12;

// Rounding leftovers up to 1e-12 become exactly 0, so the comparisons with 0.0 further down can be
// exact.
double DropTiny(double offset)
{
    return std::abs(offset) <= smallestOffset ? 0.0 : offset;
}

[[noreturn]] void Refuse()
{
    throw misc::kxException(0, L"Not supported now");
}

} // namespace

kxToolPrimitiveDifferentOffsetFactory::kxToolPrimitiveDifferentOffsetFactory(kxPrimitiveVector& output,
                                                                             double radialOffset, double axialOffset)
    : m_output(output), m_radial(DropTiny(radialOffset)), m_axial(DropTiny(axialOffset))
{
    if (m_radial != 0.0 && m_axial != 0.0)
        throw misc::kxException(0, L"Don't support simultaneous XY and Z offsets.");
}

// The cylinder spans the lowered and the old height: a disc at 10 that is lowered by 2 fills 8 to
// 10. Radial and upward moves add nothing.
void kxToolPrimitiveDifferentOffsetFactory::AddSweptDisc(double radius, double height, std::uint32_t mode)
{
    if (m_axial > 0.0)
        m_output.AddCylinder(radius, m_axial, height - m_axial, mode);
}

void kxToolPrimitiveDifferentOffsetFactory::VisitConic(const kxCollConicGeo& conic)
{
    const auto& [bottom, top, bottomRadius, topRadius] = conic.GetSolid();
    if (bottomRadius == topRadius)
    {
        // The top stays and only the bottom moves: a cylinder from 0 to 10 becomes -2 to 10 with
        // an axial offset of 2, and 2 to 10 with -2.
        if (conic.GetHeight() + m_axial > 0.0)
            m_output.AddCylinder(bottomRadius + m_radial, conic.GetHeight() + m_axial, bottom - m_axial,
                                 conic.GetMode());
        return;
    }
    // Stretching a cone would change its slope, so it is lowered whole and the swept disc fills up
    // to the old top.
    m_output.AddCone(bottomRadius + m_radial, topRadius + m_radial, conic.GetHeight(), bottom - m_axial,
                     conic.GetMode());
    AddSweptDisc(topRadius, top, conic.GetMode());
}

void kxToolPrimitiveDifferentOffsetFactory::VisitRound(const RoundPiece& piece)
{
    using enum RoundPiece::Kind;
    const bool isCopy = m_radial == 0.0 && m_axial == 0.0;
    if (piece.kind == Barrel && (piece.isTruncated || !isCopy))
        Refuse();

    RoundPiece moved = piece;
    moved.profile.centerRadius += m_radial;
    moved.position -= m_axial;
    if (piece.profile.arcRadius > smallestOffset || m_radial == 0.0)
        moved.AddTo(m_output);

    // A radial offset takes the ball's arc centre off the axis, which leaves a core as wide as the
    // offset open; the cylinder fills it.
    const bool isBall = piece.kind == Sphere && !piece.isTruncated;
    if (isBall && m_radial > 0.0)
        m_output.AddCylinder(m_radial, piece.profile.arcRadius, piece.position, OffsetMode::RoundBottom);
    if (isBall)
        AddSweptDisc(piece.profile.arcRadius, piece.GetCenterHeight(), OffsetMode::RoundBottom);
    if (piece.isTruncated || piece.IsBarrel())
        AddSweptDisc(piece.GetRadiusAt(piece.GetTop()), piece.GetTop(), OffsetMode::CoveredEnds);
}

void kxToolPrimitiveDifferentOffsetFactory::Visit(const kxCollLens& lens)
{
    // The lens is swept with its full radius at half its height.
    AddSweptDisc(lens.GetRadius(), lens.GetBottomHeight() + 0.5 * lens.GetHeight(), OffsetMode::CoveredEnds);
    m_output.AddLens(lens.GetDiameter() + 2.0 * m_radial, lens.GetProfileRadius(), lens.GetBottomHeight() - m_axial,
                     lens.GetMode(), lens.GetFlatnessRadius() + m_radial, lens.GetRadiusReserve(),
                     lens.GetShrinkLimit());
}

void kxToolPrimitiveDifferentOffsetFactory::Visit(const CollisionHollowGeometry&)
{
    Refuse();
}

void kxToolPrimitiveDifferentOffsetFactory::Visit(const kxCollMesh&)
{
    throw misc::kxException(0, L"cc::kxToolPrimitiveOffsetFactory::Visit: not implemented yet");
}

void kxToolPrimitiveDifferentOffsetFactory::Visit(const kxCollPrimitiveGeo&)
{
    Refuse();
}

} // namespace cc
