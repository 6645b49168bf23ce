/*
 * Reshapes whole tool parts: closes gaps between neighbours, bores cavities and replaces truncated
 * primitives by whole solids. Stacking and joining share CloseGap, which looks at the highest
 * primitive of the lower part and the one that comes onto it. Simplifying draws the outline of the
 * part and accepts a whole solid only if it stays within that outline. The methods that rebuild a
 * part work on a clone and move it into place at the end, so an exception on the way leaves the
 * part as it was.
 */
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/intersect/regions/PointLocation.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cc/convert/describe/GetContourFromPrimitive.h"
#include "cc/primitives/kxPrimitiveVector.h"
#include "cc/primitives/reshape/ConvertToNonTruncated.h"
#include "cc/primitives/reshape/SplitPrimitive.h"
#include "cc/primitives/reshape/StretchPrimitive.h"
#include "cc/primitives/shapes/CollisionHollowGeometry.h"
#include "cc/primitives/shapes/kxCollPrimitiveTruncatedGeo.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

// The first constant absorbs rounding in comparisons; the second is how far neighbours reach into
// each other once they are joined.
constexpr double tolerance = 1e-12;
constexpr double overlap = 1e-6;
constexpr double equalHeights = 1e-10; // above the rounding of heights far up a tool

using Contour = cadcam::kx2dContour<double>;
using ProfilePoint = cadcam::kxTPoint2d<double>;

bool IsTruncated(const kxCollPrimitiveGeo& primitive)
{
    return dynamic_cast<const kxCollPrimitiveTruncatedGeo*>(&primitive) != nullptr;
}

bool IsHollow(const kxCollPrimitiveGeo& primitive)
{
    return dynamic_cast<const CollisionHollowGeometry*>(&primitive) != nullptr;
}

/// Stretches the top of a part or the primitive that comes onto it, whichever is the narrower, until they overlap. A
/// cylinder that has to fill the gap instead joins the part of that primitive.
void CloseGap(kxPrimitiveVector& part, kxPrimitiveVector& partOfNext, kxCollPrimitiveGeo& next)
{
    kxCollPrimitiveGeo& top = *part.GetHighestPrimitive();
    const double gap = next.GetBottomHeight() - top.GetTopHeight();
    // A negative gap is an overlap already there, and one of about 1e-6 or more needs nothing. A
    // gap of 0.5 is closed by stretching 0.500001, which leaves just that overlap.
    if (gap <= tolerance - overlap)
        return;
    const bool fitsOnTop = next.GetBottomRadius() <= top.GetTopRadius() + tolerance;
    const bool isFlat = next.GetTopHeight() - next.GetBottomHeight() <= overlap + tolerance;
    // A disc no higher than the overlap itself that already dips into the top, and isn't wider, is
    // left alone.
    if (gap < -tolerance && isFlat && fitsOnTop)
        return;
    // The narrower side grows, so the stretched piece starts within the radius of its neighbour.
    // With equal radii it is the upper one.
    if (fitsOnTop)
        StretchDownward(partOfNext, next, gap + overlap);
    else
        StretchUpward(part, top, gap + overlap);
}

void AddLine(Contour& contour, const ProfilePoint& to)
{
    // Skips a line of no length, which would otherwise arise where one side starts exactly where
    // the last ended.
    if (!(contour.GetEndPoint() == to))
        contour.AddGeometry(
            misc::kxAutoPointer<cadcam::kx2dGeometry<double>>(new cadcam::kx2dLine<double>(contour.GetEndPoint(), to)));
}

/// The outline of a whole part, closed along the axis.
Contour BuildProfile(const kxPrimitiveVector& part)
{
    Contour profile;
    for (const auto& primitive : part)
    {
        // Sides are strung together in the order of the part, so the primitives have to be sorted
        // by their bottoms beforehand.
        const Contour side = GetContourFromPrimitive(*primitive);
        if (!profile.GetElements().empty())
            AddLine(profile, side.GetStartPoint());
        profile.AppendContour(side);
    }
    const ProfilePoint start = profile.GetStartPoint();
    // Closes the outline in three steps: from the last point across to the axis, down the axis to
    // the height of the start, and out to the start.
    AddLine(profile, {0.0, profile.GetEndPoint().y});
    AddLine(profile, {0.0, start.y});
    AddLine(profile, start);
    return profile;
}

/// Null for a piece of a solid that doesn't exist as a whole, such as a barrel that comes to a point, and for one that
/// reaches beyond the ends of its barrel.
std::unique_ptr<kxCollPrimitiveGeo> MakeWhole(const kxCollPrimitiveGeo& piece)
{
    try
    {
        std::unique_ptr<kxCollPrimitiveGeo> whole = ConvertToNonTruncated(piece);
        // The larger overhang of the piece at either end. A piece from 2 to 8 of a solid from 0 to
        // 10 gives -2 and is accepted; one that reaches up to 11 gives 1 and is refused.
        const double beyond =
            std::max(whole->GetBottomHeight() - piece.GetBottomHeight(), piece.GetTopHeight() - whole->GetTopHeight());
        return beyond <= equalHeights ? std::move(whole) : nullptr;
    }
    catch (const CollCoreException&)
    {
        return nullptr;
    }
}

