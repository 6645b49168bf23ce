/*
 * Answers whether a tool's primitives may reach into a ball by testing simple solids in their
 * place. FindBound turns a primitive into a frustum, a rounded disc or both, by heights along the
 * tool's axis; where there are both, IsNear needs both within reach. The resting class takes the
 * ball into the tool's frame, while the moving one lets it pass a tool with a fixed middle axis
 * and widens the solids for the lean. SetPrimitives and either SetFrame or PrepareMotion must come
 * before IsNear.
 */
#include "cc/operations/filters/CollDistApprox.h"

#include "cc/convert/describe/BoundingBoxFactory.h"
#include "cc/primitives/kxCollPrimitiveTypeTeller.h"
#include "cc/primitives/shapes/CollisionHollowGeometry.h"
#include "cc/primitives/shapes/kxCollMesh.h"
#include "cc/primitives/shapes/kxCollSphere.h"
#include "cc/primitives/shapes/kxCollTorus.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

using Point = kxFrame::Point;
using Box = cadcam::kx3dBoundingBox<double>;
using Frustum = PrimitiveBound::Frustum;
using RoundedDisc = PrimitiveBound::RoundedDisc;

/// More than rounding, and more than the gap that a primitive still takes for contact.
constexpr double allowance = 1e-6;

double Square(double value)
{
    return value * value;
}

PrimitiveBound GetConicBound(const kxCollConicGeo& conic)
{
    const StandingCone& solid = conic.GetSolid();
    const double widening = solid.topRadius - solid.bottomRadius;
    // The radius at a height means little where the side is all but level.
    constexpr double steepestSlope = 1e3;
    // A height of 0 fails this test too, so the division below never meets it. With height 10 and
    // radii of 5 below and 2 above the slope is -0.3. A refused cone becomes a cylinder of its
    // larger radius.
    if (!(std::abs(widening) < steepestSlope * conic.GetHeight()))
        return {Frustum{solid.bottom, solid.top, std::max(solid.bottomRadius, solid.topRadius), 0.0}, {}};
    return {Frustum{solid.bottom, solid.top, solid.bottomRadius, widening / conic.GetHeight()}, {}};
}

PrimitiveBound GetRoundBound(const kxCollPrimitiveGeo& primitive, const std::optional<RoundedDisc>& round = {})
{
    const double largestRadius = static_cast<const kxCollAnalyticGeo&>(primitive).GetLargestRadius();
    return {Frustum{primitive.GetBottomHeight(), primitive.GetTopHeight(), largestRadius, 0.0}, round};
}

std::optional<PrimitiveBound> FindBound(const kxCollPrimitiveGeo& primitive)
{
    using enum kxCollPrimitiveType;
    const double bottom = primitive.GetBottomHeight();
    switch (GetPrimitiveType(primitive))
    {
    case Cylinder:
    case Cone:
        return GetConicBound(static_cast<const kxCollConicGeo&>(primitive));
    case Hollow:
        return GetConicBound(static_cast<const CollisionHollowGeometry&>(primitive).GetOuter());
    case Sphere:
    {
        const double radius = static_cast<const kxCollSphere&>(primitive).GetRadius();
        return PrimitiveBound{{}, RoundedDisc{bottom + radius, 0.0, radius}};
    }
    case Torus:
    {
        const auto& torus = static_cast<const kxCollTorus&>(primitive);
        // With major radius 4, minor radius 1 and bottom 0 this gives a disc of radius 4 at height
        // 1, rounded by 1: it spans the heights 0 to 2 and reaches out to radius 5.
        const double corner = torus.GetMinorRadius();
        return PrimitiveBound{{}, RoundedDisc{bottom + corner, torus.GetMajorRadius(), corner}};
    }
    case TruncatedSphere:
    case TruncatedTorus:
    {
        const auto& piece = static_cast<const kxCollPrimitiveTruncatedGeo&>(primitive);
        const ArcProfile& arc = piece.GetProfile();
        // Taking the lower cut from the bottom gives the zero height of the uncut profile: bottom
        // 0, cut 2 and centre height 5 put the disc at 3. An arc centre beyond the axis has a
        // negative radius; a ball about the axis with the arc's radius still holds that arc.
        return GetRoundBound(primitive, RoundedDisc{bottom - piece.GetLowerCutHeight() + arc.centerHeight,
                                                    std::max(arc.centerRadius, 0.0), arc.arcRadius});
    }
    case Barrel:
    case BarrelAdvanced:
    case TruncatedBarrel:
    case TruncatedBarrelAdvanced:
    case Lens:
        return GetRoundBound(primitive);
    case Mesh:
    {
        const auto& mesh = static_cast<const kxCollMesh&>(primitive);
        const Box box = mesh.GetFrameBox();
        return PrimitiveBound{Frustum{box.min.z, box.max.z, mesh.GetRadius(), 0.0}, {}};
    }
    case Other:
        break;
    }
    return {};
}

