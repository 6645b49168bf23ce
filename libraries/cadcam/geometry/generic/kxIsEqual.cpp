/*
 * Compares two geometries known by their bases, value by value and without tolerance. Compare
 * learns the concrete type of the second through VisitKind, casts the first to it and lets
 * overload resolution choose the AreSame for that type. Contours come back to IsEqual for each
 * pair of elements. When reverse is set, a turned copy of the first gets a second try.
 */
#include "cadcam/geometry/generic/kxIsEqual.h"

#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/geometry/kinds/VisitKind.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "misc/errors/kxException.h"

#include <algorithm>

namespace cadcam::kxIsEqual
{

namespace
{

// Taking the shared base lets one overload serve plane and space; Space is deduced from the base
// class of the argument.
template <class Space>
bool AreSame(const kxPointBase<Space>& a, const kxPointBase<Space>& b)
{
    return a.GetPoint() == b.GetPoint();
}

template <class Space>
bool AreSame(const kxLineBase<Space>& a, const kxLineBase<Space>& b)
{
    return a.GetStartPoint() == b.GetStartPoint() && a.GetEndPoint() == b.GetEndPoint();
}

// Angles are compared as plain numbers, with no reduction by full turns here.
template <class T>
bool AreSame(const kx2dArc<T>& a, const kx2dArc<T>& b)
{
    return a.GetStartAngle() == b.GetStartAngle() && a.GetSweepAngle() == b.GetSweepAngle() &&
           a.GetRadius() == b.GetRadius() && a.GetCenter() == b.GetCenter();
}

// Centre and end points alone don't settle an arc: it can run 90 degrees one way or 270 the other
// between the same ends.
template <class T>
bool AreSame(const kx3dArc<T>& a, const kx3dArc<T>& b)
{
    return a.GetStartPoint() == b.GetStartPoint() && a.GetEndPoint() == b.GetEndPoint() &&
           a.GetStartVector() == b.GetStartVector() && a.GetEndVector() == b.GetEndVector() &&
           a.GetSweepAngle() == b.GetSweepAngle() && a.GetCenter() == b.GetCenter();
}

template <class Space>
bool AreSame(const kxPolyLineBase<Space>& a, const kxPolyLineBase<Space>& b)
{
    return a == b;
}

// Elements pair up by position, so a closed contour that starts at another element is a different
// one. Passing false for reverse also keeps the space version of IsEqual from refusing arcs among
// the elements.
template <class Space>
bool AreSame(const kxContourBase<Space>& a, const kxContourBase<Space>& b)
{
    // The elements are compared in their own direction: a contour turns as a whole.
    return a.GetElements().size() == b.GetElements().size() &&
           std::ranges::equal(a.GetElements(), b.GetElements(),
                              [](const auto& elementOfA, const auto& elementOfB)
                              { return IsEqual(*elementOfA, *elementOfB, false); });
}

// Reverse changes its object, so a copy is turned and the caller's geometry stays as it is.
template <class G>
G GetReversed(const G& geometry)
{
    G reversed(geometry);
    reversed.Reverse();
    return reversed;
}

template <class Geometry>
bool Compare(const Geometry& first, const Geometry& second, bool reverse)
{
    // Refuses the kinds that have no equality.
    VisitKind(first, [](const auto&) {});
    bool result = false;
    VisitKind(second,
              [&]<class G>(const G& other)
              {
                  // Null when the first is of another kind, which leaves the result false.
                  const G* const same = dynamic_cast<const G*>(&first);
                  // The turned copy is made only after the direct comparison has failed. The line
                  // (0,0)-(1,0) against (1,0)-(0,0) fails directly and matches once turned.
                  result = same && (AreSame(*same, other) || (reverse && AreSame(GetReversed(*same), other)));
              });
    return result;
}

} // namespace

template <class T>
bool IsEqual(const kx2dGeometry<T>& first, const kx2dGeometry<T>& second, bool reverse)
{
    return Compare(first, second, reverse);
}

template <class T>
bool IsEqual(const kx3dGeometry<T>& first, const kx3dGeometry<T>& second, bool reverse)
{
    // Asked before any comparison, so an arc on either side throws even if the two are equal or of
    // different kinds.
    if (reverse && (kxGeometryUtils::Is3dArc(first) || kxGeometryUtils::Is3dArc(second)))
        throw misc::kxException(0, L"kx3dGeometryEqualityChecker: Reverse function for kx3dArc isn't implemented.");
    return Compare(first, second, reverse);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template bool IsEqual(const kx2dGeometry<T>&, const kx2dGeometry<T>&, bool);                                       \
    template bool IsEqual(const kx3dGeometry<T>&, const kx3dGeometry<T>&, bool);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxIsEqual
