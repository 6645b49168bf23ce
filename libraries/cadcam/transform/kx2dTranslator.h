#pragma once

#include "cadcam/geometry/algebra/kxTPoint2d.h"
#include "cadcam/geometry/plane/Visitors2d.h"
#include "misc/memory/kxAutoPointer.h"

/// Shifted copies. A point throws "Not implemented", also in a contour.
namespace cadcam::kx2dTranslator
{

kx2dLine<double> Translate(const kx2dLine<double>& line, const kxTPoint2d<double>& vector);
kx2dArc<double> Translate(const kx2dArc<double>& arc, const kxTPoint2d<double>& vector);
/// Points that coincide with the one before them are dropped.
kx2dPolyLine<double> Translate(const kx2dPolyLine<double>& polyLine, const kxTPoint2d<double>& vector);
kx2dContour<double> Translate(const kx2dContour<double>& contour, const kxTPoint2d<double>& vector);
misc::kxAutoPointer<kx2dGeometry<double>> Translate(const kx2dGeometry<double>& geometry,
                                                    const kxTPoint2d<double>& vector);

} // namespace cadcam::kx2dTranslator
