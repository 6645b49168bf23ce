#include "cadcam/geometry/plane/kx2dArc.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "misc/errors/kxRangeException.h"
#include "misc/math/FastTrigonometry.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <numbers>
#include <utility>

namespace cadcam
{

namespace
{

template <class T>
void CheckRange(T minimum, T maximum, T value)
{
    if (!(value >= minimum && value <= maximum))
        throw misc::kxRangeException<T>(minimum, maximum, value, 0);
}

template <class T>
bool IsFullCircle(T sweepAngle)
{
    return std::abs(sweepAngle) == 360;
}

} // namespace

template <class T>
kx2dArc<T>::kx2dArc(const kxTPoint2d<T>& center, T radius, T startAngle, T sweepAngle)
    : m_center(center), m_radius(radius), m_startAngle(startAngle), m_sweepAngle(sweepAngle)
{
    CheckRange<T>(0, GeometryConstants<T>::largestRadius, radius);
    CheckRange<T>(0, 360, startAngle);
    CheckRange<T>(-360, 360, sweepAngle);
    m_start = GetPointAtAngle(startAngle);
    m_end = IsFullCircle(sweepAngle) ? m_start : GetPointAtAngle(startAngle + sweepAngle);
    UpdateBox();
}

template <class T>
kx2dArc<T>::kx2dArc(const kxTPoint2d<T>& center, T radius, T startAngle, T sweepAngle, const kxTPoint2d<T>& start,
                    const kxTPoint2d<T>& end, T tolerance)
    : kx2dArc(center, radius, startAngle, sweepAngle)
{
    tolerance = std::max(tolerance, GetPointTolerance(start, end));
    if (!((start - m_start).Length() <= tolerance && (end - m_end).Length() <= tolerance))
        throw misc::kxException(0, misc::kxstring(L"cadcam::kx2dArc<") +
                                       (std::is_same_v<T, float> ? L"float" : L"double") +
                                       L">::kx2dArc: Arc end points are in conflict with other data.");
    TakeEndPoints(start, end);
}

template <class T>
kx2dArc<T>::kx2dArc(const kxTPoint2d<T>& center, const kxTPoint2d<T>& start, const kxTPoint2d<T>& end, bool clockwise)
    : m_center(center)
{
    const T startRadius = (start - center).Length();
    const T endRadius = (end - center).Length();
    m_radius = (startRadius + endRadius) / 2;
    const T tolerance = GetPointTolerance(start, end);
    if (!(std::abs(startRadius - m_radius) <= tolerance && std::abs(endRadius - m_radius) <= tolerance))
        throw misc::kxException(0,
                                L"Provided start/end points to Arc constructor are in different distance from center.");
    CheckRange<T>(0, GeometryConstants<T>::largestRadius, m_radius);

    m_startAngle = GetPolarAngleDeg2d(start - center);
    m_sweepAngle = GetPolarAngleDeg2d(end - center) - m_startAngle;
    if (m_sweepAngle < 0 && !clockwise)
        m_sweepAngle += 360;
    else if (m_sweepAngle >= 0 && clockwise)
        m_sweepAngle -= 360;
    TakeEndPoints(start, end);
}

template <class T>
T kx2dArc<T>::GetStartAngle() const
{
    return m_reversed ? measures::FloorModulo<T>(m_startAngle + m_sweepAngle, 360) : m_startAngle;
}

template <class T>
kxTPoint2d<T> kx2dArc<T>::GetPointAtAngle(T angle) const
{
    angle = measures::FloorModulo<T>(angle, 360);
    // Lines drawn to the quadrant points meet the arc exactly.
    kxTPoint2d<T> direction(mathdef::CosDeg(angle), mathdef::SinDeg(angle));
    if (angle == 0 || angle == 180)
        direction = {angle == 0 ? T(1) : T(-1), 0};
    else if (angle == 90 || angle == 270)
        direction = {0, angle == 90 ? T(1) : T(-1)};
    return m_center + m_radius * direction;
}

template <class T>
void kx2dArc<T>::Set(const kxTPoint2d<T>& center, T radius, T startAngle, T sweepAngle)
{
    *this = kx2dArc(center, radius, startAngle, sweepAngle);
}

template <class T>
void kx2dArc<T>::SetCenter(const kxTPoint2d<T>& center)
{
    Set(center, m_radius, GetStartAngle(), GetSweepAngle());
}

template <class T>
void kx2dArc<T>::SetRadius(T radius)
{
    Set(m_center, radius, GetStartAngle(), GetSweepAngle());
}

template <class T>
void kx2dArc<T>::SetStartAngle(T startAngle)
{
    Set(m_center, m_radius, startAngle, GetSweepAngle());
}

template <class T>
void kx2dArc<T>::SetSweepAngle(T sweepAngle)
{
    Set(m_center, m_radius, GetStartAngle(), sweepAngle);
}

template <class T>
T kx2dArc<T>::GetLength() const
{
    return std::abs(m_sweepAngle) * m_radius * (std::numbers::pi_v<T> / 180);
}

template <class T>
void kx2dArc<T>::Reverse()
{
    m_reversed = !m_reversed;
    std::swap(m_start, m_end);
}

template <class T>
T kx2dArc<T>::GetPointTolerance(const kxTPoint2d<T>& start, const kxTPoint2d<T>& end) const
{
    return (m_center.Length() + start.Length() + 2 * m_radius + end.Length() + 1) *
           GeometryConstants<T>::relativeTolerance;
}

template <class T>
void kx2dArc<T>::TakeEndPoints(const kxTPoint2d<T>& start, const kxTPoint2d<T>& end)
{
    m_start = start;
    m_end = IsFullCircle(m_sweepAngle) ? start : end;
    UpdateBox();
}

template <class T>
void kx2dArc<T>::UpdateBox()
{
    m_box = {m_start, m_end};
    const T from = std::min(m_startAngle, m_startAngle + m_sweepAngle);
    const T to = std::max(m_startAngle, m_startAngle + m_sweepAngle);
    for (T angle = -360; angle <= 720; angle += 90)
        if (angle > from && angle < to)
            m_box.Extend(GetPointAtAngle(angle));
}

template class kx2dArc<float>;
template class kx2dArc<double>;

} // namespace cadcam
