#include "cadcam/contours/pieces/ContourBuilding.h"
#include "cadcam/contours/pieces/ContourFlattening.h"
#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/profiles/ProfileSupport.h"
#include "cadcam/profiles/kxRevolvedProfileNormalization.h"
#include "cadcam/profiles/kxRevolvedProfileValidation.h"

#include <cmath>

namespace cadcam::kxRevolvedProfileNormalization
{

using namespace kxRevolvedProfileValidation;
using namespace profiles;

namespace
{

/// A ring with a narrower bore is taken for a solid body.
template <class T>
constexpr T smallestBoreRadius = T(0.1);

template <class T>
void MoveEnds(misc::kxAutoPointer<kx2dGeometry<T>>& element, kxTPoint2d<T> start, kxTPoint2d<T> end)
{
    if (start != element->GetStartPoint() || end != element->GetEndPoint())
        kx2dContourUtils::ReplaceEndPoints(element, start, end);
}

template <class T>
void Flatten(kx2dContour<T>& profile)
{
    if (HasNestedItems(profile))
        profile = kx2dContourUtils::FlattenContour(profile);
}

} // namespace

template <class T>
void RotateToBottomStart(kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    if (IsRing(profile))
        RotateToStartAt(profile, FindBottomStart(profile, tolerance));
}

template <class T>
void RotateToTopStart(kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    if (IsRing(profile))
        RotateToStartAt(profile, FindTopStart(profile, tolerance));
}

template <class T>
void SnapNearAxisPoints(kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    const T bore = profile.GetStartPoint().x;
    if (!(bore > 0 && bore < smallestBoreRadius<T>))
        return;
    const auto snap = [&](const kxTPoint2d<T>& point)
    { return kxTPoint2d<T>(std::abs(point.x - bore) <= tolerance ? 0 : point.x, point.y); };
    Flatten(profile);
    for (auto& element : profile.ChangeElements())
        MoveEnds(element, snap(element->GetStartPoint()), snap(element->GetEndPoint()));
}

template <class T>
void OpenAtAxis(kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    if (!IsRing(profile) || std::abs(profile.GetBoundingBox().max.x) <= GeometryConstants<T>::relativeTolerance)
        return;
    RotateToBottomStart(profile, tolerance);
    auto& elements = profile.ChangeElements();
    while (!elements.empty() && IsAxisLine(*elements.front(), tolerance))
        elements.pop_front();
    while (!elements.empty() && IsAxisLine(*elements.back(), tolerance))
        elements.pop_back();
    if (elements.empty())
        return;
    SnapEndsToAxes(profile, tolerance);
    RemoveOverlappingLinePairs(profile, tolerance, SpikeRemoval::KeepExtent);
}

template <class T>
void SnapEndsToAxes(kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    const auto snap = [&](const kxTPoint2d<T>& point) {
        return kxTPoint2d<T>(std::abs(point.x) <= tolerance ? 0 : point.x,
                             std::abs(point.y) <= tolerance ? 0 : point.y);
    };
    const kxTPoint2d<T> start = snap(profile.GetStartPoint());
    const kxTPoint2d<T> end = snap(profile.GetEndPoint());
    if (start == profile.GetStartPoint() && end == profile.GetEndPoint())
        return;
    Flatten(profile);
    auto& elements = profile.ChangeElements();
    MoveEnds(elements.front(), start, elements.front()->GetEndPoint());
    MoveEnds(elements.back(), elements.back()->GetStartPoint(), end);
}

template <class T>
void CompleteOpenProfile(kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    if (IsEmpty(profile) || AreWithin(profile.GetStartPoint(), profile.GetEndPoint(), tolerance))
        return;
    const kxTPoint2d<T> start = profile.GetStartPoint();
    const kxTPoint2d<T> end = profile.GetEndPoint();
    if (std::abs(start.y - end.y) <= tolerance)
    {
        profile.AddGeometry(MakeLine(end, start));
        RotateToBottomStart(profile, tolerance);
        if (HasAxisLine(profile, tolerance))
            OpenAtAxis(profile, tolerance);
        return;
    }
    if (std::abs(start.x) > tolerance)
        profile.ChangeElements().push_front(MakeLine({0, start.y}, start));
    if (std::abs(end.x) > tolerance)
        profile.AddGeometry(MakeLine(end, {0, end.y}));
    SnapEndsToAxes(profile, tolerance);
    MergeSegments(profile, tolerance, SpikeRemoval::KeepExtent);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template void RotateToBottomStart(kx2dContour<T>&, T);                                                             \
    template void RotateToTopStart(kx2dContour<T>&, T);                                                                \
    template void SnapNearAxisPoints(kx2dContour<T>&, T);                                                              \
    template void OpenAtAxis(kx2dContour<T>&, T);                                                                      \
    template void SnapEndsToAxes(kx2dContour<T>&, T);                                                                  \
    template void CompleteOpenProfile(kx2dContour<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxRevolvedProfileNormalization
