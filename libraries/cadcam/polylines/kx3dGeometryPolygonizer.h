#pragma once

#include "cadcam/polylines/kxPolygonizerBase.h"

#include <vector>

namespace cadcam
{

/// Turns curves in space into points, as kx2dGeometryPolygonizer does in the plane. A point throws
/// "Not implemented".
template <class T>
class kx3dGeometryPolygonizer : public kxPolygonizerBase<kx3dPolyLine<T>, kx3dGeometryConstVisitor<T>>
{
public:
    /// Appends what is visited, so several geometries can come after each other.
    kx3dGeometryPolygonizer(kx3dPolyLine<T>* target, T tolerance)
        : kxPolygonizerBase<kx3dPolyLine<T>, kx3dGeometryConstVisitor<T>>(target, tolerance)
    {
    }

    /// Replaces the points of the target.
    static void Polygonize(const kx3dGeometry<T>& geometry, kx3dPolyLine<T>& target, T tolerance);
    /// Leaves out contours of less than two points.
    static void Polygonize(const std::vector<kx3dContour<T>>& contours, std::vector<kx3dPolyLine<T>>& polyLines,
                           T tolerance);

    void Visit(const kx3dPolyLine<T>& polyLine) override;
    void Visit(const kx3dContour<T>& contour) override;
    void Visit(const kx3dHelix<T>& helix) override;
    void Visit(const kx3dArc<T>& arc) override;
    void Visit(const kx3dLine<T>& line) override;
    void Visit(const kx3dPoint<T>& point) override;

private:
    /// An arc that rises along its axis.
    void AppendTurn(const kx3dGeometry<T>& curve, const kxTPoint3d<T>& center, const kxTPoint3d<T>& axis, T radius,
                    T sweep, T rise);
};

extern template class kx3dGeometryPolygonizer<float>;
extern template class kx3dGeometryPolygonizer<double>;

} // namespace cadcam
