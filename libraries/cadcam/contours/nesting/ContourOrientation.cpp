/*
 * Finds which way a closed chain turns from the sign of its area, and reverses the ones that turn
 * the wrong way. For a nested set the parity of the depth picks the direction, and the depths come
 * from the caller or from the nesting functions. The set functions work on a second vector and
 * hand it over only after the last step that can throw, so a failure leaves the caller's members
 * as they were.
 */
#include "cadcam/contours/nesting/ContourOrientation.h"

#include "cadcam/geometry/algebra/Areas.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "misc/errors/kxException.h"

#include <algorithm>

namespace cadcam::kx2dContourUtils
{

namespace
{

template <class T>
T GetTurningArea(const kx2dPolyLine<T>& polyLine)
{
    return GetSignedArea(polyLine);
}
// GetSignedArea takes the contour itself only if each element is a line or an arc. One element of
// another kind sends the whole contour through the polygonizer first. The area is then
// approximate, which is enough because only its sign is used.
template <class T>
T GetTurningArea(const kx2dContour<T>& contour)
{
    const auto& elements = contour.GetElements();
    const bool isOfLinesAndArcs = std::all_of(
        elements.begin(), elements.end(),
        [](const auto& element) { return kxGeometryUtils::Is2dLine(*element) || kxGeometryUtils::Is2dArc(*element); });
    return isOfLinesAndArcs ? GetSignedArea(contour)
                            : GetSignedArea(kx2dGeometryPolygonizer<T>::ToPolyLine(contour, T(0.01f)));
}

/// Copies that share their elements with the members.
template <class Chain>
std::vector<Chain> Share(const std::vector<Chain>& members)
{
    std::vector<Chain> shared(members.size());
    std::copy(members.begin(), members.end(), shared.begin());
    return shared;
}

/// Lets a function change the closed members, all or none.
template <class Chain, class Change>
void ChangeClosed(std::vector<Chain>& members, const Change& change)
{
    // The change must keep the number and order of the closed members, since the results are dealt
    // back by position. With A closed, B open and C closed it gets {A, C}, and the loop below puts
    // the first result in A's place and the second in C's.
    std::vector<Chain> closed = Share(members);
    std::erase_if(closed, [](const Chain& member) { return !member.IsClosed(); });
    change(closed);
    auto changed = closed.begin();
    for (Chain& member : members)
        if (member.IsClosed())
            member = std::move(*changed++);
}

} // namespace

template <class Chain>
bool IsCounterClockwise(const Chain& chain)
{
    return GetTurningArea(chain) >= 0;
}

template <class Chain>
void SetOrientation(Chain& chain, bool clockwise)
{
    if (!chain.IsClosed())
        throw misc::kxException(0, L"Can't orient open contour.");
    // Equal flags mean the wrong way: counter-clockwise while clockwise is wanted, or the reverse.
    // A chain without area still counts as counter-clockwise after Reverse, so each call that asks
    // for clockwise turns it round again.
    if (IsCounterClockwise(chain) == clockwise)
        chain.Reverse();
}

template <class Chain>
void SetNestedOrientation(std::vector<Chain>& members, bool outerClockwise, const Indices& depths)
{
    const Indices numbers = depths.empty() ? GetInclusionNumbers(members, false) : depths;
    std::vector<Chain> oriented = Share(members);
    // With outerClockwise true, depths 0, 1, 2 ask for clockwise, counter-clockwise, clockwise;
    // with false each is the opposite. An open member throws here at the latest, before the swap.
    for (std::size_t i = 0; i < oriented.size(); ++i)
        SetOrientation(oriented[i], (numbers[i] % 2 == 0) == outerClockwise);
    members.swap(oriented);
}

template <class Chain>
void SetClosedOrientation(std::vector<Chain>& members, bool outerClockwise)
{
    // No depths are passed, so they are worked out from the closed members alone and their indices
    // fit the shortened vector.
    ChangeClosed(members, [&](std::vector<Chain>& closed) { SetNestedOrientation(closed, outerClockwise); });
}

template <class Chain>
void OrientNestedContours(std::vector<Chain>& members)
{
    ChangeClosed(members,
                 [](std::vector<Chain>& closed)
                 {
                     const Indices parents = GetNestingParents(closed, false);
                     const Indices roots = GetNestingRoots(parents);
                     const Indices depths = GetNestingDepths(parents);
                     std::vector<bool> isClockwise;
                     for (const Chain& member : closed)
                         isClockwise.push_back(!IsCounterClockwise(member));
                     // A root has depth 0 and is its own root, so it is asked for the direction it
                     // already has. In a clockwise root a hole at depth 1 gives false == true,
                     // hence counter-clockwise; in a counter-clockwise one false == false, hence
                     // clockwise.
                     for (std::size_t i = 0; i < closed.size(); ++i)
                         SetOrientation(closed[i], (depths[i] % 2 == 0) == isClockwise[roots[i]]);
                 });
}

#define KX_INSTANTIATE(Chain)                                                                                          \
    template bool IsCounterClockwise(const Chain&);                                                                    \
    template void SetOrientation(Chain&, bool);                                                                        \
    template void SetNestedOrientation(std::vector<Chain>&, bool, const Indices&);                                     \
    template void SetClosedOrientation(std::vector<Chain>&, bool);                                                     \
    template void OrientNestedContours(std::vector<Chain>&);
KX_INSTANTIATE(kx2dContour<float>)
KX_INSTANTIATE(kx2dContour<double>)
KX_INSTANTIATE(kx2dPolyLine<float>)
KX_INSTANTIATE(kx2dPolyLine<double>)
#undef KX_INSTANTIATE

} // namespace cadcam::kx2dContourUtils
