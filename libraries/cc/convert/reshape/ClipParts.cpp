/*
 * Cuts the primitives of a tool to a range of heights and moves what is left. ClipParts builds a
 * new part from each old one by sending its primitives through a kxToolPrimitiveClippingFactory,
 * whose visits append to the stack that takes the old one's place. The range is given in heights
 * before the shift, so each visit cuts first and shifts only what it puts out.
 */
#include "cc/convert/reshape/ClipParts.h"

#include "cc/convert/tool/kxCollTool.h"
#include "cc/primitives/shapes/CollisionHollowGeometry.h"
#include "cc/primitives/shapes/OffsetMode.h"
#include "cc/primitives/shapes/kxCollLens.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

constexpr double equalHeights = 1e-12;
constexpr double smallestHeight = 2e-9;

} // namespace

void ClipParts(std::span<kxCollToolPart* const> parts, double shift, double lower, double upper)
{
    if (shift == 0.0 && lower == -kxCollTool::unclipped && upper == kxCollTool::unclipped)
        return;
    if (!std::isfinite(shift) || std::isnan(lower) || std::isnan(upper))
        throw misc::kxException(0, L"Invalid clipping range");
    for (kxCollToolPart* part : parts)
    {
        // The part is replaced only when its copy is complete. If a primitive throws, this part
        // stays as it was, but those before it are clipped already.
        kxCollToolPart clipped(part->tolerance, part->active);
        for (const kxPrimitiveVector& vector : part->vectors)
        {
            kxPrimitiveVector result(part->tolerance);
            kxToolPrimitiveClippingFactory factory(result, shift, lower, upper);
            if (upper - equalHeights > lower)
                for (const auto& primitive : vector)
                    primitive->Accept(factory);
            clipped.Append(std::move(result));
        }
        *part = std::move(clipped);
    }
}

bool kxToolPrimitiveClippingFactory::KeepsAll(double bottom, double top) const
{
    return m_lower <= bottom + equalHeights && m_upper >= top - equalHeights;
}

void kxToolPrimitiveClippingFactory::VisitConic(const kxCollConicGeo& conic)
{
    const StandingCone& cone = conic.GetSolid();
    const double bottom = std::max(cone.bottom, m_lower);
    const double top = std::min(cone.top, m_upper);
    const double narrowest = std::min(cone.bottomRadius, cone.topRadius); // rounding mustn't make a tip any sharper
    if (top - bottom > smallestHeight)
        m_output.AddCone(std::max(cone.GetRadiusAt(bottom), narrowest), std::max(cone.GetRadiusAt(top), narrowest),
                         top - bottom, bottom + m_shift, conic.GetMode());
}

void kxToolPrimitiveClippingFactory::VisitRound(const RoundPiece& piece)
{
    RoundPiece band = piece;
    // Cuts count from the position of the piece: with a position of 10, cuts from 0 to 4 and a
    // lower limit of 11, the new ones go from 1 to 4.
    band.cuts.lower = std::max(piece.cuts.lower, m_lower - piece.position);
    band.cuts.upper = std::min(piece.cuts.upper, m_upper - piece.position);
    if (!piece.isTruncated || !piece.IsBarrel())
        band.cuts.mode = OffsetMode::FreeEnds;
    band.isTruncated = piece.isTruncated || !KeepsAll(piece.GetBottom(), piece.GetTop());
    band.position += m_shift;
    if (band.cuts.upper - band.cuts.lower > smallestHeight)
        band.AddTo(m_output);
}

void kxToolPrimitiveClippingFactory::Visit(const kxCollLens& lens)
{
    if (KeepsAll(lens.GetBottomHeight(), lens.GetTopHeight()))
        return AddLensAt(m_output, lens, lens.GetBottomHeight() + m_shift);
    // Each cap is cut on its own. One that lies wholly outside the range gets an upper cut below
    // its lower one, and VisitRound drops it.
    const auto [lower, upper] = GetCaps(lens);
    VisitRound(lower);
    VisitRound(upper);
}

void kxToolPrimitiveClippingFactory::Visit(const CollisionHollowGeometry& hollow)
{
    const std::size_t index = m_output.GetSize();
    VisitConic(hollow.GetOuter());
    // No outer cone was added, so there is nothing to hollow out.
    if (m_output.GetSize() == index)
        return;
    // Heights in the cavity start at its own bottom: if a hollow from 10 to 30 is cut to 15 to 25,
    // the cavity's radii are taken at 5 and 15.
    const double bottom = std::max(m_lower - hollow.GetBottomHeight(), 0.0);
    const double height = m_output[index].GetTopHeight() - m_output[index].GetBottomHeight();
    const CollisionInteriorGeometry& cavity = hollow.GetInterior();
    m_output.AddInteriorCone(cavity.GetRadiusAt(bottom), cavity.GetRadiusAt(std::min(bottom + height, cavity.height)),
                             height);
}

void kxToolPrimitiveClippingFactory::Visit(const kxCollMesh&)
{
    throw misc::kxException(0, L"cc::kxToolPrimitiveClippingFactory::Visit: not implemented yet");
}

} // namespace cc
