/*
 * Turns contours into flat lists of elements and looks up elements by a point. The lists hold
 * either copies, which one shared loop makes with the copy function it is given, or, for arcs, the
 * contour's own elements. The lookups share one test with a fixed tolerance and differ in which
 * end of a geometry they leave out.
 */
#include "cadcam/contours/pieces/ContourElements.h"

#include "cadcam/geometry/generic/kxGeometryCopy.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/measure/kxGeometryEvaluator.h"

namespace cadcam::kx2dContourUtils
{

namespace
{

// The caller names the pointer type and passes the copy function that fits it. Contours come as an
// address and a count, so that a single one is handled as an array of one; with a count of 0 the
// address is not read. A contour among the elements is passed to the copy function as one element.
template <class Pointers, class T, class Copy>
Pointers CopyElements(const kx2dContour<T>* contours, std::size_t count, const Copy& copy)
{
    Pointers copies;
    for (std::size_t i = 0; i < count; ++i)
        for (const auto& element : contours[i].GetElements())
            copies.push_back(copy(*element));
    return copies;
}

template <class T>
bool IsPointOn(const kx2dGeometry<T>& geometry, const kxTPoint2d<T>& point)
{
    return kxGeometryEvaluator::IsPointOnGeometry(geometry, point, GeometryConstants<T>::relativeTolerance);
}

} // namespace

template <class T>
GeometryPointers<T> GetGeometries(const kx2dContour<T>& contour)
{
    return CopyElements<GeometryPointers<T>>(&contour, 1, kxGeometryCopy::Copy2dGeometry<T>);
}

template <class T>
GeometryPointers<T> GetGeometries(const std::vector<kx2dContour<T>>& contours)
{
    return CopyElements<GeometryPointers<T>>(contours.data(), contours.size(), kxGeometryCopy::Copy2dGeometry<T>);
}

template <class T>
SharedGeometryPointers<T> GetSharedGeometries(const kx2dContour<T>& contour)
{
    return CopyElements<SharedGeometryPointers<T>>(&contour, 1, kxGeometryCopy::Copy2dGeometryShared<T>);
}

template <class T>
SharedGeometryPointers<T> GetSharedGeometries(const std::vector<kx2dContour<T>>& contours)
{
    return CopyElements<SharedGeometryPointers<T>>(contours.data(), contours.size(),
                                                   kxGeometryCopy::Copy2dGeometryShared<T>);
}

template <class T>
GeometryPointers<T> CollectArcs(const std::vector<kx2dContour<T>>& contours)
{
    GeometryPointers<T> arcs;
    // Adds the pointer held by the contour and no copy, so a change made through the list would
    // reach the contour.
    for (const kx2dContour<T>& contour : contours)
        for (const auto& element : contour.GetElements())
            if (kxGeometryUtils::Is2dArc(*element))
                arcs.push_back(element);
    return arcs;
}

template <class T>
misc::kxAutoPointer<kx2dGeometry<T>> FindGeometryThroughPoint(const kxTPoint2d<T>& point,
                                                              const GeometryPointers<T>& geometries)
{
    // In a chain from (0, 0) to (10, 0) to (10, 5), the point (10, 0) gives the second line, since
    // the first ends there. The point (10, 5) gives nothing. A full circle is passed over at the
    // point where it starts and ends.
    for (const auto& geometry : geometries)
        if (!(geometry->GetEndPoint() == point) && IsPointOn(*geometry, point))
            return geometry;
    return {};
}

// The counterpart of the search above: here the end counts and the start doesn't, so where two
// geometries of a chain meet, the earlier one answers.
template <class T>
bool IsPointOnGeometryAfterStart(const kxTPoint2d<T>& point, const kx2dGeometry<T>& geometry)
{
    return !(geometry.GetStartPoint() == point) && IsPointOn(geometry, point);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template GeometryPointers<T> GetGeometries(const kx2dContour<T>&);                                                 \
    template GeometryPointers<T> GetGeometries(const std::vector<kx2dContour<T>>&);                                    \
    template SharedGeometryPointers<T> GetSharedGeometries(const kx2dContour<T>&);                                     \
    template SharedGeometryPointers<T> GetSharedGeometries(const std::vector<kx2dContour<T>>&);                        \
    template GeometryPointers<T> CollectArcs(const std::vector<kx2dContour<T>>&);                                      \
    template misc::kxAutoPointer<kx2dGeometry<T>> FindGeometryThroughPoint(const kxTPoint2d<T>&,                       \
                                                                           const GeometryPointers<T>&);                \
    template bool IsPointOnGeometryAfterStart(const kxTPoint2d<T>&, const kx2dGeometry<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kx2dContourUtils
