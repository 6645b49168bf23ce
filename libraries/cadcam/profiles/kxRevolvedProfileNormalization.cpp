#include "cadcam/profiles/kxRevolvedProfileNormalization.h"

#include "cadcam/contours/nesting/ContourOrientation.h"
#include "cadcam/contours/pieces/ContourFlattening.h"
#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/contours/repair/ReconstructContours.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/geometry/plane/FitArcToEnds.h"
#include "cadcam/profiles/ProfileSupport.h"
#include "cadcam/profiles/kxRevolvedProfileValidation.h"
#include "cadcam/split/kx2dContourSplit.h"

#include <algorithm>
#include <cmath>

namespace cadcam::kxRevolvedProfileNormalization
{

using namespace kxRevolvedProfileValidation;
using namespace profiles;

namespace
{

template <class T>
void FinishRing(kx2dContour<T>& profile, T tolerance)
{
    RotateToBottomStart(profile, tolerance);
    SnapNearAxisPoints(profile, tolerance);
    if (HasAxisLine(profile, tolerance))
        OpenAtAxis(profile, tolerance);
    // The old start may have lain in the middle of a line.
    MergeSegments(profile, tolerance, SpikeRemoval::KeepExtent);
}

/// A foot that misses height 0 by rounding stands there, so that its part can stand on another.
template <class T>
void SettleFoot(kx2dContour<T>& profile, T tolerance)
{
    const auto settle = [&](const kxTPoint2d<T>& end)
    { return std::abs(end.y) <= tolerance ? kxTPoint2d<T>(end.x, 0) : end; };
    for (auto& element : profile.ChangeElements())
    {
        const kxTPoint2d<T> start = settle(element->GetStartPoint()), end = settle(element->GetEndPoint());
        const bool isSettled = start == element->GetStartPoint() && end == element->GetEndPoint();
        if (!isSettled && (IsLine(*element) || kxGeometryUtils::Is2dArc(*element)))
            element = ReconstructGeometry(*element, start, end);
    }
}

/// A face that is level but for rounding would leave a slit between its part and the one that stands on it.
template <class T>
void LevelFaces(kx2dContour<T>& profile, T tolerance)
{
    constexpr T flattest = T(1e-3);
    const bool isRing = profile.GetStartPoint() == profile.GetEndPoint();
    auto& elements = profile.ChangeElements();
    for (auto element = elements.begin(); element != elements.end(); ++element)
    {
        const kxTPoint2d<T> start = (*element)->GetStartPoint();
        const kxTPoint2d<T> end = (*element)->GetEndPoint();
        const T rise = std::abs(end.y - start.y);
        const auto next = std::next(element);
        const bool isLast = next == elements.end();
        if (!kxGeometryUtils::Is2dLine(**element) || rise == 0 || rise > tolerance ||
            rise > flattest * std::abs(end.x - start.x) || (isLast && isRing))
            continue;
        const kxTPoint2d<T> level(end.x, start.y);
        if (!isLast)
            *next = ReconstructGeometry(**next, level, (*next)->GetEndPoint());
        *element = MakeLine(start, level);
    }
}

} // namespace

template <class T>
kx2dContour<T> ToNormedProfile(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    kx2dContour<T> normed(profile);
    if (!Normalize(normed, tolerance))
        Warn(L"kxRevolvedProfileNormalization::ToNormedProfile", L"the profile could not be normalized");
    FitArcsToEnds(normed);
    // A half circle whose ends are rounded may have become a little more.
    for (auto& element : normed.ChangeElements())
    {
        const T width = (element->GetEndPoint() - element->GetStartPoint()).Length();
        TrimHalfCircle<T>(element, std::max(tolerance, std::min(width / 1000, T(2e-3))));
    }
    return normed;
}

template <class T>
bool Normalize(kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    const wchar_t* const function = L"kxRevolvedProfileNormalization::Normalize";
    if (IsSelfIntersecting(profile))
        Warn(function, L"input profile is self intersecting");
    const bool isWellConnected = NormalizeProfile(profile, tolerance);
    if (!IsSelfIntersecting(profile))
        return isWellConnected;
    Warn(function, L"returning self intersecting profile");
    return false;
}

template <class T>
bool NormalizeProfile(kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    if (IsEmpty(profile))
        return true;
    if (profile.GetBoundingBox().GetSizeY() <= tolerance || profile.GetBoundingBox().max.x <= tolerance)
        Warn(L"kxRevolvedProfileNormalization::NormalizeProfile",
             L"degenerated input profile with size below tolerance");

    // Also a point that sits on a joint has to go: it can be neither cut nor reversed.
    if (profile.GetElements().size() > 1 && HasPoints(profile))
        profile = ConnectPoints(profile);
    JoinLooseArcs(profile, tolerance);
    MakeContinuous(profile, tolerance);
    if (CrossesAxis(profile, tolerance))
    {
        // A ring that starts in what is cut away leaves its pieces in the order of their heights.
        RotateToBottomStart(profile, tolerance);
        profile = CutProfileAtAxis(profile);
        MakeContinuous(profile, tolerance);
    }
    if (HasNestedItems(profile))
        profile = kx2dContourUtils::FlattenContour(profile);
    // A single falling line or shallow arc doesn't count as clockwise.
    if (IsClockwise(profile) || IsFalling(profile))
    {
        // Ends that miss the axis by less than the tolerance count as on it.
        if (!profile.IsClosed())
            SnapEndsToAxes(profile, tolerance);
        OrientProfile(profile);
    }
    SettleFoot<T>(profile, tolerance);
    MergeSegments(profile, tolerance, SpikeRemoval::KeepExtent);
    if (IsEmpty(profile))
        return true;

    if (profile.GetStartPoint() == profile.GetEndPoint())
        FinishRing(profile, tolerance);
    else
        CompleteOpenProfile(profile, tolerance);
    LevelFaces<T>(profile, tolerance);
    for (auto& element : profile.ChangeElements())
        TrimHalfCircle<T>(element, tolerance);
    return IsWellConnected(profile, tolerance);
}

template <class T>
kx2dContour<T> CutProfileAtAxis(const kx2dContour<T>& profile)
{
    if (IsEmpty(profile))
        return {};
    const kx2dBoundingBox<T>& box = profile.GetBoundingBox();
    const kx2dLine<T> axis({0, box.min.y - 1}, {0, box.max.y + 1});
    kx2dContour<T> beyond;
    kx2dContour<T> kept;
    intersect::kx2dContourSplit<T>(&beyond, &kept, axis, intersect::ImpossibleSplitOption::TO_RIGHT).Visit(profile);
    if (!kept.IsContinuous(0) && profile.IsContinuous(0))
        MakeContinuous(kept, profileTolerance<T>);
    return kept;
}

template <class T>
void OrientProfile(kx2dContour<T>& profile)
{
    if (IsEmpty(profile))
        return;
    const kxTPoint2d<T> start = profile.GetStartPoint();
    const kxTPoint2d<T> end = profile.GetEndPoint();
    constexpr T onAxis = GeometryConstants<T>::relativeTolerance;
    if (profile.IsClosed())
        kx2dContourUtils::SetOrientation(profile, false);
    else if (std::abs(start.x) <= onAxis && std::abs(end.x) <= onAxis)
    {
        kx2dContour<T> closed;
        closed.AppendContour(profile);
        closed.AddGeometry(MakeLine(end, start));
        if (!kx2dContourUtils::IsCounterClockwise(closed))
            profile.Reverse();
    }
    else if (profile.IsContinuous(0) && (IsFalling(profile) || (end.y < start.y && IsClockwise(profile))))
        profile.Reverse();
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kx2dContour<T> ToNormedProfile(const kx2dContour<T>&, T);                                                 \
    template bool Normalize(kx2dContour<T>&, T);                                                                       \
    template bool NormalizeProfile(kx2dContour<T>&, T);                                                                \
    template kx2dContour<T> CutProfileAtAxis(const kx2dContour<T>&);                                                   \
    template void OrientProfile(kx2dContour<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxRevolvedProfileNormalization
