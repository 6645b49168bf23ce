/*
 * Converts contours to double and rebuilds their arcs from an OffsetCurve, so that later steps can
 * rely on the ends. Arcs of more than three quarters are split in two, and arcs that rounding has
 * spoilt become lines; other elements are taken over as converted.
 */
#include "cadcam/offset/WidenContours.h"

#include "cadcam/contours/pieces/ContourFlattening.h"
#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/offset/OffsetCurve.h"

#include <cmath>

namespace cadcam
{

namespace
{

using Contour = kx2dContour<double>;
using Contours = std::vector<Contour>;
using Point = OffsetCurve::Point;

/// One or two arcs that turn by no more than three quarters. Their ends tell where their circles are.
std::vector<Contour::Element> OpenArc(const kx2dArc<double>& arc)
{
    // An arc that the rounding has left no room for is a point, or a step.
    const double chord = (arc.GetEndPoint() - arc.GetStartPoint()).Length();
    // No arc is shorter than its chord, so one of less than half of it has lost its shape.
    if (arc.GetLength() == 0 || arc.GetLength() < chord / 2 || (chord == 0 && std::abs(arc.GetSweepAngle()) <= 270))
        return {MakeLine(arc.GetStartPoint(), arc.GetEndPoint())};
    const OffsetCurve curve(arc);
    if (std::abs(arc.GetSweepAngle()) <= 270)
        return {MakeElement(curve, {}, 0)};
    // The quarter direction next to the middle of the arc. From 10 degrees over 300 the middle is
    // 160, which rounds to 180, so the parts turn by 170 and 130. The shift is 45 at most: even a
    // whole circle leaves no part above 225.
    const double quarter = 90 * std::round((arc.GetStartAngle() + arc.GetSweepAngle() / 2) / 90);
    const double middle = (quarter - arc.GetStartAngle()) / arc.GetSweepAngle() * curve.length;
    const Point point = curve.GetPoint(middle);
    return {MakeElement(curve.GetPart(0, middle, curve.start, point), {}, 0),
            MakeElement(curve.GetPart(middle, curve.length, point, curve.end), {}, 0)};
}

} // namespace

template <class T>
Contours WidenContours(const std::vector<kx2dContour<T>>& contours)
{
    Contours widened;
    widened.reserve(contours.size());
    for (const kx2dContour<T>& contour : contours)
    {
        // Each contour gives one, in the same order, even without elements.
        const Contour converted = kx2dContourUtils::ConvertContourType<T, double>(contour);
        widened.emplace_back();
        for (const Contour::Element& element : converted.GetElements())
            if (const auto* arc = dynamic_cast<const kx2dArc<double>*>(&*element))
                for (const Contour::Element& part : OpenArc(*arc))
                    widened.back().AddGeometry(part);
            else
                widened.back().AddGeometry(element);
    }
    return widened;
}

template Contours WidenContours(const std::vector<kx2dContour<float>>&);
template Contours WidenContours(const std::vector<kx2dContour<double>>&);

} // namespace cadcam
