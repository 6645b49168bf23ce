/*
 * Replaces an arc by a polyline that runs from the arc's start vector around its normal. The
 * constructor polygonizes at once from its own copy of the arc, with a chord count and angle step
 * derived from tolerance, radius and sweep.
 */
#include "mmedia/scene/objects/kx3dArcGraphic.h"

#include <algorithm>
#include <numbers>

namespace mmedia
{

namespace
{

constexpr double radiansPerDegree = std::numbers::pi / 180;
constexpr double mostChords = 100000;
constexpr double squaredCoincidence = 1e-12;

} // namespace

template <class T>
kx3dArcGraphic<T>::kx3dArcGraphic(const kxAutoPointer<cadcam::kx3dArc<T>>& arc, T tessellationTolerance)
    : kx3dGraphicObjectBase(arc), m_tessellationTolerance(tessellationTolerance), m_arc(*arc)
{
    Polygonize();
}

template <class T>
int kx3dArcGraphic<T>::GetChordCount() const
{
    // A chord over the angle 2a strays from the arc by r(1 - cos a). The comparisons are negated
    // so that NaN also gives 0.
    const double cosine = 1 - double(m_tessellationTolerance) / m_arc.GetRadius();
    if (!(cosine >= -1 && cosine <= 1) || !(m_arc.GetSweepAngle() > 0))
        return 0;
    // Adding 1 before truncation rounds up: radius 1, tolerance 0.5 and sweep 270 allow 120
    // degrees per chord, so 2.25 + 1 becomes 3 chords of 90. A zero tolerance divides by zero and
    // ends at the cap.
    return static_cast<int>(
        std::min(m_arc.GetSweepAngle() * radiansPerDegree / (2 * std::acos(cosine)) + 1, mostChords));
}

template <class T>
T kx3dArcGraphic<T>::GetAngleStep() const
{
    const int chords = GetChordCount();
    return chords > 0 ? m_arc.GetSweepAngle() / static_cast<T>(chords) : 0;
}

template <class T>
void kx3dArcGraphic<T>::Polygonize()
{
    const auto normal = m_arc.GetNormal().GetNormalizedOrZero();
    const auto start = m_arc.GetStartVector();
    const auto across = CrossProduct(normal, start);
    if (!normal.IsZero() && !start.IsZero() && across.IsZero())
        ThrowViewError(L"The NormalVector and the StartVector must not be collinear!");

    typename cadcam::kx3dPolyLine<T>::Points points;
    const int chords = GetChordCount();
    const double step = GetAngleStep() * radiansPerDegree;
    for (int k = 0; chords > 0 && k <= chords; ++k)
    {
        const auto point = m_arc.GetCenter() + start * T(std::cos(k * step)) + across * T(std::sin(k * step));
        if (points.empty() || (point - points.back()).SquaredLength() > squaredCoincidence)
            points.push_back(point);
    }
    m_polyLine = cadcam::kx3dPolyLine<T>(std::move(points));
}

template class kx3dArcGraphic<float>;

} // namespace mmedia
