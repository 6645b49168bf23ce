/*
 * Cuts lines and arcs at their ends, extremes and meetings, and rebuilds them between points
 * unified within a tolerance. CalculateSplitPoints fills and finalizes one set of points for all
 * geometries; each geometry then picks the points near it, sorts them by parameter and spans a
 * piece between neighbours. Because pieces start and end in points of that common set, those that
 * meet do so with identical coordinates. Lines in space go the same way in their x and y and get
 * their heights back afterwards.
 */
#include "cadcam/split/kxSplitGeometries.h"

#include "cadcam/arcs/ArcsThroughPoints.h"
#include "cadcam/geometry/algebra/kxScaleCalculator.h"
#include "cadcam/geometry/generic/kxGeometryCopy.h"
#include "cadcam/geometry/generic/kxGeometryUtils.h"
#include "cadcam/geometry/kinds/ArcOrLineVisitors.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/geometry/space/kx3dLine.h"
#include "cadcam/measure/LengthComparison.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "cadcam/split/GeometriesIntersector.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace cadcam::kxSplitGeometries
{

namespace
{

template <class T>
using Geometry = misc::kxAutoPointer<kx2dGeometry<T>>;

template <class T>
Geometry<T> MakeLine(const kxTPoint2d<T>& start, const kxTPoint2d<T>& end)
{
    return Geometry<T>(new kx2dLine<T>(start, end));
}

/// How far a unified point may lie from a geometry that passes it.
template <class T>
T GetReach(const kx2dGeometry<T>& geometry, T tolerance)
{
    // The second term is the diagonal of a square with the tolerance as its side, about 0.0141 for
    // 0.01. The first allows for rounding, which grows with the size of the geometry.
    return kxScaleCalculator<T>::GetScale(geometry) * std::numeric_limits<T>::epsilon() +
           std::numbers::sqrt2_v<T> * tolerance;
}

/// Moves the centre of an arc that reaches a little beyond the box of its ends, until the end next to
/// its top or side is just there. A line, when both ends are equally near.
template <class T>
Geometry<T> FitArcInBoundingBoxOfEndpoints(const kx2dArc<T>& arc)
{
    const kxTPoint2d<T>& start = arc.GetStartPoint();
    const kxTPoint2d<T>& end = arc.GetEndPoint();
    const kxTPoint2d<T> toStart = arc.GetCenter() - start;
    const kxTPoint2d<T> toEnd = arc.GetCenter() - end;
    const kxTPoint2d<T> sum = start + end;
    const kxTPoint2d<T> difference = start - end;
    const bool isAcrossX = toStart.x * toEnd.x < 0;
    const bool isAcrossY = toStart.y * toEnd.y < 0;
    // The ends are level here, so the formulas below would divide by zero.
    if ((isAcrossX && difference.y == 0) || (isAcrossY && difference.x == 0))
        return MakeLine(start, end);

    // The centre stays equally far from both ends.
    kxTPoint2d<T> center = arc.GetCenter();
    // With ends (0, 0) and (10, 2) and the centre (0.1, 25.5), the start is nearer in x, so the
    // centre moves to x = 0. The equation of the perpendicular bisector then gives y = (2 + 50) /
    // 2 = 26, and both ends are 26 away from it.
    if (isAcrossX)
    {
        center.x -= std::abs(toStart.x) < std::abs(toEnd.x) ? toStart.x : toEnd.x;
        center.y = (sum.y - (2 * center.x - sum.x) * difference.x / difference.y) * T(0.5);
    }
    if (isAcrossY)
    {
        center.y -= std::abs(toStart.y) < std::abs(toEnd.y) ? toStart.y : toEnd.y;
        center.x = (sum.x - (2 * center.y - sum.y) * difference.y / difference.x) * T(0.5);
    }
    Geometry<T> fitted(new kx2dArc<T>(center, start, end, arc.IsClockwise()));
    // The callers rely on pieces that stay within the box of their ends, so a centre that still
    // doesn't achieve this is an error rather than a result.
    if (!kxGeometryUtils::IsExtentGivenByEndPoints(*fitted))
        throw misc::kxException(0, L"cadcam::kxSplitGeometries::FitArcInBoundingBoxOfEndpoints: "
                                   L"FitArcInBoundingBoxOfEndpoints failed.");
    return fitted;
}

template <class T>
bool IsArcAlmostStraight(const kx2dGeometry<T>& geometry)
{
    const T chord = (geometry.GetEndPoint() - geometry.GetStartPoint()).Length();
    // For a small sweep the ratio exceeds 1 by about the square of the angle in radians over 24,
    // so the limit is met up to roughly 0.028 degrees in double. In float it takes a ratio of
    // exactly 1.
    return std::abs(geometry.GetLength() / chord - 1) <= T(1e-8f);
}

/// The piece of an arc through a point halfway, between two points that need not lie on it exactly.
template <class T>
Geometry<T> MakeArcPiece(const kxTPoint2d<T>& start, const kxTPoint2d<T>& middle, const kxTPoint2d<T>& end, T reach)
{
    // The ends are unified points and may lie beside the original arc, so its centre and radius no
    // longer fit. A new arc through the three points meets the ends exactly and stays close to the
    // original halfway.
    const Geometry<T> piece = CreateArcOrLineThroughThreePoints(start, middle, end);
    if (!piece)
        throw misc::kxException(
            0, L"cadcam::kxSplitGeometries::SplitGeometryWithPoints: Failed to calculate subgeometry.");
    kx2dArcOrLineConstVisitor<T> kind;
    piece->AcceptConstVisitor(kind);
    if (!kind.visitedArc)
        return piece;
    const bool isFitting = kxGeometryUtils::IsExtentGivenByEndPoints(*piece);
    // An arc that bulges out of the box of its ends is fitted, unless its radius is within the
    // reach: at that size unifying can move the ends as far as the arc is large, and a line has to
    // do.
    if (IsArcAlmostStraight(*piece) || (!isFitting && kind.visitedArc->GetRadius() <= reach))
        return MakeLine(start, end);
    return isFitting ? piece : FitArcInBoundingBoxOfEndpoints(*kind.visitedArc);
}

/// The pieces in the direction of travel.
template <class T>
std::vector<Geometry<T>> SplitGeometryWithPoints(const kx2dGeometry<T>& geometry, const kxUniquePointsSet<T>& points,
                                                 T tolerance)
{
    struct Cut
    {
        T parameter;
        // Points into the candidates, which must stay unchanged until the pieces are made.
        const kxTPoint2d<T>* point;
    };
    const T reach = GetReach(geometry, tolerance);
    const kxTPoint2d<T> start = points.Find(geometry.GetStartPoint());
    // True for a full circle, and also for a short geometry whose two ends were unified into one
    // point.
    const bool isClosed = start == points.Find(geometry.GetEndPoint());
    kx2dBoundingBox<T> box = geometry.GetBoundingBox();
    // The box is only a coarse filter, twice as wide as the reach; the distance to the geometry
    // decides below.
    const std::vector<kxTPoint2d<T>> candidates = points.GetPointsInsideBox(box.Inflate(2 * reach, 2 * reach));

    std::vector<Cut> cuts;
    for (const kxTPoint2d<T>& candidate : candidates)
    {
        T parameter;
        kxTPoint2d<T> closest;
        // The common point of a closed geometry is needed at both parameters, while a distance
        // query would give one. With another point at 0.5 the cuts are 0, 0.5 and 1, which makes
        // two pieces; with 0 alone the way back would be missing.
        if (isClosed && candidate == start)
            cuts.insert(cuts.end(), {{0, &candidate}, {1, &candidate}});
        else if (kxMinSquaredDistance::CalculateToGeometry(candidate, geometry, parameter, closest) <= reach * reach)
            cuts.push_back({parameter, &candidate});
    }
    std::stable_sort(cuts.begin(), cuts.end(), [](const Cut& a, const Cut& b) { return a.parameter < b.parameter; });

    std::vector<Geometry<T>> pieces;
    const bool isLine = kxGeometryUtils::Is2dLine(geometry);
    for (std::size_t i = 1; i < cuts.size(); ++i)
    {
        const Cut& from = cuts[i - 1];
        const Cut& to = cuts[i];
        // Comparing addresses catches the two entries of a closed geometry's start when nothing
        // lies between them.
        if (from.point == to.point)
            continue;
        // The halfway point comes from the original geometry: cuts at 0.25 and 0.75 take it at
        // 0.5.
        pieces.push_back(isLine ? MakeLine(*from.point, *to.point)
                                : MakeArcPiece(*from.point,
                                               kxGeometryEvaluator::GetPointFromParameter(
                                                   geometry, (from.parameter + to.parameter) * T(0.5)),
                                               *to.point, reach));
    }
    return pieces;
}

/// Remembers short lines, to drop those that repeat another one. That comes from several geometries
/// that unifying has pulled onto the same two points.
template <class T>
class ShortLines
{
public:
    /// A stretched piece is longer than the geometry that it comes from.
    bool IsDuplicateShortLine(const kx2dGeometry<T>& piece, bool isStretched)
    {
        // Arcs are neither compared nor remembered.
        if (!kxGeometryUtils::Is2dLine(piece))
            return false;
        // At least one of the two lines must be stretched: lines that were equal from the outset
        // are both kept. The ends are compared in order, so a line that runs the other way is a
        // different one.
        for (const ShortLine& line : m_lines)
            if (line.start == piece.GetStartPoint() && line.end == piece.GetEndPoint() &&
                (line.isStretched || isStretched))
                return true;
        m_lines.push_back({piece.GetStartPoint(), piece.GetEndPoint(), isStretched});
        return false;
    }

private:
    struct ShortLine
    {
        kxTPoint2d<T> start;
        kxTPoint2d<T> end;
        bool isStretched;
    };
    std::vector<ShortLine> m_lines;
};

/// All pieces of one geometry, running as it does.
template <class T>
std::vector<Geometry<T>> SplitInOrder(const kx2dGeometry<T>& geometry, const kxUniquePointsSet<T>& points, T tolerance,
                                      ShortLines<T>& shortLines)
{
    const Geometry<T> copy = kxGeometryCopy::Copy2dGeometry(geometry);
    const kxTPoint2d<T> start = geometry.GetStartPoint();
    const kxTPoint2d<T> end = geometry.GetEndPoint();
    // Splitting always starts from the end with the smaller x, or the smaller y when x is equal.
    // Two geometries between the same ends are thus computed in the same direction, whichever way
    // they run. From (5, 0) to (2, 3) is turned round, as 5 > 2. The work is done on a copy
    // because the input must not change.
    const bool isReversed = start.x > end.x || (start.x == end.x && start.y > end.y);
    if (isReversed)
        copy->Reverse();

    std::vector<Geometry<T>> kept;
    for (const Geometry<T>& piece : SplitGeometryWithPoints(*copy, points, tolerance))
    {
        // Has to come before the duplicate test, which compares pieces as the original geometries
        // run.
        if (isReversed)
            piece->Reverse();
        const T length = piece->GetLength();
        // With a tolerance of 0.01, a piece longer than 0.02 is kept without being compared or
        // remembered.
        if (length > 2 * tolerance || !shortLines.IsDuplicateShortLine(*piece, length > copy->GetLength()))
            kept.push_back(piece);
    }
    return kept;
}

template <class T>
void HandOver(Geometry<T> piece, misc::kxAutoPointer<kx2dGeometry<T>>& pointer)
{
    pointer = piece;
}
template <class T>
void HandOver(Geometry<T> piece, std::shared_ptr<kx2dGeometry<T>>& pointer)
{
    // The shared pointer becomes the owner of the raw pointer that is released here.
    pointer.reset(piece.ReleaseOwnership());
}

} // namespace

template <class T, template <class> class Pointer>
kxUniquePointsSet<T> CalculateSplitPoints(const std::vector<Pointer<kx2dGeometry<T>>>& geometries,
                                          std::type_identity_t<T> tolerance)
{
    using Item = kx2dGeometryWithIndex<T, Pointer>;
    kxUniquePointsSet<T> points(tolerance);
    std::vector<Pointer<Item>> items;
    items.reserve(geometries.size());
    // The index is the number of items made so far, hence the geometry's position in the input. It
    // also selects its list in the intersector.
    for (const auto& geometry : geometries)
        items.emplace_back(new Item{geometry, items.size()});
    const kxBoundingBoxesTree<Item, Pointer> tree(items);

    // Cutting arcs where they reach furthest to a side leaves pieces whose extent follows from
    // their ends, which MakeArcPiece checks.
    ExtremumPointsVisitor<T> extremes;
    for (const auto& geometry : geometries)
    {
        geometry->AcceptConstVisitor(extremes);
        for (const kxTPoint2d<T>& point : extremes.points)
            points.Insert(point);
    }
    SplitPointLists<T> lists(geometries.size());
    for (const auto& item : items)
    {
        // The intersector tests only the other geometry of a pair for zero length. The ends of
        // those skipped here are in the set already.
        if (IsZeroLengthGeometry(*item->geometry))
            continue;
        GeometriesIntersector<T, Pointer> intersector(*item, lists, 0);
        tree.Traverse(tree.root, intersector);
    }
    for (const auto& list : lists)
        for (const SplitPoint<T>& place : list)
            points.Insert(place.point);
    // Comes after the last Insert; the users of the set only look points up.
    points.Finalize();
    return points;
}

template <class T>
std::vector<kxTPoint2d<T>> GetPointsOnSegment(const kxTPoint2d<T>& start, const kxTPoint2d<T>& end,
                                              const kxUniquePointsSet<T>& points, std::type_identity_t<T> tolerance)
{
    const kxTPoint2d<T> first = points.Find(start), last = points.Find(end);
    // Ends that unify into one point give an empty list, not a list of one point.
    if (first == last)
        return {};
    const T reach = T(1.5) * tolerance;
    // Being of unit length, it turns the dot product into the distance along the segment and the
    // cross product into the distance from it. From (0, 0) to (10, 0) with a tolerance of 0.1 the
    // reach is 0.15: the point (4, 0.12) is taken with progress 4, and (4, 0.2) is not.
    const kxTPoint2d<T> along = (last - first).GetNormalized();
    const auto getProgress = [&](const kxTPoint2d<T>& point) { return DotProduct(point - first, along); };
    const T length = getProgress(last);

    std::vector<kxTPoint2d<T>> way;
    kx2dBoundingBox<T> box(first, last);
    for (const kxTPoint2d<T>& point : points.GetPointsInsideBox(box.Inflate(reach, reach)))
    {
        const T progress = getProgress(point);
        if (0 < progress && progress < length && std::abs(CrossProduct(along, point - first)) <= reach &&
            !(point == first) && !(point == last))
            way.push_back(point);
    }
    // The ends were left out above and are added after sorting, so a result that isn't empty
    // begins with the unified start and finishes with the unified end.
    std::ranges::sort(way, {}, getProgress);
    way.insert(way.begin(), first);
    way.push_back(last);
    return way;
}

template <class T, template <class> class Pointer>
std::vector<Pointer<kx2dGeometry<T>>> Split(const std::vector<Pointer<kx2dGeometry<T>>>& geometries,
                                            std::type_identity_t<T> tolerance, std::vector<kxTPoint2d<T>>& points)
{
    const kxUniquePointsSet<T> unified = CalculateSplitPoints(geometries, tolerance);
    std::vector<Pointer<kx2dGeometry<T>>> pieces;
    // Shared by all geometries, as the lines that repeat each other come from different ones.
    ShortLines<T> shortLines;
    for (const auto& geometry : geometries)
    {
        // Drops a closed geometry no longer than the tolerance. Its points are in the unified set
        // all the same.
        if (geometry->GetLength() <= tolerance && geometry->GetStartPoint() == geometry->GetEndPoint())
            continue;
        for (const Geometry<T>& piece : SplitInOrder(*geometry, unified, tolerance, shortLines))
            HandOver(piece, pieces.emplace_back());
    }
    // Replaces what the caller's list held. Points that no piece uses are included.
    points = unified.GetAllPoints();
    return pieces;
}

template <class T, template <class> class Pointer>
std::vector<Pointer<kx2dGeometry<T>>> Split(const std::vector<Pointer<kx2dGeometry<T>>>& geometries,
                                            std::type_identity_t<T> tolerance)
{
    std::vector<kxTPoint2d<T>> points;
    return Split(geometries, tolerance, points);
}

std::vector<misc::kxAutoPointer<kx3dGeometry<double>>>
Split(const std::vector<misc::kxAutoPointer<kx3dGeometry<double>>>& geometries, double tolerance)
{
    using Point = kxTPoint2d<double>;
    using Geometry3d = misc::kxAutoPointer<kx3dGeometry<double>>;
    std::vector<Geometry<double>> flat;
    for (const Geometry3d& geometry : geometries)
    {
        kx3dArcOrLineVisitor<double> kind;
        geometry->AcceptConstVisitor(kind);
        // Arcs are refused: the heights below are interpolated along a straight line.
        if (!kind.visitedLine)
            throw misc::kxException(0,
                                    L"cadcam::kxSplitGeometries::Get2dGeometry: kxSplitGeometries: Unexpected 3d type");
        const kxTPoint3d<double>& start = geometry->GetStartPoint();
        const kxTPoint3d<double>& end = geometry->GetEndPoint();
        flat.push_back(MakeLine(Point(start.x, start.y), Point(end.x, end.y)));
    }

    const kxUniquePointsSet<double> points = CalculateSplitPoints(flat, tolerance);
    std::vector<Geometry3d> pieces;
    ShortLines<double> shortLines;
    for (std::size_t i = 0; i < flat.size(); ++i)
    {
        const kxTPoint3d<double>& start = geometries[i]->GetStartPoint();
        const kxTPoint3d<double>& end = geometries[i]->GetEndPoint();
        // A vertical line is a single point in the plane and can't be split there. It is copied
        // whole, from (1, 1, 0) to (1, 1, 5) for instance; one without any length is dropped.
        if (flat[i]->GetStartPoint() == flat[i]->GetEndPoint())
        {
            if (start != end)
                pieces.push_back(kxGeometryCopy::Copy3dGeometry(*geometries[i]));
            continue;
        }
        const auto liftPointTo3d = [&](const Point& point)
        {
            const double t = (point - flat[i]->GetStartPoint()).Length() / flat[i]->GetLength();
            return kxTPoint3d<double>(point.x, point.y, (1 - t) * start.z + t * end.z);
        };
        for (const Geometry<double>& piece : SplitInOrder(*flat[i], points, tolerance, shortLines))
            pieces.emplace_back(
                new kx3dLine<double>(liftPointTo3d(piece->GetStartPoint()), liftPointTo3d(piece->GetEndPoint())));
    }
    return pieces;
}

// The templates are defined in this source file, so other number or pointer types need a line here
// to link. The overload for lines in space is no template and needs none.
#define KX_INSTANTIATE(T, Pointer)                                                                                     \
    template std::vector<Pointer<kx2dGeometry<T>>> Split(const std::vector<Pointer<kx2dGeometry<T>>>&, T);             \
    template std::vector<Pointer<kx2dGeometry<T>>> Split(const std::vector<Pointer<kx2dGeometry<T>>>&, T,              \
                                                         std::vector<kxTPoint2d<T>>&);                                 \
    template kxUniquePointsSet<T> CalculateSplitPoints(const std::vector<Pointer<kx2dGeometry<T>>>&, T);
KX_INSTANTIATE(float, misc::kxAutoPointer)
KX_INSTANTIATE(double, misc::kxAutoPointer)
KX_INSTANTIATE(float, std::shared_ptr)
KX_INSTANTIATE(double, std::shared_ptr)
#undef KX_INSTANTIATE
template std::vector<kxTPoint2d<float>> GetPointsOnSegment(const kxTPoint2d<float>&, const kxTPoint2d<float>&,
                                                           const kxUniquePointsSet<float>&, float);
template std::vector<kxTPoint2d<double>> GetPointsOnSegment(const kxTPoint2d<double>&, const kxTPoint2d<double>&,
                                                            const kxUniquePointsSet<double>&, double);

} // namespace cadcam::kxSplitGeometries
