/*
 * Tells whether a point lies inside, outside or on the boundary of polylines, contours, loose
 * pieces, trees of pieces or boxes. Contours, pieces and trees go through
 * RightRayIntersectionChecker, which counts boundary hits and the crossings of a ray towards +x;
 * an odd count means inside, and a boundary hit overrides it. Polylines are walked edge by edge
 * with the same parity, and EvenOddLocation combines several of them. The ray count needs pieces
 * whose extreme points are their ends, so arcs of contours are split first and loose pieces are
 * checked, while a tree must already hold such pieces. Boxes are compared axis by axis.
 */
#include "cadcam/intersect/regions/PointLocation.h"

#include "cadcam/contours/pieces/QuadrantSplitter.h"
#include "cadcam/geometry/algebra/kxScaleCalculator.h"
#include "cadcam/geometry/bounds/ForItemsNear.h"
#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "cadcam/geometry/generic/kxGeometryUtils.h"
#include "cadcam/geometry/kinds/ArcOrLineVisitors.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "cadcam/polylines/kx2dMultipleClosedPolyLine.h"
#include "misc/errors/kxException.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace cadcam
{

namespace
{

/// Where the horizontal line at a height that the piece reaches meets it.
template <class T>
T GetCrossing(const kx2dLine<T>& line, T height)
{
    const kxTPoint2d<T>& start = line.GetStartPoint();
    const kxTPoint2d<T>& end = line.GetEndPoint();
    // The line must not be horizontal, or this divides by zero; Process asks only when the height
    // is above the lower end and not above the upper one. From (0, 0) to (4, 2), height 1 gives 1
    // * 4 / 2 + 0 = 2.
    return (height - start.y) * (end.x - start.x) / (end.y - start.y) + start.x;
}
template <class T>
T GetCrossing(const kx2dArc<T>& arc, T height)
{
    const T dy = height - arc.GetCenter().y;
    // Rounding may put the height slightly beyond the top or bottom of the circle; the maximum
    // keeps the root from getting a negative number.
    const T dx = std::sqrt(std::max(T(0), arc.GetRadius() * arc.GetRadius() - dy * dy));
    // The piece stays on one half of its circle.
    const T middle = measures::FloorModulo<T>(arc.GetStartAngle() + T(0.5) * arc.GetSweepAngle(), 360);
    return arc.GetCenter().x + (90 <= middle && middle <= 270 ? -dx : dx);
}
template <class T>
T GetCrossing(const kx2dGeometry<T>& piece, T height)
{
    // The visitor sets one of its two pointers, and what isn't a line is read as an arc.
    kx2dArcOrLineConstVisitor<T> kind;
    piece.AcceptConstVisitor(kind);
    return kind.visitedLine ? GetCrossing(*kind.visitedLine, height) : GetCrossing(*kind.visitedArc, height);
}

/// Counts what the ray from a point towards +x meets. An end on the ray counts where it is the upper
/// end: a boundary that passes the ray there is crossed once, one that only touches it twice or never.
template <class T>
class RightRayIntersectionChecker
{
public:
    // The box follows the ray: one tolerance up and down, two to the left of the point so that
    // pieces just behind it can still count as boundary, and far out to the right.
    RightRayIntersectionChecker(const kxTPoint2d<T>& point, T tolerance)
        : m_point(point), m_tolerance(tolerance),
          m_box({point.x - 2 * tolerance, point.y - tolerance}, {GeometryConstants<T>::emptyBox, point.y + tolerance})
    {
    }

    /// Only pieces that reach it matter.
    const kx2dBoundingBox<T>& GetBoundingBox() const { return m_box; }

    // A piece counts as a boundary hit, as a crossing or not at all, never as two of these. The
    // boundary test has to come first, because a piece that the point lies on could also pass for
    // a crossing.
    template <class Piece>
    void Process(const Piece& piece)
    {
        constexpr T margin = GeometryConstants<T>::relativeTolerance;
        // The box of the two ends stands for the whole piece, which holds only if the piece
        // doesn't bulge beyond its ends. An unsplit half circle would break this.
        const kx2dBoundingBox<T> ends(piece.GetStartPoint(), piece.GetEndPoint());
        // With the point at height 5, pieces spanning 0 to 5 and 5 to 9 count once, through the
        // first. Two pieces that both span 0 to 5 count twice, two that span 5 to 9 not at all, so
        // touching leaves the parity alone. Horizontal pieces never cross, as their lower end
        // isn't below their upper one. The crossing is calculated only if the ends don't already
        // show that the piece lies wholly to the right.
        if (IsOnPiece(piece, ends))
            ++boundaryHits;
        else if (!(ends.min.y < m_point.y && m_point.y <= ends.max.y) || m_point.x - margin > ends.max.x)
            return;
        else if (ends.min.x - margin > m_point.x || GetCrossing(piece, m_point.y) > m_point.x + m_tolerance)
            ++crossings;
    }

    PointLocation GetLocation() const
    {
        // One hit settles the location whatever the number of crossings, which is unreliable for a
        // point on the boundary.
        if (boundaryHits > 0)
            return PointLocation::OnBoundary;
        return crossings % 2 == 1 ? PointLocation::Inside : PointLocation::Outside;
    }

    // Public because CountRightRayIntersection hands out the raw counts.
    std::size_t crossings = 0;
    std::size_t boundaryHits = 0;

private:
    template <class Piece>
    bool IsOnPiece(const Piece& piece, const kx2dBoundingBox<T>& ends) const
    {
        // A horizontal piece at exactly the height of the point needs no distance and is found
        // even with a tolerance of zero.
        if (ends.min.y == m_point.y && ends.max.y == m_point.y && ends.min.x <= m_point.x && m_point.x <= ends.max.x)
            return true;
        // The comparison of heights is cheap and spares the distance for pieces well above or
        // below the point.
        return ends.min.y - m_tolerance <= m_point.y && m_point.y <= ends.max.y + m_tolerance &&
               m_tolerance * m_tolerance >= kxMinSquaredDistance::CalculateToGeometry(m_point, piece);
    }

    kxTPoint2d<T> m_point;
    T m_tolerance;
    kx2dBoundingBox<T> m_box;
};

// Returns the checker and not a location, so that callers can read either the verdict or the
// counts.
template <class T, class Piece, template <class> class Pointer>
RightRayIntersectionChecker<T> CheckTree(const kxTPoint2d<T>& point, const kxBoundingBoxesTree<Piece, Pointer>& tree,
                                         T tolerance)
{
    RightRayIntersectionChecker<T> checker(point, tolerance);
    // The search uses the checker's own box, so the pieces left out are those that neither the ray
    // nor the tolerance around the point reaches.
    ForItemsNear(tree, checker.GetBoundingBox(),
                 [&checker](const Piece& piece)
                 {
                     checker.Process(piece);
                     // False goes on to the next piece; stopping early would spoil the parity.
                     return false;
                 });
    return checker;
}

/// Hands the pieces of a contour's elements to a checker. Points bound nothing.
template <class T>
class ElementChecker : public kx2dGeometryConstVisitorParam<T>
{
public:
    // Keeps a reference to the checker, which must outlive this object and gathers the counts of
    // all elements.
    ElementChecker(RightRayIntersectionChecker<T>& checker, T splitTolerance)
        : m_checker(checker), m_splitTolerance(splitTolerance)
    {
    }

    using kx2dGeometryConstVisitorParam<T>::Visit;
    void Visit(const kx2dArc<T>& arc) override
    {
        // Arcs away from the ray are dropped before the costlier split.
        if (!arc.GetBoundingBox().Overlaps(m_checker.GetBoundingBox()))
            return;
        // After the split each piece stays within a quadrant, as GetCrossing and the box of the
        // ends in Process both require.
        for (const kx2dArc<T>& piece : SplitArcAtQuadrantPoints(arc, m_splitTolerance))
            m_checker.Process(piece);
    }
    // A line has its extreme points at its ends and needs no split.
    void Visit(const kx2dLine<T>& line) override { m_checker.Process(line); }
    void Visit(const kx2dPoint<T>&) override {}

private:
    RightRayIntersectionChecker<T>& m_checker;
    T m_splitTolerance;
};

// One checker counts over all boundaries, which gives the even-odd rule at once: a point in a hole
// has one crossing of the hole and one of the outer contour, 2 in all, and is outside.
template <class T>
PointLocation LocateInContours(const kxTPoint2d<T>& point, std::span<const kx2dContour<T>> boundaries, T tolerance)
{
    RightRayIntersectionChecker<T> checker(point, tolerance);
    for (const kx2dContour<T>& boundary : boundaries)
    {
        // Made anew for each boundary because the split tolerance follows the boundary's scale,
        // while the counts go on in the shared checker.
        ElementChecker<T> elements(checker,
                                   kxScaleCalculator<T>::GetScale(boundary) * GeometryConstants<T>::relativeTolerance);
        for (const auto& element : boundary.GetElements())
            element->AcceptConstVisitor(elements);
    }
    return checker.GetLocation();
}

/// Whether the ray from the point crosses a segment that the point doesn't lie on.
template <class T>
bool IsCrossed(const kxTPoint2d<T>& point, const kxTPoint2d<T>& a, const kxTPoint2d<T>& b)
{
    // On equal heights this picks b, but the caller never passes horizontal segments.
    const kxTPoint2d<T>& upper = a.y > b.y ? a : b;
    // A segment whose upper end lies on the ray's height counts if that end is to the right. One
    // whose lower end lies there fails the next test, so a corner that the boundary passes through
    // is counted once.
    if (upper.y == point.y)
        return upper.x > point.x;
    if (!(upper.y > point.y && std::min(a.y, b.y) < point.y))
        return false;
    // From (0, 0) to (4, 8) with the point (1, 4), t is 0.5 and the crossing is at x = 2, to the
    // right of 1, so it counts.
    const T t = (point.y - a.y) / (b.y - a.y);
    return 0 <= t && t <= 1 && a.x + (b.x - a.x) * t >= point.x;
}

/// Whether the point lies on a segment. A segment that is nearly horizontal reaches further to its
/// sides than the tolerance.
template <class T>
bool IsOnSegment(const kxTPoint2d<T>& point, const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, T tolerance)
{
    // Heights aren't compared with the point here. The caller must have ruled out segments that
    // lie wholly above or below it by more than the tolerance.
    if (tolerance >= std::abs(a.y - b.y))
        return point.x + tolerance >= std::min(a.x, b.x) && std::max(a.x, b.x) + tolerance >= point.x;
    T t;
    kxTPoint2d<T> closest;
    return tolerance * tolerance >= kxMinSquaredDistance::CalculatePointToSegment(point, a, b, t, closest);
}

/// Combines the locations in several boundaries by the even-odd rule.
template <class T>
class EvenOddLocation
{
public:
    EvenOddLocation(const kxTPoint2d<T>& point, T tolerance) : m_point(point), m_tolerance(tolerance) {}

    // May be called several times; the location carries over from one call to the next, so the
    // parity spans all boundaries added.
    void Add(const std::vector<kx2dPolyLine<T>>& boundaries)
    {
        for (const kx2dPolyLine<T>& boundary : boundaries)
        {
            // Being on one boundary is final, and no later boundary can turn it back into inside
            // or outside.
            if (location == PointLocation::OnBoundary)
                return;
            // Each boundary that contains the point flips the result: within an outer polyline and
            // its hole it goes from Outside to Inside and back to Outside.
            const PointLocation single = GetPointLocation(m_point, boundary, m_tolerance);
            if (single == PointLocation::OnBoundary)
                location = single;
            else if (single == PointLocation::Inside)
                location = location == PointLocation::Inside ? PointLocation::Outside : PointLocation::Inside;
        }
    }

    // The starting value is also the answer when there are no boundaries.
    PointLocation location = PointLocation::Outside;

private:
    kxTPoint2d<T> m_point;
    T m_tolerance;
};

// Serves boxes of two and of three dimensions, since AllAxes runs the test for each coordinate
// through a member pointer.
template <class Point, class Box, class T>
PointLocation LocateInBox(const Point& point, const Box& box, T tolerance)
{
    // For a side from 0 to 10 and a tolerance of 0.1, 10.2 is outside, 10.05 and 9.95 are on the
    // boundary and 9.8 is inside.
    const bool isWithin = detail::AllAxes(
        &point, [&](auto axis)
        { return !(box.min.*axis - tolerance > point.*axis) && !(point.*axis - tolerance > box.max.*axis); });
    if (!isWithin)
        return PointLocation::Outside;
    // Inside demands more than the tolerance to both sides on every axis; failing on a single axis
    // makes it the boundary.
    const bool isInside =
        detail::AllAxes(&point, [&](auto axis)
                        { return point.*axis - tolerance > box.min.*axis && box.max.*axis - tolerance > point.*axis; });
    return isInside ? PointLocation::Inside : PointLocation::OnBoundary;
}

} // namespace

// Tests each edge for nearness before it counts it as crossed. The type_identity_t keeps the
// tolerance out of the deduction of T, so that a plain 0 can be passed with points of either
// precision.
template <class T>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const kx2dPolyLine<T>& boundary,
                               std::type_identity_t<T> tolerance)
{
    // Parity has no meaning for a boundary with a gap, so an open polyline is refused rather than
    // answered.
    if (!boundary.IsClosed())
        throw misc::kxException(0, L"`anonymous-namespace'::GetPointLocationCalculate: Open polylines not supported");
    const auto& points = boundary.GetPoints();
    // One point encloses nothing, so only its distance matters and Inside can't come out.
    if (points.size() == 1)
        return tolerance * tolerance >= (point - points.front()).SquaredLength() ? PointLocation::OnBoundary
                                                                                 : PointLocation::Outside;
    bool isInside = false;
    // Starting from the last point makes the first edge the closing one. If the polyline repeats
    // its first point at the end, that edge has no length and can't flip the parity.
    kxTPoint2d<T> a = points.back();
    for (const kxTPoint2d<T>& b : points)
    {
        // Edges wholly above or below the point are passed over cheaply. This also secures what
        // IsOnSegment assumes for nearly horizontal edges.
        const bool isApart = (a.y < point.y - tolerance && b.y < point.y - tolerance) ||
                             (a.y > point.y + tolerance && b.y > point.y + tolerance);
        if (!isApart)
        {
            if (IsOnSegment(point, a, b, tolerance))
                return PointLocation::OnBoundary;
            // Horizontal edges are left out because IsCrossed divides by the difference in height;
            // their neighbours carry the count.
            if (a.y != b.y && IsCrossed(point, a, b))
                isInside = !isInside;
        }
        a = b;
    }
    return isInside ? PointLocation::Inside : PointLocation::Outside;
}

