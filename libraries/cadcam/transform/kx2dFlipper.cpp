/*
 * Mirrors flat geometry with a matrix that is read as plus or minus 1 on the diagonal. The
 * overload for general geometry finds the actual kind and calls the matching one; the overload for
 * contours calls the general one for its elements, so nested contours recurse.
 */
#include "cadcam/transform/kx2dFlipper.h"

#include "cadcam/geometry/kinds/GeometryKinds.h"
#include "cadcam/geometry/kinds/VisitKind.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/transform/Transform2dGeometry.h"
#include "misc/units/Angles.h"

namespace cadcam
{

kxTPoint2d<double> kx2dFlipper::Flip(const kxTPoint2d<double>& point, const Matrix& mirror)
{
    return Transform2dPoint(point, mirror);
}

kx2dPoint<double> kx2dFlipper::Flip(const kx2dPoint<double>& point, const Matrix& mirror)
{
    return kx2dPoint<double>(Transform2dPoint(point.GetPoint(), mirror));
}

kx2dLine<double> kx2dFlipper::Flip(const kx2dLine<double>& line, const Matrix& mirror)
{
    return Transform2dLine(line, mirror);
}

// The radius is carried over unmeasured, which holds only for a matrix that doesn't scale.
kx2dArc<double> kx2dFlipper::Flip(const kx2dArc<double>& arc, const Matrix& mirror)
{
    // Equal signs mean no change or a half turn; different signs mirror and reverse the sweep.
    const bool keepsSense = mirror[0] == mirror[4];
    const double angle = keepsSense ? arc.GetStartAngle() : -arc.GetStartAngle();
    // A start angle of 30 degrees becomes -30 and then 330 when y changes its sign, and 150 when x
    // does. With both changed it is 210.
    return {Flip(arc.GetCenter(), mirror),
            arc.GetRadius(),
            measures::FloorModulo<double>(mirror[0] > 0 ? angle : angle + 180, 360),
            keepsSense ? arc.GetSweepAngle() : -arc.GetSweepAngle(),
            Flip(arc.GetStartPoint(), mirror),
            Flip(arc.GetEndPoint(), mirror),
            GeometryConstants<double>::largestRadius};
}

kx2dContour<double> kx2dFlipper::Flip(const kx2dContour<double>& contour, const Matrix& mirror)
{
    kx2dContour<double> result;
    for (const auto& element : contour.GetElements())
        result.AddGeometry(Flip(*element, mirror));
    return result;
}

// The caller gets a new object of the same kind as the source.
misc::kxAutoPointer<kx2dGeometry<double>> kx2dFlipper::Flip(const kx2dGeometry<double>& geometry, const Matrix& mirror)
{
    misc::kxAutoPointer<kx2dGeometry<double>> result;
    // There is no overload for polylines, so that branch is chosen at compile time and the call to
    // Flip isn't compiled for them.
    VisitKind(geometry,
              [&]<class G>(const G& kind)
              {
                  if constexpr (IsPolyLine<G>)
                      ThrowNotImplemented();
                  else
                      result = misc::kxAutoPointer<G>(new G(Flip(kind, mirror)));
              });
    return result;
}

} // namespace cadcam
