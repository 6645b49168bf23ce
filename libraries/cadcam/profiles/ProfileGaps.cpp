#include "cadcam/contours/pieces/ContourFlattening.h"
#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/contours/repair/EndPointGraph.h"
#include "cadcam/contours/repair/ReconstructContours.h"
#include "cadcam/contours/repair/kx2dContourGapCloser.h"
#include "cadcam/geometry/generic/kxGeometryCopy.h"
#include "cadcam/geometry/generic/kxGeometryUtils.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/profiles/ProfileSupport.h"
#include "cadcam/profiles/kxRevolvedProfileComposition.h"
#include "cadcam/profiles/kxRevolvedProfileNormalization.h"
#include "cadcam/profiles/kxRevolvedProfileValidation.h"
#include "misc/errors/kxcadcamException.h"

#include <algorithm>
#include <array>
#include <optional>
#include <set>
#include <utility>
#include <vector>

namespace cadcam::kxRevolvedProfileNormalization
{

using namespace kxRevolvedProfileValidation;
using namespace profiles;

namespace
{

/// Copies the elements that it visits, with lines to its neighbours in place of a point.
template <class T>
class kx2dContourPointsConnector final : public kx2dGeometryConstVisitor<T>
{
public:
    kx2dContour<T> Connect(const kx2dContour<T>& contour)
    {
        for (const auto& element : contour.GetElements())
            element->AcceptConstVisitor(*this);
        return std::move(m_output);
    }

    void Visit(const kx2dCurve<T>&) override { throw misc::kxException(0, L"Abstract kx2dCurve is not implemented."); }
    void Visit(const kx2dPolyLine<T>& polyLine) override { Append(polyLine); }
    void Visit(const kx2dArc<T>& arc) override { Append(arc); }
    void Visit(const kx2dLine<T>& line) override { Append(line); }
    void Visit(const kx2dContour<T>& contour) override
    {
        kx2dContourPointsConnector nested;
        Append(nested.Connect(contour));
        m_isAfterPoint = nested.m_isAfterPoint;
    }
    void Visit(const kx2dPoint<T>& point) override
    {
        if (m_last)
            m_output.AddGeometry(MakeLine(*m_last, point.GetStartPoint()));
        m_last = point.GetStartPoint();
        m_isAfterPoint = true;
    }

private:
    void Append(const kx2dGeometry<T>& geometry)
    {
        if (m_isAfterPoint)
            m_output.AddGeometry(MakeLine(*m_last, geometry.GetStartPoint()));
        m_last = geometry.GetEndPoint();
        m_isAfterPoint = false;
        m_output.AddGeometry(kxGeometryCopy::Copy2dGeometry(geometry));
    }

