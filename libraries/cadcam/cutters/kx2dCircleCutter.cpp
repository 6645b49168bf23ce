/*
 * Decides whether an arc runs along the circle of a cutter and whether a point lies within it.
 */
#include "cadcam/cutters/kx2dCircleCutter.h"

#include "cadcam/intersect/points/kx2dGeometryEqualityChecker.h"

namespace intersect
{

using namespace cadcam;

template <class T>
bool kx2dCircleCutter<T>::IsOnBoundary(const kx2dArc<T>& arc) const
{
    return AreArcsEqual(arc, m_circle);
}

template <class T>
bool kx2dCircleCutter<T>::IsPointInside(const kxTPoint2d<T>& point) const
{
    const T squaredRadius = m_circle.GetRadius() * m_circle.GetRadius();
    // The added 1 keeps a margin for tiny circles too. With radius 0 the left side is negative, so
    // no point is inside.
    return squaredRadius - (squaredRadius + 1) * GeometryConstants<T>::relativeTolerance >
           (point - m_circle.GetCenter()).SquaredLength();
}

template class kx2dCircleCutter<float>;
template class kx2dCircleCutter<double>;

} // namespace intersect
