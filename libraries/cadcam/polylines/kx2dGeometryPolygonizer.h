#pragma once

#include "cadcam/polylines/kxPolygonizerBase.h"

#include <vector>

namespace cadcam
{

/// Turns geometries of the plane into points. Contours that follow each other exactly give a polyline
/// that does so, too. An arc of more than maximumArcSegments chords throws kxException.
template <class T>
class kx2dGeometryPolygonizer : public kxPolygonizerBase<kx2dPolyLine<T>, kx2dGeometryConstVisitor<T>>
{
public:
    /// Appends what is visited, so several geometries can come after each other.
    kx2dGeometryPolygonizer(kx2dPolyLine<T>* target, T tolerance)
        : kxPolygonizerBase<kx2dPolyLine<T>, kx2dGeometryConstVisitor<T>>(target, tolerance)
    {
    }

    /// Replaces the points of the target.
    static void Polygonize(const kx2dGeometry<T>& geometry, kx2dPolyLine<T>& target, T tolerance);
    static kx2dPolyLine<T> ToPolyLine(const kx2dGeometry<T>& geometry, T tolerance);

    void Visit(const kx2dCurve<T>& curve) override;
    void Visit(const kx2dPolyLine<T>& polyLine) override;
    void Visit(const kx2dContour<T>& contour) override;
    void Visit(const kx2dArc<T>& arc) override;
    void Visit(const kx2dLine<T>& line) override;
    void Visit(const kx2dPoint<T>& point) override;
};

extern template class kx2dGeometryPolygonizer<float>;
extern template class kx2dGeometryPolygonizer<double>;

/// Leaves out contours of less than two points.
template <class T>
void PolygonizeContours(const std::vector<kx2dContour<T>>& contours, std::vector<kx2dPolyLine<T>>& polyLines,
                        T tolerance);
template <class T>
std::vector<kx2dPolyLine<T>> PolygonizeContours(const std::vector<kx2dContour<T>>& contours, T tolerance);

template <class T>
void AppendEndPointsToPolyLine(kx2dPolyLine<T>& polyLine, const kx2dGeometry<T>& geometry)
{
    AddPointIfDistinct(polyLine, geometry.GetStartPoint());
    AddPointIfDistinct(polyLine, geometry.GetEndPoint());
}

} // namespace cadcam
