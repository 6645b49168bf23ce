#pragma once

#include "cadcam/cutters/kx2dCutter.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <vector>

namespace intersect
{

/// Covers geometry by cutters, and cuts contours with them.
template <class T>
class kx2dCutterUtils
{
public:
    static CutterList<T> CreateCircleCutters(const std::vector<cadcam::kxTPoint2d<T>>& points, T radius);
    /// Around the start of every element and the end of every contour. An empty contour throws
    /// kxcadcamException 2229.
    static CutterList<T> CreateVertexCircleCutters(const std::vector<cadcam::kx2dContour<T>>& contours, T radius);
    /// The whole circles to which the arcs belong.
    static CutterList<T> CreateArcCircleCutters(const std::vector<misc::kxAutoPointer<cadcam::kx2dArc<T>>>& arcs);

    /// One for each element, as kx2dCutterFactory makes it. They leave out what is near a vertex only.
    static CutterList<T> CreateCutters(const cadcam::kx2dContour<T>& contour, T radius);
    static CutterList<T> CreateCutters(const std::vector<cadcam::kx2dContour<T>>& contours, T radius);
    /// One for each segment. There is a half-width for every point; too few throw kxException.
    static CutterList<T> CreateTrapezeCutters(const cadcam::kx2dPolyLine<T>& polyLine,
                                              const std::vector<T>& halfWidths);

    /// Leaves of a contour of lines and arcs what lies outside all cutters: the pieces in their order,
    /// without those that are next to nothing, and with gaps where something was cut away. An element
    /// that no cutter touches stays as it is.
    static void TrimContourWithCutters(cadcam::kx2dContour<T>& contour, const CutterTree<T>& cutters);
};

extern template class kx2dCutterUtils<float>;
extern template class kx2dCutterUtils<double>;

} // namespace intersect