bool IsWithinProfile(const kxCollPrimitiveGeo& primitive, const Contour& profile)
{
    // One deviation serves for the polygon and for the point tests, so that the error of the
    // polygon alone doesn't put a point outside.
    const double deviation = std::max(primitive.GetTolerance().GetTolerance(), 1e-6);
    cadcam::kx2dPolyLine<double> side;
    cadcam::kx2dGeometryPolygonizer<double>::Polygonize(GetContourFromPrimitive(primitive), side, deviation);
    const auto sticksOut = [&](const ProfilePoint& point)
    { return cadcam::GetPointLocation(point, profile, deviation) == cadcam::PointLocation::Outside; };
    // A groove or a step can lie between two points of the side. Its corners are then within the primitive.
    const auto cutsIn = [&](const Contour::Element& element)
    {
        const auto [x, y] = element->GetEndPoint();
        // Corners on the axis only close the outline and are passed over. Elsewhere the points
        // just outside the corner are tried below and above it; asking for both spares a corner
        // that merely coincides with an end of the solid.
        return x > deviation && primitive.CheckPoint({x + deviation, 0.0, y - deviation}).collides &&
               primitive.CheckPoint({x + deviation, 0.0, y + deviation}).collides;
    };
    return std::ranges::none_of(side.GetPoints(), sticksOut) && std::ranges::none_of(profile.GetElements(), cutsIn);
}

} // namespace

void JoinPrimitiveVectors(kxPrimitiveVector& lower, kxPrimitiveVector& upper)
{
    // With an empty part there is no top or no lowest primitive to dereference.
    if (lower.GetSize() > 0 && upper.GetSize() > 0)
        CloseGap(lower, upper, *upper.GetLowestPrimitive());
}

void kxPrimitiveVector::SortByBottom()
{
    std::ranges::stable_sort(m_primitives, {}, [](const auto& primitive) { return primitive->GetBottomHeight(); });
}

void kxPrimitiveVector::StackPrimitives()
{
    if (GetSize() < 2)
        return;
    // The first primitive keeps its place whatever its height; only those behind it are sorted.
    kxPrimitiveVector rest = *this;
    std::ranges::stable_sort(rest.m_primitives.begin() + 1, rest.m_primitives.end(), {},
                             [](const auto& primitive) { return primitive->GetBottomHeight(); });
    kxPrimitiveVector stack(m_tolerance);
    for (auto& next : rest.m_primitives)
    {
        // Must come before the next primitive is added, or that one could itself be found as the
        // highest. A filling cylinder goes into the stack and so stands before it.
        if (stack.GetSize() > 0)
            CloseGap(stack, stack, *next);
        stack.Add(std::move(next));
    }
    *this = std::move(stack);
}

void kxPrimitiveVector::MakeHollow(CollisionInteriorGeometry cavity)
{
    // The sum is infinite or NaN as soon as one of the three numbers is, so one test covers them
    // all.
    if (!std::isfinite(cavity.bottomRadius + cavity.topRadius + cavity.height))
        throw CollCoreException(kxcollCoreException::collisionCore, L"Invalid hollow tool part.");
    kxPrimitiveVector hollow = *this;
    // Runs from the last primitive to the first while some of the cavity is left. What reaches
    // below the first primitive is dropped.
    for (std::size_t i = GetSize(); i-- > 0 && cavity.height > tolerance;)
    {
        std::unique_ptr<kxCollPrimitiveGeo>& primitive = hollow.m_primitives[i];
        // A hollow primitive behind the first is passed over and uses up none of the cavity's
        // height.
        if (i > 0 && IsHollow(*primitive))
            continue;

        const double height = primitive->GetTopHeight() - primitive->GetBottomHeight();
        const double deeper = cavity.height - height;
        if (deeper > equalHeights)
        {
            // A cavity 30 high in a primitive 10 high is split at 20: the upper piece is bored
            // here, and the lower 20 go on to the primitive before.
            const auto [below, beside] = cavity.Split(deeper);
            primitive = std::make_unique<CollisionHollowGeometry>(*primitive, beside);
            cavity = below;
            continue;
        }
        if (deeper < -equalHeights)
        {
            // The cavity ends inside this primitive, so only its upper part may become hollow. A
            // cavity 4 high in a primitive 10 high splits it at 6.
            auto [lower, upper] = SplitPrimitive(*primitive, -deeper, m_tolerance);
            // Inserting may move the vector's storage, after which the reference primitive is no
            // longer valid; from here on the element is reached by its index. The solid lower
            // piece lands behind the upper one.
            hollow.m_primitives.insert(hollow.m_primitives.begin() + i + 1, std::move(lower));
            hollow.m_primitives[i] = std::move(upper);
        }
        hollow.m_primitives[i] = std::make_unique<CollisionHollowGeometry>(*hollow.m_primitives[i], cavity);
        break;
    }
    *this = std::move(hollow);
}

bool kxPrimitiveVector::HasTruncatedPrimitive() const
{
    return std::ranges::any_of(m_primitives, [](const auto& primitive) { return IsTruncated(*primitive); });
}

void kxPrimitiveVector::SimplifyTruncatedPrimitives()
{
    // An outline doesn't show cavities, which a whole solid might fill.
    if (!HasTruncatedPrimitive() ||
        std::ranges::any_of(m_primitives, [](const auto& primitive) { return IsHollow(*primitive); }))
        return;
    // The sorted clone serves only to draw the outline. Cloning again afterwards brings back the
    // order of the part, which the replacements keep.
    kxPrimitiveVector simple = *this;
    simple.SortByBottom();
    const Contour profile = BuildProfile(simple);
    simple = *this;
    for (auto& primitive : simple.m_primitives)
        if (IsTruncated(*primitive))
            if (std::unique_ptr<kxCollPrimitiveGeo> whole = MakeWhole(*primitive);
                whole && IsWithinProfile(*whole, profile))
                primitive = std::move(whole);
    *this = std::move(simple);
}

} // namespace cc
