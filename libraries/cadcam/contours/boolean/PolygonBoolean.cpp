/*
 * Combines two sets of closed regions by intersection, difference, symmetric difference or union.
 * The overloads for polylines check their input, group it into outer rings with holes and hand it
 * to PolygonBoolean. That lets Boost overlay the polygons in double, has IsOverlayProven check the
 * outcome, and falls back on the slower OverlayPolygons when the proof fails. The overload for
 * contours wraps this: it cuts both sides where they meet, turns them into polygons, combines
 * those and puts the arcs back in the result.
 */
#include "cadcam/contours/boolean/PolygonBoolean.h"

#include "cadcam/arcs/kx2dArcMerger.h"
#include "cadcam/contours/boolean/OverlayProof.h"
#include "cadcam/contours/nesting/MultipleClosedPolyLines.h"
#include "cadcam/contours/pieces/CheckFinite.h"
#include "cadcam/contours/pieces/ContourCutting.h"
#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/contours/repair/ArcRestoration.h"
#include "cadcam/geometry/bounds/ForItemsNear.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/intersect/points/IntersectionParameters.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "misc/errors/kxException.h"

#include <algorithm>

// Boost would round the points to a grid of 1e-7 of the extent.
#define BOOST_GEOMETRY_NO_ROBUSTNESS
#define BOOST_ALLOW_DEPRECATED_HEADERS
#include <boost/geometry/algorithms/difference.hpp>
#include <boost/geometry/algorithms/intersection.hpp>
#include <boost/geometry/algorithms/union.hpp>
#include <boost/geometry/geometries/geometries.hpp>
#include <boost/geometry/geometries/register/point.hpp>

// Lets Boost work on the library's own points without a point type in between. Only the double
// version is registered, so float points are converted on the way in and out.
BOOST_GEOMETRY_REGISTER_POINT_2D(cadcam::kxTPoint2d<double>, double, boost::geometry::cs::cartesian, x, y)

