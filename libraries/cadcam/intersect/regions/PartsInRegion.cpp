/*
 * Finds whether some stretch of a segment, polyline, geometry or contour lies inside or outside a
 * region. The figure is cut at its contacts with the boundary, and IsSomePartAt locates the middle
 * of each stretch. Polylines are first taken apart into segments and contours into elements, and
 * the first fitting piece ends the search. Small overloads for locating points, gathering contacts
 * and visiting corners adapt the same templates to plain regions and to regions with a segment
 * tree. Contacts may be gathered unsorted and repeated, because IsSomePartAt sorts them and skips
 * the gaps that repeats leave.
 */
#include "cadcam/intersect/regions/PartsInRegion.h"

#include "cadcam/geometry/algebra/kxScaleCalculator.h"
#include "cadcam/geometry/bounds/ForItemsNear.h"
#include "cadcam/intersect/points/IntersectionParameters.h"
#include "cadcam/intersect/regions/FigureContact.h"
#include "cadcam/intersect/regions/PointLocation.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/measure/kxMinSquaredDistance.h"

#include <algorithm>

namespace cadcam::kxIsIntersect
{

namespace
{

// Serves the regions that GetPointLocation takes directly. For a region with a tree the more
// specialized overload below wins.
template <class T, class Region>
PointLocation Locate(const kxTPoint2d<T>& point, const Region& region, T tolerance)
{
    return GetPointLocation(point, region, tolerance);
}
template <class T>
PointLocation Locate(const kxTPoint2d<T>& point, const kx2dPolyLinesWithSegmentsTree<T>& region, T tolerance)
{
    // The tree lets the point be compared with the nearby edges only.
    return GetPointLocation(point, region.GetSegmentsTree(), tolerance);
}

/// How far rounding may take points of the geometry from a boundary that they lie on.
template <class T>
T GetTolerance(const kx2dGeometry<T>& geometry)
{
    // A scale of 3 gives 10 * relativeTolerance because of the floor, a scale of 250 gives 250 *
    // relativeTolerance.
    return GeometryConstants<T>::relativeTolerance * std::max(T(10), kxScaleCalculator<T>::GetScale(geometry));
}

/// Between two contacts with its boundary a geometry stays on one side of the region, so the middle
/// decides. Tells where the first stretch at the wanted location begins.
template <class T, class Geometry, class Region>
bool IsSomePartAt(const Geometry& geometry, std::vector<T>& contacts, const Region& region, PointLocation wanted,
                  T& parameter)
{
    const T length = geometry.GetLength();
    const T tolerance = GetTolerance(geometry);
    // The ends close the first and the last stretch. Contacts 0.7 and 0.2 become 0, 0.2, 0.7, 1,
    // whose middles are 0.1, 0.45 and 0.85. The caller's vector is changed by this.
    contacts.insert(contacts.end(), {T(0), T(1)});
    std::sort(contacts.begin(), contacts.end());
    for (std::size_t i = 1; i < contacts.size(); ++i)
    {
        const T from = contacts[i - 1];
        const T to = contacts[i];
        const kxTPoint2d<T> middle = kxGeometryEvaluator::GetPointFromParameter(geometry, (from + to) * T(0.5));
        // A contact that was found twice leaves a stretch of rounding that may lie anywhere.
        const bool isWhole = from == 0 && to == 1;
        // Parameters are turned into a length before the comparison with the tolerance. A figure
        // without contacts is exempt, so that it is located however short it is.
        if ((isWhole || (to - from) * length > tolerance) && Locate(middle, region, tolerance) == wanted)
        {
            // Set only on success; when nothing fits, the caller's value stays as it was.
            parameter = from;
            return true;
        }
    }
    return false;
}

template <class T, class Region>
void AppendSegmentContacts(const kx2dLine<T>& segment, const Region& region, std::vector<T>& contacts)
{
    GetLinePolyLineIntersectionParameters(segment, region, contacts);
}
template <class T>
void AppendSegmentContacts(const kx2dLine<T>& segment, const kx2dPolyLinesWithSegmentsTree<T>& region,
                           std::vector<T>& contacts)
{
    // The returned flag isn't needed: without contacts the segment simply remains one stretch.
    GetSegmentTreeIntersectionParameters(segment, region.GetSegmentsTree(), contacts);
}

// Gathers crossings first and then the boundary nodes that touch the segment, both into one
// vector, before the stretches are judged.
template <class T, class Region>
bool IsSomeOfSegmentAt(const kx2dLine<T>& segment, const Region& region, PointLocation wanted, T& parameter)
{
    std::vector<T> contacts;
    AppendSegmentContacts(segment, region, contacts);
    // An overlap with the boundary counts as one contact, so its ends are still missing.
    GetTouchingPolylineNodeParameters(segment.GetStartPoint(), segment.GetEndPoint(), region, contacts);
    return IsSomePartAt(segment, contacts, region, wanted, parameter);
}

// Works for any region type that the helpers above accept. The parameter is only needed for the
// call, since the caller asks just for yes or no.
template <class T, class Region>
bool IsSomeOfPolyLineAt(const kx2dPolyLine<T>& polyLine, const Region& region, PointLocation wanted)
{
    T parameter;
    for (auto segment = polyLine.LinesBegin(); segment != polyLine.LinesEnd(); ++segment)
        if (IsSomeOfSegmentAt(*segment, region, wanted, parameter))
            return true;
    return false;
}

/// Of many edges a tree finds those nearby.
template <class T>
bool IsSomeOfPolyLineAt(const kx2dPolyLine<T>& polyLine, const kx2dPolyLine<T>& region, PointLocation wanted)
{
    // The limit applies to the product of the point counts: 200 by 50 gives 10000 and stays on the
    // plain path, 200 by 51 gives 10200 and may use a tree.
    constexpr std::size_t manyPairs = 10000;
    const bool areMany = polyLine.GetPoints().size() * region.GetPoints().size() > manyPairs;
    // An open region stays on the plain path, where GetPointLocation throws for it. The explicit
    // template arguments select the general template; without them the call would pick this
    // overload again and never end. The tree is built for this one call and then dropped.
    return areMany && region.IsClosed()
               ? IsSomeOfPolyLineAt(polyLine, kx2dPolyLinesWithSegmentsTree<T>({region}), wanted)
               : IsSomeOfPolyLineAt<T, kx2dPolyLine<T>>(polyLine, region, wanted);
}

template <class T>
void AppendGeometryContacts(const kx2dGeometry<T>& geometry, const kx2dPolyLine<T>& region, std::vector<T>& contacts)
{
    GetPolyLineIntersectionParameters(geometry, region, contacts);
}
template <class T>
void AppendGeometryContacts(const kx2dGeometry<T>& geometry, const kx2dContour<T>& region, std::vector<T>& contacts)
{
    GetIntersectionParameters<T>(geometry, region, contacts);
}
template <class T>
void AppendGeometryContacts(const kx2dGeometry<T>& geometry, const kx2dPolyLinesWithSegmentsTree<T>& region,
                            std::vector<T>& contacts)
{
    // Takes lines and arcs only, as CheckIntersection throws for other kinds.
    CheckIntersection(geometry, region.GetSegmentsTree(), contacts);
}

/// Runs an action for the corners of the region near a box.
template <class T, class Action>
void ForCornersNear(const kx2dBoundingBox<T>&, const kx2dPolyLine<T>& region, const Action& action)
{
    // A plain polyline has no index, so the box is ignored and every corner is passed on. The
    // action must therefore test nearness itself.
    std::ranges::for_each(region.GetPoints(), action);
}
template <class T, class Action>
void ForCornersNear(const kx2dBoundingBox<T>&, const kx2dContour<T>& region, const Action& action)
{
    // Start points are enough in a closed contour, where each element ends at the start of the
    // next.
    for (const auto& element : region.GetElements())
        action(element->GetStartPoint());
}
template <class T, class Action>
void ForCornersNear(const kx2dBoundingBox<T>& box, const kx2dPolyLinesWithSegmentsTree<T>& region, const Action& action)
{
    // An edge that starts in the box also overlaps it, so the start points of the edges found
    // cover the corners there. Edges that only pass through the box hand over corners from outside
    // it too.
    ForItemsNear(region.GetSegmentsTree(), box,
                 [&](const kx2dLine<T>& edge)
                 {
                     action(edge.GetStartPoint());
                     return false;
                 });
}

// Locates a figure without real length by its start point alone. For others it adds nearby corners
// to the contacts before the stretches are judged.
template <class T, class Region>
bool IsSomeOfGeometryAt(const kx2dGeometry<T>& geometry, const Region& region, PointLocation wanted)
{
    const T tolerance = GetTolerance(geometry);
    // Such a line comes from a point that a polyline repeats.
    if (!(geometry.GetLength() > tolerance))
        return Locate<T>(geometry.GetStartPoint(), region, tolerance) == wanted;
    std::vector<T> contacts;
    AppendGeometryContacts(geometry, region, contacts);
    // What runs along the boundary may leave it in a corner without meeting the next edge, by rounding.
    kx2dBoundingBox<T> box = geometry.GetBoundingBox();
    // The margin lets corners that lie beside the geometry by rounding be found.
    ForCornersNear(box.Inflate(tolerance, tolerance), region,
                   [&](const kxTPoint2d<T>& corner)
                   {
                       T onGeometry;
                       kxTPoint2d<T> closest;
                       // The box test comes first because it is cheap and spares the distance for
                       // far corners. A corner within the tolerance becomes a contact at the
                       // parameter of the closest point.
                       if (GetPointLocation(corner, box, 0) != PointLocation::Outside &&
                           kxMinSquaredDistance::CalculateToGeometry(corner, geometry, onGeometry, closest) <=
                               tolerance * tolerance)
                           contacts.push_back(onGeometry);
                   });
    T parameter;
    return IsSomePartAt(geometry, contacts, region, wanted, parameter);
}

// A contour without elements gives false for either wanted location.
template <class T, class Region>
bool IsSomeOfContourAt(const kx2dContour<T>& contour, const Region& region, PointLocation wanted)
{
    const auto& elements = contour.GetElements();
    return std::any_of(elements.begin(), elements.end(),
                       [&](const auto& element) { return IsSomeOfGeometryAt(*element, region, wanted); });
}

} // namespace

template <class T>
bool IsSomeOfPolyLineIn(const kx2dPolyLine<T>& polyLine, const kx2dPolyLine<T>& region)
{
    // The region's type selects the overload that may build a tree for large inputs.
    return IsSomeOfPolyLineAt(polyLine, region, PointLocation::Inside);
}

template <class T>
bool IsSomeOfPolyLineIn(const kx2dPolyLine<T>& polyLine, const std::vector<kx2dPolyLine<T>>& region)
{
    // Several polylines always take the general template, with no switch to a tree by size. A
    // caller with many edges can pass a region that already holds one.
    return IsSomeOfPolyLineAt(polyLine, region, PointLocation::Inside);
}

template <class T>
bool IsSomeOfPolyLineIn(const kx2dPolyLine<T>& polyLine, const kx2dPolyLinesWithSegmentsTree<T>& region)
{
    return IsSomeOfPolyLineAt(polyLine, region, PointLocation::Inside);
}

// False means that the polyline stays inside the region or on its boundary throughout.
template <class T>
bool IsSomeOfPolyLineOut(const kx2dPolyLine<T>& polyLine, const kx2dPolyLine<T>& region)
{
    return IsSomeOfPolyLineAt(polyLine, region, PointLocation::Outside);
}

template <class T>
bool IsSomeOfSegmentIn(const kx2dLine<T>& segment, const kx2dPolyLine<T>& region)
{
    T parameter;
    return IsSomeOfSegmentAt(segment, region, PointLocation::Inside, parameter);
}

template <class T>
bool IsSomeOfSegmentIn(const kx2dLine<T>& segment, const std::vector<kx2dPolyLine<T>>& region)
{
    T parameter;
    return IsSomeOfSegmentAt(segment, region, PointLocation::Inside, parameter);
}

template <class T>
bool IsSomeOfSegmentIn(const kx2dLine<T>& segment, const kx2dPolyLinesWithSegmentsTree<T>& region)
{
    T parameter;
    return IsSomeOfSegmentIn(segment, region, parameter);
}

template <class T>
bool IsSomeOfSegmentIn(const kx2dLine<T>& segment, const kx2dPolyLinesWithSegmentsTree<T>& region, T& parameter)
{
    return IsSomeOfSegmentAt(segment, region, PointLocation::Inside, parameter);
}

template <class T>
bool IsSomeOfGeometryIn(const kx2dGeometry<T>& geometry, const kx2dPolyLine<T>& region)
{
    return IsSomeOfGeometryAt(geometry, region, PointLocation::Inside);
}

template <class T>
bool IsSomeOfContourIn(const kx2dContour<T>& contour, const kx2dPolyLinesWithSegmentsTree<T>& region)
{
    return IsSomeOfContourAt(contour, region, PointLocation::Inside);
}

// Each element is judged on its own, so a single one that leaves the region for a stretch makes
// the result true.
template <class T>
bool IsSomeOfContourOut(const kx2dContour<T>& contour, const kx2dContour<T>& region)
{
    return IsSomeOfContourAt(contour, region, PointLocation::Outside);
}

// Lists the combinations of figure and region that other sources can link to, as the definitions
// above are visible only here.
#define KX_INSTANTIATE(T)                                                                                              \
    template bool IsSomeOfPolyLineIn(const kx2dPolyLine<T>&, const kx2dPolyLine<T>&);                                  \
    template bool IsSomeOfPolyLineIn(const kx2dPolyLine<T>&, const std::vector<kx2dPolyLine<T>>&);                     \
    template bool IsSomeOfPolyLineIn(const kx2dPolyLine<T>&, const kx2dPolyLinesWithSegmentsTree<T>&);                 \
    template bool IsSomeOfPolyLineOut(const kx2dPolyLine<T>&, const kx2dPolyLine<T>&);                                 \
    template bool IsSomeOfSegmentIn(const kx2dLine<T>&, const kx2dPolyLine<T>&);                                       \
    template bool IsSomeOfSegmentIn(const kx2dLine<T>&, const std::vector<kx2dPolyLine<T>>&);                          \
    template bool IsSomeOfSegmentIn(const kx2dLine<T>&, const kx2dPolyLinesWithSegmentsTree<T>&);                      \
    template bool IsSomeOfSegmentIn(const kx2dLine<T>&, const kx2dPolyLinesWithSegmentsTree<T>&, T&);                  \
    template bool IsSomeOfGeometryIn(const kx2dGeometry<T>&, const kx2dPolyLine<T>&);                                  \
    template bool IsSomeOfContourIn(const kx2dContour<T>&, const kx2dPolyLinesWithSegmentsTree<T>&);                   \
    template bool IsSomeOfContourOut(const kx2dContour<T>&, const kx2dContour<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxIsIntersect
