#include "cadcam/profiles/kxRevolvedProfileValidation.h"

#include "cadcam/contours/pieces/ContourFlattening.h"
#include "cadcam/contours/repair/kx2dContourGapCloser.h"
#include "cadcam/geometry/algebra/Areas.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/profiles/ProfileSupport.h"
#include "cadcam/profiles/kxRevolvedProfileNormalization.h"
#include "misc/errors/kxcadcamException.h"

#include <algorithm>
#include <cmath>

namespace cadcam::kxRevolvedProfileValidation
{

using kxRevolvedProfileNormalization::profileTolerance;
using namespace profiles;

namespace
{

template <class T>
constexpr T epsilon = GeometryConstants<T>::relativeTolerance;
/// A profile with a smaller signed area runs clockwise.
constexpr float clockwiseArea = -1e-6f;

/// The kinds of the items of a contour, and of all below them.
template <class T>
struct kx2dContourItemTypesInfo final : kx2dGeometryConstVisitor<T>
{
    explicit kx2dContourItemTypesInfo(const kx2dContour<T>& contour) { VisitItems(contour); }

    void Visit(const kx2dCurve<T>&) override { hasCurve = true; }
    void Visit(const kx2dPolyLine<T>&) override { hasNestedItem = true; }
    void Visit(const kx2dArc<T>&) override { hasArc = true; }
    void Visit(const kx2dLine<T>&) override {}
    void Visit(const kx2dPoint<T>&) override { hasPoint = true; }
    void Visit(const kx2dContour<T>& contour) override
    {
        hasNestedItem = true;
        VisitItems(contour);
    }
    void VisitItems(const kx2dContour<T>& contour)
    {
        for (const auto& item : contour.GetElements())
            item->AcceptConstVisitor(*this);
    }