namespace cadcam
{

namespace
{

template <class T>
using Regions = std::vector<kx2dMultipleClosedPolyLine<T>>;

// Outer rings run clockwise, inner ones counter-clockwise, and the last point repeats the first.
// Always in double, since each number type takes long to compile.
using Polygon = boost::geometry::model::polygon<kxTPoint2d<double>>;
using MultiPolygon = boost::geometry::model::multi_polygon<Polygon>;

// Each region may have just one contour that isn't a hole, since all such contours would run
// together in the one outer ring. The points are copied in the order they come, so the rings must
// already run the way the polygon type expects. Widening float to double loses nothing; rounding
// happens only on the way back.
template <class T>
MultiPolygon MultipleClosedPolyLinesToMultiPolygon(const Regions<T>& regions)
{
    MultiPolygon polygons;
    for (const kx2dMultipleClosedPolyLine<T>& region : regions)
    {
        Polygon& polygon = polygons.emplace_back();
        for (std::size_t i = 0; i < region.GetContourCount(); ++i)
        {
            const auto& points = region.GetContour(i).GetPoints();
            auto& ring = region.IsHole(i) ? polygon.inners().emplace_back() : polygon.outer();
            for (const kxTPoint2d<T>& point : points)
                ring.emplace_back(point.x, point.y);
        }
    }
    return polygons;
}

/// Empty when the ring has collapsed.
template <class T>
kx2dPolyLine<T> RingToPolyLine(const Polygon::ring_type& ring)
{
    kx2dPolyLine<T> polyLine;
    // Points that differ in double may be the same in float, as 1 and 1.00000001 are, so
    // neighbours can coincide only after the conversion.
    for (const kxTPoint2d<double>& point : ring)
        AddPointIfDistinct(polyLine, kxTPoint2d<T>(T(point.x), T(point.y)));
    // The last point repeats the first, so even a triangle has four points, and three or fewer
    // enclose nothing.
    if (polyLine.GetPoints().size() <= 3)
        return {};
    polyLine.Close();
    return polyLine;
}

template <class T>
Regions<T> MultiPolygonToMultipleClosedPolyLines(const MultiPolygon& polygons)
{
    Regions<T> regions;
    for (const Polygon& polygon : polygons)
    {
        std::vector<kx2dPolyLine<T>> contours{RingToPolyLine<T>(polygon.outer())};
        // When the outer ring has collapsed, its holes go with it.
        if (contours.front().GetPoints().empty())
            continue;
        for (const auto& ring : polygon.inners())
            if (kx2dPolyLine<T> hole = RingToPolyLine<T>(ring); !hole.GetPoints().empty())
                contours.push_back(std::move(hole));
        // The outer ring gets 0 and each hole 1, so a region with two holes has the numbers 0, 1,
        // 1.
        std::vector<std::size_t> numbers(contours.size(), 1);
        numbers.front() = 0;
        regions.emplace_back(contours, numbers);
    }
    return regions;
}

// Tells from where a place lies whether the result holds it. The default is the union, as
// PolygonBoolean splits a symmetric difference up before it gets here. A place outside both
// regions is kept by none of the operations.
bool IsKept(PolygonOperation operation, bool isInA, bool isInB)
{
    switch (operation)
    {
    case PolygonOperation::Intersection:
        return isInA && isInB;
    case PolygonOperation::Difference:
        return isInA && !isInB;
    default:
        return isInA || isInB;
    }
}

/// Empty, too, when Boost can't do it.
template <class T>
Regions<T> OverlayByBoost(const Regions<T>& a, const Regions<T>& b, PolygonOperation operation)
{
    const MultiPolygon polygonsA = MultipleClosedPolyLinesToMultiPolygon<T>(a),
                       polygonsB = MultipleClosedPolyLinesToMultiPolygon<T>(b);
    MultiPolygon result;
    try
    {
        if (operation == PolygonOperation::Intersection)
            boost::geometry::intersection(polygonsA, polygonsB, result);
        else if (operation == PolygonOperation::Difference)
            boost::geometry::difference(polygonsA, polygonsB, result);
        else
            boost::geometry::union_(polygonsA, polygonsB, result);
    }
    catch (const boost::geometry::exception&)
    {
        // The caller needs no separate sign of failure: an empty result goes through the same
        // proof as any other, and passes only if nothing of note should be left.
        return {};
    }
    return MultiPolygonToMultipleClosedPolyLines<T>(result);
}

/// Of regions without islands.
template <class T>
Regions<T> PolygonBoolean(const Regions<T>& a, const Regions<T>& b, PolygonOperation operation)
{
    // The enumeration is unsigned, so this one comparison catches every value outside it.
    if (operation > PolygonOperation::Union)
        throw misc::kxException(0, L"Operation is not defined.");
    // The two differences don't overlap, so they are put one after the other without being merged.
    // Each call passes Difference, so the recursion goes one level deep.
    if (operation == PolygonOperation::SymmetricDifference)
    {
        Regions<T> result = PolygonBoolean(a, b, PolygonOperation::Difference);
        for (auto& region : PolygonBoolean(b, a, PolygonOperation::Difference))
            result.push_back(std::move(region));
        return result;
    }
    // The proof and the fallback get the same rule, so both answer the same question.
    const auto rule = [operation](bool isInA, bool isInB) { return IsKept(operation, isInA, isInB); };
    const auto polyLinesA = FlattenMultipleClosedPolyLines(a), polyLinesB = FlattenMultipleClosedPolyLines(b);

    // Boost is fast, but where boundaries touch or run along each other it may lose whole polygons.
    Regions<T> result = OverlayByBoost(a, b, operation);
    // For two squares of area 4 that share an area of 1, the difference must have area 3; if Boost
    // lost it, the area would be 0 and the proof fails. The proof also fails for input that
    // overlaps itself or a result that touches itself, which costs only the time for the second
    // overlay.
    if (IsOverlayProven<T>(polyLinesA, polyLinesB, rule, FlattenMultipleClosedPolyLines(result)))
        return result;
    // The overlay returns loose rings, which have to be grouped into outer ones and their holes
    // again. It throws when it can't separate the edges.
    return BuildMultipleClosedPolyLines(OverlayPolygons<T>(polyLinesA, polyLinesB, rule), 2, false);
}

// Straight lines count as well. Elements of other kinds are neither cut nor cut others.
template <class T>
bool IsCurve(const kx2dGeometry<T>& geometry)
{
    return kxGeometryUtils::Is2dLine(geometry) || kxGeometryUtils::Is2dArc(geometry);
}

template <class T>
using ElementTree = kxBoundingBoxesTree<kx2dGeometry<T>>;

/// Where others meet an element, and where they end on it: arcs of one circle don't tell that they meet.
template <class T>
std::vector<T> GetContacts(const kx2dGeometry<T>& element, const ElementTree<T>& others)
{
    constexpr T tolerance = GeometryConstants<T>::relativeTolerance;
    std::vector<T> parameters;
    // An element no longer than the tolerance gets no contacts, and the negated comparison leaves
    // out a length that isn't a number, too.
    if (!IsCurve(element) || !(element.GetLength() > tolerance))
        return parameters;
    kx2dBoundingBox<T> box = element.GetBoundingBox();
    ForItemsNear(others, box.Inflate(tolerance, tolerance),
                 [&](const kx2dGeometry<T>& other)
                 {
                     if (!IsCurve(other))
                         return false;
                     kxIsIntersect::GetIntersectionParameters(element, other, parameters);
                     // Looking at ends is enough for a closed contour, where each element starts
                     // at the end of another.
                     const kxTPoint2d<T>& end = other.GetEndPoint();
                     if (kxGeometryEvaluator::IsPointOnGeometry(element, end, tolerance))
                         parameters.push_back(kxGeometryEvaluator::GetParameterFromPoint(element, end));
                     // Contacts are gathered in parameters, and nothing counts as found, so that
                     // all neighbours get their turn.
                     return false;
                 });
    return parameters;
}

/// The contours with ends of elements where others meet them. So their polygons meet in corners, which lie
/// on both curves, and arcs that run along each other get the same corners.
template <class T>
std::vector<kx2dContour<T>> CutAtContacts(const std::vector<kx2dContour<T>>& contours,
                                          const std::vector<kx2dContour<T>>& others)
{
    typename ElementTree<T>::Items items;
    for (const kx2dContour<T>& other : others)
        items.insert(items.end(), other.GetElements().begin(), other.GetElements().end());
    const ElementTree<T> tree(std::move(items));
    std::vector<kx2dContour<T>> result;
    for (const kx2dContour<T>& contour : contours)
    {
        // Contacts as lengths from the start of the contour. With elements of length 2 and 4, the
        // parameter 0.25 on the second one gives 2 + 0.25 * 4 = 3.
        std::vector<T> lengths;
        T passed = 0;
        for (const auto& element : contour.GetElements())
        {
            for (const T parameter : GetContacts(*element, tree))
                lengths.push_back(passed + parameter * element->GetLength());
            passed += element->GetLength();
        }
        // The contacts of an element come in the order in which its neighbours were found. One
        // that is both an intersection and an end may be listed twice.
        std::sort(lengths.begin(), lengths.end());
        kx2dContour<T>& cut = result.emplace_back(kx2dContourUtils::CutContourAtLengths(contour, lengths));
        // Elements next to without length are left out, also one that closed the contour.
        if (!cut.GetElements().empty() && contour.GetStartPoint() == contour.GetEndPoint() &&
            !(cut.GetStartPoint() == cut.GetEndPoint()))
            cut.AddGeometry(MakeLine(cut.GetEndPoint(), cut.GetStartPoint()));
    }
    return result;
}

} // namespace

template <class T>
std::vector<kx2dMultipleClosedPolyLine<T>> BooleanOperation(const std::vector<kx2dMultipleClosedPolyLine<T>>& a,
                                                            const std::vector<kx2dMultipleClosedPolyLine<T>>& b,
                                                            PolygonOperation operation)
{
    // Checked before anything is sorted or compared, as a coordinate that isn't a number would
    // break the order that sorting relies on.
    CheckFinite(a);
    CheckFinite(b);
    // Regrouping changes the regions in place, so it works on copies. It has to come before
    // PolygonBoolean, which takes regions without islands.
    Regions<T> splitA = a, splitB = b;
    RegroupMultipleClosedPolyLines(splitA, 2);
    RegroupMultipleClosedPolyLines(splitB, 2);
    return PolygonBoolean(splitA, splitB, operation);
}

template <class T>
std::vector<kx2dPolyLine<T>> BooleanOperation(const std::vector<kx2dPolyLine<T>>& a,
                                              const std::vector<kx2dPolyLine<T>>& b, PolygonOperation operation)
{
    CheckFinite(a);
    CheckFinite(b);
    return FlattenMultipleClosedPolyLines(PolygonBoolean(BuildMultipleClosedPolyLines(a, 2, false),
                                                         BuildMultipleClosedPolyLines(b, 2, false), operation));
}

// T is deduced from the contours alone, so a tolerance of another number type is converted instead
// of making the call ambiguous.
template <class T>
std::vector<kx2dContour<T>> BooleanOperation(const std::vector<kx2dContour<T>>& a, const std::vector<kx2dContour<T>>& b,
                                             PolygonOperation operation, std::type_identity_t<T> tolerance)
{
    CheckFinite(a);
    CheckFinite(b);
    CheckFinite(tolerance);
    // Each side is cut against the uncut other one, so that both get a corner at a common contact,
    // whichever is cut first. Cutting must come before polygonizing, when the curves are still
    // there to be intersected.
    const auto result = BooleanOperation(PolygonizeContours(CutAtContacts(a, b), tolerance),
                                         PolygonizeContours(CutAtContacts(b, a), tolerance), operation);
    // The arcs are restored from the contours as they were passed in, not from the pieces that the
    // cuts left.
    std::vector<kx2dContour<T>> sources = b;
    sources.insert(sources.end(), a.begin(), a.end());
    auto contours = kx2dContourUtils::RestoreArcs(PolyLinesToContours(result), sources, tolerance);
    // The polygons may start inside an arc.
    for (kx2dContour<T>& contour : contours)
        contour = kx2dArcMerger::MergeContourArcs(contour, false);
    return contours;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template std::vector<kx2dMultipleClosedPolyLine<T>> BooleanOperation(                                              \
        const std::vector<kx2dMultipleClosedPolyLine<T>>&, const std::vector<kx2dMultipleClosedPolyLine<T>>&,          \
        PolygonOperation);                                                                                             \
    template std::vector<kx2dPolyLine<T>> BooleanOperation(const std::vector<kx2dPolyLine<T>>&,                        \
                                                           const std::vector<kx2dPolyLine<T>>&, PolygonOperation);     \
    template std::vector<kx2dContour<T>> BooleanOperation(const std::vector<kx2dContour<T>>&,                          \
                                                          const std::vector<kx2dContour<T>>&, PolygonOperation, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
