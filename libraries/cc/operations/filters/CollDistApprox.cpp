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
    if (!(std::abs(widening) < steepestSlope * conic.GetHeight()))
        return {{solid.bottom, solid.top, std::max(solid.bottomRadius, solid.topRadius), 0.0}, {}};
    return {{solid.bottom, solid.top, solid.bottomRadius, widening / conic.GetHeight()}, {}};
}

PrimitiveBound GetRoundBound(const kxCollPrimitiveGeo& primitive, const std::optional<RoundedDisc>& round = {})
{
    const double largestRadius = static_cast<const kxCollAnalyticGeo&>(primitive).GetLargestRadius();
    return {{primitive.GetBottomHeight(), primitive.GetTopHeight(), largestRadius, 0.0}, round};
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
        return GetRoundBound(primitive, RoundedDisc{bottom + radius, 0.0, radius});
    }
    case Torus:
    {
        const auto& torus = static_cast<const kxCollTorus&>(primitive);
        const double corner = torus.GetMinorRadius();
        return GetRoundBound(primitive, RoundedDisc{bottom + corner, torus.GetMajorRadius(), corner});
    }
    case TruncatedSphere:
    case TruncatedTorus:
    {
        const auto& piece = static_cast<const kxCollPrimitiveTruncatedGeo&>(primitive);
        const ArcProfile& arc = piece.GetProfile();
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
        return PrimitiveBound{{box.min.z, box.max.z, mesh.GetRadius(), 0.0}, {}};
    }
    case Other:
        break;
    }
    return {};
}

/// Whether a place that lies so far beyond an end and beside the side, or not at all where negative, is within reach.
bool IsWithinReach(double beyond, double beside, double reach)
{
    return Square(std::max(beyond, 0.0)) + Square(std::max(beside, 0.0)) <= Square(reach);
}

/// The place is given by its height and its distance from the axis.
bool IsWithinReach(const PrimitiveBound& bound, double height, double distance, double reach)
{
    const auto& [frustum, round] = bound;
    if (round &&
        !IsWithinReach(std::abs(height - round->height), distance - round->discRadius, reach + round->rounding))
        return false;
    const double widest = std::max(frustum.bottomRadius, frustum.GetRadiusAt(frustum.top));
    if (!IsWithinReach(std::max(frustum.bottom - height, height - frustum.top), distance - widest, reach))
        return false;
    const double besideSide = distance - frustum.GetRadiusAt(height);
    return besideSide <= 0.0 || Square(besideSide) <= Square(reach) * (1.0 + Square(frustum.slope));
}

/// From a point to the nearest one of t * travel, for t between two parameters.
double GetSquaredDistanceToPath(const Point& point, const Point& travel, double from, double to)
{
    const double along = DotProduct(point, travel);
    const double squaredLength = travel.SquaredLength();
    const double t = along <= from * squaredLength ? from : along >= to * squaredLength ? to : along / squaredLength;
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
    for (const PrimitiveBound& bound : m_bounds)
        if (IsWithinReach(bound, height, distance, radius + allowance))
            return true;
    return false;
}

void CollDistAppDynPos::PrepareMotion(const kxFrameMove& move)
{
    const Point sum = move.GetEnd().GetAxis() + move.GetStart().GetAxis();
    const Point travel = move.GetEnd().GetOrigin() - move.GetStart().GetOrigin();
    m_move = move;
    m_end = 1.0;
    m_middleAxis = sum.GetNormalized();
    m_sine = 0.5 * (move.GetEnd().GetAxis() - move.GetStart().GetAxis()).Length();
    m_cosine = 0.5 * sum.Length();
    m_rise = DotProduct(travel, m_middleAxis);
    m_drift = travel - m_rise * m_middleAxis;
}

bool CollDistAppDynPos::IsNear(const Point& center, double radius) const
{
    const Point fromOrigin = center - m_move.GetStart().GetOrigin();
    const double height = DotProduct(fromOrigin, m_middleAxis);
    const Place place{height, fromOrigin - height * m_middleAxis};
    const double reach = radius + allowance;
    for (const auto& [frustum, round] : m_bounds)
        if ((!round || SweepsNear(*round, center, place, reach)) && SweepsNear(frustum, place, reach))
            return true;
    return false;
}

/// While the axis leans from the middle one by an angle a, a point of the frustum at height z and radius r stands at a
/// height within r sin a of z cos a along the middle axis, and no farther from it than r + |z| sin a.
bool CollDistAppDynPos::SweepsNear(const Frustum& frustum, const Place& place, double reach) const
{
    const double rimRise = m_sine * std::max(frustum.bottomRadius, frustum.GetRadiusAt(frustum.top));
    const double lowest = std::min(frustum.bottom, m_cosine * frustum.bottom) - rimRise;
    const double highest = std::max(frustum.top, m_cosine * frustum.top) + rimRise;

    // The heights at which the passing tool sees the place, as far as it reaches them, and when it does.
    const double endHeight = place.height - m_end * m_rise;
    const double low = std::max(std::min(place.height, endHeight), lowest - reach);
    const double high = std::min(std::max(place.height, endHeight), highest + reach);
    if (low > high)
        return false;
    double from = 0.0;
    double to = m_end;
    if (std::abs(m_rise) > allowance)
        std::tie(from, to) = std::minmax<double>({(place.height - low) / m_rise, (place.height - high) / m_rise});

    // Only this stretch of the frustum can get to those heights.
    const double below = low - reach - rimRise;
    const double above = high + reach + rimRise;
    const double first = std::clamp(below < 0.0 ? below / m_cosine : below, frustum.bottom, frustum.top);
    const double last = std::clamp(above > 0.0 ? above / m_cosine : above, frustum.bottom, frustum.top);
    const double radius = std::max(frustum.GetRadiusAt(first) + m_sine * std::abs(first),
                                   frustum.GetRadiusAt(last) + m_sine * std::abs(last));

    const double distance = std::sqrt(GetSquaredDistanceToPath(place.across, m_drift, from, to));
    return IsWithinReach(std::max(lowest - high, low - highest), distance - radius, reach);
}

bool CollDistAppDynPos::SweepsNear(const RoundedDisc& round, const Point& center, const Place& place,
                                   double reach) const
{
    if (round.discRadius > 0.0)
        return SweepsNear(Frustum{round.height, round.height, round.discRadius, 0.0}, place, reach + round.rounding);
    // A ball sweeps a capsule, but for the arc in which a turn lifts its centre off the straight way.
    const Point start = m_move.GetStartAxisPoint(round.height);
    const double bulge = std::abs(round.height) * (1.0 - m_cosine);
    return GetSquaredDistanceToPath(center - start, m_move.GetEndAxisPoint(round.height) - start, 0.0, m_end) <=
           Square(reach + round.rounding + bulge);
}

Box GetStaticBox(const kxCollPrimitiveGeo& primitive, const kxFrame& frame)
{
    return BoundingBoxFactory::CreateStatic(primitive, frame);
}

Box GetStaticBox(const kxPrimitiveVector& primitives, const kxFrame& frame)
{
    return Unite(primitives, [&](const kxCollPrimitiveGeo& primitive) { return GetStaticBox(primitive, frame); });
}

Box GetMovingBox(const kxCollPrimitiveGeo& primitive, const kxFrameMove& move)
{
    return BoundingBoxFactory::CreateDynamic(primitive, move);
}

Box GetMovingBox(const kxPrimitiveVector& primitives, const kxFrameMove& move)
{
    return Unite(primitives, [&](const kxCollPrimitiveGeo& primitive) { return GetMovingBox(primitive, move); });
}

} // namespace cc
