#include "cadcam/cutters/kx2dArcStripCutter.h"

#include "cadcam/geometry/AngleHelpers.h"
#include "cadcam/intersect/kx2dGeometryEqualityChecker.h"
#include "cadcam/intersect/kxIntersectionParameters.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>

namespace intersect
{

using namespace cadcam;

namespace
{

template <class T>
constexpr T tolerance = GeometryConstants<T>::relativeTolerance;

template <class T>
kx2dArc<T> WithRadius(const kx2dArc<T>& arc, T radius)
{
    return kx2dArc<T>(arc.GetCenter(), radius, arc.GetStartAngle(), arc.GetSweepAngle());
}

template <class T, class Geometry>
bool IsPartOf(const kx2dContour<T>& boundary, const Geometry& geometry)
{
    kx2dGeometryEqualityChecker<const Geometry> checker(geometry);
    return std::ranges::any_of(boundary.GetElements(),
                               [&](const auto& element)
                               {
                                   element->AcceptConstVisitor(checker);
                                   return checker.equal;
                               });
}

template <class T>
std::vector<T> GetBorders(const kx2dContour<T>& boundary, const kx2dGeometry<T>& geometry)
{
    std::vector<T> parameters{0, 1};
    for (const auto& element : boundary.GetElements())
        if (element->GetLength() > 0)
            kxIsIntersect::GetIntersectionParameters(geometry, *element, parameters);
    std::ranges::sort(parameters);
    parameters.erase(std::ranges::unique(parameters).begin(), parameters.end());
    return parameters;
}

} // namespace

template <class T>
void OffsetArc(kx2dArc<T>& arc, T distance)
{
    const T radius = arc.GetSweepAngle() > 0 ? arc.GetRadius() - distance : arc.GetRadius() + distance;
    const T size = std::abs(radius);
    // Beyond the centre the arc lies opposite.
    const T startAngle =
        radius < -tolerance<T> ? measures::FloorModulo<T>(arc.GetStartAngle() + 180, 360) : arc.GetStartAngle();
    arc = kx2dArc<T>(arc.GetCenter(), size <= tolerance<T> ? 0 : size, startAngle, arc.GetSweepAngle());
}

template <class T>
kx2dArcStripCutter<T>::kx2dArcStripCutter(const kx2dArc<T>& arc, T halfWidth)
    : m_arc(arc),
      m_innerArc(WithRadius<T>(arc, halfWidth >= arc.GetRadius() - tolerance<T> ? 0 : arc.GetRadius() - halfWidth)),
      m_outerArc(WithRadius(arc, arc.GetRadius() + halfWidth))
{
    const auto add = [&](const auto& part)
    {
        using Part = std::remove_cvref_t<decltype(part)>;
        m_boundary.AddGeometry(misc::kxAutoPointer<kx2dGeometry<T>>(new Part(part)));
    };
    add(m_innerArc);
    add(kx2dLine<T>(m_innerArc.GetEndPoint(), m_outerArc.GetEndPoint()));
    add(m_outerArc);
    add(kx2dLine<T>(m_innerArc.GetStartPoint(), m_outerArc.GetStartPoint()));
}

template <class T>
bool kx2dArcStripCutter<T>::IsOnBoundary(const kx2dArc<T>& arc) const
{
    return IsPartOf(m_boundary, arc);
}

template <class T>
bool kx2dArcStripCutter<T>::IsOnBoundary(const kx2dLine<T>& line) const
{
    return IsPartOf(m_boundary, line);
}

template <class T>
std::vector<T> kx2dArcStripCutter<T>::GetIntersectionParameters(const kx2dArc<T>& arc) const
{
    return GetBorders(m_boundary, arc);
}

template <class T>
std::vector<T> kx2dArcStripCutter<T>::GetIntersectionParameters(const kx2dLine<T>& line) const
{
    return GetBorders(m_boundary, line);
}

template <class T>
bool kx2dArcStripCutter<T>::IsPointInside(const kxTPoint2d<T>& point) const
{
    const kxTPoint2d<T> vector = point - m_arc.GetCenter();
    const T distance = vector.Length();
    if (distance > m_outerArc.GetRadius() + tolerance<T> || distance < m_innerArc.GetRadius() - tolerance<T>)
        return false;
    // The centre of a sector has no direction.
    if (distance <= tolerance<T>)
        return true;
    const T sweep = m_arc.GetSweepAngle();
    const T from = measures::FloorModulo<T>(m_arc.GetStartAngle() + std::min<T>(0, sweep), 360);
    T angle = GetPolarAngleDeg2d(vector);
    if (angle < from - tolerance<T>)
        angle += 360;
    return angle <= from + std::abs(sweep) + tolerance<T>;
}

template class kx2dArcStripCutter<float>;
template class kx2dArcStripCutter<double>;
template void OffsetArc(kx2dArc<float>&, float);
template void OffsetArc(kx2dArc<double>&, double);

} // namespace intersect
