/*
 * Joins loose lines and arcs into outlines whose neighbours share exact end points. Runs that
 * already close exactly are set aside untouched; the rest is chained by EndPointGraph, which
 * leaves gaps up to the tolerance, and then snapped, so that each element is rebuilt between the
 * agreed joints by a visitor. On top of that, outlines can be turned into polylines, either all of
 * them or the single one that is expected. The scale functions derive a join tolerance from the
 * size of the coordinates.
 */
#include "cadcam/contours/repair/ReconstructContours.h"

#include "cadcam/arcs/ArcsThroughPoints.h"
#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/contours/repair/EndPointGraph.h"
#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/algebra/kxScaleCalculator.h"
#include "cadcam/measure/LengthComparison.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "misc/errors/kxcadcamException.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

template <class T>
void ReconstructWithStartPoints<T>::Visit(const kx2dArc<T>& arc)
{
    constexpr T epsilon = GeometryConstants<T>::relativeTolerance;
    const kxTPoint2d<T> middle = arc.GetMiddlePoint();
    if (m_start == m_end)
    {
        // An arc with some sweep closes to a full circle through its old middle. One without sweep
        // has no such second point and stays a zero sweep arc at the start, about the old centre.
        const bool isCircle = std::abs(arc.GetSweepAngle()) > epsilon;
        const kxTPoint2d<T> vector = m_start - arc.GetCenter();
        m_result = misc::kxAutoPointer<kx2dGeometry<T>>(new kx2dArc<T>(
            isCircle ? MakeFullCircle(m_start, middle, arc.IsClockwise())
                     : kx2dArc<T>(arc.GetCenter(), vector.Length(), GetPolarAngleDeg2d(vector), 0, m_start, m_start)));
        return;
    }
    const T ownChord = (arc.GetEndPoint() - arc.GetStartPoint()).Length();
    const kxTPoint2d<T> chord = m_end - m_start;
    // By its height over the chord even an arc that is next to straight can be built.
    const T height = CrossProduct(middle - m_start, chord) / chord.Length();
    // Without height there is no finite radius, so a line takes the place of the arc.
    const bool isFlat = std::abs(ownChord - arc.GetLength()) <= epsilon || height == 0;
    m_result = isFlat
                   ? MakeLine(m_start, m_end)
                   : misc::kxAutoPointer<kx2dGeometry<T>>(CreateArcThroughTwoPointsAndSagitta(m_start, m_end, height));
}

template <class T>
void ReconstructWithStartPoints<T>::Visit(const kx2dLine<T>&)
{
    m_result = MakeLine(m_start, m_end);
}

template class ReconstructWithStartPoints<float>;
template class ReconstructWithStartPoints<double>;

template <class T>
misc::kxAutoPointer<kx2dGeometry<T>> ReconstructGeometry(const kx2dGeometry<T>& geometry, const kxTPoint2d<T>& start,
                                                         const kxTPoint2d<T>& end)
{
    ReconstructWithStartPoints<T> visitor(start, end);
    geometry.AcceptConstVisitor(visitor);
    return visitor.GetResult();
}

template <class T>
kx2dContour<T> SnapContourJoints(const kx2dContour<T>& contour, std::type_identity_t<T> tolerance)
{
    const auto& elements = contour.GetElements();
    if (elements.empty())
        return {};
    // Measured with the tolerance, so a contour that only nearly closes is closed exactly by what
    // follows.
    const bool isClosed = (contour.GetEndPoint() - contour.GetStartPoint()).Length() <= tolerance;
    kx2dContour<T> result;
    const auto getJoint = [](const kx2dGeometry<T>& before, const kx2dGeometry<T>& after)
    { return (after.GetStartPoint() + before.GetEndPoint()) * T(0.5); };
    const auto addLine = [&](const kxTPoint2d<T>& from, const kxTPoint2d<T>& to)
    {
        if (!(from == to))
            result.AddGeometry(MakeLine(from, to));
    };

    // A closed contour starts and ends in the joint between its last and its first element. With
    // ends at (10,0) and (10.2,0) that is (10.1,0) for both. An open contour keeps its outer ends.
    const kxTPoint2d<T> first = isClosed ? getJoint(*elements.back(), *elements.front()) : contour.GetStartPoint();
    const kxTPoint2d<T> last = isClosed ? first : contour.GetEndPoint();
    kxTPoint2d<T> start = first;
    for (auto next = elements.begin(); next != elements.end();)
    {
        const auto& element = *next++;
        const kxTPoint2d<T> end = next == elements.end() ? last : getJoint(*element, **next);
        const auto rebuilt = ReconstructGeometry(*element, start, end);
        // An element that would be bent too far by its new ends is kept unchanged, and lines lead
        // from the joint before it and on to the joint after it. Either way the result now runs
        // from start to end.
        if (StaysNear(*element, *rebuilt, tolerance))
            result.AddGeometry(rebuilt);
        else
        {
            addLine(start, element->GetStartPoint());
            result.AddGeometry(element);
            addLine(element->GetEndPoint(), end);
        }
        // The very same point begins the next element, which is what makes the joints exact.
        start = end;
    }
    return result;
}

template <class T>
std::vector<kx2dContour<T>> SnapAndFilterContours(const std::vector<kx2dContour<T>>& contours,
                                                  std::type_identity_t<T> tolerance)
{
    std::vector<kx2dContour<T>> result;
    for (const kx2dContour<T>& contour : contours)
        if (kx2dContour<T> snapped = SnapContourJoints(contour, tolerance);
            IsGeometryLengthAbove<T>(snapped, tolerance))
            result.push_back(std::move(snapped));
    return result;
}

