/*
 * Rejects input whose coordinates, lengths or distances aren't finite or have squares that
 * overflow a double. Each overload reduces its item to sums of squares, and Require throws at the
 * first that isn't finite; regions and vectors pass through the overload for vectors in the
 * header.
 */
#include "cadcam/contours/pieces/CheckFinite.h"

#include "misc/errors/kxException.h"

#include <cmath>

namespace cadcam
{

namespace
{

// Squared as double, so a finite float coordinate always passes: 1e30 gives 1e60, which a float
// couldn't hold.
template <class T>
double Square(const kxTPoint2d<T>& point)
{
    return double(point.x) * point.x + double(point.y) * point.y;
}

// One sum can stand for several values: squares aren't negative, so an infinity can't cancel out,
// and NaN stays NaN.
void Require(double squares)
{
    if (!std::isfinite(squares))
        throw misc::kxException(0, L"Points and distances must be finite numbers, and so must their squares.");
}

} // namespace

void CheckFinite(double distance)
{
    Require(distance * distance);
}

template <class T>
void CheckFinite(const kx2dPolyLine<T>& polyLine)
{
    for (const kxTPoint2d<T>& point : polyLine.GetPoints())
        Require(Square(point));
}

template <class T>
void CheckFinite(const kx2dMultipleClosedPolyLine<T>& region)
{
    CheckFinite(region.GetContours());
}

template <class T>
void CheckFinite(const kx2dContour<T>& contour)
{
    // The length tells of the radius of an arc.
    for (const auto& element : contour.GetElements())
        Require(Square(element->GetStartPoint()) + Square(element->GetEndPoint()) +
                std::pow(double(element->GetLength()), 2));
}

#define KX_INSTANTIATE(T)                                                                                              \
    template void CheckFinite(const kx2dPolyLine<T>&);                                                                 \
    template void CheckFinite(const kx2dMultipleClosedPolyLine<T>&);                                                   \
    template void CheckFinite(const kx2dContour<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
