/*
 * Adds one profile to another so that both form a single chain. Compose closes open profiles,
 * hands them to AddToCompositeProfile, cuts off what reaches past the axis and normalizes. In
 * between, a fixed series of attempts runs from special to general: union around a bore, a shared
 * end, a bridge over a height gap, a joint at equal height, and last, side by side or overlapping.
 * The first that applies changes the composite. The profiles are modified in place, as rings are
 * rotated and open ends reversed.
 */
#include "cadcam/profiles/kxRevolvedProfileComposition.h"

#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "cadcam/profiles/ProfileSupport.h"
#include "cadcam/profiles/kxRevolvedProfileNormalization.h"
#include "cadcam/profiles/kxRevolvedProfileValidation.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace cadcam::kxRevolvedProfileComposition
{

using namespace kxRevolvedProfileNormalization;
using namespace profiles;

namespace
{

template <class T>
void PutInFront(kx2dContour<T>& composite, const kx2dContour<T>& profile)
{
    auto& elements = composite.ChangeElements();
    elements.insert(elements.begin(), profile.GetElements().begin(), profile.GetElements().end());
}

/// Negative where their heights overlap.
template <class T>
T GetGap(const kx2dContour<T>& lower, const kx2dContour<T>& upper)
{
    // Also negative when the arguments are in the wrong order, so callers can try both. Heights 0
    // to 5 and 7 to 9 give 7 - 5 = 2, swapped 0 - 9 = -9.
    return upper.GetBoundingBox().min.y - lower.GetBoundingBox().max.y;
}

/// From the lower profile to the upper one, with a line between them where they need one.
template <class T>
kx2dContour<T> Chain(const kx2dContour<T>& lower, const kx2dContour<T>& upper)
{
    // A new contour, because callers assign the result to a composite that is itself the lower or
    // the upper profile.
    kx2dContour<T> chain;
    chain.AppendContour(lower);
    if (!DoPointsCoincide(lower.GetEndPoint(), upper.GetStartPoint()))
        chain.AddGeometry(MakeLine(lower.GetEndPoint(), upper.GetStartPoint()));
    chain.AppendContour(upper);
    return chain;
}

/// The flat faces at a height.
template <class T>
std::vector<kx2dBoundingBox<T>> GetFaces(const kx2dContour<T>& profile, T height, T tolerance)
{
    // Both the bottom and the top of an element's box must be at the height, so a wall that merely
    // ends there isn't a face.
    std::vector<kx2dBoundingBox<T>> faces;
    for (const auto& element : profile.GetElements())
        if (const kx2dBoundingBox<T>& box = element->GetBoundingBox();
            std::abs(box.min.y - height) <= tolerance && std::abs(box.max.y - height) <= tolerance)
            faces.push_back(box);
    return faces;
}

// Faces lets UniteAroundBore try a union, and Apart makes Bridge link two bodies although their
// heights meet. None leaves the case to the other attempts.
enum class BoreContact
{
    None,  ///< neither has a bore where they meet, or they don't
    Apart, ///< the faces beside the bore miss each other
    Faces  ///< the upper one stands on the lower one with more than a circle
};

template <class T>
BoreContact GetBoreContact(const kx2dContour<T>& lower, const kx2dContour<T>& upper, T tolerance)
{
    if (!(std::abs(GetGap(lower, upper)) <= tolerance))
        return BoreContact::None;
    const std::vector<kx2dBoundingBox<T>> lowerFaces = GetFaces(lower, lower.GetBoundingBox().max.y, tolerance);
    const std::vector<kx2dBoundingBox<T>> upperFaces = GetFaces(upper, upper.GetBoundingBox().min.y, tolerance);
    // A face has a bore if it doesn't reach the axis. It takes one body whose faces at this height
    // all stay clear of it.
    const auto hasBore = [&](const kx2dBoundingBox<T>& face) { return face.min.x > tolerance; };
    if (lowerFaces.empty() || upperFaces.empty() ||
        (!std::ranges::all_of(lowerFaces, hasBore) && !std::ranges::all_of(upperFaces, hasBore)))
        return BoreContact::None;
    // The widest radial overlap of any two faces decides. Radii 2 to 5 below and 4 to 6 above
    // overlap by 1 and give Faces. 7 to 9 above gives 5 - 7 = -2 and Apart. 5 to 6 gives 0, a mere
    // circle, and None.
    T overlap = -GeometryConstants<T>::noDistance;
    for (const kx2dBoundingBox<T>& a : lowerFaces)
        for (const kx2dBoundingBox<T>& b : upperFaces)
            overlap = std::max(overlap, std::min(a.max.x, b.max.x) - std::max(a.min.x, b.min.x));
    return overlap > tolerance ? BoreContact::Faces : overlap < -tolerance ? BoreContact::Apart : BoreContact::None;
}

/// Such regions are united. Chained they may turn inside out.
template <class T>
bool UniteAroundBore(kx2dContour<T>& composite, const kx2dContour<T>& profile, T tolerance)
{
    // Which of the two is the lower one isn't known here, so both orders are tried.
    if (!composite.IsClosed() || !profile.IsClosed() ||
        (GetBoreContact(composite, profile, tolerance) != BoreContact::Faces &&
         GetBoreContact(profile, composite, tolerance) != BoreContact::Faces))
        return false;
    // Kept separate so that the composite is unchanged if the union fails and the next attempt can
    // start from it.
    kx2dContour<T> united;
    if (!CombineOverlappingProfiles(composite, profile, united, tolerance))
        return false;
    composite = std::move(united);
    return true;
}

template <class T>
bool Join(kx2dContour<T>& composite, kx2dContour<T>& profile, const kx2dContour<T>& lower, const kx2dContour<T>& upper,
          T tolerance)
{
    if (!(std::abs(GetGap(lower, upper)) <= tolerance))
        return false;
    // lower and upper refer to these same two objects, so the chain below runs between the rotated
    // starts. An open profile isn't rotated and keeps its ends.
    RotateToNearestStart(composite, profile);
    RotateToNearestStart(profile, composite);
    composite = Chain(lower, upper);
    return true;
}

template <class T>
bool Bridge(kx2dContour<T>& composite, kx2dContour<T>& lower, kx2dContour<T>& upper, T tolerance)
{
    // Two cases need a bridge: a real gap in height, or bodies that meet in height but whose faces
    // miss each other.
    if (!(GetGap(lower, upper) > tolerance) && GetBoreContact(lower, upper, tolerance) != BoreContact::Apart)
        return false;
    // A ring that faces a solid body goes to the axis first, so that the bridge sweeps no cone.
    const bool isLowerSolid = lower.GetBoundingBox().min.x <= tolerance;
    // Both flags are taken before any line is added, since a line to the axis would widen the box.
    // At most one of the two cases below can hold, as one needs the lower body off the axis and
    // the other on it.
    const bool isUpperSolid = upper.GetBoundingBox().min.x <= tolerance;
    // The rotation comes first because the lines to the axis are attached at the ends it picks.
    RotateToTopStart(lower, profileTolerance<T>);
    RotateToBottomStart(upper, profileTolerance<T>);
    // A lower ring that ends at (3, 5) gets a line to (0, 5). If the solid above starts at (0, 8),
    // the bridge then runs along the axis instead of slanting from radius 3 to 0.
    if (lower.IsClosed() && isUpperSolid && !isLowerSolid)
        lower.AddGeometry(MakeLine(lower.GetEndPoint(), {0, lower.GetEndPoint().y}));
    if (upper.IsClosed() && isLowerSolid && !isUpperSolid)
        upper.ChangeElements().push_front(MakeLine({0, upper.GetStartPoint().y}, upper.GetStartPoint()));
    composite = Chain(lower, upper);
    return true;
}

template <class T>
bool AttachAtCommonEnd(kx2dContour<T>& composite, kx2dContour<T>& profile)
{
    const auto touches = [&](const kxTPoint2d<T>& point)
    { return DoPointsCoincide(profile.GetStartPoint(), point) || DoPointsCoincide(profile.GetEndPoint(), point); };
    // The end of the composite is tried before its start. The profile is reversed if it touches
    // with the wrong end, so that the direction of the composite is the one that lasts.
    if (touches(composite.GetEndPoint()))
    {
        if (!DoPointsCoincide(profile.GetStartPoint(), composite.GetEndPoint()))
            profile.Reverse();
        composite.AppendContour(profile);
        return true;
    }
    if (!touches(composite.GetStartPoint()))
        return false;
    if (!DoPointsCoincide(profile.GetEndPoint(), composite.GetStartPoint()))
        profile.Reverse();
    PutInFront(composite, profile);
    return true;
}

template <class T>
bool IsRingAround(const kx2dContour<T>& outer, const kx2dContour<T>& inner, T tolerance)
{
    // Compares radii and not heights: the innermost point of the outer one must lie no nearer to
    // the axis than the outermost point of the inner one.
    return IsClosedWithinTolerance(outer, tolerance) &&
           outer.GetBoundingBox().min.x >= inner.GetBoundingBox().max.x - GeometryConstants<T>::relativeTolerance;
}

} // namespace

template <class T>
bool Compose(kx2dContour<T>& composite, const kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    // A copy, since closing, rotating and reversing would change the caller's profile.
    kx2dContour<T> added(profile);
    if (IsEmpty(composite) || IsEmpty(added))
    {
        composite.AppendContour(added);
        return Normalize(composite, tolerance);
    }
    PrepareForComposition(composite, tolerance);
    PrepareForComposition(added, tolerance);
    // On failure the composite holds both parts unconnected and is neither cut nor normalized.
    if (!AddToCompositeProfile(composite, added, tolerance))
        return false;
    // The detours touch each other, which is nothing to warn of.
    if (kxRevolvedProfileValidation::CrossesAxis(composite, tolerance) && composite.IsContinuous(0))
        composite = CutProfileAtAxis(composite);
    return Normalize(composite, tolerance);
}

template <class T>
void PrepareForComposition(kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    if (!kxRevolvedProfileValidation::IsNormalizedProfile(profile, tolerance))
        Normalize(profile, tolerance);
    // The comparison is exact, so ends that differ by mere rounding get the detour too.
    if (IsEmpty(profile) || profile.GetStartPoint() == profile.GetEndPoint())
        return;
    // Both ends are taken before the first line is added, because that moves the end of the
    // contour.
    const kxTPoint2d<T> start = profile.GetStartPoint();
    const kxTPoint2d<T> end = profile.GetEndPoint();
    // An open profile from (0, 0) to (0, 5) is closed through (-1, 5) and (-1, 0). It becomes a
    // ring that the region tests can work with, and what lies beyond the axis can be cut off again
    // afterwards.
    const kxTPoint2d<T> detour(-1, 0);
    profile.AddGeometry(MakeLine(end, end + detour));
    profile.AddGeometry(MakeLine(end + detour, start + detour));
    profile.AddGeometry(MakeLine(start + detour, start));
}

template <class T>
bool AddToCompositeProfile(kx2dContour<T>& composite, kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    if (IsEmpty(composite) || IsEmpty(profile))
    {
        composite.AppendContour(profile);
        return true;
    }
    if (UniteAroundBore(composite, profile, tolerance))
        return true;
    // Two regions that overlap often start in one point, the tip. Chained there they would cross.
    const bool areOverlappingRegions = composite.IsClosed() && profile.IsClosed() &&
                                       GetGap(composite, profile) < -tolerance &&
                                       GetGap(profile, composite) < -tolerance;
    if (!areOverlappingRegions && AttachAtCommonEnd(composite, profile))
        return true;
    // Bridges take the gaps and leave the touching heights to the joints. Each attempt returns
    // before it changes anything if it doesn't apply, so the next one finds both profiles intact.
    if (BridgeAbove(composite, profile, tolerance) || BridgeBelow(composite, profile, tolerance) ||
        JoinAbove(composite, profile, tolerance) || JoinBelow(composite, profile, tolerance))
        return true;

    // From here on the heights overlap by more than the tolerance, or a bridge or joint would have
    // applied. Rings lying beside each other are stored with the outer one first, but no line can
    // connect them.
    if (IsRingAround(composite, profile, tolerance))
        PutInFront(composite, profile);
    else if (IsRingAround(profile, composite, tolerance))
        composite.AppendContour(profile);
    else
        return CombineOverlappingProfiles(composite, profile, composite, tolerance);
    Warn(L"kxRevolvedProfileComposition::AddToCompositeProfile",
         L"horizontal non-overlapping profiles could not be connected");
    return false;
}

template <class T>
bool JoinAbove(kx2dContour<T>& composite, kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    return Join(composite, profile, composite, profile, tolerance);
}

template <class T>
bool JoinBelow(kx2dContour<T>& composite, kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    return Join(composite, profile, profile, composite, tolerance);
}

template <class T>
bool BridgeAbove(kx2dContour<T>& composite, kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    return Bridge(composite, composite, profile, tolerance);
}

template <class T>
bool BridgeBelow(kx2dContour<T>& composite, kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    return Bridge(composite, profile, composite, tolerance);
}

template <class T>
bool RotateToNearestStart(kx2dContour<T>& contour, const kx2dContour<T>& other)
{
    // Just a closed contour can begin at any of its elements. Rotating an open one would put its
    // gap in the middle.
    if (!IsRing(contour) || IsEmpty(other))
        return false;
    constexpr T tie = GeometryConstants<T>::relativeTolerance;
    const auto& elements = contour.GetElements();
    auto best = elements.begin();
    // Starts out so large that the first element replaces it.
    T least = GeometryConstants<T>::noDistance;
    for (auto element = elements.begin(); element != elements.end(); ++element)
    {
        const kxTPoint2d<T>& start = (*element)->GetStartPoint();
        const kxTPoint2d<T>& bestStart = (*best)->GetStartPoint();
        const T distance = kxMinSquaredDistance::CalculateToGeometry(start, other);
        // Equal distances are common where two flat faces meet, so a tie goes to a start nearer to
        // the axis or higher up. Of (2, 1) and then (2, 4) at the same distance, the second wins.
        if (distance < least - tie ||
            (std::abs(distance - least) <= tie && (start.x < bestStart.x - tie || start.y > bestStart.y + tie)))
        {
            best = element;
            least = distance;
        }
    }
    // True means that the contour could be rotated, even if the best start was already the first.
    RotateToStartAt(contour, best);
    return true;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template bool Compose(kx2dContour<T>&, const kx2dContour<T>&, T);                                                  \
    template void PrepareForComposition(kx2dContour<T>&, T);                                                           \
    template bool AddToCompositeProfile(kx2dContour<T>&, kx2dContour<T>&, T);                                          \
    template bool JoinAbove(kx2dContour<T>&, kx2dContour<T>&, T);                                                      \
    template bool JoinBelow(kx2dContour<T>&, kx2dContour<T>&, T);                                                      \
    template bool BridgeAbove(kx2dContour<T>&, kx2dContour<T>&, T);                                                    \
    template bool BridgeBelow(kx2dContour<T>&, kx2dContour<T>&, T);                                                    \
    template bool RotateToNearestStart(kx2dContour<T>&, const kx2dContour<T>&);
// The templates are defined in this source, so other sources can link to the float and double
// versions alone.
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxRevolvedProfileComposition
