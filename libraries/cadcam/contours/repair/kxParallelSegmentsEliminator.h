#pragma once

#include "cadcam/geometry/kinds/GeometryKinds.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"

#include <utility>
#include <vector>

namespace cadcam
{

/// Is told how far an operation has come, from 0 to 1.
class kxProgressObserver
{
public:
    virtual ~kxProgressObserver() = default;
    virtual void SetProgress(double progress) = 0;
};

/// Merges consecutive segments that run along one straight line. What it leaves out lies within the
/// tolerance of the segment that takes its place; corners and spikes larger than that stay.
class kxParallelSegmentsEliminator
{
public:
    using Observer = misc::kxAutoPointer<kxProgressObserver>;
    /// The share of the whole progress that one polyline is.
    using ProgressRange = std::pair<double, double>;
    template <class PolyLine>
    using PointIterator = typename PolyLine::Points::const_iterator;

    /// For polylines of the plane and of space. A closed one may come back with another start, unless
    /// that must stay.
    template <class PolyLine>
    static void EliminateOnPolyLine(PolyLine& polyLine, ScalarOf<PolyLine> tolerance, bool keepStartPoint,
                                    Observer observer = {});
    template <class PolyLine>
    static void EliminateOnPolyLines(std::vector<PolyLine>& polyLines, ScalarOf<PolyLine> tolerance,
                                     bool keepStartPoint, Observer observer = {});
    template <class PolyLine>
    static PolyLine BuildEliminatedPolyLine(const PolyLine& polyLine, ScalarOf<PolyLine> tolerance, bool keepStartPoint,
                                            const Observer& observer, const ProgressRange& progressRange);

    /// How far one segment from the start reaches: to before the first point that would leave one of
    /// those between too far away.
    template <class PolyLine>
    static PointIterator<PolyLine> FindRunEnd(const PolyLine& polyLine, PointIterator<PolyLine> start,
                                              ScalarOf<PolyLine> tolerance, const Observer& observer,
                                              const ProgressRange& progressRange);
    /// Whether the points from first to before last are near the segment between these two.
    template <class Iterator, class T>
    static bool AreAllPointsNearSegment(Iterator first, Iterator last, T tolerance);

    /// On a contour without gaps; one with gaps throws kxException and stays as it was. Arcs that are
    /// next to straight count as lines, and arcs that follow each other on one circle are joined. Other
    /// arcs stay, and so do the points where they start and end.
    template <class T>
    static void Eliminate(kx2dContour<T>& contour, T tolerance, bool keepStartPoint);
    template <class T>
    static void EliminateAll(std::vector<kx2dContour<T>>& contours, T tolerance, bool keepStartPoint);
    /// The same, but leaves a stretch as it was where its simplified form would meet another stretch of
    /// any of the contours.
    template <class T>
    static void EliminateIntersectionFree(std::vector<kx2dContour<T>>& contours, T tolerance, bool keepStartPoint);

    /// Ends the polyline in exactly this point, which must coincide with its last one. An empty polyline
    /// stays empty.
    template <class T>
    static void CorrectPolylineLastPoint(kx2dPolyLine<T>& polyLine, const kxTPoint2d<T>& point);
};

} // namespace cadcam
