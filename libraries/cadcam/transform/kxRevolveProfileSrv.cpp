/*
 * Turns a profile about a coordinate axis, either into a set of rotated polylines or into
 * cylinders and truncated cones. For polylines the largest radius and the tolerance fix the number
 * of steps, and RotateProfile then produces one meridian for each step. The shapes need neither,
 * as each rising segment maps to one exact body about the z direction.
 */
#include "cadcam/transform/kxRevolveProfileSrv.h"

#include "cadcam/geometry/algebra/ArcNumerics.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxTruncatedCone.h"
#include "misc/errors/kxcadcamException.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace cadcam
{

namespace
{

// The value keeps its sign, so a profile on the negative side stays there when rotated;
// GetMaxRadius takes the absolute value itself.
template <class T>
T GetRadius(const kxTPoint3d<T>& point, RevolutionAxis axis)
{
    return axis == RevolutionAxis::X ? point.y : point.x;
}

} // namespace

template <class T>
kx3dPolyLine<T> kxRevolveProfileSrv<T>::Make3dProfile(const kx2dPolyLine<T>& profile)
{
    kx3dPolyLine<T> result;
    for (const kxTPoint2d<T>& point : profile.GetPoints())
        AddPointIfDistinct(result, kxTPoint3d<T>(point));
    return result;
}

template <class T>
T kxRevolveProfileSrv<T>::GetMaxRadius(const kx3dPolyLine<T>& profile, RevolutionAxis axis)
{
    T radius = 0;
    for (const kxTPoint3d<T>& point : profile.GetPoints())
        radius = std::max(radius, std::abs(GetRadius(point, axis)));
    return radius;
}

template <class T>
std::size_t kxRevolveProfileSrv<T>::GetStepCount(const kx3dPolyLine<T>& profile, RevolutionAxis axis) const
{
    constexpr std::size_t fewest = 10, most = 360;
    const T radius = GetMaxRadius(profile, axis);
    // Written as a negated comparison so that a NaN radius is refused too; the tolerance below is
    // tested in the same way.
    if (!(radius > GeometryConstants<T>::relativeTolerance))
        throw misc::kxException(0, L"Profile could not be revolved. ( maxRadius = 0)");
    if (!(m_tolerance > GeometryConstants<T>::squaredCoincidence))
        throw misc::kxException(0, L"Profile could not be revolved.(tolerance = 0)");
    // With a radius no larger than the tolerance the fewest steps suffice, and no step angle has
    // to be computed.
    if (radius <= m_tolerance)
        return fewest;

    constexpr double fullTurn = 2 * std::numbers::pi;
    // Five times as many as the tolerance asks for, but no steps shorter than the tolerance.
    const double fine = std::max<double>(5 * std::trunc(fullTurn / GetArcStepAngle(m_tolerance, radius)), fewest);
    // The circumference divided by the tolerance. For radius 1 and tolerance 0.5 this is 12, so
    // the result lies between 10 and 12 however many steps fine asks for. The lower limit of 10
    // wins even where it makes steps shorter than the tolerance.
    const double shortest = std::trunc(radius * fullTurn / m_tolerance);
    return static_cast<std::size_t>(std::clamp<double>(std::min(fine, shortest), fewest, most));
}

template <class T>
kx3dPolyLine<T> kxRevolveProfileSrv<T>::RotateProfile(const kx3dPolyLine<T>& profile, T angle, RevolutionAxis axis,
                                                      bool axialFromZ)
{
    const T cosine = std::cos(angle), sine = std::sin(angle);
    kx3dPolyLine<T> result;
    for (const kxTPoint3d<T>& point : profile.GetPoints())
    {
        const T radius = GetRadius(point, axis);
        // Points on the axis are the same bits at every angle.
        const T u = radius == 0 ? 0 : radius * cosine;
        const T v = radius == 0 ? 0 : radius * sine;
        // A quarter turn takes (3, 5, 0) to about (3, 0, 5) around x, where 5 is the radius.
        // Around z without axialFromZ it gives about (0, 3, 5), with 3 as the radius and the
        // height taken from y.
        switch (axis)
        {
        case RevolutionAxis::X:
            AddPointIfDistinct(result, {point.x, u, v});
            break;
        case RevolutionAxis::Y:
            AddPointIfDistinct(result, {u, point.y, v});
            break;
        case RevolutionAxis::Z:
            AddPointIfDistinct(result, {u, v, axialFromZ ? point.z : point.y});
            break;
        }
    }
    return result;
}

template <class T>
std::vector<kx3dPolyLine<T>> kxRevolveProfileSrv<T>::RevolveToPolyLines(const kx3dPolyLine<T>& profile,
                                                                        bool checkPointCount, RevolutionAxis axis,
                                                                        bool axialFromZ) const
{
    const std::size_t count = GetStepCount(profile, axis);
    // Four million triangles. A few numbers of an absurd size would otherwise ask for all the memory there is.
    constexpr std::size_t mostPoints = 1 << 21;
    // Checked before anything is allocated. At 360 steps a profile of 5825 points passes with
    // 2097000, and one of 5826 is refused.
    if (count * profile.GetPoints().size() > mostPoints)
        throw misc::kxException(0, L"Profile could not be revolved. (too many points)");
    const T step = static_cast<T>(2 * std::numbers::pi / static_cast<double>(count));
    std::vector<kx3dPolyLine<T>> meridians;
    for (std::size_t i = 0; i < count; ++i)
    {
        // The angle is multiplied out for each step instead of summed up, so rounding doesn't
        // accumulate. The loop stops one step short of the full turn, and the first meridian isn't
        // repeated at the end.
        kx3dPolyLine<T> meridian = RotateProfile(profile, static_cast<T>(i) * step, axis, axialFromZ);
        if (!checkPointCount || meridian.GetPoints().size() == profile.GetPoints().size())
            meridians.push_back(std::move(meridian));
    }
    return meridians;
}

template <class T>
void kxRevolveProfileSrv<T>::RevolveToShapes(const kx3dPolyLine<T>& profile, kx3dShapeList<T>& shapes)
{
    constexpr T tolerance = GeometryConstants<T>::relativeTolerance;
    using Element = typename kx3dShapeList<T>::Element;
    // Shapes are collected here and appended after the loop, so an exception on a later segment
    // leaves the caller's list unchanged.
    kx3dShapeList<T> added;
    const auto& points = profile.GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        const kxTPoint3d<T>& lower = points[i - 1];
        const kxTPoint3d<T>& upper = points[i];
        const kxTPoint3d<T> center1(0, lower.y, lower.z), center2(0, upper.y, upper.z);
        if (lower.z - tolerance > upper.z)
            throw kxcadcamException(kxcadcamException::profileNotMonotone);
        // Level segments add no body, as they only change the radius at one height. From (2, 0,
        // 0), (2, 0, 5), (3, 0, 5), (1, 0, 8) come a cylinder of radius 2 and a truncated cone
        // from radius 3 to 1; the middle segment is skipped.
        if (!(upper.z - tolerance > lower.z))
            continue;
        if (std::abs(lower.x - upper.x) <= tolerance)
            added.Add(Element(new kxCylinder<T>(center1, lower.x, center2)));
        else
            added.Add(Element(new kxTruncatedCone<T>(center1, lower.x, center2, upper.x)));
    }
    shapes.Append(added);
}

// These match the extern template declarations in the header, which keep including files from
// instantiating the class members themselves.
template class kxRevolveProfileSrv<float>;
template class kxRevolveProfileSrv<double>;

} // namespace cadcam
