/*
 * Answers whether plane geometries, points, boxes and polylines meet. The first three tests reduce
 * to a computation done elsewhere, while polylines are compared segment by segment, with boxes
 * ruling out distant pairs first. That comparison also records where on each segment the hits lie.
 */
#include "cadcam/intersect/kxIsIntersect.h"

#include "cadcam/measure/kxMinSquaredDistance.h"
#include "cadcam/polylines/BoxOutline.h"

namespace cadcam::kxIsIntersect
{

template <class T>
bool IsIntersect(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b)
{
    return !GetIntersectionPoints(a, b).empty();
}

template <class T>
bool IsIntersect(const kxTPoint2d<T>& point, const kx2dGeometry<T>& geometry)
{
    // Both sides are squared, which spares a root; the point may be off the curve by less than the
    // coincidence distance.
    return kxMinSquaredDistance::CalculateToGeometry(point, geometry) < GeometryConstants<T>::squaredCoincidence;
}

template <class T>
bool IsIntersect(const kx2dBoundingBox<T>& box, const kx2dLine<T>& segment)
{
    return CheckLinePolyLine(segment, kx2dContourUtils::BoxToPolyLine(box));
}

// A segment is known by the index of its first point: the one from point 2 to point 3 has key 2.
// Parameters found for q are appended to those its segment already has.
template <class T>
bool GetPolyLinesIntersectionParameters(const kx2dPolyLine<T>& p, const kx2dPolyLine<T>& q,
                                        SegmentParameters<T>& parametersOfP, SegmentParameters<T>& parametersOfQ)
{
    const auto& pointsP = p.GetPoints();
    const auto& pointsQ = q.GetPoints();
    // A polyline of one point has no segments, so the answer comes without parameters and both
    // maps stay as they were.
    if (pointsP.size() == 1)
        return IsPointOnPolyLine(pointsP.front(), q);
    if (pointsQ.size() == 1)
        return IsPointOnPolyLine(pointsQ.front(), p);

    const kx2dBoundingBox<T>& boxQ = q.GetBoundingBox();
    if (!p.GetBoundingBox().Overlaps(boxQ))
        return false;
    bool found = false;
    for (std::size_t i = 1; i < pointsP.size(); ++i)
    {
        const kxTPoint2d<T>& p0 = pointsP[i - 1];
        const kxTPoint2d<T>& p1 = pointsP[i];
        // Skips a segment of p that can't reach q before the inner loop goes over all segments of
        // q.
        if (!boxQ.Overlaps({p0, p1}))
            continue;
        std::vector<T> onSegment;
        for (std::size_t j = 1; j < pointsQ.size(); ++j)
        {
            const kxTPoint2d<T>& q0 = pointsQ[j - 1];
            const kxTPoint2d<T>& q1 = pointsQ[j];
            if (!CheckSegments(p0, p1, q0, q1))
                continue;
            // The parameters follow the order of q's segments, not their order along p, so a
            // caller that cuts p at them has to sort first.
            onSegment.push_back(GetSegmentsIntersectionParameter(p0, p1, q0, q1));
            // The same hit seen from q: the pairs change places, so the parameter runs along q's
            // segment.
            parametersOfQ[j - 1].push_back(GetSegmentsIntersectionParameter(q0, q1, p0, p1));
        }
        if (onSegment.empty())
            continue;
        found = true;
        // What the caller already holds for a segment stays.
        parametersOfP.emplace(i - 1, std::move(onSegment));
    }
    return found;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template bool IsIntersect(const kx2dGeometry<T>&, const kx2dGeometry<T>&);                                         \
    template bool IsIntersect(const kxTPoint2d<T>&, const kx2dGeometry<T>&);                                           \
    template bool IsIntersect(const kx2dBoundingBox<T>&, const kx2dLine<T>&);                                          \
    template bool GetPolyLinesIntersectionParameters(const kx2dPolyLine<T>&, const kx2dPolyLine<T>&,                   \
                                                     SegmentParameters<T>&, SegmentParameters<T>&);
// The definitions live in this source, so these two number types are the ones that link.
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxIsIntersect
