#pragma once

#include "cadcam/geometry/bounds/kxBoundingBoxesTree.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <vector>

namespace cadcam
{

/// Polylines with a tree of all their segments, for tests that need only those nearby.
template <class T>
class kx2dPolyLinesWithSegmentsTree
{
public:
    kx2dPolyLinesWithSegmentsTree() : kx2dPolyLinesWithSegmentsTree(std::vector<kx2dPolyLine<T>>()) {}
    explicit kx2dPolyLinesWithSegmentsTree(std::vector<kx2dPolyLine<T>> polyLines);

    const std::vector<kx2dPolyLine<T>>& GetPolyLines() const { return m_polyLines; }
    const kxBoundingBoxesTree<kx2dLine<T>>& GetSegmentsTree() const { return m_segmentsTree; }

private:
    std::vector<kx2dPolyLine<T>> m_polyLines;
    kxBoundingBoxesTree<kx2dLine<T>> m_segmentsTree;
};

extern template class kx2dPolyLinesWithSegmentsTree<float>;
extern template class kx2dPolyLinesWithSegmentsTree<double>;

/// Appends the parameters, on the segment from a to b, of the polyline's points that lie on it within
/// a tolerance that suits the size of the coordinates. A point that lies as little beyond an end has
/// a parameter beyond 0 or 1. The closing point of a polyline counts again.
template <class T>
void GetTouchingPolylineNodeParameters(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, const kx2dPolyLine<T>& polyLine,
                                       std::vector<T>& parameters);
template <class T>
void GetTouchingPolylineNodeParameters(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b,
                                       const std::vector<kx2dPolyLine<T>>& polyLines, std::vector<T>& parameters);
/// Sorted, every value once. Here the tolerance suits the size of the segment.
template <class T>
void GetTouchingPolylineNodeParameters(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b,
                                       const kx2dPolyLinesWithSegmentsTree<T>& polyLines, std::vector<T>& parameters);

/// On the segment between the end points of a geometry.
template <class T, class PolyLines>
void GetTouchingPolylineNodeParameters(const kx2dGeometry<T>& segment, const PolyLines& polyLines,
                                       std::vector<T>& parameters)
{
    GetTouchingPolylineNodeParameters(segment.GetStartPoint(), segment.GetEndPoint(), polyLines, parameters);
}
template <class T>
void GetTouchingPolylineNodeParameters(const kx2dGeometry<T>& segment,
                                       const kx2dPolyLinesWithSegmentsTree<T>& polyLines, std::vector<T>& parameters)
{
    GetTouchingPolylineNodeParameters(segment, polyLines.GetPolyLines(), parameters);
}

} // namespace cadcam