    bool hasPoint = false;
    bool hasArc = false;
    bool hasNestedItem = false;
    bool hasCurve = false;
};

/// Shares the items of a profile that is flat already.
template <class T>
kx2dContour<T> GetFlat(const kx2dContour<T>& profile)
{
    if (HasNestedItems(profile))
        return kx2dContourUtils::FlattenContour(profile);
    kx2dContour<T> shared;
    shared.AppendContour(profile);
    return shared;
}

/// A chain of lines and arcs that never falls can't cross itself. Most profiles are such.
template <class T>
bool IsRisingChain(const kx2dContour<T>& profile)
{
    const auto rises = [](const auto& item)
    {
        const T from = item->GetStartPoint().y;
        const T to = item->GetEndPoint().y;
        if (!kxGeometryUtils::Is2dArc(*item))
            return IsLine(*item) && from <= to;
        return item->GetBoundingBox().min.y >= from - epsilon<T> && item->GetBoundingBox().max.y <= to + epsilon<T>;
    };
    return profile.IsContinuous(0) && std::ranges::all_of(profile.GetElements(), rises);
}

template <class T>
kx2dPolyLine<T> CloseAtVertical(const kx2dPolyLine<T>& profile, T x)
{
    kx2dPolyLine<T> closed(profile.GetPoints());
    if (profile.GetPoints().empty() || profile.IsClosed())
        return closed;
    for (const kxTPoint2d<T>& end : {profile.GetEndPoint(), profile.GetStartPoint()})
        if (std::abs(end.x - x) > profileTolerance<T>)
            AddPointIfDistinct(closed, {x, end.y});
    closed.Close();
    return closed;
}

/// Up is 1 to prefer the higher start, -1 for the lower.
template <class T>
typename kx2dContour<T>::Elements::const_iterator FindInnermostStart(const kx2dContour<T>& profile, T tolerance, T up)
{
    const auto& items = profile.GetElements();
    auto best = items.begin();
    for (auto item = items.begin(); item != items.end(); ++item)
    {
        const kxTPoint2d<T> step = (*item)->GetStartPoint() - (*best)->GetStartPoint();
        if (step.x < -tolerance || (step.x <= tolerance && up * step.y >= -tolerance))
            best = item;
    }
    return best;
}

} // namespace

template <class T>
bool HasPoints(const kx2dContour<T>& profile)
{
    return kx2dContourItemTypesInfo<T>(profile).hasPoint;
}

template <class T>
bool ContainsArcs(const kx2dContour<T>& profile)
{
    return kx2dContourItemTypesInfo<T>(profile).hasArc;
}

template <class T>
bool HasCurves(const kx2dContour<T>& profile)
{
    return kx2dContourItemTypesInfo<T>(profile).hasCurve;
}

template <class T>
bool HasNestedItems(const kx2dContour<T>& profile)
{
    return kx2dContourItemTypesInfo<T>(profile).hasNestedItem;
}

template <class T>
bool IsAxisLine(const kx2dGeometry<T>& item, std::type_identity_t<T> tolerance)
{
    return IsLine(item) && std::abs(item.GetStartPoint().x) <= tolerance && std::abs(item.GetEndPoint().x) <= tolerance;
}

template <class T>
bool HasAxisLine(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    return std::abs(profile.GetBoundingBox().min.x) <= tolerance &&
           std::ranges::any_of(GetFlat(profile).GetElements(),
                               [&](const auto& item) { return IsAxisLine(*item, tolerance); });
}

template <class T>
bool AreCollinearLines(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b, std::type_identity_t<T> tolerance)
{
    return IsLine(a) && IsLine(b) &&
           std::abs(CrossProduct(a.GetEndPoint() - a.GetStartPoint(), b.GetEndPoint() - b.GetStartPoint())) <=
               tolerance;
}

template <class T>
bool HasCollinearNeighbourLines(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    const kx2dContour<T> flat = GetFlat(profile);
    return std::ranges::adjacent_find(flat.GetElements(), [&](const auto& a, const auto& b)
                                      { return AreCollinearLines(*a, *b, tolerance); }) != flat.GetElements().end();
}

template <class T>
bool IsWellConnected(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    return profile.IsContinuous(0) && (profile.GetStartPoint() == profile.GetEndPoint() ||
                                       !AreWithin(profile.GetStartPoint(), profile.GetEndPoint(), tolerance));
}

template <class T>
bool IsFalling(const kx2dContour<T>& profile)
{
    return std::ranges::none_of(profile.GetElements(),
                                [](const auto& item)
                                {
                                    const kxTPoint2d<T>& start = item->GetStartPoint();
                                    const kxTPoint2d<T>& end = item->GetEndPoint();
                                    return start.x < 0 || end.x < 0 || end.y - epsilon<T> > start.y;
                                });
}

template <class T>
bool IsClockwise(const kx2dPolyLine<T>& profile)
{
    const std::size_t count = profile.GetPoints().size();
    if (count > 2)
        return GetSignedArea(CloseLeftOfProfile(profile)) < clockwiseArea;
    if (count == 0)
        return false;
    const kxTPoint2d<T> step = profile.GetEndPoint() - profile.GetStartPoint();
    return (step.x >= -epsilon<T> && step.y <= epsilon<T>) || (step.x <= epsilon<T> && step.y >= -epsilon<T>);
}

template <class T>
bool IsClockwise(const kx2dContour<T>& profile)
{
    return !IsEmpty(profile) && IsClockwise(PolygonizeProfile(profile));
}

template <class T>
bool IsInTrigonometricOrder(const kx2dPolyLine<T>& profile)
{
    const std::size_t count = profile.GetPoints().size();
    return count == 1 || (count > 1 && !IsClockwise(profile));
}

template <class T>
bool IsInTrigonometricOrder(const kx2dContour<T>& profile)
{
    return !IsEmpty(profile) && IsInTrigonometricOrder(PolygonizeProfile(profile));
}

template <class T>
bool IsSelfIntersecting(const kx2dContour<T>& profile)
{
    using namespace kxRevolvedProfileNormalization;
    if (IsRisingChain(profile) || !EnclosesArea(profile))
        return false;
    kx2dContour<T> plain = GetFlat(profile);
    CloseProfileGaps(plain, profileTolerance<T>);
    MergeSegments(plain, profileTolerance<T>, SpikeRemoval::All);
    return kx2dSelfIntersectionChecker::IsPolyLineSelfIntersecting(PolygonizeProfile(plain));
}

template <class T>
kx2dPolyLine<T> PolygonizeProfile(const kx2dContour<T>& profile)
{
    if (HasPoints(profile))
        return kx2dGeometryPolygonizer<T>::ToPolyLine(
            kx2dContourGapCloser::CloseGaps(profile, profileTolerance<T>, true), polygonizingTolerance);
    return kx2dGeometryPolygonizer<T>::ToPolyLine(profile, polygonizingTolerance);
}

template <class T>
kx2dPolyLine<T> CloseAtAxis(const kx2dPolyLine<T>& profile)
{
    return CloseAtVertical(profile, T(0));
}

template <class T>
kx2dPolyLine<T> CloseLeftOfProfile(const kx2dPolyLine<T>& profile)
{
    return CloseAtVertical(profile, std::min(profile.GetBoundingBox().min.x, T(0)) - 1);
}

template <class T>
T GetFanArea(const kx2dPolyLine<T>& closed)
{
    const auto& points = closed.GetPoints();
    if (points.size() > 1 && !closed.IsClosed())
        throw kxcadcamException(kxcadcamException::areaOfOpenPolyLine);
    T sum = 0;
    for (std::size_t i = 1; i < points.size(); ++i)
        sum += std::abs(CrossProduct(points[i - 1], points[i]));
    return sum / 2;
}

template <class T>
bool EnclosesArea(const kx2dContour<T>& profile)
{
    return !IsEmpty(profile) && GetFanArea(CloseAtAxis(PolygonizeProfile(profile))) > epsilon<T>;
}

template <class T>
typename kx2dContour<T>::Elements::const_iterator FindBottomStart(const kx2dContour<T>& profile,
                                                                  std::type_identity_t<T> tolerance)
{
    return FindInnermostStart(profile, tolerance, T(-1));
}

template <class T>
typename kx2dContour<T>::Elements::const_iterator FindTopStart(const kx2dContour<T>& profile,
                                                               std::type_identity_t<T> tolerance)
{
    return FindInnermostStart(profile, tolerance, T(1));
}

template <class T>
bool IsBottomStartFirst(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    return IsRing(profile) && FindBottomStart(profile, tolerance) == profile.GetElements().begin();
}

template <class T>
bool IsTopStartFirst(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    return IsRing(profile) && FindTopStart(profile, tolerance) == profile.GetElements().begin();
}

template <class T>
bool HasNormalizedStart(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    if (IsEmpty(profile))
        return false;
    if (profile.IsClosed())
        return !HasAxisLine(profile, tolerance) && IsBottomStartFirst(profile, tolerance);
    const kxTPoint2d<T>& start = profile.GetStartPoint();
    const kxTPoint2d<T>& end = profile.GetEndPoint();
    return std::abs(start.x) <= tolerance && std::abs(end.x) <= tolerance && end.y > start.y + tolerance;
}

template <class T>
bool IsNormalizedProfile(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    return IsEmpty(profile) ||
           (IsValidShape(profile) && HasNoNestedItems(profile) && DoesNotCrossAxis(profile, tolerance) &&
            IsWellConnected(profile, tolerance) && !HasCollinearNeighbourLines(profile, tolerance) &&
            IsInTrigonometricOrder(profile) && HasNormalizedStart(profile, tolerance));
}

#define KX_INSTANTIATE(T)                                                                                              \
    template bool HasPoints(const kx2dContour<T>&);                                                                    \
    template bool ContainsArcs(const kx2dContour<T>&);                                                                 \
    template bool HasCurves(const kx2dContour<T>&);                                                                    \
    template bool HasNestedItems(const kx2dContour<T>&);                                                               \
    template bool IsAxisLine(const kx2dGeometry<T>&, T);                                                               \
    template bool HasAxisLine(const kx2dContour<T>&, T);                                                               \
    template bool AreCollinearLines(const kx2dGeometry<T>&, const kx2dGeometry<T>&, T);                                \
    template bool HasCollinearNeighbourLines(const kx2dContour<T>&, T);                                                \
    template bool IsWellConnected(const kx2dContour<T>&, T);                                                           \
    template bool IsFalling(const kx2dContour<T>&);                                                                    \
    template bool IsClockwise(const kx2dPolyLine<T>&);                                                                 \
    template bool IsClockwise(const kx2dContour<T>&);                                                                  \
    template bool IsInTrigonometricOrder(const kx2dPolyLine<T>&);                                                      \
    template bool IsInTrigonometricOrder(const kx2dContour<T>&);                                                       \
    template bool IsSelfIntersecting(const kx2dContour<T>&);                                                           \
    template kx2dPolyLine<T> PolygonizeProfile(const kx2dContour<T>&);                                                 \
    template kx2dPolyLine<T> CloseAtAxis(const kx2dPolyLine<T>&);                                                      \
    template kx2dPolyLine<T> CloseLeftOfProfile(const kx2dPolyLine<T>&);                                               \
    template T GetFanArea(const kx2dPolyLine<T>&);                                                                     \
    template bool EnclosesArea(const kx2dContour<T>&);                                                                 \
    template kx2dContour<T>::Elements::const_iterator FindBottomStart(const kx2dContour<T>&, T);                       \
    template kx2dContour<T>::Elements::const_iterator FindTopStart(const kx2dContour<T>&, T);                          \
    template bool IsBottomStartFirst(const kx2dContour<T>&, T);                                                        \
    template bool IsTopStartFirst(const kx2dContour<T>&, T);                                                           \
    template bool HasNormalizedStart(const kx2dContour<T>&, T);                                                        \
    template bool IsNormalizedProfile(const kx2dContour<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxRevolvedProfileValidation
