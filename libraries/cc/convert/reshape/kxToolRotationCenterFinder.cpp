/*
 * Each visit reduces a primitive to its bottom height and a candidate centre, and Offer keeps the
 * candidate with the lowest bottom.
 */
#include "cc/convert/reshape/kxToolRotationCenterFinder.h"

#include "cc/primitives/shapes/CollisionHollowGeometry.h"

namespace cc
{

void kxToolRotationCenterFinder::Offer(double bottom, double radius, double height)
{
    // Only a strictly higher bottom is turned away. With bottoms 2, 0 and 0 in turn, the third
    // call still replaces the second.
    if (m_found && bottom > m_lowestBottom)
        return;
    m_found = true;
    m_lowestBottom = bottom;
    m_centreRadius = radius;
    m_centreHeight = height;
}

void kxToolRotationCenterFinder::VisitConic(const kxCollConicGeo& conic)
{
    Offer(conic.GetBottomHeight(), conic.GetBottomRadius(), conic.GetBottomHeight());
}

void kxToolRotationCenterFinder::VisitRound(const RoundPiece& piece)
{
    if (piece.IsBarrel())
        Offer(piece.GetBottom(), piece.GetRadiusAt(piece.GetBottom()), piece.position);
    else
        Offer(piece.GetBottom(), piece.profile.centerRadius, piece.GetCenterHeight());
}

void kxToolRotationCenterFinder::Visit(const CollisionHollowGeometry& hollow)
{
    // The outer cone alone decides; the inner side has no say in the centre.
    VisitConic(hollow.GetOuter());
}

void kxToolRotationCenterFinder::Visit(const kxCollMesh&)
{
    throw misc::kxException(0, L"cc::kxToolRotationCenterFinder::Visit: not implemented yet");
}

} // namespace cc
