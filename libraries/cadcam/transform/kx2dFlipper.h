#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/geometry/algebra/kxTPoint2d.h"
#include "cadcam/geometry/plane/Visitors2d.h"
#include "misc/memory/kxAutoPointer.h"

namespace cadcam
{

/// Mirrored copies of points, lines, arcs, contours of these, and of geometries known by their base
/// only, which come back behind a pointer. Anything else throws "Not implemented".
class kx2dFlipper
{
public:
    /// y becomes -y.
    template <class G>
    static auto FlipAboutXAxis(const G& geometry)
    {
        return Flip(geometry, Matrix({1, 0, 0, 0, -1, 0, 0, 0, 1}));
    }
    /// x becomes -x.
    template <class G>
    static auto FlipAboutYAxis(const G& geometry)
    {
        return Flip(geometry, Matrix({-1, 0, 0, 0, 1, 0, 0, 0, 1}));
    }
    template <class G>
    static auto FlipAboutOrigin(const G& geometry)
    {
        return Flip(geometry, Matrix({-1, 0, 0, 0, -1, 0, 0, 0, 1}));
    }

private:
    using Matrix = kxMatrix<double, 3, 3>;

    static kxTPoint2d<double> Flip(const kxTPoint2d<double>& point, const Matrix& mirror);
    static kx2dPoint<double> Flip(const kx2dPoint<double>& point, const Matrix& mirror);
    static kx2dLine<double> Flip(const kx2dLine<double>& line, const Matrix& mirror);
    static kx2dArc<double> Flip(const kx2dArc<double>& arc, const Matrix& mirror);
    static kx2dContour<double> Flip(const kx2dContour<double>& contour, const Matrix& mirror);
    static misc::kxAutoPointer<kx2dGeometry<double>> Flip(const kx2dGeometry<double>& geometry, const Matrix& mirror);
};

} // namespace cadcam