template <class T>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const std::vector<kx2dPolyLine<T>>& boundaries,
                               std::type_identity_t<T> tolerance)
{
    EvenOddLocation<T> result(point, tolerance);
    result.Add(boundaries);
    return result.location;
}

template <class T>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const kx2dMultipleClosedPolyLine<T>& region,
                               std::type_identity_t<T> tolerance)
{
    return GetPointLocation(point, region.GetContours(), tolerance);
}

// All regions feed one result, so the even-odd rule runs across them too: a point inside two
// overlapping regions is outside.
template <class T>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const std::vector<kx2dMultipleClosedPolyLine<T>>& regions,
                               std::type_identity_t<T> tolerance)
{
    EvenOddLocation<T> result(point, tolerance);
    for (const kx2dMultipleClosedPolyLine<T>& region : regions)
        result.Add(region.GetContours());
    return result.location;
}

template <class T>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const kx2dContour<T>& boundary,
                               std::type_identity_t<T> tolerance)
{
    // The single contour is viewed as a span of length one, without a copy.
    return LocateInContours<T>(point, {&boundary, 1}, tolerance);
}

template <class T>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const std::vector<kx2dContour<T>>& boundaries,
                               std::type_identity_t<T> tolerance)
{
    return LocateInContours<T>(point, boundaries, tolerance);
}

template <class T, template <class> class Pointer>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const std::vector<Pointer<kx2dGeometry<T>>>& pieces,
                               std::type_identity_t<T> tolerance)
{
    // Has to come before the check of the extents and the loop, which work on the pieces
    // themselves.
    if (std::any_of(pieces.begin(), pieces.end(), [](const auto& piece) { return !piece; }))
        misc::ThrowNullPointerAccess();
    // An arc that bulges beyond its ends would be miscounted by Process, so such input is refused
    // instead of split as in contours.
    if (!kxGeometryUtils::AreExtentsGivenByEndPoints(pieces))
        throw misc::kxException(0, L"`anonymous-namespace'::CountRightRayIntersectionCalculate: Bad input geomteries. "
                                   L"Extremum points of every geometry must be in the endpoints.");
    RightRayIntersectionChecker<T> checker(point, tolerance);
    for (const auto& piece : pieces)
        checker.Process(*piece);
    return checker.GetLocation();
}

// The pieces aren't checked here as in the overload for vectors. Whoever fills the tree must split
// arcs so that their extreme points are their ends.
template <class T, template <class> class Pointer>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const kxBoundingBoxesTree<kx2dGeometry<T>, Pointer>& pieces,
                               std::type_identity_t<T> tolerance)
{
    return CheckTree(point, pieces, tolerance).GetLocation();
}

