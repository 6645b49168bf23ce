/*
 * Simplifies contours of mixed elements by passing their straight stretches through the polyline
 * elimination and merging arcs that follow each other. Eliminate feeds the elements in order to a
 * ContourBuilder, which holds back either a run of points or a list of arcs and flushes the one
 * when the other kind arrives, so the order along the contour is kept. Finish flushes what is
 * left, and the contour is replaced only after all of that has succeeded.
 */
#include "cadcam/contours/repair/kxParallelSegmentsEliminator.h"

#include "cadcam/arcs/kx2dArcMerger.h"
#include "cadcam/geometry/kinds/VisitKind.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "misc/errors/kxException.h"

namespace cadcam
{

namespace
{

using Eliminator = kxParallelSegmentsEliminator;

[[noreturn]] void Refuse(const wchar_t* operation, const wchar_t* text)
{
    throw misc::kxException(0, misc::kxstring(L"cadcam::kxParallelSegmentsEliminator::") + operation + L": " + text);
}

template <class T>
bool IsArcNearlyStraight(const kx2dArc<T>& arc, T tolerance)
{
    if (arc.GetLength() <= tolerance)
        return true;
    const kx2dLine<T> chord(arc.GetStartPoint(), arc.GetEndPoint());
    return kxMinSquaredDistance::CalculateToGeometry(arc.GetMiddlePoint(), chord) <= tolerance * tolerance;
}

/// Takes a contour apart and builds the simplified one. What may still be joined is held back: the
/// points of a run of lines, or arcs that follow each other, but never both.
template <class T>
class ContourBuilder
{
    using Element = typename kx2dContour<T>::Element;

public:
    ContourBuilder(T tolerance, bool keepStartPoint) : m_tolerance(tolerance), m_keepStartPoint(keepStartPoint) {}

    // Nested contours are unfolded recursively, so the result holds their elements directly. Kinds
    // other than arc, polyline and contour count as straight from start to end.
    void Add(const Element& element)
    {
        const auto add = [&](const auto& kind)
        {
            using Kind = std::remove_cvref_t<decltype(kind)>;
            if constexpr (std::is_same_v<Kind, kx2dArc<T>>)
                AddArc(element, kind);
            else if constexpr (std::is_same_v<Kind, kx2dPolyLine<T>>)
                AddPoints(kind.GetPoints());
            else if constexpr (std::is_same_v<Kind, kx2dContour<T>>)
                for (const Element& nested : kind.GetElements())
                    Add(nested);
            else
                AddPoints({kind.GetStartPoint(), kind.GetEndPoint()});
        };
        VisitKind(*element, add);
    }

    /// Empty when all of it is one run that has shrunk to a point.
    kx2dContour<T> Finish()
    {
        FlushArcs();
        // The arcs are flushed first, so an empty result here means that this run makes up the
        // whole contour.
        FlushRun(m_result.GetElements().empty());
        return std::move(m_result);
    }

private:
    void AddArc(const Element& element, const kx2dArc<T>& arc)
    {
        // An arc whose ends coincide could vanish in a run of points, and a flat one that
        // continues the held arc can be joined with it, so both stay arcs.
        const bool isLine = IsArcNearlyStraight(arc, m_tolerance) &&
                            !DoPointsCoincide(arc.GetStartPoint(), arc.GetEndPoint()) && !ContinuesLastArc(arc);
        // The middle keeps the bulge in sight when the run is simplified.
        if (isLine)
            return AddPoints({arc.GetStartPoint(), arc.GetMiddlePoint(), arc.GetEndPoint()});
        FlushRun(false);
        m_arcs.push_back(element);
    }

    bool ContinuesLastArc(const kx2dArc<T>& arc) const
    {
        // Only the answer is used here; the merging itself is left to FlushArcs. The cast holds
        // because AddArc alone fills the list.
        kx2dArc<T> merged;
        return !m_arcs.empty() &&
               kx2dArcMerger::MergeTwoArcs(static_cast<const kx2dArc<T>&>(*m_arcs.back()), arc, m_tolerance, merged);
    }

    void AddPoints(const std::vector<kxTPoint2d<T>>& points)
    {
        FlushArcs();
        for (const kxTPoint2d<T>& point : points)
            AddPointIfDistinct(m_run, point);
        m_runEnd = points.back();
    }

