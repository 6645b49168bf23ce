#pragma once

#include "cadcam/geodef/kxTSegment.h"
#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/geometry/space/kx3dLine.h"
#include "cadcam/wildmagic/WmVectorArray.h"

#include <span>
#include <vector>

// Who calls a conversion includes Wild Magic's own header for the type, in a source.
namespace Wm5
{
template <class Real>
class Vector2;
template <class Real>
class Segment2;
template <class Real>
class Line2;
template <class Real>
class Arc2;
template <class Real>
class Box2;
template <class Real>
class Vector3;
template <class Real>
class Segment3;
template <class Real>
class Line3;
template <class Real>
class Box3;
template <class Real>
class Cylinder3;
template <class Real>
class Sphere3;
} // namespace Wm5

/// The library's values as Wild Magic's, and back. A segment without length gets the direction zero;
/// an infinite line in space needs one and throws kxcadcamException 2189.
namespace WMAdapter
{

template <class T>
Wm5::Vector2<T> ToWmVector2(const cadcam::kxTPoint2d<T>& point);
template <class T>
Wm5::Vector2<T> ToWmVector2(const mathdef::kxTVector2<T>& vector);
template <class T>
void FromWmVector2(const Wm5::Vector2<T>& vector, cadcam::kxTPoint2d<T>& point);
template <class T>
void FromWmVector2(const Wm5::Vector2<T>& vector, mathdef::kxTVector2<T>& result);
template <class T>
void FromWmVector2(const Wm5::Vector2<T>& vector, cadcam::kx2dPoint<T>& point);

template <class T>
Wm5::Segment2<T> ToWmSegment2(const cadcam::kx2dLine<T>& line);
template <class T>
void FromWmSegment2(const Wm5::Segment2<T>& segment, cadcam::kx2dLine<T>& line);
/// The infinite line, with its origin in the middle.
template <class T>
Wm5::Line2<T> ToWmLine2(const cadcam::kx2dLine<T>& line);
/// Wild Magic's arcs all run counter-clockwise, so a clockwise one comes with its ends exchanged.
template <class T>
Wm5::Arc2<T> ToWmArc2(const cadcam::kx2dArc<T>& arc);
/// Equal ends give no turn. misc::kxRangeException for a negative radius.
template <class T>
void FromWmArc2(const Wm5::Arc2<T>& wmArc, cadcam::kx2dArc<T>& arc);
/// An empty box becomes a point in the origin.
template <class T>
Wm5::Box2<T> ToWmBox2(const cadcam::kx2dBoundingBox<T>& box);

template <class T>
Wm5::Vector3<T> ToWmVector3(const cadcam::kxTPoint3d<T>& point);
template <class T>
cadcam::kxTPoint3d<T> ToPoint3d(const Wm5::Vector3<T>& vector);
template <class T>
Wm5::Segment3<T> ToWmSegment3(const cadcam::kx3dLine<T>& line);
template <class T>
Wm5::Segment3<T> ToWmSegment3(const geoDef::kxTSegment<T, geoDef::kxTAbstractCoordSystem3d<T>>& segment);
template <class T>
Wm5::Line3<T> ToWmLine3(const cadcam::kx3dLine<T>& line);
template <class T>
Wm5::Box3<T> ToWmBox3(const cadcam::kx3dBoundingBox<T>& box);
template <class T>
Wm5::Cylinder3<T> ToWmCylinder3(const cadcam::kxCylinder<T>& cylinder, bool isInfinite);
template <class T>
Wm5::Sphere3<T> ToWmSphere3(const cadcam::kxSphere<T>& sphere);

template <class T>
std::vector<Wm5::Vector2<T>> ToWmVectorList(std::span<const cadcam::kxTPoint2d<T>> points);
template <class T>
std::vector<Wm5::Vector3<T>> ToWmVectorList(std::span<const cadcam::kxTPoint3d<T>> points);
template <class T>
void ToWmVectorArray(const std::vector<cadcam::kxTPoint2d<T>>& points, WmVectorArray<Wm5::Vector2<T>>& target);
template <class T>
void ToWmVectorArray(const std::vector<cadcam::kxTPoint3d<T>>& points, WmVectorArray<Wm5::Vector3<T>>& target);
template <class T>
void ToWmCoordinateLists(const std::vector<cadcam::kxTPoint2d<T>>& points, std::vector<T>& x, std::vector<T>& y);
template <class T>
void ToWmCoordinateArrays(const std::vector<cadcam::kxTPoint2d<T>>& points, WmVectorArray<T>& x, WmVectorArray<T>& y);
/// For kxTPoint3d and kxTVector3.
template <class T, class Point>
void FromWmVectors(const Wm5::Vector3<T>* vectors, std::int32_t count, std::vector<Point>& points);

/// Makes an array that the caller deletes. The pointer must be null on entry: kxException.
template <class T>
struct Converter2D
{
    static void Convert(Wm5::Vector2<T>*& target, const std::vector<cadcam::kxTPoint2d<T>>& source);
    static void Convert(Wm5::Vector2<T>*& target, const std::vector<cadcam::kx2dPoint<T>>& source);
};

} // namespace WMAdapter
