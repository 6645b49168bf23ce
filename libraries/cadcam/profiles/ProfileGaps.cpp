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

#include <optional>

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

/// Reverses what meets the geometry visited before it with its end and not with its start.
template <class T>
class kx2dContourSegmentsAligner final : public kx2dGeometryVisitor<T>
{
public:
    explicit kx2dContourSegmentsAligner(T tolerance) : m_tolerance(tolerance) {}

    void Visit(kx2dCurve<T>&) override
    {
        throw misc::kxException(0, L"Aligning of abstract kx2dCurve is not implemented.");
    }
    void Visit(kx2dPolyLine<T>& polyLine) override { Follow(polyLine); }
    void Visit(kx2dArc<T>& arc) override { Follow(arc); }
    void Visit(kx2dLine<T>& line) override { Follow(line); }
    void Visit(kx2dPoint<T>& point) override { m_lastEnd = point.GetEndPoint(); }
    void Visit(kx2dContour<T>& contour) override
    {
        AlignDirection(contour);
        auto& elements = contour.ChangeElements();
        for (auto element = elements.begin(); element != elements.end(); ++element)
            contour.ChangeElement(element).AcceptVisitor(*this);
    }

private:
    void AlignDirection(kx2dGeometry<T>& geometry) const
    {
        if (m_lastEnd && !AreWithin(geometry.GetStartPoint(), *m_lastEnd, m_tolerance) &&
            AreWithin(geometry.GetEndPoint(), *m_lastEnd, m_tolerance))
            geometry.Reverse();
    }
    void Follow(kx2dGeometry<T>& geometry)
    {
        AlignDirection(geometry);
        m_lastEnd = geometry.GetEndPoint();
    }

    std::optional<kxTPoint2d<T>> m_lastEnd;
    T m_tolerance;
};

/// How far an arc that is given with three decimals may end beside its neighbour. Less in a tool that is drawn in
/// metres.
template <class T>
T GetLooseness(const kx2dContour<T>& profile)
{
    return std::min(T(1e-2), T(1e-3) * profile.GetBoundingBox().GetDiagonal());
}

/// Loose arcs don't divide a chain.
template <class T>
std::vector<kx2dContour<T>> GetPieces(const kx2dContour<T>& profile, T tolerance)
{
    std::vector<kx2dContour<T>> pieces = SplitIntoContours(profile, tolerance);
    std::vector<kx2dContour<T>> chains =
        pieces.size() == 1 ? pieces
                           : BuildContoursFromElements(kx2dContourUtils::FlattenContour(ConnectPoints(profile)),
                                                       GetLooseness(profile));
    if (chains.size() == 1)
        JoinLooseArcs(chains.front(), tolerance);
    return chains.size() == 1 && chains.front().IsContinuous(tolerance) ? chains : pieces;
}

/// Such a profile is in order and wants its gap bridged, although its elements also form one open chain.
template <class T>
bool IsRingWithOneGap(const kx2dContour<T>& profile, T tolerance)
{
    if (!AreWithin(profile.GetStartPoint(), profile.GetEndPoint(), tolerance))
        return false;
    int gaps = 0;
    kxTPoint2d<T> end = profile.GetStartPoint();
    for (const auto& element : profile.GetElements())
    {
        gaps += !AreWithin(end, element->GetStartPoint(), tolerance);
        end = element->GetEndPoint();
    }
    return gaps == 1;
}

/// For a profile with gaps that no element closes by turning round.
template <class T>
void JoinPieces(kx2dContour<T>& profile, T tolerance)
{
    const RecursionGuard guard;
    std::vector<kx2dContour<T>> pieces = GetPieces(profile, tolerance);
    if (pieces.size() == 1 && !IsRingWithOneGap(profile, tolerance))
    {
        // The elements were only out of order. Lines between them as they stand would make another body.
        profile = std::move(pieces.front());
        CloseProfileGaps(profile, tolerance);
        if (!IsEmpty(profile) && IsClockwise(profile))
            profile.Reverse();
        return;
    }

    kx2dContour<T> joined = kx2dContourGapCloser::CloseGaps(profile, tolerance, true);
    if (pieces.size() != 1 && !guard.IsTooDeep() && IsSelfIntersecting(joined))
    {
        joined.Clear();
        for (kx2dContour<T>& piece : pieces)
            kxRevolvedProfileComposition::AddToCompositeProfile(joined, piece, tolerance);
    }
    profile = std::move(joined);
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
    if (HasNestedItems(profile))
        profile = kx2dContourUtils::FlattenContour(profile);
    const T looseness = GetLooseness(profile);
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
        auto joined = ReconstructGeometry(**element, start, end);
        TrimHalfCircle<T>(joined, looseness);
        if (StaysNear(**element, *joined, looseness))
            *element = joined;
    }
}

template <class T>
void MakeContinuous(kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    if (IsEmpty(profile) || IsWellConnected(profile, tolerance))
        return;
    if (!profile.IsContinuous(tolerance))
        kx2dContourSegmentsAligner<T>(tolerance).Visit(profile);
    if (profile.IsContinuous(tolerance))
        CloseProfileGaps(profile, tolerance);
    else
        JoinPieces(profile, tolerance);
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
