/*
 * Builds lists of cutters around points, contours, arcs and polylines, and cuts contours with a
 * tree of cutters. The creating functions only wrap geometry in cutter objects and hand back the
 * list. Trimming goes element by element: each yields the parameter intervals outside the cutters,
 * these become sub-geometries, and those long enough replace the contour's elements.
 */
#include "cadcam/cutters/kx2dCutterUtils.h"

#include "cadcam/contours/pieces/SubGeometry.h"
#include "cadcam/cutters/CutterContainment.h"
#include "cadcam/cutters/kx2dCircleCutter.h"
#include "cadcam/cutters/kx2dCutterFactory.h"
#include "cadcam/cutters/kx2dTrapezeCutter.h"
#include "misc/errors/kxException.h"

namespace intersect
{

using namespace cadcam;

namespace
{

template <class T>
using Element = misc::kxAutoPointer<kx2dGeometry<T>>;

/// What is left of the geometry.
template <class T>
std::vector<Element<T>> TrimGeometryWithCutters(const Element<T>& geometry, const CutterTree<T>& cutters)
{
    const std::vector<T> kept = GetIntervalsOutsideCutters(*geometry, cutters);
    // Exactly {0, 1} means that nothing was cut, so the element's own pointer goes back and no
    // sub-geometry is computed.
    if (kept == std::vector<T>{0, 1})
        return {geometry};
    std::vector<Element<T>> pieces;
    // The list holds starts and ends in turn: {0, 0.25, 0.6, 1} gives the pieces 0 to 0.25 and 0.6
    // to 1.
    for (std::size_t i = 0; i < kept.size(); i += 2)
        if (kept[i + 1] - kept[i] > GeometryConstants<T>::relativeTolerance)
        {
            kx2dSubGeometryCalculator<T> calculator(kept[i], kept[i + 1]);
            geometry->AcceptConstVisitor(calculator);
            pieces.push_back(calculator.GetResult());
        }
    return pieces;
}

} // namespace

template <class T>
CutterList<T> kx2dCutterUtils<T>::CreateCircleCutters(const std::vector<kxTPoint2d<T>>& points, T radius)
{
    CutterList<T> cutters;
    for (const kxTPoint2d<T>& point : points)
        cutters.emplace_back(new kx2dCircleCutter<T>(point, radius));
    return cutters;
}

template <class T>
CutterList<T> kx2dCutterUtils<T>::CreateVertexCircleCutters(const std::vector<kx2dContour<T>>& contours, T radius)
{
    std::vector<kxTPoint2d<T>> vertices;
    for (const kx2dContour<T>& contour : contours)
    {
        // A contour of n elements gives n + 1 points, as each end but the last is taken to be the
        // next start.
        for (const Element<T>& element : contour.GetElements())
            vertices.push_back(element->GetStartPoint());
        vertices.push_back(contour.GetEndPoint());
    }
    return CreateCircleCutters(vertices, radius);
}

template <class T>
CutterList<T> kx2dCutterUtils<T>::CreateArcCircleCutters(const std::vector<misc::kxAutoPointer<kx2dArc<T>>>& arcs)
{
    CutterList<T> cutters;
    for (const misc::kxAutoPointer<kx2dArc<T>>& arc : arcs)
        cutters.emplace_back(new kx2dCircleCutter<T>(arc->GetCenter(), arc->GetRadius()));
    return cutters;
}

template <class T>
CutterList<T> kx2dCutterUtils<T>::CreateCutters(const kx2dContour<T>& contour, T radius)
{
    CutterList<T> cutters;
    for (const Element<T>& element : contour.GetElements())
        cutters.push_back(kx2dCutterFactory<T>::CreateCutter(*element, radius));
    return cutters;
}

template <class T>
CutterList<T> kx2dCutterUtils<T>::CreateCutters(const std::vector<kx2dContour<T>>& contours, T radius)
{
    CutterList<T> cutters;
    for (const kx2dContour<T>& contour : contours)
        std::ranges::move(CreateCutters(contour, radius), std::back_inserter(cutters));
    return cutters;
}

template <class T>
CutterList<T> kx2dCutterUtils<T>::CreateTrapezeCutters(const kx2dPolyLine<T>& polyLine,
                                                       const std::vector<T>& halfWidths)
{
    // A segment reads the half-width at its position and at the one after it, so a shorter list
    // would be read past its end.
    if (halfWidths.size() < polyLine.GetPoints().size())
        throw misc::kxException(0, L"intersect::kx2dCutterUtils::CreateTrapezeCutters: Too few half-widths");
    CutterList<T> cutters;
    for (auto segment = polyLine.LinesBegin(); segment != polyLine.LinesEnd(); ++segment)
    {
        const std::size_t start = segment.GetPosition();
        cutters.emplace_back(new kx2dTrapezeCutter<T>(*segment, halfWidths[start], halfWidths[start + 1]));
    }
    return cutters;
}

template <class T>
void kx2dCutterUtils<T>::TrimContourWithCutters(kx2dContour<T>& contour, const CutterTree<T>& cutters)
{
    const kx2dBoundingBox<T>& box = contour.GetBoundingBox();
    // Rounding grows with the distance from the origin, so the limit does too: a box from (0, 0)
    // to (3, 4) gives 6 times the relative tolerance. Uncut elements have to be longer than this
    // as well.
    const T shortest = (box.min.Length() + box.max.Length() + 1) * GeometryConstants<T>::relativeTolerance;
    typename kx2dContour<T>::Elements trimmed;
    for (const Element<T>& element : contour.GetElements())
        for (const Element<T>& piece : TrimGeometryWithCutters(element, cutters))
            if (piece->GetLength() > shortest)
                trimmed.push_back(piece);
    // Swapped in only now, because the loop above walks the contour's own elements. A throw on the
    // way leaves them as they were.
    contour.ChangeElements().swap(trimmed);
}

template class kx2dCutterUtils<float>;
template class kx2dCutterUtils<double>;

} // namespace intersect