/// Whether a place that lies so far beyond an end and beside the side, or not at all where negative, is within reach.
bool IsWithinReach(double beyond, double beside, double reach)
{
    // Past both an end and the side the nearest place is the rim: 3 beyond and 4 beside are just
    // within a reach of 5.
    return Square(std::max(beyond, 0.0)) + Square(std::max(beside, 0.0)) <= Square(reach);
}

/// The place is given by its height and its distance from the axis.
bool IsWithinReach(const RoundedDisc& round, double height, double distance, double reach)
{
    return IsWithinReach(std::abs(height - round.height), distance - round.discRadius, reach + round.rounding);
}

bool IsWithinReach(const Frustum& frustum, double height, double distance, double reach)
{
    const double widest = std::max(frustum.bottomRadius, frustum.GetRadiusAt(frustum.top));
    if (!IsWithinReach(std::max(frustum.bottom - height, height - frustum.top), distance - widest, reach))
        return false;
    // besideSide is measured level, but the straight way to a slanted side is shorter by the root
    // of 1 + slope * slope. Comparing squares spares the root: at slope 0.75 a level 5 is a true
    // 4.
    const double besideSide = distance - frustum.GetRadiusAt(height);
    return besideSide <= 0.0 || Square(besideSide) <= Square(reach) * (1.0 + Square(frustum.slope));
}

/// From a point to the nearest one of t * travel, for t from 0 to an end.
double GetSquaredDistanceToPath(const Point& point, const Point& travel, double end)
{
    const double along = DotProduct(point, travel);
    const double squaredLength = travel.SquaredLength();
    // A travel of zero length gives along = 0 and so never gets to the division. For the point (4,
    // 3, 0) and the travel (10, 0, 0), t is 0.4 and the result 9; with an end of 0.2 it is 13.
    const double t = along <= 0.0 ? 0.0 : along >= end * squaredLength ? end : along / squaredLength;
    return (point - t * travel).SquaredLength();
}

template <class GetBox>
Box Unite(const kxPrimitiveVector& primitives, const GetBox& getBox)
{
    Box box;
    for (const auto& primitive : primitives)
        box.Extend(getBox(*primitive));
    return box;
}

} // namespace

// Only the pointer to the text is kept, so the text must live as long as the object. Both classes
// pass literals.
CollDistApproxIf::CollDistApproxIf(const wchar_t* unknownKind) : m_unknownKind(unknownKind)
{
    constexpr std::size_t usualPrimitives = 32;
    m_bounds.reserve(usualPrimitives);
}

void CollDistApproxIf::Add(const kxCollPrimitiveGeo& primitive)
{
    const std::optional<PrimitiveBound> bound = FindBound(primitive);
    if (!bound)
        throw misc::kxException(0, m_unknownKind);
    m_bounds.push_back(*bound);
}

void CollDistApproxIf::SetPrimitives(const kxCollPrimitiveGeo& primitive)
{
    m_bounds.clear();
    Add(primitive);
}

void CollDistApproxIf::SetPrimitives(const kxPrimitiveVector& primitives)
{
    m_bounds.clear();
    for (const auto& primitive : primitives)
        Add(*primitive);
}

