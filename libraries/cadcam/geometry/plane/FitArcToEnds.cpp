#include "cadcam/geometry/plane/FitArcToEnds.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/measure/ArcEndDeviation.h"
#include "misc/errors/kxException.h"
#include "misc/units/Angles.h"

#include <array>
#include <cmath>
#include <optional>

namespace cadcam
{

namespace
{

/// How many times further than its ends an arc may move when it is fitted to them.
constexpr int largestGain = 10;

/// Nothing when its values contradict the ends.
template <class T>
std::optional<kx2dArc<T>> MakeArc(const kxTPoint2d<T>& center, T radius, T startAngle, T sweepAngle,
                                  const kxTPoint2d<T>& start, const kxTPoint2d<T>& end)
{
    try
    {
        return kx2dArc<T>(center, radius, startAngle, sweepAngle, start, end);
    }
    catch (const misc::kxException&)
    {
        return {};
    }
}

template <class T>
bool HaveSameEnds(const kx2dArc<T>& a, const kx2dArc<T>& b)
{
    return a.GetStartPoint() == b.GetStartPoint() && a.GetEndPoint() == b.GetEndPoint();
}

template <class T>
std::array<kx2dArc<T>, 2> Halve(const kx2dArc<T>& arc)
{
    constexpr T anyTolerance = GeometryConstants<T>::largestRadius;
    const T sweep = arc.GetSweepAngle() / 2;
    const T middleAngle = measures::FloorModulo<T>(arc.GetStartAngle() + sweep, 360);
    const kxTPoint2d<T> middle = arc.GetMiddlePoint();
    return {kx2dArc<T>(arc.GetCenter(), arc.GetRadius(), arc.GetStartAngle(), sweep, arc.GetStartPoint(), middle,
                       anyTolerance),
            kx2dArc<T>(arc.GetCenter(), arc.GetRadius(), middleAngle, sweep, middle, arc.GetEndPoint(), anyTolerance)};
}

} // namespace

template <class T>
kx2dArc<T> FitArcToEnds(const kx2dArc<T>& arc)
{
    const kxTPoint2d<T>& start = arc.GetStartPoint();
    const kxTPoint2d<T>& end = arc.GetEndPoint();
    if (MakeArc(arc.GetCenter(), arc.GetRadius(), arc.GetStartAngle(), arc.GetSweepAngle(), start, end))
        return arc;

    const kxTPoint2d<T> chord = end - start;
    kxTPoint2d<T> center = arc.GetCenter();
    if (const T squaredLength = chord.SquaredLength(); squaredLength > 0)
        center -= DotProduct(center - (start + end) / T(2), chord) / squaredLength * chord;
    const T startAngle = GetPolarAngleDeg2d(start - center);
    const T turn = GetPolarAngleDeg2d(end - center) - startAngle;
    const T sweep = turn + 360 * std::round((arc.GetSweepAngle() - turn) / 360);
    const auto fitted = MakeArc(center, (start - center).Length(), startAngle, sweep, start, end);
    if (fitted && (fitted->GetMiddlePoint() - arc.GetMiddlePoint()).Length() <= largestGain * GetArcEndDeviation(arc))
        return *fitted;
    return {arc.GetCenter(), arc.GetRadius(), arc.GetStartAngle(), arc.GetSweepAngle()};
}

template <class T>
void FitArcsToEnds(kx2dContour<T>& contour)
{
    using Element = typename kx2dContour<T>::Element;
    auto& elements = contour.ChangeElements();
    for (auto element = elements.begin(); element != elements.end(); ++element)
    {
        const kx2dGeometry<T>* const geometry = element->Get();
        if (const auto* const arc = dynamic_cast<const kx2dArc<T>*>(geometry))
        {
            const kx2dArc<T> fitted = FitArcToEnds(*arc);
            if (HaveSameEnds(fitted, *arc))
            {
                *element = Element(new kx2dArc<T>(fitted));
                continue;
            }
            const auto [half1, half2] = Halve(*arc);
            const kx2dArc<T> fitted1 = FitArcToEnds(half1), fitted2 = FitArcToEnds(half2);
            if (HaveSameEnds(fitted1, half1) && HaveSameEnds(fitted2, half2))
            {
                elements.insert(element, Element(new kx2dArc<T>(fitted1)));
                *element = Element(new kx2dArc<T>(fitted2));
            }
        }
        else if (const auto* const nested = dynamic_cast<const kx2dContour<T>*>(geometry))
        {
            const misc::kxAutoPointer<kx2dContour<T>> fitted(new kx2dContour<T>(*nested));
            FitArcsToEnds(*fitted);
            *element = fitted;
        }
    }
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kx2dArc<T> FitArcToEnds(const kx2dArc<T>&);                                                               \
    template void FitArcsToEnds(kx2dContour<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