    void FlushArcs()
    {
        kx2dArcMerger::MergeArcs(m_arcs, m_tolerance);
        for (const Element& arc : m_arcs)
            m_result.AddGeometry(arc);
        m_arcs.clear();
    }

    /// Where arcs stand beside the run its ends must stay, even when there is next to nothing between.
    void FlushRun(bool isWholeContour)
    {
        if (m_run.GetPoints().empty())
            return;
        // Copied before the run changes: the correction may move its single point, and elimination
        // replaces the polyline.
        const kxTPoint2d<T> start = m_run.GetStartPoint();
        Eliminator::CorrectPolylineLastPoint(m_run, m_runEnd);
        // The start may move only if the run is the whole contour, as otherwise the element before
        // it ends there.
        Eliminator::EliminateOnPolyLine(m_run, m_tolerance, m_keepStartPoint || !isWholeContour);
        const auto& points = m_run.GetPoints();
        // The run has shrunk to one point, but its neighbours end in two different ones, so a line
        // has to bridge them.
        if (points.size() == 1 && !isWholeContour && !(start == m_runEnd))
            AddLine(start, m_runEnd);
        for (std::size_t i = 1; i < points.size(); ++i)
            AddLine(points[i - 1], points[i]);
        m_run.GetPoints().clear();
    }

    void AddLine(const kxTPoint2d<T>& start, const kxTPoint2d<T>& end)
    {
        m_result.AddGeometry(Element(new kx2dLine<T>(start, end)));
    }

    T m_tolerance;
    bool m_keepStartPoint;
    kx2dContour<T> m_result;
    kx2dPolyLine<T> m_run;
    kxTPoint2d<T> m_runEnd; ///< exactly, where the run's last point merely coincides with it
    std::vector<Element> m_arcs;
};

} // namespace

template <class T>
void kxParallelSegmentsEliminator::CorrectPolylineLastPoint(kx2dPolyLine<T>& polyLine, const kxTPoint2d<T>& point)
{
    auto& points = polyLine.GetPoints();
    if (points.empty())
        return;
    if (!DoPointsCoincide(points.back(), point))
        Refuse(L"CorrectPolylineLastPoint", L"Can't move polyline end point that far.");
    points.back() = point;
}

template <class T>
void kxParallelSegmentsEliminator::Eliminate(kx2dContour<T>& contour, T tolerance, bool keepStartPoint)
{
    if (contour.GetElements().empty())
        return;
    // Joints must match exactly, because a run takes the end of one element for the start of the
    // next.
    if (!contour.IsContinuous(0))
        Refuse(L"Eliminate", L"Can't eliminate non continuous contour.");

    ContourBuilder<T> builder(tolerance, keepStartPoint);
    for (const auto& element : contour.GetElements())
        builder.Add(element);
    kx2dContour<T> result = builder.Finish();
    // The whole contour was one run that shrank to a point. A closed or negligibly short one stays
    // unchanged, and an open one becomes a line between its ends.
    if (result.GetElements().empty())
    {
        if (contour.GetLength() < GeometryConstants<T>::relativeTolerance || contour.IsClosed())
            return;
        result.AddGeometry(
            misc::kxAutoPointer<kx2dGeometry<T>>(new kx2dLine<T>(contour.GetStartPoint(), contour.GetEndPoint())));
    }
    contour = std::move(result);
}

template <class T>
void kxParallelSegmentsEliminator::EliminateAll(std::vector<kx2dContour<T>>& contours, T tolerance, bool keepStartPoint)
{
    // Contours are replaced one by one, so when one throws, those before it are already
    // simplified.
    for (kx2dContour<T>& contour : contours)
        Eliminate(contour, tolerance, keepStartPoint);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template void kxParallelSegmentsEliminator::CorrectPolylineLastPoint(kx2dPolyLine<T>&, const kxTPoint2d<T>&);      \
    template void kxParallelSegmentsEliminator::Eliminate(kx2dContour<T>&, T, bool);                                   \
    template void kxParallelSegmentsEliminator::EliminateAll(std::vector<kx2dContour<T>>&, T, bool);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
