#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <vector>

/// Infinite lines and rays. A line is given by a geometry, whose end points it runs through; its
/// parameter is 0 at the start and 1 at the end. A ray's parameter counts in lengths of its
/// direction. A ray direction, or a line, shorter than the relative tolerance throws kxException.
namespace cadcam::kxIsIntersect
{

/// Where two infinite lines meet. False for parallel lines; lines that coincide meet at 0, 0.
template <class T>
bool GetLinesIntersectionParameters(const kx2dGeometry<T>& line1, const kx2dGeometry<T>& line2, T& t1, T& t2);

template <class T>
bool GetLinesIntersectionPoint(const kx2dGeometry<T>& line1, const kx2dGeometry<T>& line2, kxTPoint2d<T>& point);
template <class T>
bool GetLinesIntersectionPoint(const kx2dGeometry<T>& line1, const kx2dGeometry<T>& line2, kxTPoint2d<T>& point, T& t1,
                               T& t2);

/// The ray from the origin against the infinite line through p and q. A ray on the line meets it
/// at its origin.
template <class T>
bool CheckRayLine(const kxTPoint2d<T>& origin, const kxTPoint2d<T>& direction, const kxTPoint2d<T>& p,
                  const kxTPoint2d<T>& q, kxTPoint2d<T>& point);

/// Rays on one line meet at the first origin that lies on the other ray.
template <class T>
bool CheckRays(const kxTPoint2d<T>& origin1, const kxTPoint2d<T>& direction1, const kxTPoint2d<T>& origin2,
               const kxTPoint2d<T>& direction2, kxTPoint2d<T>& point);

/// Appends where the ray crosses the segments, in their order; a crossing at a vertex counts for
/// both segments there. False when there is none.
template <class T>
bool GetRayPolyLineIntersectionParameters(const kxTPoint2d<T>& origin, const kxTPoint2d<T>& direction,
                                          const kx2dPolyLine<T>& polyLine, std::vector<T>& parameters);
template <class T>
bool GetRayPolyLineIntersectionParameters(const kxTPoint2d<T>& origin, const kxTPoint2d<T>& direction,
                                          const std::vector<kx2dPolyLine<T>>& polyLines, std::vector<T>& parameters);

/// Whether a ray in space hits the triangle, its border included. A ray in the triangle's plane
/// doesn't.
template <class T>
bool CheckRayTriangle(const kxTPoint3d<T>& origin, const kxTPoint3d<T>& direction, const kxTPoint3d<T>& a,
                      const kxTPoint3d<T>& b, const kxTPoint3d<T>& c);

} // namespace cadcam::kxIsIntersect
