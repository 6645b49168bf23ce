#pragma once

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/transform/kx2dContourTransformationVisitor.h"
#include "misc/math/FastTrigonometry.h"

#include <vector>

/// The words in which inserts and holders are drawn. Angles are in degrees, counter-clockwise.
namespace cadcam::turning
{

using Point = kxTPoint2d<double>;
using PolyLine = kx2dPolyLine<double>;
using Contour = kx2dContour<double>;

using mathdef::CosDeg;
using mathdef::SinDeg;

inline double TanDeg(double angle)
{
    return SinDeg(angle) / CosDeg(angle);
}

inline double CotDeg(double angle)
{
    return CosDeg(angle) / SinDeg(angle);
}

inline Point Polar(double length, double angle)
{
    return {length * CosDeg(angle), length * SinDeg(angle)};
}

/// Closed, and without repeated corners.
inline PolyLine MakePolygon(const std::vector<Point>& corners, const Point& shift = {})
{
    PolyLine polygon;
    for (const Point& corner : corners)
        AddPointIfDistinct(polygon, corner + shift);
    polygon.Close();
    return polygon;
}

/// With x multiplied by the factor, 1 or -1, and then turned about the origin.
inline Contour MirrorAndTurn(const Contour& contour, double factor, double angle)
{
    return kx2dContourTransformationVisitor<double>::TransformContour(
        contour, Make2dRotationMatrix(angle) * kxMatrix<double, 3, 3>({factor, 0, 0, 0, 1, 0, 0, 0, 1}));
}

} // namespace cadcam::turning
