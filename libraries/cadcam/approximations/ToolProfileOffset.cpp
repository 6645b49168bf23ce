/*
 * Shrinks or grows a tool profile by way of its whole cross-section. The profile becomes chords,
 * GetSection mirrors it if it is a half, and OffsetRightHalf offsets the section, cuts it at the
 * axis and connects the remains into bodies ordered by height. JoinAlongAxis makes one chain of
 * them, or reports that a ring among several bodies prevents it. OffsetToolProfile then searches
 * for a smaller distance when shrinking, while OffsetToolBody returns the bodies separately.
 */
#include "cadcam/approximations/ToolProfileOffset.h"

#include "cadcam/arcs/kx2dArcsEliminator.h"
#include "cadcam/contours/repair/ReconstructContours.h"
#include "cadcam/contours/repair/kxParallelSegmentsEliminator.h"
#include "cadcam/geometry/algebra/Areas.h"
#include "cadcam/intersect/regions/PointLocation.h"
#include "cadcam/offset/kx2dPolygonOffseter.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "misc/errors/kxcadcamException.h"

#include <algorithm>
#include <optional>

namespace cadcam
{

namespace
{

constexpr double axisTolerance = 1e-6;
constexpr double parallelTolerance = 1e-6;
// Wider than the axis tolerance on purpose: ConnectOutlines moves points within this distance onto
// the axis, after which IsOnAxis holds for them.
constexpr double gapTolerance = 1e-5;

template <class T>
bool IsNextToNothing(T distance)
{
    return std::abs(distance) <= GeometryConstants<T>::relativeTolerance;
}

/// Whether the profile is the half of a solid that includes its axis: neither a ring nor a whole cross-section.
template <class T>
bool IsHalfSection(const kx2dPolyLine<T>& profile)
{
    // Needs at least one point, which the callers make sure of before they ask for a section.
    const kxTPoint2d<T>& start = profile.GetStartPoint();
    const kxTPoint2d<T>& end = profile.GetEndPoint();
    // With coinciding ends the leftmost x decides: 0 is a half that touches the axis, 3 a ring,
    // and -5 a whole cross-section. The last two are offset without being mirrored.
    if ((end - start).Length() <= T(axisTolerance))
        return std::abs(profile.GetBoundingBox().min.x) <= T(axisTolerance);
    return (IsOnAxis(start) && IsOnAxis(end)) || HasAxisSegment(profile);
}

/// The outlines that the elements are parts of, each counter-clockwise. Open ones end exactly on the axis.
template <class T>
std::vector<kx2dPolyLine<T>> ConnectOutlines(const kx2dContour<T>& elements, T tolerance)
{
    kx2dContour<T> connected;
    ConnectToPolyLines(elements, connected, tolerance, T(gapTolerance));
    std::vector<kx2dPolyLine<T>> outlines;
    for (const auto& element : connected.GetElements())
    {
        kx2dPolyLine<T> outline = kx2dGeometryPolygonizer<T>::ToPolyLine(*element, tolerance);
        // The cut has left nothing that belongs to the left of the axis, so whatever is up to 1e-5
        // becomes exactly 0.
        for (kxTPoint2d<T>& point : outline.GetPoints())
            if (point.x <= T(gapTolerance))
                point.x = 0;
        kxParallelSegmentsEliminator::EliminateOnPolyLine(outline, T(parallelTolerance), true);
        // The direction matters later: DropHollows sorts by the start point, and JoinAlongAxis
        // appends points from start to end. An open outline from (0,10) to (0,0) is therefore
        // turned round.
        if (outline.IsClosed() ? GetSignedArea(outline) < 0 : outline.GetStartPoint().y > outline.GetEndPoint().y)
            outline.Reverse();
        outlines.push_back(std::move(outline));
    }
    return outlines;
}

/// A hollow whose mouth has grown shut can't be reached from outside.
template <class T>
bool IsHollowOf(const kx2dPolyLine<T>& hollow, kx2dPolyLine<T> outline)
{
    // Works on a copy, because an open outline has to be closed along the axis before it has an
    // inside. One point inside is enough, and one on the border doesn't count.
    outline.Close();
    return std::ranges::any_of(hollow.GetPoints(), [&](const kxTPoint2d<T>& point)
                               { return GetPointLocation(point, outline, T(gapTolerance)) == PointLocation::Inside; });
}

/// The bodies that the outlines enclose, from the lowest upwards.
template <class T>
std::vector<kx2dPolyLine<T>> DropHollows(const std::vector<kx2dPolyLine<T>>& outlines)
{
    std::vector<kx2dPolyLine<T>> bodies;
    // Outlines are told apart by address, so one isn't tested against itself. Each is compared
    // with the others until one encloses it, which costs time by the square of their number.
    for (const kx2dPolyLine<T>& outline : outlines)
        if (std::ranges::none_of(outlines, [&](const kx2dPolyLine<T>& other)
                                 { return &other != &outline && IsHollowOf(outline, other); }))
            bodies.push_back(outline);
    // AppendAlongAxis goes on with the next higher piece, so the order has to be settled before
    // joining.
    std::ranges::sort(bodies, {}, [](const kx2dPolyLine<T>& body) { return body.GetStartPoint().y; });
    return bodies;
}

/// Nothing when one of several bodies is a ring.
template <class T>
std::optional<kx2dPolyLine<T>> JoinAlongAxis(const std::vector<kx2dPolyLine<T>>& bodies)
{
    // Without bodies the result is an empty polyline, not an empty optional: the solid has
    // vanished, which is no failure. A single ring passes too. Bodies from 0 to 4 and from 6 to 10
    // are linked by the axis between (0,4) and (0,6).
    kx2dPolyLine<T> joined;
    for (const kx2dPolyLine<T>& body : bodies)
    {
        if (bodies.size() > 1 && !(IsOnAxis(body.GetStartPoint()) && IsOnAxis(body.GetEndPoint())))
            return {};
        AppendAlongAxis(joined, body);
    }
    return joined;
}

/// The right half of the offset cross-section.
template <class T>
std::vector<kx2dPolyLine<T>> OffsetRightHalf(const kx2dPolyLine<T>& section, T tolerance, T distance, bool replaceArcs)
{
    // A positive distance shrinks here but grows in OffsetClosedPolyLine, hence the sign.
    misc::kxAutoPointer<kx2dContour<T>> offset = OffsetClosedPolyLine(section, -distance);
    if (offset->GetElements().empty())
        return {};

    *offset = CutAtAxis(*offset);
    // The section has no arcs. Those of its offset go round corners, and their tangents lie further from it.
    if (replaceArcs)
        offset = kx2dArcsEliminator<T>(std::abs(2 * distance)).EliminateArcs(offset, false);
    return DropHollows(ConnectOutlines(*offset, tolerance));
}

template <class T>
kx2dPolyLine<T> GetSection(const kx2dPolyLine<T>& profile)
{
    // Starts as a copy of the profile, which is the answer for a ring or a whole cross-section.
    // For a half the mirrored section overwrites it.
    misc::kxAutoPointer<kx2dPolyLine<T>> section(new kx2dPolyLine<T>(profile));
    if (IsHalfSection(profile))
        MirrorProfileToSection(profile, section);
    return *section;
}

/// One profile can't describe a hub and a loose rim, and without the rim its collisions would go unseen. So a bisection
/// finds how far the solid can shrink in one piece.
template <class T>
std::optional<kx2dPolyLine<T>> ShrinkInOnePiece(const kx2dPolyLine<T>& section, T tolerance, T distance,
                                                bool replaceArcs)
{
    constexpr int halvings = 12;
    std::optional<kx2dPolyLine<T>> smallest;
    // The distance at holds gave one piece, apart from the untried 0 at the start, and the one at
    // breaks didn't. Each round moves one of them to the middle, so the result never exceeds the
    // distance asked for.
    T holds = 0, breaks = distance;
    // The tolerance ends the search only once there is a result to return. From a distance of 4
    // and a tolerance of 0.01, nine halvings narrow the gap to about 0.008. If all twelve fail,
    // down to 4/4096, the optional stays empty and the caller throws.
    for (int i = 0; i < halvings && !(smallest && breaks - holds <= tolerance); ++i)
    {
        const T middle = (holds + breaks) / 2;
        std::optional<kx2dPolyLine<T>> shrunk = JoinAlongAxis(OffsetRightHalf(section, tolerance, middle, replaceArcs));
        (shrunk ? holds : breaks) = middle;
        if (shrunk)
            smallest = std::move(shrunk);
    }
    return smallest;
}

} // namespace

template <class T>
kx2dContour<T> OffsetToolProfile(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance,
                                 std::type_identity_t<T> distance, bool replaceArcs)
{
    // Returns before the conversion to chords, so arcs survive here but not in an actual offset.
    if (profile.GetElements().empty() || IsNextToNothing(distance))
        return profile;
    return OffsetToolProfilePolyLine(kx2dGeometryPolygonizer<T>::ToPolyLine(profile, tolerance), tolerance, distance,
                                     replaceArcs);
}

template <class T>
kx2dContour<T> OffsetToolProfilePolyLine(const kx2dPolyLine<T>& profile, std::type_identity_t<T> tolerance,
                                         std::type_identity_t<T> distance, bool replaceArcs)
{
    if (profile.GetPoints().empty() || IsNextToNothing(distance))
        return PolyLineToContour(profile);

    const kx2dPolyLine<T> section = GetSection(profile);
    std::optional<kx2dPolyLine<T>> offset = JoinAlongAxis(OffsetRightHalf(section, tolerance, distance, replaceArcs));
    // Only shrinking has a smaller distance to fall back on. When growing leaves a ring beside
    // another body, the exception follows at once.
    if (!offset && distance > 0)
        offset = ShrinkInOnePiece(section, tolerance, distance, replaceArcs);
    if (!offset)
        throw kxcadcamException(kxcadcamException::cannotConnectContours);
    return offset->GetPoints().empty() ? kx2dContour<T>() : PolyLineToContour(*offset);
}

template <class T>
std::vector<kx2dContour<T>> OffsetToolBody(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance,
                                           std::type_identity_t<T> distance)
{
    if (profile.GetElements().empty() || IsNextToNothing(distance))
        return {profile};
    const kx2dPolyLine<T> section = GetSection(kx2dGeometryPolygonizer<T>::ToPolyLine(profile, tolerance));
    std::vector<kx2dPolyLine<T>> bodies = OffsetRightHalf(section, tolerance, distance, false);
    // Pieces that all stand on the axis are merged into one profile. With a ring among them the
    // join fails and they all stay separate. A vanished solid gives an empty vector, unlike the
    // single empty contour of OffsetToolProfile.
    if (std::optional<kx2dPolyLine<T>> joined = JoinAlongAxis(bodies); joined && bodies.size() > 1)
        bodies = {std::move(*joined)};
    std::vector<kx2dContour<T>> profiles;
    for (const kx2dPolyLine<T>& body : bodies)
        profiles.push_back(PolyLineToContour(body));
    return profiles;
}

template <class T>
void MirrorProfileToSection(const kx2dPolyLine<T>& profile, misc::kxAutoPointer<kx2dPolyLine<T>>& section)
{
    // Finished before the target is touched: an exception leaves the caller's section as it was,
    // and the profile may even be the polyline that the pointer holds.
    kx2dPolyLine<T> whole = JoinWithMirrorImage(GetHalfFromAxis(profile));
    if (!section)
        section = misc::kxAutoPointer<kx2dPolyLine<T>>(new kx2dPolyLine<T>);
    *section = std::move(whole);
}

template <class T>
misc::kxAutoPointer<kx2dContour<T>> OffsetClosedPolyLine(const kx2dPolyLine<T>& polygon,
                                                         std::type_identity_t<T> distance)
{
    misc::kxAutoPointer<kx2dContour<T>> result(new kx2dContour<T>);
    // The joints between the outlines aren't marked in the contour, so ConnectOutlines has to find
    // them again. If nothing is left, the pointer still holds an empty contour.
    for (const kx2dContour<T>& outline : OffsetSection(polygon, distance))
        result->AppendContour(outline);
    return result;
}

template <class T>
misc::kxAutoPointer<kx2dContour<T>> OffsetOpenPolyLine(const kx2dPolyLine<T>& polyLine,
                                                       std::type_identity_t<T> distance)
{
    return kx2dPolygonOffseter<T>(distance).Offset(polyLine, std::abs(distance));
}

template <class T>
bool HasAxisSegment(const kx2dPolyLine<T>& profile)
{
    const auto areOnAxis = [](const kxTPoint2d<T>& a, const kxTPoint2d<T>& b) { return IsOnAxis(a) && IsOnAxis(b); };
    // The predicate takes the place of equality, so this finds the first neighbours that are both
    // on the axis. The step from the last point back to the first isn't looked at.
    return std::ranges::adjacent_find(profile.GetPoints(), areOnAxis) != profile.GetPoints().end();
}

template <class T>
bool IsClearOfAxis(const kx2dPolyLine<T>& profile)
{
    // Uses the wider 1e-5, the distance at which ConnectOutlines would pull a point onto the axis.
    // A profile without points counts as clear.
    return std::ranges::none_of(profile.GetPoints(),
                                [](const kxTPoint2d<T>& point) { return std::abs(point.x) <= T(gapTolerance); });
}

// The template bodies are in this file, so other files can link to them for the types listed below
// and no others. A new public template needs its line here.
#define KX_INSTANTIATE(T)                                                                                              \
    template kx2dContour<T> OffsetToolProfile(const kx2dContour<T>&, T, T, bool);                                      \
    template std::vector<kx2dContour<T>> OffsetToolBody(const kx2dContour<T>&, T, T);                                  \
    template kx2dContour<T> OffsetToolProfilePolyLine(const kx2dPolyLine<T>&, T, T, bool);                             \
    template void MirrorProfileToSection(const kx2dPolyLine<T>&, misc::kxAutoPointer<kx2dPolyLine<T>>&);               \
    template misc::kxAutoPointer<kx2dContour<T>> OffsetClosedPolyLine(const kx2dPolyLine<T>&, T);                      \
    template misc::kxAutoPointer<kx2dContour<T>> OffsetOpenPolyLine(const kx2dPolyLine<T>&, T);                        \
    template bool HasAxisSegment(const kx2dPolyLine<T>&);                                                              \
    template bool IsClearOfAxis(const kx2dPolyLine<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
