#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <cstddef>
#include <vector>

/// Where along a geometry others meet it. Parameters run from 0 at the start to 1 at the end and are
/// appended as they are found, neither sorted nor unique: a contact at a joint comes once for each of
/// the two parts that meet there. Every function tells whether it found anything.
namespace cadcam::kxIsIntersect
{

template <class T>
bool GetIntersectionParameters(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b, std::vector<T>& parametersOfA);
template <class T>
bool GetIntersectionParameters(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b, std::vector<T>& parametersOfA,
                               std::vector<T>& parametersOfB);

/// On the geometry. Points of the polyline that lie on an arc count.
template <class T>
bool GetPolyLineIntersectionParameters(const kx2dGeometry<T>& geometry, const kx2dPolyLine<T>& polyLine,
                                       std::vector<T>& parameters);

/// A place on a polyline: the first point of a segment and the parameter on that segment.
template <class T>
struct PolyLineContact
{
    const kxTPoint2d<T>* segment;
    T parameter;
};
template <class T>
bool GetArcPolyLineIntersectionParameters(const kx2dArc<T>& arc, const kx2dPolyLine<T>& polyLine,
                                          std::vector<T>& parameters, std::vector<PolyLineContact<T>>& contacts);

/// On the line. Of an overlap with a segment the middle counts.
template <class T>
bool GetLinePolyLineIntersectionParameters(const kx2dLine<T>& line, const kx2dPolyLine<T>& polyLine,
                                           std::vector<T>& parameters);
template <class T>
bool GetLinePolyLineIntersectionParameters(const kx2dLine<T>& line, const std::vector<kx2dPolyLine<T>>& polyLines,
                                           std::vector<T>& parameters);

/// On the elements of the contour, each with the element's index.
template <class T>
bool GetContourIntersectionParameters(const kx2dGeometry<T>& geometry, const kx2dContour<T>& contour,
                                      std::vector<std::size_t>& indices, std::vector<T>& parameters);

} // namespace cadcam::kxIsIntersect