bool CollDistAppStatPos::IsNear(const Point& center, double radius) const
{
    const Point fromOrigin = center - m_frame.GetOrigin();
    const double height = DotProduct(fromOrigin, m_frame.GetAxis());
    const double distance = (fromOrigin - height * m_frame.GetAxis()).Length();
    const double reach = radius + allowance;
    for (const auto& [frustum, round] : m_bounds)
        if ((!round || IsWithinReach(*round, height, distance, reach)) &&
            (!frustum || IsWithinReach(*frustum, height, distance, reach)))
            return true;
    return false;
}

void CollDistAppDynPos::PrepareMotion(const kxFrameMove& move)
{
    // Half the sum and half the difference of two unit axes are as long as the cosine and the sine
    // of half the turn: 60 degrees apart they give 0.866 and 0.5. The axes mustn't be opposite, as
    // their sum would have no direction.
    const Point sum = move.GetEnd().GetAxis() + move.GetStart().GetAxis();
    const Point travel = move.GetEnd().GetOrigin() - move.GetStart().GetOrigin();
    m_move = move;
    // The shortening of an earlier move must not carry over.
    m_end = 1.0;
    m_middleAxis = sum.GetNormalized();
    m_sine = 0.5 * (move.GetEnd().GetAxis() - move.GetStart().GetAxis()).Length();
    m_cosine = 0.5 * sum.Length();
    m_rise = DotProduct(travel, m_middleAxis);
    m_drift = travel - m_rise * m_middleAxis;
    // So small a rise says too little about when a height is passed, so with 0 here FindPassage
    // takes the whole move.
    m_perRise = std::abs(m_rise) > allowance ? 1.0 / m_rise : 0.0;
    // Below this drift any parameter serves, as the error stays under the allowance that IsNear
    // adds.
    m_perSquaredDrift = m_drift.SquaredLength() > Square(0.1 * allowance) ? 1.0 / m_drift.SquaredLength() : 0.0;
    m_perCosine = 1.0 / m_cosine;
}

bool CollDistAppDynPos::IsNear(const Point& center, double radius) const
{
    const Point fromOrigin = center - m_move.GetStart().GetOrigin();
    const double height = DotProduct(fromOrigin, m_middleAxis);
    const Place place{height, fromOrigin - height * m_middleAxis};
    const double reach = radius + allowance;
    for (const auto& [frustum, round] : m_bounds)
        if ((!round || SweepsNear(*round, center, place, reach)) && (!frustum || SweepsNear(*frustum, place, reach)))
            return true;
    return false;
}

/// Nothing when the place is never between the two heights.
inline std::optional<CollDistAppDynPos::Passage> CollDistAppDynPos::FindPassage(const Place& place, double lowest,
                                                                                double highest) const
{
    // The place sinks by as much as the tool rises. From height 10 with a rise of 20 it goes to
    // -10, and between the limits 0 and 5 it is seen for parameters from 0.25 to 0.5.
    const double endHeight = place.height - m_end * m_rise;
    const double low = std::max(std::min(place.height, endHeight), lowest);
    const double high = std::min(std::max(place.height, endHeight), highest);
    if (low > high)
        return {};
    if (m_perRise == 0.0)
        return Passage{low, high, 0.0, m_end};
    const double atLow = (place.height - low) * m_perRise;
    const double atHigh = (place.height - high) * m_perRise;
    return Passage{low, high, std::min(atLow, atHigh), std::max(atLow, atHigh)};
}

inline double CollDistAppDynPos::GetLeastDistanceFromAxis(const Place& place, const Passage& passage) const
{
    // std::clamp needs from <= to. FindPassage orders the two, but without a rise it takes 0 and
    // m_end, so m_end must not be negative.
    const double t = std::clamp(DotProduct(place.across, m_drift) * m_perSquaredDrift, passage.from, passage.to);
    return (place.across - t * m_drift).Length();
}

