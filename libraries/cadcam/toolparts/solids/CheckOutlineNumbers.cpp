/*
 * Rejects an outline before geometry is computed from it. The check descends through the elements
 * of a contour, looks at each point of a polyline, and tests the two ends of other shapes, plus
 * the centre of an arc. The first bad number ends it with an exception.
 */
#include "cadcam/toolparts/solids/CheckOutlineNumbers.h"

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "misc/errors/kxcadcamException.h"

namespace cadcam
{

namespace
{

constexpr double largestCoordinate = 1e15;

template <class T>
void CheckPoint(const kxTPoint2d<T>& point)
{
    // Asks for the good range and negates the answer: a comparison with NaN is false, so NaN
    // throws here, while a plain test for "too large" would let it pass.
    if (!(std::abs(point.x) <= largestCoordinate && std::abs(point.y) <= largestCoordinate))
        throw kxcadcamException(kxcadcamException::invalidPartContour);
}

} // namespace

template <class T>
void CheckOutlineNumbers(const kx2dGeometry<T>& outline)
{
    if (const auto* const contour = dynamic_cast<const kx2dContour<T>*>(&outline))
    {
        for (const auto& element : contour->GetElements())
            CheckOutlineNumbers(*element);
        return;
    }
    if (const auto* const polyLine = dynamic_cast<const kx2dPolyLine<T>*>(&outline))
    {
        for (const kxTPoint2d<T>& point : polyLine->GetPoints())
            CheckPoint(point);
        return;
    }
    if (const auto* const arc = dynamic_cast<const kx2dArc<T>*>(&outline))
        CheckPoint(arc->GetCenter());
    CheckPoint(outline.GetStartPoint());
    CheckPoint(outline.GetEndPoint());
}

template void CheckOutlineNumbers(const kx2dGeometry<float>&);
template void CheckOutlineNumbers(const kx2dGeometry<double>&);

} // namespace cadcam