template <class T>
void ExtractClosedRuns(const kx2dContour<T>& contour, std::vector<kx2dContour<T>>& closed, kx2dContour<T>& loose)
{
    const auto& elements = contour.GetElements();
    if (elements.empty())
        return;
    // A contour that closes as a whole is taken over at once, even if it is a single element.
    if (contour.IsClosed())
        return closed.push_back(contour);
    kx2dContour<T> run;
    for (auto next = elements.begin(); next != elements.end();)
    {
        run.AddGeometry(*next++);
        // Exact equality is meant: a run goes on only while there is no gap at all.
        if (next != elements.end() && run.GetEndPoint() == (*next)->GetStartPoint())
            continue;
        // Only whole runs are tested. A square that is followed by a line from its closing corner
        // makes one run of five elements that ends elsewhere, so all five are loose. A single
        // element is left to the chaining as well.
        if (run.GetElements().size() > 1 && run.IsClosed())
            closed.push_back(run);
        else
            loose.AppendContour(run);
        run.Clear();
    }
}

template <class T>
std::vector<kx2dContour<T>> ReconstructContours(const kx2dContour<T>& elements, std::type_identity_t<T> tolerance)
{
    std::vector<kx2dContour<T>> contours;
    kx2dContour<T> loose;
    // The exact runs bypass the snapping and the length filter, so their elements aren't rebuilt
    // and short ones stay.
    ExtractClosedRuns(elements, contours, loose);
    for (kx2dContour<T>& contour : SnapAndFilterContours(BuildContoursFromElements(loose, tolerance), tolerance))
        contours.push_back(std::move(contour));
    return contours;
}

template <class T>
std::size_t ConnectToPolyLines(const kx2dContour<T>& elements, kx2dContour<T>& target,
                               std::type_identity_t<T> polygonizeTolerance, std::type_identity_t<T> joinTolerance)
{
    const std::vector<kx2dContour<T>> contours = ReconstructContours(elements, joinTolerance);
    // The outlines are appended from last to first, so those that closed exactly end up behind the
    // chained ones.
    for (auto contour = contours.rbegin(); contour != contours.rend(); ++contour)
        if (contour->GetBoundingBox().GetDiagonal() > joinTolerance + GeometryConstants<T>::relativeTolerance)
            target.AddGeometry(misc::kxAutoPointer<kx2dGeometry<T>>(
                new kx2dPolyLine<T>(kx2dGeometryPolygonizer<T>::ToPolyLine(*contour, polygonizeTolerance))));
    // Elements that the target held before are included.
    return target.GetElements().size();
}

template <class T>
misc::kxAutoPointer<kx2dPolyLine<T>> ConnectContours(const kx2dContour<T>& elements,
                                                     std::type_identity_t<T> polygonizeTolerance,
                                                     std::type_identity_t<T> joinTolerance)
{
    kx2dContour<T> polyLines;
    // The target starts empty, so the count is the number of outlines.
    if (ConnectToPolyLines(elements, polyLines, polygonizeTolerance, joinTolerance) != 1)
        throw kxcadcamException(kxcadcamException::cannotConnectContours);
    // The cast holds because ConnectToPolyLines appends nothing but polylines.
    return misc::kxAutoPointer<kx2dPolyLine<T>>(
        new kx2dPolyLine<T>(static_cast<const kx2dPolyLine<T>&>(*polyLines.GetElements().front())));
}

template <class T>
T GetScaleTolerance(const kx2dContour<T>& contour)
{
    return GetScaleTolerance(kxScaleCalculator<T>::GetScale(contour));
}

template <class T>
T GetScaleTolerance(const std::vector<kx2dContour<T>>& contours)
{
    // The largest contour decides; without contours the tolerance is 0.
    T tolerance = 0;
    for (const kx2dContour<T>& contour : contours)
        tolerance = std::max(tolerance, GetScaleTolerance(contour));
    return tolerance;
}

template <class T>
T GetScaleTolerance(const kx2dBoundingBox<T>& box)
{
    // The distance from the origin matters, not the extent, because rounding errors grow with the
    // coordinates: a box from 1000 to 1001 has the scale 1001. A box that holds nothing gives 0.
    return box.IsInitialized() ? GetScaleTolerance(std::max({std::abs(box.min.x), std::abs(box.min.y),
                                                             std::abs(box.max.x), std::abs(box.max.y)}))
                               : 0;
}

// The templates are defined in this source file, so other sources can link only to the types
// instantiated here. A new function template needs a line of its own.
#define KX_INSTANTIATE(T)                                                                                              \
    template misc::kxAutoPointer<kx2dGeometry<T>> ReconstructGeometry(const kx2dGeometry<T>&, const kxTPoint2d<T>&,    \
                                                                      const kxTPoint2d<T>&);                           \
    template kx2dContour<T> SnapContourJoints(const kx2dContour<T>&, T);                                               \
    template std::vector<kx2dContour<T>> SnapAndFilterContours(const std::vector<kx2dContour<T>>&, T);                 \
    template void ExtractClosedRuns(const kx2dContour<T>&, std::vector<kx2dContour<T>>&, kx2dContour<T>&);             \
    template std::vector<kx2dContour<T>> ReconstructContours(const kx2dContour<T>&, T);                                \
    template std::size_t ConnectToPolyLines(const kx2dContour<T>&, kx2dContour<T>&, T, T);                             \
    template misc::kxAutoPointer<kx2dPolyLine<T>> ConnectContours(const kx2dContour<T>&, T, T);                        \
    template T GetScaleTolerance(const kx2dContour<T>&);                                                               \
    template T GetScaleTolerance(const std::vector<kx2dContour<T>>&);                                                  \
    template T GetScaleTolerance(const kx2dBoundingBox<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
