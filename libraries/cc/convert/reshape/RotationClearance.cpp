/*
 * Replaces each stack of a tool by one that holds its outline when tilted by an angle. A first
 * pass over all parts finds the common centre, before any part is changed. Then a factory for each
 * stack turns points of radius and height about that centre, adds the tilted primitives, and
 * records their sides and tops in an envelope. When the whole stack is through, AddRoofCones fills
 * in the tops that still show between the primitives.
 */
#include "cc/convert/reshape/RotationClearance.h"

#include "cc/convert/reshape/kxToolRotationCenterFinder.h"
#include "cc/primitives/shapes/CollisionHollowGeometry.h"
#include "cc/primitives/shapes/OffsetMode.h"
#include "cc/primitives/shapes/kxCollLens.h"
#include "misc/math/FastTrigonometry.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

namespace cc
{

namespace
{

// In degrees, as the angle is compared before it is converted.
constexpr double smallestAngle = 1e-12;
constexpr double smallestHeight = 1e-9;
constexpr double smallestRadius = 1e-6;
constexpr double radiansPerDegree = std::numbers::pi / 180.0;

} // namespace

void RotationClearance(std::span<kxCollToolPart* const> parts, double angle)
{
    if (std::abs(angle) <= smallestAngle)
        return;
    kxToolRotationCenterFinder finder;
    for (const kxCollToolPart* part : parts)
        for (const kxPrimitiveVector& vector : part->vectors)
            for (const auto& primitive : vector)
                primitive->Accept(finder);
    if (!finder.IsFound())
        return;

    for (kxCollToolPart* part : parts)
    {
        kxCollToolPart tilted(part->tolerance, part->active);
        for (const kxPrimitiveVector& vector : part->vectors)
        {
            kxPrimitiveVector result(vector.GetTolerance());
            kxToolPrimitiveClearanceFactory factory(result, finder.GetCentreHeight(), finder.GetCentreRadius(), angle);
            for (const auto& primitive : vector)
                primitive->Accept(factory);
            // Has to wait for the last primitive of the stack, since any of them may hide the top
            // of another, and has to come before the result is moved away.
            factory.AddRoofCones();
            tilted.Append(std::move(result));
        }
        *part = std::move(tilted);
    }
}

kxToolPrimitiveClearanceFactory::kxToolPrimitiveClearanceFactory(kxPrimitiveVector& output, double centreHeight,
                                                                 double centreRadius, double angle)
    : m_output(output), m_centre(centreRadius, centreHeight), m_cosine(mathdef::FastCos(angle * radiansPerDegree)),
      m_sine(mathdef::FastSin(angle * radiansPerDegree))
{
    if (!std::isfinite(angle))
        throw misc::kxException(0, L"Invalid rotation angle");
}

auto kxToolPrimitiveClearanceFactory::Tilt(const Point& point, double sense) const -> Point
{
    // With a sense of 1, what is above the centre moves outwards and what is outside it moves
    // down: at 30 degrees, an arm of (2, 10) becomes about (6.73, 7.66). With -1, as for cavities,
    // it becomes (-3.27, 9.66).
    const Point arm = point - m_centre;
    return m_centre + Point(m_cosine * arm.x + sense * m_sine * arm.y, m_cosine * arm.y - sense * m_sine * arm.x);
}

void kxToolPrimitiveClearanceFactory::RecordSide(const Point& lower, const Point& upper)
{
    const Point from = Tilt(lower);
    const Point to = Tilt(upper);
    // The envelope holds radii over heights, so the coordinates change places.
    m_envelope.AddSegment(from.y, from.x, to.y, to.x);
}

void kxToolPrimitiveClearanceFactory::RecordTop(const Point& edge)
{
    // A flat top turns into a slope that rises towards the axis: at 30 degrees, one of radius 10
    // ends 5 higher and about 8.66 further in. Its number lets AddRoofCones put its pieces
    // together again.
    const Point from = Tilt(edge);
    const Point to = Tilt({0.0, edge.y});
    m_envelope.AddSegment(from.y, from.x, to.y, to.x, m_topLineCount++);
}

void kxToolPrimitiveClearanceFactory::VisitConic(const kxCollConicGeo& conic)
{
    const Point lower(conic.GetBottomRadius(), conic.GetBottomHeight());
    const Point upper(conic.GetTopRadius(), conic.GetTopHeight());
    const Point from = Tilt(lower);
    const Point to = Tilt(upper);
    // A flat cone may turn over: if its radius grows from 2 to 10 over a height of 2, its upper
    // edge ends about 2.27 below the lower one at 30 degrees. Then only its top can still show.
    if (to.y - from.y > smallestHeight)
    {
        m_output.AddCone(std::max(from.x, smallestRadius), std::max(to.x, smallestRadius), to.y - from.y, from.y,
                         conic.GetMode());
        RecordSide(lower, upper);
    }
    RecordTop(upper);
}

/// The arc moves with its centre. Of a band only what still faces outwards remains.
void kxToolPrimitiveClearanceFactory::VisitRound(const RoundPiece& piece)
{
    const double radius = piece.profile.arcRadius;
    const Point center = Tilt({piece.profile.centerRadius, piece.GetCenterHeight()});
    const Point lower(piece.GetRadiusAt(piece.GetBottom()), piece.GetBottom());
    const Point upper(piece.GetRadiusAt(piece.GetTop()), piece.GetTop());
    if (!piece.isTruncated && !piece.IsBarrel())
    {
        // A ball on the axis holds one whose centre has passed it.
        m_output.AddTorus(std::max(center.x, 0.0) + radius, radius, center.y - radius);
        if (piece.kind == RoundPiece::Kind::Sphere)
            return;
        RecordSide(lower, upper);
        return RecordTop(upper);
    }

    // How far from its centre's height the arc stays outside the axis: 4 for a radius of 5 and a
    // centre at -3. If all of it has passed the axis, both rises come out equal and no band is
    // added.
    const double reach =
        center.x < 0.0 ? std::sqrt(std::max((radius + center.x) * (radius - center.x), 0.0)) - smallestHeight : radius;
    const auto getRise = [&](const Point& end)
    {
        // An end that has turned inwards past the centre is replaced by the highest or lowest
        // point of the arc.
        const Point arm = Tilt(end) - center;
        return std::max(std::min(arm.x >= 0.0 ? arm.y : std::copysign(radius, arm.y), reach), -reach);
    };
    const double from = getRise(lower);
    const double to = getRise(upper);
    if (to - from > smallestHeight)
    {
        // With a radius of 5 and rises from -2 to 3, a barrel begins 2 below the centre and is cut
        // from 0 to 5, while other bands begin 5 below it and are cut from 3 to 8.
        const double below = piece.IsBarrel() ? -from : radius; // the centre, the whole solid begins
        const ArcProfile profile = {piece.IsBarrel() ? to - from : 2.0 * radius, radius, center.x, below};
        RoundPiece{
            piece.kind, piece.isTruncated, profile, center.y - below, {below + from, below + to, piece.cuts.mode}}
            .AddTo(m_output);
        RecordSide(lower, upper);
    }
    RecordTop(upper);
}

void kxToolPrimitiveClearanceFactory::Visit(const kxCollLens& lens)
{
    AddLensAt(m_output, lens, lens.GetBottomHeight());
}

/// The wall of the cavity leans inwards. One that would reach the axis is filled.
void kxToolPrimitiveClearanceFactory::Visit(const CollisionHollowGeometry& hollow)
{
    const std::size_t index = m_output.GetSize();
    VisitConic(hollow.GetOuter());
    const double bottomRadius = Tilt({hollow.GetInterior().bottomRadius, hollow.GetBottomHeight()}, -1.0).x;
    const double topRadius = Tilt({hollow.GetInterior().topRadius, hollow.GetTopHeight()}, -1.0).x;
    if (m_output.GetSize() == index || std::min(bottomRadius, topRadius) <= smallestRadius)
        return;
    // The cavity must not get wider than the tilted cone around it, and takes over its new height.
    const kxCollPrimitiveGeo& outer = m_output[index];
    m_output.AddInteriorCone(std::min(bottomRadius, outer.GetBottomRadius()), std::min(topRadius, outer.GetTopRadius()),
                             outer.GetTopHeight() - outer.GetBottomHeight());
}

void kxToolPrimitiveClearanceFactory::Visit(const kxCollMesh&)
{
    throw misc::kxException(0, L"cc::kxToolPrimitiveClearanceFactory::Visit: not implemented yet");
}

void kxToolPrimitiveClearanceFactory::AddRoofCones()
{
    std::map<std::int64_t, StandingCone> roofs;
    for (const auto& piece : m_envelope.GetPieces())
        if (piece.id >= 0 && piece.x1 - piece.x0 > smallestHeight)
        {
            // Others may hide the middle of a top. Its pieces lie on one line, so a single cone
            // spans them all: 4 to 5 and 6 to 7 become 4 to 7. This needs the pieces in ascending
            // order, as the first sets the bottom and the last the top.
            StandingCone& roof = roofs.try_emplace(piece.id, StandingCone{piece.x0, 0.0, piece.y0, 0.0}).first->second;
            roof.top = piece.x1;
            roof.topRadius = piece.y1;
        }
    for (const auto& [id, roof] : roofs)
        m_output.AddCone(std::max(roof.bottomRadius, smallestRadius), std::max(roof.topRadius, smallestRadius),
                         roof.top - roof.bottom, roof.bottom, OffsetMode::CoveredEnds);
}

} // namespace cc
