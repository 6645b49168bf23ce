/*
 * Builds a circular arc from radius vectors and computes its sweep, length and bounding box. The
 * sweep is the base of the other two: length is sweep times radius, and the box asks which turning
 * points lie within it. Everything reads the vectors and the normal through the getters that
 * honour m_reversed, so reversing changes the direction of travel without changing the angle.
 */
#include "cadcam/geometry/space/kx3dArc.h"

#include "misc/errors/kxcadcamException.h"
#include "misc/math/FastTrigonometry.h"

#include <algorithm>
#include <numbers>
#include <utility>

namespace cadcam
{

template <class T>
kx3dArc<T>::kx3dArc(const kxTPoint3d<T>& center, const kxTPoint3d<T>& startVector, const kxTPoint3d<T>& endVector,
                    const kxTPoint3d<T>& normal, const kxTPoint3d<T>& start, const kxTPoint3d<T>& end, T tolerance)
    : m_center(center), m_startVector(startVector), m_endVector(endVector), m_normal(normal), m_start(start), m_end(end)
{
    // The slack grows with the arc's coordinates, as rounding does; a larger tolerance from the
    // caller wins.
    const T allowed = std::max((GetToleranceScale() + 1) * GeometryConstants<T>::relativeTolerance, tolerance);
    const T radiusDifference = std::abs(startVector.Length() - endVector.Length());
    // Written as a negated "all within" so that a NaN in the input is refused too.
    if (!(radiusDifference <= allowed && start.IsWithinDistance(center + startVector, allowed) &&
          end.IsWithinDistance(center + endVector, allowed)))
        throw kxcadcamException(kxcadcamException::arcRadiiDiffer);
}

template <class T>
T kx3dArc<T>::GetSweepAngle() const
{
    const kxTPoint3d<T> cross = CrossProduct(GetStartVector(), GetEndVector());
    const T dot = DotProduct(GetStartVector(), GetEndVector());
    // Perpendicular vectors give exactly 90, free of rounding. With start (1,0,0), end (0,-1,0)
    // and normal (0,0,1) the cross product points against the normal, so 90 becomes 270.
    const T angle = dot == 0 ? T(90) : std::atan2(cross.Length(), dot) * (180 / std::numbers::pi_v<T>);
    return DotProduct(GetNormal(), cross) < 0 ? 360 - angle : angle;
}

template <class T>
T kx3dArc<T>::GetToleranceScale() const
{
    return (m_center + m_startVector).Length() + 2 * m_startVector.Length() + (m_center + m_endVector).Length() +
           m_center.Length();
}

template <class T>
const kx3dBoundingBox<T>& kx3dArc<T>::GetBoundingBox() const
{
    return m_box.Get([this] { return CalculateBoundingBox(); });
}

template <class T>
kx3dBoundingBox<T> kx3dArc<T>::CalculateBoundingBox() const
{
    constexpr T pi = std::numbers::pi_v<T>;
    const kxTPoint3d<T> start = GetStartVector();
    // A point of the arc is start * cos(angle) + across * sin(angle).
    const kxTPoint3d<T> across = CrossProduct(GetNormal().GetNormalized(), start);
    const T sweep = GetSweepAngle() * (pi / 180);

    kx3dBoundingBox<T> box(m_startVector, m_endVector);
    for (const auto axis : {&kxTPoint3d<T>::x, &kxTPoint3d<T>::y, &kxTPoint3d<T>::z})
    {
        const auto widen = [&](T value)
        {
            box.min.*axis = std::min(box.min.*axis, value);
            box.max.*axis = std::max(box.max.*axis, value);
        };
        // Each coordinate peaks at this angle and at the one half a turn away, with opposite sign.
        // For a half circle from (1,0,0) about z, y peaks at 90 degrees with 1; the other peak at
        // 270 lies beyond the sweep.
        T angle = std::atan2(across.*axis, start.*axis);
        if (angle < 0)
            angle += pi;
        const T extreme = start.*axis * mathdef::FastCos(angle) + across.*axis * mathdef::FastSin(angle);
        if (angle <= sweep)
            widen(extreme);
        if ((angle == pi ? T(0) : angle + pi) <= sweep)
            widen(-extreme);
    }
    box.min += m_center;
    box.max += m_center;
    return box;
}

template <class T>
T kx3dArc<T>::GetLength() const
{
    return GetSweepAngle() * GetStartVector().Length() * (std::numbers::pi_v<T> / 180);
}

// The vectors trade places through m_reversed, the end points by a real swap. m_box can stay,
// since the arc covers the same points.
template <class T>
void kx3dArc<T>::Reverse()
{
    m_reversed = !m_reversed;
    std::swap(m_start, m_end);
}

template class kx3dArc<float>;
template class kx3dArc<double>;

} // namespace cadcam