    kx2dContour<T> m_output;
    std::optional<kxTPoint2d<T>> m_last;
    bool m_isAfterPoint = false;
};

/// How far an arc that is given with three decimals may end beside its neighbour. Less in a tool that is drawn in
/// metres.
template <class T>
T GetLooseness(const kx2dContour<T>& profile)
{
    return std::min(T(1e-2), T(1e-3) * profile.GetBoundingBox().GetDiagonal());
}

/// Also between the last element and the first. Only those that reach at least so far from the axis.
template <class T>
int CountGaps(const kx2dContour<T>& profile, T tolerance, T reach = 0)
{
    int gaps = 0;
    kxTPoint2d<T> end = profile.GetEndPoint();
    for (const auto& element : profile.GetElements())
    {
        const kxTPoint2d<T> start = element->GetStartPoint();
        gaps += !AreWithin(end, start, tolerance) && std::max(std::abs(start.x), std::abs(end.x)) >= reach;
        end = element->GetEndPoint();
    }
    return gaps;
}

/// Turns each element round that ends nearer to the one before it than it starts, and on the way back each that starts
/// nearer to the one behind it than it ends.
template <class T>
kx2dContour<T> TurnToNeighbours(kx2dContour<T> profile)
{
    auto& elements = profile.ChangeElements();
    kxTPoint2d<T> joint = profile.GetStartPoint();
    const auto isNearer = [&](const kxTPoint2d<T>& point, const kxTPoint2d<T>& other)
    { return (point - joint).SquaredLength() < (other - joint).SquaredLength(); };
    for (auto element = elements.begin(); element != elements.end(); ++element)
    {
        if (isNearer((*element)->GetEndPoint(), (*element)->GetStartPoint()))
            profile.ChangeElement(element).Reverse();
        joint = (*element)->GetEndPoint();
    }
    joint = profile.GetEndPoint();
    for (auto element = elements.end(); element != elements.begin();)
    {
        --element;
        if (isNearer((*element)->GetStartPoint(), (*element)->GetEndPoint()))
            profile.ChangeElement(element).Reverse();
        joint = (*element)->GetStartPoint();
    }
    return profile;
}

/// The one that the elements form, in whatever order they come and run. Empty if they form several.
template <class T>
kx2dContour<T> FindOnlyChain(const kx2dContour<T>& profile, T tolerance)
{
    std::vector<kx2dContour<T>> chains =
        BuildContoursFromElements(kx2dContourUtils::FlattenContour(ConnectPoints(profile)), tolerance);
    const T looseness = GetLooseness(profile);
    std::erase_if(chains, [&](const kx2dContour<T>& chain) { return chain.GetLength() < looseness; });
    return chains.size() == 1 ? std::move(chains.front()) : kx2dContour<T>();
}

/// Whether the elements follow each other and pass no point again. A single gap is the drawing's own.
template <class T>
bool IsOutline(const kx2dContour<T>& profile, T tolerance)
{
    std::set<std::pair<T, T>> joints;
    const auto isNew = [&](const auto& element)
    { return joints.emplace(element->GetStartPoint().x, element->GetStartPoint().y).second; };
    return !IsEmpty(profile) && CountGaps(profile, tolerance) <= 1 && std::ranges::all_of(profile.GetElements(), isNew);
}

/// Files may list elements again, and a centre line, which may be longer than the body. They go if an outline is left,
/// with no finer gaps than before.
template <class T>
void DropExtras(kx2dContour<T>& profile, T tolerance)
{
    constexpr T fine = profileTolerance<T>;
    const auto isAtAxis = [](const auto& element) { return IsAxisLine(*element, fine); };
    kx2dBoundingBox<T> bounds;
    for (const auto& element : profile.GetElements())
        if (!isAtAxis(element))
            bounds.Extend(element->GetBoundingBox());
    const auto isCentreLine = [&](const auto& element)
    {
        const kx2dBoundingBox<T>& box = element->GetBoundingBox();
        return isAtAxis(element) && box.max.y > bounds.min.y + fine && box.min.y < bounds.max.y - fine;
    };

    using Point = std::pair<T, T>;
    std::set<std::array<Point, 4>> listed;
    const auto isRepeated = [&](const auto& element)
    {
        const auto toPair = [](const kxTPoint2d<T>& point) { return Point(point.x, point.y); };
        const auto [first, last] = std::minmax({toPair(element->GetStartPoint()), toPair(element->GetEndPoint())});
        const kx2dBoundingBox<T>& box = element->GetBoundingBox();
        return !listed.insert({first, last, toPair(box.min), toPair(box.max)}).second;
    };

    kx2dContour<T> rest, body;
    bool hasExtras = false;
    for (const auto& element : profile.GetElements())
        if (!(element->GetLength() > fine))
            continue;
        else if (isRepeated(element))
            hasExtras = true;
        else
        {
            rest.AddGeometry(element);
            if (isCentreLine(element))
                hasExtras = true;
            else
                body.AddGeometry(element);
        }
    if (!hasExtras || IsEmpty(body))
        return;
    const int fineGaps = std::max(1, CountGaps(profile, fine));
    for (const kx2dContour<T>* part : {&rest, &body})
        for (kx2dContour<T>& sorted : std::array{*part, TurnToNeighbours(*part), FindOnlyChain(*part, tolerance)})
            // An outline that lacks a line keeps its centre line, which shows how far it reaches.
            if (IsOutline(sorted, tolerance) && CountGaps(sorted, fine) <= fineGaps &&
                (part == &body || CountGaps(sorted, tolerance, tolerance) > 0))
            {
                profile = std::move(sorted);
                return;
            }
}

/// For a list that begins in the middle of an open outline. One that ends at the axis is open, and so is a straight
/// one: others are rings that lack a side.
template <class T>
void StartBehindGap(kx2dContour<T>& profile, T tolerance)
{
    const auto& elements = profile.GetElements();
    const auto last =
        std::ranges::adjacent_find(elements, [&](const auto& element, const auto& next)
                                   { return !AreWithin(element->GetEndPoint(), next->GetStartPoint(), tolerance); });
    if (last == elements.end())
        return;
    const auto first = std::next(last);
    const kxTPoint2d<T> start = (*first)->GetStartPoint(), end = (*last)->GetEndPoint();
    const bool isStraight = profile.GetLength() <= (end - start).Length() + tolerance;
    if (isStraight || std::min(std::abs(start.x), std::abs(end.x)) <= tolerance)
        RotateToStartAt(profile, first);
}

/// Lets the elements follow each other if they come out of order or run in either sense, also from one nested contour
/// to the next. A single gap is the drawing's own, and no sign of that.
template <class T>
void SortElements(kx2dContour<T>& profile, T tolerance)
{
    if (HasNestedItems(profile))
        profile = kx2dContourUtils::FlattenContour(profile);
    const auto getStart = [](const auto& element) { return element->GetStartPoint(); };
    const bool isRunTwice = std::ranges::count(profile.GetElements(), profile.GetStartPoint(), getStart) > 1;
    if (isRunTwice || CountGaps(profile, profileTolerance<T>) > 0)
        DropExtras(profile, tolerance);
    int gaps = CountGaps(profile, tolerance);
    if (gaps > 1)
        for (kx2dContour<T>& sorted : std::array{TurnToNeighbours(profile), FindOnlyChain(profile, tolerance)})
        {
            const int left = IsEmpty(sorted) ? gaps : CountGaps(sorted, tolerance);
            if (left >= gaps)
                continue;
            if (IsClockwise(sorted))
                sorted.Reverse();
            profile = std::move(sorted);
            gaps = left;
        }
    if (gaps == 1)
        StartBehindGap(profile, tolerance);
}

} // namespace

template <class T>
kx2dContour<T> ConnectPoints(const kx2dContour<T>& profile)
{
    return kx2dContourPointsConnector<T>().Connect(profile);
}

template <class T>
void JoinLooseArcs(kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    if (!ContainsArcs(profile))
        return;
    const T looseness = GetLooseness(profile);
    SortElements(profile, looseness);
    const auto getJoint = [&](const kxTPoint2d<T>& own, const kxTPoint2d<T>& neighbour)
    { return AreWithin(own, neighbour, looseness) && !AreWithin(own, neighbour, tolerance) ? neighbour : own; };
    auto& elements = profile.ChangeElements();
    for (auto element = elements.begin(); element != elements.end(); ++element)
    {
        if (!kxGeometryUtils::Is2dArc(**element))
            continue;
        const auto& previous = element == elements.begin() ? elements.back() : *std::prev(element);
        const auto& next = std::next(element) == elements.end() ? elements.front() : *std::next(element);
        const kxTPoint2d<T> start = getJoint((*element)->GetStartPoint(), previous->GetEndPoint());
        const kxTPoint2d<T> end = getJoint((*element)->GetEndPoint(), next->GetStartPoint());
        if (start == end || (start == (*element)->GetStartPoint() && end == (*element)->GetEndPoint()))
            continue;
        const T moved =
            std::max((start - (*element)->GetStartPoint()).Length(), (end - (*element)->GetEndPoint()).Length());
        auto joined = ReconstructGeometry(**element, start, end);
        TrimHalfCircle<T>(joined, 3 * moved);
        if (StaysNear(**element, *joined, looseness))
            *element = joined;
    }
}

template <class T>
void MakeContinuous(kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    if (IsEmpty(profile))
        return;
    const T looseness = GetLooseness(profile);
    SortElements(profile, looseness);
    if (IsWellConnected(profile, looseness))
        return;
    if (const int gaps = CountGaps(profile, looseness); gaps <= 1 && CountGaps<T>(profile, tolerance) > gaps)
        profile = SnapContourJoints(profile, looseness);
    const RecursionGuard guard;
    kx2dContour<T> joined(profile);
    CloseProfileGaps(joined, tolerance);
    if (CountGaps<T>(profile, tolerance) > 1 && !guard.IsTooDeep() && IsSelfIntersecting(joined))
    {
        // The bridges cross the outline, so these are pieces of their own.
        joined.Clear();
        for (kx2dContour<T>& piece : SplitIntoContours(profile, tolerance))
            kxRevolvedProfileComposition::AddToCompositeProfile(joined, piece, tolerance);
    }
    profile = std::move(joined);
}

template <class T>
void CloseProfileGaps(kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    profile = kx2dContourGapCloser::CloseGaps(profile, tolerance, true);
}

template <class T>
std::vector<kx2dContour<T>> SplitIntoContours(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    return ReconstructContours(kx2dContourUtils::FlattenContour(ConnectPoints(profile)), tolerance);
}

template <class T>
bool IsClosedWithinTolerance(const kx2dContour<T>& contour, std::type_identity_t<T> tolerance)
{
    if (IsEmpty(contour))
        throw kxcadcamException(kxcadcamException::emptyContourHasNoClosure);
    return kxGeometryUtils::IsGeometryClosed<T>(contour, tolerance);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kx2dContour<T> ConnectPoints(const kx2dContour<T>&);                                                      \
    template void JoinLooseArcs(kx2dContour<T>&, T);                                                                   \
    template void MakeContinuous(kx2dContour<T>&, T);                                                                  \
    template void CloseProfileGaps(kx2dContour<T>&, T);                                                                \
    template std::vector<kx2dContour<T>> SplitIntoContours(const kx2dContour<T>&, T);                                  \
    template bool IsClosedWithinTolerance(const kx2dContour<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxRevolvedProfileNormalization
