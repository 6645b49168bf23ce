/*
 * Turns rounded corners back into sharp ones. Each element is judged between its neighbours in the
 * unchanged input: an arc that passes the tests gives way to two lines that meet where its end
 * tangents cross, and other elements are copied as they are. The contour is overwritten only at
 * the end, because the loop holds references into its elements.
 */
#include "cadcam/contours/repair/FilletRemoval.h"

#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/measure/kx2dGeometryTangentCalc.h"
#include "misc/units/Angles.h"

#include <cmath>

namespace cadcam
{

template <class T>
std::optional<kxTPoint2d<T>> GetTangentCorner(const kx2dArc<T>& arc)
{
    // Twice the vector from the centre to the middle of the chord. With h as half the sweep, the
    // quotient of the squares below is tan² h, and 1 + tan² h stretches that middle out to the
    // corner. For centre (0,0) and ends (1,0) and (0,1) both squares are 2, the factor is 1 and
    // the corner is (1,1).
    const kxTPoint2d<T> toChord = arc.GetStartPoint() + arc.GetEndPoint() - T(2) * arc.GetCenter();
    const T squaredLength = toChord.SquaredLength();
    // The vector vanishes towards a half circle, where the tangents are parallel. The negated test
    // turns away NaN too.
    if (!(squaredLength > GeometryConstants<T>::relativeTolerance))
        return std::nullopt;
    const kxTPoint2d<T> chord = arc.GetEndPoint() - arc.GetStartPoint();
    return arc.GetCenter() + toChord * ((chord.SquaredLength() / squaredLength + 1) / 2);
}

template std::optional<kxTPoint2d<float>> GetTangentCorner(const kx2dArc<float>&);
template std::optional<kxTPoint2d<double>> GetTangentCorner(const kx2dArc<double>&);

namespace
{

using Geometry = kx2dGeometry<double>;
using Element = misc::kxAutoPointer<Geometry>;

/// Within a degree.
bool RunsOnInto(const Geometry& before, const Geometry& after)
{
    using Tangent = kx2dGeometryTangentCalc<double>;
    constexpr double oneDegree = measures::radiansPerDegree<double>;
    // The difference of two unit vectors at an angle a has the length 2 sin(a/2), which for small
    // angles is nearly a in radians.
    const kxTPoint2d<double> kink =
        Tangent::GetDirection(after, 0).GetNormalized() - Tangent::GetDirection(before, 1).GetNormalized();
    return kink.SquaredLength() <= oneDegree * oneDegree;
}

std::optional<kxTPoint2d<double>> FindFilletCorner(const Geometry& before, const Geometry& element,
                                                   const Geometry& after, double tolerance)
{
    const auto* const arc = dynamic_cast<const kx2dArc<double>*>(&element);
    if (!arc || std::abs(arc->GetSweepAngle()) >= 179.999999999999 || !RunsOnInto(before, element) ||
        !RunsOnInto(element, after))
        return std::nullopt;
    const auto corner = GetTangentCorner(*arc);
    // How far the corner lies outside the arc: a quarter turn of radius 10 gives 14.14 - 10 =
    // 4.14. The small addend absorbs rounding.
    const bool isNear = corner && (*corner - arc->GetCenter()).Length() - arc->GetRadius() <= tolerance + 1e-12;
    return isNear ? corner : std::nullopt;
}

} // namespace

void kx2dContourUtils::ReplaceFilletsByCorners(kx2dContour<double>& contour, double tolerance)
{
    const auto& elements = contour.GetElements();
    if (elements.size() < 3)
        return;
    const bool isClosed = contour.IsClosed();
    kx2dContour<double> result;
    // In a closed contour the last element comes before the first. In an open one isFree keeps
    // this neighbour from being used.
    const Element* before = &elements.back();
    for (auto element = elements.begin(); element != elements.end(); before = &*element++)
    {
        const bool isLast = std::next(element) == elements.end();
        const Element& after = isLast ? elements.front() : *std::next(element);
        const bool isFree = isClosed || (element != elements.begin() && !isLast);
        const auto corner = isFree ? FindFilletCorner(**before, **element, *after, tolerance) : std::nullopt;
        if (!corner)
        {
            result.AddGeometry(*element);
            continue;
        }
        result.AddGeometry(Element(new kx2dLine<double>((*element)->GetStartPoint(), *corner)));
        result.AddGeometry(Element(new kx2dLine<double>(*corner, (*element)->GetEndPoint())));
    }
    contour = std::move(result);
}

} // namespace cadcam
