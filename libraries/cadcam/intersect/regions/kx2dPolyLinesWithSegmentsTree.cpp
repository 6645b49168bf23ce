/*
 * Finds the polyline nodes that lie on a segment from a to b and appends their parameters along it
 * to the caller's vector. A single polyline or a vector of them is scanned node by node. A
 * kx2dPolyLinesWithSegmentsTree is searched through its tree instead, with a functor whose box
 * limits the search and which gathers the hits. Both ways share AppendIfOnSegment, but they choose
 * the tolerance differently, and only the tree search sorts its hits and drops repeated ones.
 */
#include "cadcam/intersect/regions/kx2dPolyLinesWithSegmentsTree.h"

#include "cadcam/geometry/algebra/kxScaleCalculator.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/measure/kxMinSquaredDistance.h"

#include <algorithm>

namespace cadcam
{

namespace
{

// Each segment is copied to the heap, so the tree built from the result doesn't follow later
// changes to the polylines.
template <class T>
std::vector<misc::kxAutoPointer<kx2dLine<T>>> CollectSegments(const std::vector<kx2dPolyLine<T>>& polyLines)
{
    std::vector<misc::kxAutoPointer<kx2dLine<T>>> segments;
    for (const kx2dPolyLine<T>& polyLine : polyLines)
        for (auto segment = polyLine.LinesBegin(); segment != polyLine.LinesEnd(); ++segment)
            segments.emplace_back(new kx2dLine<T>(*segment));
    return segments;
}

// Whether the node counts is decided by its distance to the segment itself, so one beyond an end
// by more than the tolerance is left out. The parameter stored comes from a separate projection,
// not from the one the distance call returns in clamped.
template <class T>
void AppendIfOnSegment(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, const kxTPoint2d<T>& point, T tolerance,
                       std::vector<T>& parameters)
{
    T clamped;
    kxTPoint2d<T> closest;
    if (tolerance * tolerance >= kxMinSquaredDistance::CalculatePointToSegment(point, a, b, clamped, closest))
        parameters.push_back(kxGeometryEvaluator::GetProjectionPointParameter(a, b, point));
}

/// Collects the ends of the tree's segments that lie on a segment.
template <class T>
class IsSegmentTouchingPolylineNodes : public kxBoundingBoxesTree<kx2dLine<T>>::kxBoundingBoxTreeTraverserFunctor
{
public:
    IsSegmentTouchingPolylineNodes(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, T maxDistanceToNode)
        : m_a(a), m_b(b), m_maxDistanceToNode(maxDistanceToNode), m_box(a, b)
    {
        // The box is slightly larger than the tolerance, for instance 0.011 for 0.01, so rounding
        // in the box can't lose a node that lies just at the limit. The exact decision is left to
        // AppendIfOnSegment.
        m_box.Inflate(T(1.1) * maxDistanceToNode, T(1.1) * maxDistanceToNode);
    }

    // Two consecutive segments share a node, so that node is usually found twice; the caller
    // removes the repetition.
    void Process(kx2dLine<T>& segment) override
    {
        for (const kxTPoint2d<T>& node : {segment.GetStartPoint(), segment.GetEndPoint()})
            AppendIfOnSegment(m_a, m_b, node, m_maxDistanceToNode, nodeParameters);
    }
    const kx2dBoundingBox<T>& GetBoundingBox() const override { return m_box; }

    std::vector<T> nodeParameters;

private:
    kxTPoint2d<T> m_a;
    kxTPoint2d<T> m_b;
    T m_maxDistanceToNode;
    kx2dBoundingBox<T> m_box;
};

} // namespace

// The argument has been moved from by the time the tree is built, so the segments are collected
// from m_polyLines. That member must therefore be declared before m_segmentsTree, as members are
// initialised in order of declaration.
template <class T>
kx2dPolyLinesWithSegmentsTree<T>::kx2dPolyLinesWithSegmentsTree(std::vector<kx2dPolyLine<T>> polyLines)
    : m_polyLines(std::move(polyLines)), m_segmentsTree(CollectSegments(m_polyLines))
{
}

// An explicit class instantiation covers just the members defined up to this point, so member
// definitions belong above it.
template class kx2dPolyLinesWithSegmentsTree<float>;
template class kx2dPolyLinesWithSegmentsTree<double>;

// The tolerance grows with the larger scale of the segment and the polyline. Parameters are
// appended in node order, and equal ones are kept.
template <class T>
void GetTouchingPolylineNodeParameters(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, const kx2dPolyLine<T>& polyLine,
                                       std::vector<T>& parameters)
{
    const T scale =
        std::max(kxScaleCalculator<T>::GetScale(kx2dLine<T>(a, b)), kxScaleCalculator<T>::GetScale(polyLine));
    const T tolerance = scale * GeometryConstants<T>::relativeTolerance;
    // Widening the test by the tolerance keeps a polyline that lies just beside the segment's box.
    if (!polyLine.GetBoundingBox().Overlaps({a, b}, tolerance))
        return;
    for (const kxTPoint2d<T>& node : polyLine.GetPoints())
        AppendIfOnSegment(a, b, node, tolerance, parameters);
}

// Each polyline is judged with a tolerance of its own, and a node common to two polylines can be
// appended twice.
template <class T>
void GetTouchingPolylineNodeParameters(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b,
                                       const std::vector<kx2dPolyLine<T>>& polyLines, std::vector<T>& parameters)
{
    for (const kx2dPolyLine<T>& polyLine : polyLines)
        GetTouchingPolylineNodeParameters(a, b, polyLine, parameters);
}

template <class T>
void GetTouchingPolylineNodeParameters(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b,
                                       const kx2dPolyLinesWithSegmentsTree<T>& polyLines, std::vector<T>& parameters)
{
    // The polylines' own scale plays no part here; the factor is at least 1, so a tiny segment
    // doesn't shrink the tolerance below relativeTolerance.
    const T scale = std::max(T(1), kxScaleCalculator<T>::GetScale(kx2dLine<T>(a, b)));
    IsSegmentTouchingPolylineNodes<T> finder(a, b, scale * GeometryConstants<T>::relativeTolerance);
    const auto& tree = polyLines.GetSegmentsTree();
    tree.Traverse(tree.root, finder);
    std::vector<T>& found = finder.nodeParameters;
    // The same node gives exactly the same parameter each time, so sorting brings the copies
    // together and unique can drop them. Found parameters 0.5, 0.2, 0.5 are appended as 0.2, 0.5.
    // What the caller's vector already held is neither sorted nor compared.
    std::sort(found.begin(), found.end());
    parameters.insert(parameters.end(), found.begin(), std::unique(found.begin(), found.end()));
}

// Each overload is listed separately, because instantiating one doesn't provide the others to the
// linker.
#define KX_INSTANTIATE(T)                                                                                              \
    template void GetTouchingPolylineNodeParameters(const kxTPoint2d<T>&, const kxTPoint2d<T>&,                        \
                                                    const kx2dPolyLine<T>&, std::vector<T>&);                          \
    template void GetTouchingPolylineNodeParameters(const kxTPoint2d<T>&, const kxTPoint2d<T>&,                        \
                                                    const std::vector<kx2dPolyLine<T>>&, std::vector<T>&);             \
    template void GetTouchingPolylineNodeParameters(const kxTPoint2d<T>&, const kxTPoint2d<T>&,                        \
                                                    const kx2dPolyLinesWithSegmentsTree<T>&, std::vector<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