template <class T>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const kxBoundingBoxesTree<kx2dLine<T>>& segments,
                               std::type_identity_t<T> tolerance)
{
    return CheckTree(point, segments, tolerance).GetLocation();
}

// Overwrites both counts and doesn't add to them. The crossings alone don't decide: with a
// boundary hit the point is on the boundary whatever their parity.
template <class T, template <class> class Pointer>
void CountRightRayIntersection(const kxTPoint2d<T>& point, const kxBoundingBoxesTree<kx2dGeometry<T>, Pointer>& pieces,
                               std::type_identity_t<T> tolerance, std::size_t& crossings, std::size_t& boundaryHits)
{
    const auto checker = CheckTree(point, pieces, tolerance);
    crossings = checker.crossings;
    boundaryHits = checker.boundaryHits;
}

// Segments meet the condition on extreme points by nature, so any tree of lines will do.
template <class T>
void CountRightRayIntersection(const kxTPoint2d<T>& point, const kxBoundingBoxesTree<kx2dLine<T>>& segments,
                               std::type_identity_t<T> tolerance, std::size_t& crossings, std::size_t& boundaryHits)
{
    const auto checker = CheckTree(point, segments, tolerance);
    crossings = checker.crossings;
    boundaryHits = checker.boundaryHits;
}

