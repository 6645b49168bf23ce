/*
 * Shifts 2D geometry by a vector and returns new objects; the source is left as it was. The
 * overload for the base class finds the concrete kind through VisitKind and hands it to the
 * overload for that kind. A contour sends its elements back through the base overload, so the two
 * call each other for nested geometry.
 */
#include "cadcam/transform/kx2dTranslator.h"

#include "cadcam/geometry/kinds/GeometryKinds.h"
#include "cadcam/geometry/kinds/VisitKind.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/transform/Transform2dGeometry.h"

namespace cadcam::kx2dTranslator
{

kx2dLine<double> Translate(const kx2dLine<double>& line, const kxTPoint2d<double>& vector)
{
    return {line.GetStartPoint() + vector, line.GetEndPoint() + vector};
}

kx2dArc<double> Translate(const kx2dArc<double>& arc, const kxTPoint2d<double>& vector)
{
    // A shift changes neither radius nor angles. The end points are moved, not derived from the
    // angles, so that they keep meeting neighbours shifted by the same vector.
    return {arc.GetCenter() + vector,
            arc.GetRadius(),
            arc.GetStartAngle(),
            arc.GetSweepAngle(),
            arc.GetStartPoint() + vector,
            arc.GetEndPoint() + vector,
            GeometryConstants<double>::largestRadius};
}

kx2dPolyLine<double> Translate(const kx2dPolyLine<double>& polyLine, const kxTPoint2d<double>& vector)
{
    kx2dPolyLine<double> result;
    for (const kxTPoint2d<double>& point : polyLine.GetPoints())
        AddPointIfDistinct(result, point + vector);
    return result;
}

kx2dContour<double> Translate(const kx2dContour<double>& contour, const kxTPoint2d<double>& vector)
{
    kx2dContour<double> result;
    for (const auto& element : contour.GetElements())
        result.AddGeometry(Translate(*element, vector));
    return result;
}

misc::kxAutoPointer<kx2dGeometry<double>> Translate(const kx2dGeometry<double>& geometry,
                                                    const kxTPoint2d<double>& vector)
{
    misc::kxAutoPointer<kx2dGeometry<double>> result;
    VisitKind(geometry,
              [&]<class G>(const G& kind)
              {
                  // Decided at compile time, since no overload here takes a point and returns one.
                  if constexpr (IsPoint<G>)
                      ThrowNotImplemented();
                  else
                      result = misc::kxAutoPointer<G>(new G(Translate(kind, vector)));
              });
    return result;
}

} // namespace cadcam::kx2dTranslator