/// While the axis leans from the middle one by an angle a, a point of the frustum at height z and radius r stands at a
/// height within r sin a of z cos a along the middle axis, and no farther from it than r + |z| sin a.
inline bool CollDistAppDynPos::SweepsNear(const Frustum& frustum, const Place& place, double reach) const
{
    const double rimRise = m_sine * std::max(frustum.bottomRadius, frustum.GetRadiusAt(frustum.top));
    // Tilting puts a height h between h and h times the cosine, and the sign decides which is
    // lower. A frustum from 0 to 100 with radius 10, sine 0.1 and cosine 0.995 gets the limits -1
    // and 101.
    const double lowest = std::min(frustum.bottom, m_cosine * frustum.bottom) - rimRise;
    const double highest = std::max(frustum.top, m_cosine * frustum.top) + rimRise;
    const std::optional<Passage> passage = FindPassage(place, lowest - reach, highest + reach);
    if (!passage)
        return false;

    // Only this stretch of the frustum can get to those heights.
    const double below = passage->low - reach - rimRise;
    const double above = passage->high + reach + rimRise;
    // The tilt is undone here: a height h on the middle axis comes from between h and h / cosine
    // on the tool's own axis, and again the sign decides which is farther out.
    const double first = std::clamp(std::min(below, below * m_perCosine), frustum.bottom, frustum.top);
    const double last = std::clamp(std::max(above, above * m_perCosine), frustum.bottom, frustum.top);
    // Radius plus lean is linear on either side of height 0 and convex across it, so its largest
    // value lies at one end of the stretch.
    const double radius = std::max(frustum.GetRadiusAt(first) + m_sine * std::abs(first),
                                   frustum.GetRadiusAt(last) + m_sine * std::abs(last));
    return IsWithinReach(std::max(lowest - passage->high, passage->low - highest),
                         GetLeastDistanceFromAxis(place, *passage) - radius, reach);
}

inline bool CollDistAppDynPos::SweepsNear(const RoundedDisc& round, const Point& center, const Place& place,
                                          double reach) const
{
    reach += round.rounding;
    if (round.discRadius > 0.0)
    {
        // The disc leans as a frustum without height.
        const double rimRise = m_sine * round.discRadius;
        const double lowest = std::min(round.height, m_cosine * round.height) - rimRise;
        const double highest = std::max(round.height, m_cosine * round.height) + rimRise;
        const double radius = round.discRadius + m_sine * std::abs(round.height);
        const std::optional<Passage> passage = FindPassage(place, lowest - reach, highest + reach);
        return passage && IsWithinReach(std::max(lowest - passage->high, passage->low - highest),
                                        GetLeastDistanceFromAxis(place, *passage) - radius, reach);
    }
    // A ball sweeps a capsule, but for the arc in which a turn lifts its centre off the straight way.
    const Point start = m_move.GetStartAxisPoint(round.height);
    // This is the height of that arc over its chord: a centre 100 up the axis with cosine 0.995
    // adds 0.5.
    const double bulge = std::abs(round.height) * (1.0 - m_cosine);
    return GetSquaredDistanceToPath(center - start, m_move.GetEndAxisPoint(round.height) - start, m_end) <=
           Square(reach + bulge);
}

Box GetStaticBox(const kxCollPrimitiveGeo& primitive, const kxFrame& frame)
{
    return BoundingBoxFactory::CreateStatic(primitive, frame);
}

Box GetStaticBox(const kxPrimitiveVector& primitives, const kxFrame& frame)
{
    return Unite(primitives, [&](const kxCollPrimitiveGeo& primitive) { return GetStaticBox(primitive, frame); });
}

// The box is that of the whole move; a later ShortenMotion doesn't narrow it.
Box GetMovingBox(const kxCollPrimitiveGeo& primitive, const kxFrameMove& move)
{
    return BoundingBoxFactory::CreateDynamic(primitive, move);
}

Box GetMovingBox(const kxPrimitiveVector& primitives, const kxFrameMove& move)
{
    return Unite(primitives, [&](const kxCollPrimitiveGeo& primitive) { return GetMovingBox(primitive, move); });
}

} // namespace cc