template <class T>
PointLocation GetPointLocation(const kxTPoint2d<T>& point, const kx2dBoundingBox<T>& box,
                               std::type_identity_t<T> tolerance)
{
    return LocateInBox(point, box, tolerance);
}

template <class T>
PointLocation GetPointLocation(const kxTPoint3d<T>& point, const kx3dBoundingBox<T>& box,
                               std::type_identity_t<T> tolerance)
{
    return LocateInBox(point, box, tolerance);
}

// Kept apart from the list below because these overloads also depend on the kind of pointer that
// holds the pieces.
#define KX_INSTANTIATE_POINTER(T, Pointer)                                                                             \
    template PointLocation GetPointLocation(const kxTPoint2d<T>&, const std::vector<Pointer<kx2dGeometry<T>>>&, T);    \
    template PointLocation GetPointLocation(const kxTPoint2d<T>&,                                                      \
                                            const kxBoundingBoxesTree<kx2dGeometry<T>, Pointer>&, T);                  \
    template void CountRightRayIntersection(                                                                           \
        const kxTPoint2d<T>&, const kxBoundingBoxesTree<kx2dGeometry<T>, Pointer>&, T, std::size_t&, std::size_t&);
// The tolerance appears as plain T, which is what type_identity_t<T> comes to. An overload missing
// from this list fails to link in other sources.
#define KX_INSTANTIATE(T)                                                                                              \
    template PointLocation GetPointLocation(const kxTPoint2d<T>&, const kx2dPolyLine<T>&, T);                          \
    template PointLocation GetPointLocation(const kxTPoint2d<T>&, const std::vector<kx2dPolyLine<T>>&, T);             \
    template PointLocation GetPointLocation(const kxTPoint2d<T>&, const kx2dMultipleClosedPolyLine<T>&, T);            \
    template PointLocation GetPointLocation(const kxTPoint2d<T>&, const std::vector<kx2dMultipleClosedPolyLine<T>>&,   \
                                            T);                                                                        \
    template PointLocation GetPointLocation(const kxTPoint2d<T>&, const kx2dContour<T>&, T);                           \
    template PointLocation GetPointLocation(const kxTPoint2d<T>&, const std::vector<kx2dContour<T>>&, T);              \
    template PointLocation GetPointLocation(const kxTPoint2d<T>&, const kxBoundingBoxesTree<kx2dLine<T>>&, T);         \
    template void CountRightRayIntersection(const kxTPoint2d<T>&, const kxBoundingBoxesTree<kx2dLine<T>>&, T,          \
                                            std::size_t&, std::size_t&);                                               \
    template PointLocation GetPointLocation(const kxTPoint2d<T>&, const kx2dBoundingBox<T>&, T);                       \
    template PointLocation GetPointLocation(const kxTPoint3d<T>&, const kx3dBoundingBox<T>&, T);                       \
    KX_INSTANTIATE_POINTER(T, misc::kxAutoPointer)                                                                     \
    KX_INSTANTIATE_POINTER(T, std::shared_ptr)
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE
#undef KX_INSTANTIATE_POINTER

} // namespace cadcam
