/*
 * Replaces the round arcs that an offset lays around corners by sharp ones: two tangents up to
 * their tip or, where the tip would lie too far out, tangents that a new arc joins. The public
 * methods for whole contours check the options and hand the contours to a CornerMaker. It gives
 * arcs that fit the options a corner, takes a shorter one or keeps the arc when something is in
 * the way, and then lets corners that meet each other give way. The contours are put together
 * last, so corners and elements have to stay in the same order.
 */
#include "cadcam/offset/SharpCornerOffset.h"

#include "cadcam/arcs/kx2dArcMerger.h"
#include "cadcam/arcs/kx2dArcsEliminator.h"
#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/contours/repair/FilletRemoval.h"
#include "cadcam/geometry/bounds/ForItemsNear.h"
#include "cadcam/geometry/kinds/ArcOrLineVisitors.h"
#include "cadcam/geometry/plane/kx2dGeometryWithIndex.h"
#include "cadcam/intersect/kxIsIntersect.h"
#include "cadcam/intersect/regions/PointLocation.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "cadcam/offset/NarrowContour.h"
#include "cadcam/offset/WidenContours.h"
#include "misc/errors/kxException.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace cadcam
{

namespace
{

// The message names the class, the operation and the reason, as in
// "cadcam::kx2dContourOffsetterImpl::ReplaceArcsWithSharpCorners: Arc radius must be greater than
// zero."
[[noreturn]] void ThrowIn(const wchar_t* operation, const wchar_t* text)
{
    throw misc::kxException(0, misc::kxstring(L"cadcam::kx2dContourOffsetterImpl::") + operation + L": " + text);
}

/// The elements of contours, to find those near a corner.
template <class T>
kxBoundingBoxesTree<kx2dGeometry<T>> MakeTree(const std::vector<kx2dContour<T>>& contours)
{
    // The elements go in contour after contour. ReplaceArcs makes its corners in the order of the
    // tree's items, and Assemble finds them again by counting, so this order matters.
    std::vector<misc::kxAutoPointer<kx2dGeometry<T>>> elements;
    for (const kx2dContour<T>& contour : contours)
        elements.insert(elements.end(), contour.GetElements().begin(), contour.GetElements().end());
    return kxBoundingBoxesTree<kx2dGeometry<T>>(std::move(elements));
}

/// What a corner must not come close to: elements, and how far to move it before it is tested against them.
template <class T>
struct ContourGeometryTree
{
    // Empty by default, which means that nothing is kept clear.
    kxBoundingBoxesTree<kx2dGeometry<T>> elements{{}};
    // To the left when positive, to the right when negative.
    T offsetDistance = 0;
};

/// Or what the contour passes on its way there.
template <class T>
bool DoesContourOffsetHitTree(const ContourGeometryTree<T>& tree, const kx2dContour<T>& contour)
{
    // Spares the offset when there is nothing to hit.
    if (tree.elements.GetItems().empty())
        return false;
    const auto offset = kx2dContourOffsetterImpl::OffsetContoursLeft(std::vector{contour}, tree.offsetDistance);
    // Only a single offset at some distance can be joined with the contour to a ring that has an
    // area. Otherwise the offset is tested by itself.
    if (offset.size() != 1 || tree.offsetDistance == 0)
        return kxIsIntersect::CheckContoursWithTree(offset, tree.elements);
    // The ring runs along the contour, across to the end of the offset, back along the offset and
    // across to the start. It borders the strip that the contour sweeps on its way.
    kx2dContour<T> passed = contour, back = offset.front();
    back.Reverse();
    passed.AddGeometry(MakeLine(passed.GetEndPoint(), back.GetStartPoint()));
    passed.AppendContour(back);
    passed.AddGeometry(MakeLine(passed.GetEndPoint(), passed.GetStartPoint()));
    // An element that lies partly in the strip crosses the ring. One that lies wholly in it
    // crosses nothing, so its start point is looked up as well.
    return kxIsIntersect::CheckContoursWithTree(std::vector{passed}, tree.elements) ||
           ForItemsNear(tree.elements, passed.GetBoundingBox(),
                        [&](const kx2dGeometry<T>& element)
                        { return GetPointLocation(element.GetStartPoint(), passed, T(0)) == PointLocation::Inside; });
}

// The angles are in degrees and lie between the two tangents, so they are 180 less the sweep of
// the arc. The callers fill the members by position, which ties them to this order.
template <class T>
struct CornerOptions
{
    T radius;
    bool clockwise;
    T startAngle;
    T endAngle;
    T extension;
    T precision = GeometryConstants<T>::relativeTolerance; ///< of the coordinates, relative to their size
};

// The conditions say what must hold, so a value that is not a number fails them, too. The limits
// give way by the tolerance: a start angle of 5 that rounding has made a little smaller still
// passes.
template <class T>
void CheckOptions(T radius, T startAngle, T endAngle, T extension)
{
    constexpr T tolerance = GeometryConstants<T>::relativeTolerance;
    const auto check = [](bool isGood, const wchar_t* text)
    {
        if (!isGood)
            ThrowIn(L"ReplaceArcsWithSharpCorners", text);
    };
    check(radius > tolerance, L"Arc radius must be greater than zero.");
    check(startAngle >= 5 - tolerance, L"Start angle must be greater or equal to 5 degrees.");
    check(endAngle <= 179 + tolerance, L"End angle must be lower or equal to 179 degrees.");
    check(extension > tolerance, L"Extension length must be greater than zero.");
}

// The largest coordinate by size, whatever its sign, times the precision. A box from (-300, 20) to
// (100, 50) gives 300 times the precision, because rounding grows with the distance from the
// origin and not with the size of the corner.
template <class T>
T GetTouchTolerance(const kx2dContour<T>& corner, T precision)
{
    const kx2dBoundingBox<T>& box = corner.GetBoundingBox();
    return std::max({-box.min.x, -box.min.y, box.max.x, box.max.y}) * precision;
}

/// Holds all that touches a corner.
template <class T>
kx2dBoundingBox<T> GetReach(const kx2dContour<T>& corner, T precision)
{
    kx2dBoundingBox<T> box = corner.GetBoundingBox();
    const T touch = GetTouchTolerance(corner, precision);
    box.Inflate(touch, touch);
    return box;
}

/// Whether a piece of a corner meets something elsewhere than in the corner's ends: there it does meet its
/// neighbours, and the arc that it replaces.
template <class T>
bool HasIntersectionOutside(const kx2dGeometry<T>& piece, const kx2dGeometry<T>& other, const kx2dContour<T>& corner,
                            T precision)
{
    // In the units of the coordinates, whatever the size of the corner. What lies closer to one of
    // its ends counts as that end.
    constexpr T near = T(1e-4);
    const auto isOutside = [&](const kxTPoint2d<T>& point)
    {
        return (point - corner.GetStartPoint()).SquaredLength() > near * near &&
               (point - corner.GetEndPoint()).SquaredLength() > near * near;
    };
    // Shapes of round measures like to touch and to run along each other. The rounding must not decide that.
    const T touch = GetTouchTolerance(corner, precision);
    // Whether an end of the first lies on the second, within the tolerance. Squares are compared,
    // as the measure gives a squared distance.
    const auto endsOn = [&](const kx2dGeometry<T>& a, const kx2dGeometry<T>& b)
    {
        return std::ranges::any_of(
            std::array{a.GetStartPoint(), a.GetEndPoint()}, [&](const kxTPoint2d<T>& end)
            { return isOutside(end) && kxMinSquaredDistance::CalculateToGeometry(end, b) <= touch * touch; });
    };
    // Asked both ways, since either piece may end on the middle of the other. Pieces that cross
    // between their ends are left to the intersection points.
    return endsOn(piece, other) || endsOn(other, piece) ||
           std::ranges::any_of(kxIsIntersect::GetIntersectionPoints(piece, other),
                               [&](const auto& meeting) { return isOutside(meeting.point); });
}

/// Whether a point lies between an arc and the corner that takes its place.
template <class T>
bool IsInCorner(const kxTPoint2d<T>& point, const kx2dArc<T>& arc, const kx2dContour<T>& corner)
{
    // Left of the way for an arc that turns counterclockwise, right of it for a clockwise one: the
    // sign of the sweep swaps the sides.
    const auto isWithin = [&](const kxTPoint2d<T>& from, const kxTPoint2d<T>& to)
    { return CrossProduct(to - from, point - from) * arc.GetSweepAngle() > 0; };
    const auto isInCircle = [&](const kx2dArc<T>& round)
    { return (point - round.GetCenter()).Length() < round.GetRadius(); };
    // Beyond the chord, outside the circle and on the inner side of each piece. For the arc around
    // the origin from (1, 0) to (0, 1) with its tip in (1, 1), the point (0.9, 0.9) is in the
    // corner, while (0.5, 0.5) still lies in the circle. A new arc bulges over its own chord, so
    // there its circle counts as well.
    return !isInCircle(arc) && isWithin(arc.GetEndPoint(), arc.GetStartPoint()) &&
           std::ranges::all_of(corner.GetElements(),
                               [&](const auto& piece)
                               {
                                   const kx2dArc<T>* const cap = FindArc(*piece);
                                   return isWithin(piece->GetStartPoint(), piece->GetEndPoint()) ||
                                          (cap && isInCircle(*cap));
                               });
}

/// Puts corners in place of the arcs of one offset.
template <class T>
class CornerMaker
{
public:
    using Contour = kx2dContour<T>;
    using Elements = typename Contour::Elements;

    // Only a reference to what is kept clear is held, so that has to live until ReplaceArcs is
    // done.
    CornerMaker(const std::vector<Contour>& contours, const ContourGeometryTree<T>& keptClear,
                const CornerOptions<T>& options)
        : m_keptClear(keptClear), m_options(options)
    {
        // An arc in two parts would be judged by the sweep of each part and get two corners
        // instead of one.
        for (const Contour& contour : contours)
            m_contours.push_back(kx2dArcMerger::MergeContourArcs(contour, false));
        m_offset = MakeTree(m_contours);
    }

    std::vector<Contour> ReplaceArcs()
    {
        // First each arc gets a corner without regard to the other corners. Elements that stay get
        // an entry, too, so that there is one for each element.
        for (const auto& element : m_offset.GetItems())
        {
            m_corners.push_back({FindArc(*element), 0, {}});
            m_corners.back().tries = CountTries(m_corners.back().arc);
            TryNext(m_corners.back());
        }
        // This comes to an end: a corner that meets another has a shape, and each round uses up
        // one of its tries or takes the shape away.
        while (PartCorners())
            ;
        std::vector<Contour> result;
        // Taken when the vector has stopped growing. It moves on by the number of elements of each
        // contour.
        const Corner* corner = m_corners.data();
        for (const Contour& contour : m_contours)
        {
            result.push_back(Assemble(contour, corner));
            corner += contour.GetElements().size();
        }
        return result;
    }

private:
    static constexpr T tolerance = GeometryConstants<T>::relativeTolerance;

    struct Corner
    {
        // Null for what is no arc. It points to an item of m_offset, which must stay as it is
        // while there are corners.
        const kx2dArc<T>* arc;
        int tries;     ///< that are left: the last goes one extension far, one before it a thousand
        Contour shape; ///< empty: the element stays
    };

    // None for lines, for arcs that turn by more than a half, and for those of another direction
    // or radius. The radius may differ by a millionth of itself.
    int CountTries(const kx2dArc<T>* arc) const
    {
        if (!arc || std::abs(arc->GetSweepAngle()) > T(180.001) || arc->IsClockwise() != m_options.clockwise ||
            std::abs(arc->GetRadius() - m_options.radius) > T(1e-6) * std::min(arc->GetRadius(), m_options.radius))
            return 0;
        // A sweep of 150 degrees leaves 30 between the tangents. With a start angle of 60 that is
        // too sharp for the long corner, so one try is left, with the plain extension.
        const T angle = 180 - std::abs(arc->GetSweepAngle());
        // A side may be short beside the coordinates of its ends.
        const T rounding = 100 * m_options.precision;
        return m_options.startAngle <= angle + rounding && angle <= m_options.endAngle + rounding ? 2 : 1;
    }

    // Goes on to the next shape that fits, or to none. The offset and what is kept clear are
    // tested here, other corners in PartCorners.
    void TryNext(Corner& corner) const
    {
        while (corner.tries > 0)
        {
            // With an extension of 0.5 and two tries the first reaches up to 500, the second up to
            // 0.5.
            const T extension = corner.tries-- == 2 ? 1000 * m_options.extension : m_options.extension;
            corner.shape = kx2dContourOffsetterImpl::ReplaceArcWithSharpCorner(*corner.arc, extension);
            // A single element is the arc itself, given back because it can't become a corner.
            if (corner.shape.GetElements().size() > 1 && !IsInTheWay(corner))
                return;
        }
        // Without a shape Assemble keeps the element, and PartCorners has no pieces to compare.
        corner.shape = Contour();
    }

    bool IsInTheWay(const Corner& corner) const
    {
        const Contour& shape = corner.shape;
        const auto isHit = [&](const kx2dGeometry<T>& other)
        {
            // The arc that is replaced touches its corner along the way and must not count. An
            // element that crosses nothing may still lie between the arc and the corner.
            return &other != corner.arc &&
                   (std::ranges::any_of(shape.GetElements(),
                                        [&](const auto& piece) {
                                            return HasIntersectionOutside(*piece, other, shape, m_options.precision);
                                        }) ||
                    IsEnclosed(other, corner));
        };
        bool isFree = true;
        // The visitor returns false at the first hit, which ends the search and leaves isFree
        // false.
        m_offset.Search([reach = GetReach(shape, m_options.precision)](const auto& box) { return box.Overlaps(reach); },
                        [&](const kx2dGeometry<T>& other) { return isFree = !isHit(other); });
        return !isFree || DoesContourOffsetHitTree(m_keptClear, shape);
    }

    static bool IsEnclosed(const kx2dGeometry<T>& other, const Corner& corner)
    {
        // Its ends may be those of the corner.
        const kxTPoint2d<T> point = other.GetLength() > tolerance
                                        ? kxGeometryEvaluator::GetPointFromParameter(other, T(0.5))
                                        : other.GetStartPoint();
        // A hundredth of the radius: neighbours that are very short have their middle next to an
        // end of the corner, and would seem enclosed by rounding alone.
        const T near = corner.arc->GetRadius() / 100;
        return (point - corner.arc->GetStartPoint()).Length() > near &&
               (point - corner.arc->GetEndPoint()).Length() > near && IsInCorner(point, *corner.arc, corner.shape);
    }

    /// Corners that meet each other all give way, so that their order doesn't matter. False when none do.
    bool PartCorners()
    {
        using Piece = kx2dGeometryWithIndex<T>;
        // Pieces of all corners with the index of their corner. Elements that stay are missing, as
        // TryNext has tested against them.
        std::vector<misc::kxAutoPointer<Piece>> pieces;
        for (std::size_t i = 0; i < m_corners.size(); ++i)
            for (const auto& piece : m_corners[i].shape.GetElements())
                pieces.emplace_back(new Piece{piece, i});
        const kxBoundingBoxesTree<Piece> tree(std::move(pieces));

        // Marks are collected first and the shapes are changed after the search, because reach and
        // pieces belong to the shapes as they were.
        std::vector<bool> isMeeting(m_corners.size());
        for (const auto& piece : tree.GetItems())
            tree.Search([&, reach = GetReach(m_corners[piece->index].shape, m_options.precision)](const auto& box)
                        { return !isMeeting[piece->index] && box.Overlaps(reach); },
                        [&](const Piece& other)
                        {
                            // Pieces of one corner meet in its tip and are left out. Once a corner
                            // is marked, its own search is over.
                            if (other.index != piece->index &&
                                HasIntersectionOutside(*piece->geometry, *other.geometry, m_corners[piece->index].shape,
                                                       m_options.precision))
                                isMeeting[piece->index] = isMeeting[other.index] = true;
                            return true;
                        });
        for (std::size_t i = 0; i < m_corners.size(); ++i)
            if (isMeeting[i])
                TryNext(m_corners[i]);
        return std::ranges::count(isMeeting, true) > 0;
    }

    /// The contour with the corners, of which there is one for each element.
    static Contour Assemble(const Contour& contour, const Corner* corners)
    {
        // The sizes are read before the loop moves the pointer on. A contour of one element has
        // its corner counted as the first alone, so that it is not treated twice.
        const bool isClosed = contour.IsClosed();
        const std::size_t count = contour.GetElements().size();
        const std::size_t firstSize = corners[0].shape.GetElements().size();
        const std::size_t lastSize = count > 1 ? corners[count - 1].shape.GetElements().size() : 0;
        Elements result;
        for (const auto& element : contour.GetElements())
        {
            const Elements& pieces = corners++->shape.GetElements();
            if (pieces.empty())
                result.push_back(element);
            result.insert(result.end(), pieces.begin(), pieces.end());
        }
        // An end that was an arc lies in its corner now: there a closed contour starts, and an open one is cut off.
        if (!isClosed)
        {
            // Drops the piece from the old end to the tip, or to the new arc.
            if (firstSize > 0)
                result.pop_front();
            if (lastSize > 0)
                result.pop_back();
        }
        else if (lastSize > 0)
            result.splice(result.begin(), result, std::prev(result.end(), lastSize - 1), result.end());
        else if (firstSize > 0)
            result.splice(result.end(), result, result.begin());

        // For a closed contour of a line a and an arc that has become b and c, the pieces a, b, c
        // have now been turned to c, a, b: it starts in the tip.
        Contour sharp;
        sharp.ChangeElements().swap(result);
        return sharp;
    }

    const ContourGeometryTree<T>& m_keptClear;
    CornerOptions<T> m_options;
    std::vector<Contour> m_contours; ///< with whole arcs
    kxBoundingBoxesTree<kx2dGeometry<T>> m_offset{{}};
    std::vector<Corner> m_corners; ///< one for each element
};

/// The arcs are told by their radius, which takes all the digits of a double.
template <class T>
std::vector<kx2dContour<T>> MakeCorners(const std::vector<kx2dContour<double>>& offset,
                                        const ContourGeometryTree<double>& keptClear, const CornerOptions<T>& options)
{
    // Without an offset the options are not checked.
    if (offset.empty())
        return {};
    const auto& [radius, clockwise, startAngle, endAngle, extension, precision] = options;
    CheckOptions(radius, startAngle, endAngle, extension);
    // The work is done in double, but with the precision of T: coordinates that came as float are
    // no more exact than that.
    return NarrowContours<T>(
        CornerMaker<double>(offset, keptClear, {radius, clockwise, startAngle, endAngle, extension, precision})
            .ReplaceArcs());
}

// Turned round, so that a value that is not a number is refused, too.
template <class T>
void CheckExtension(T extension, const wchar_t* operation)
{
    if (!(extension >= 0))
        ThrowIn(operation, L"Extension length must be greather or equal to zero");
}

} // namespace

template <class T>
std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::SharpCornersOffsetContourLeft(
    const std::vector<kx2dContour<T>>& contours, std::type_identity_t<T> distance, std::type_identity_t<T> startAngle,
    std::type_identity_t<T> endAngle, std::type_identity_t<T> extension, std::type_identity_t<T> tolerance)
{
    CheckExtension(extension, L"SharpCornersOffsetContourLeft");
    // Away from the contours that the corners belong to.
    const ContourGeometryTree<double> keptClear{MakeTree(WidenContours(contours)), std::copysign(tolerance, distance)};
    // To the left of a contour the arcs go around its right turns, so a distance of 3 gives
    // clockwise arcs of radius 3, and -3 counterclockwise ones.
    return MakeCorners<T>(OffsetInDouble(contours, distance, Side::Left), keptClear,
                          {std::abs(distance), distance > 0, startAngle, endAngle, extension});
}

template <class T>
std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::SharpCornersOffsetContourOutside(
    const std::vector<kx2dContour<T>>& contours, std::type_identity_t<T> distance, std::type_identity_t<T> startAngle,
    std::type_identity_t<T> endAngle, std::type_identity_t<T> extension)
{
    CheckExtension(extension, L"SharpCornersOffsetContourOutside");
    // Comes before the offset, which has a side called outside to find.
    ValidateInput(contours);
    // A region that shrinks has its corners on the right of its boundary.
    return MakeCorners<T>(OffsetInDouble(contours, distance, Side::Outside), {},
                          {std::abs(distance), distance < 0, startAngle, endAngle, extension});
}

template <class T>
std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::ReplaceArcsWithSharpCorners(
    const std::vector<kx2dContour<T>>& contours, std::type_identity_t<T> radius, bool clockwise,
    std::type_identity_t<T> startAngle, std::type_identity_t<T> endAngle, std::type_identity_t<T> extension)
{
    // Contours that are empty come back before the options are checked.
    if (contours.empty())
        return {};
    CheckOptions(radius, startAngle, endAngle, extension);
    // Here nothing is offset, so the arcs are looked for in the contours themselves, in their own
    // type. The empty tree lives until the end of this statement, long enough for the maker.
    return CornerMaker<T>(contours, {}, {radius, clockwise, startAngle, endAngle, extension}).ReplaceArcs();
}

template <class T>
kx2dContour<T> kx2dContourOffsetterImpl::ReplaceArcWithSharpCorner(const kx2dArc<T>& arc,
                                                                   std::type_identity_t<T> extension)
{
    constexpr T tolerance = GeometryConstants<T>::relativeTolerance;
    const T sweep = std::abs(arc.GetSweepAngle()), radius = arc.GetRadius();
    kx2dContour<T> corner;
    // Arcs of 5 degrees or less, of more than a half turn, or without a chord come back as they
    // are. Callers tell by the single element.
    if (!(sweep > 5 + tolerance) || sweep > T(180.001) || DoPointsCoincide(arc.GetStartPoint(), arc.GetEndPoint()))
    {
        corner.AddGeometry(misc::kxAutoPointer<kx2dGeometry<T>>(new kx2dArc<T>(arc)));
        return corner;
    }
    const T halfTurn = sweep / 2 * measures::radiansPerDegree<T>;
    // The tip lies radius / cos(half the sweep) from the centre. For radius 10 and 90 degrees that
    // is 14.14, so an extension of 5 allows it and one of 4 does not. Near 180 degrees the
    // tangents are almost parallel and the tip is out of reach.
    if (std::abs(sweep - 180) > T(0.001) && radius / std::cos(halfTurn) - radius <= extension + tolerance)
    {
        const kxTPoint2d<T> toStart = arc.GetStartPoint() - arc.GetCenter();
        const T along = std::copysign(std::tan(halfTurn), arc.GetSweepAngle());
        // The fallback goes from the start along the tangent, by the radius times the tangent of
        // half the sweep. The sign of the sweep points it the way the arc runs.
        const kxTPoint2d<T> tip =
            GetTangentCorner(arc).value_or(arc.GetStartPoint() + along * kxTPoint2d<T>(-toStart.y, toStart.x));
        corner.AddGeometry(MakeLine(arc.GetStartPoint(), tip));
        corner.AddGeometry(MakeLine(tip, arc.GetEndPoint()));
        return corner;
    }
    // One extension beyond the arc a line across cuts the tangents. The new arc touches them as far from there as it
    // touches that line.
    const T toCut = (extension + radius * (1 - std::cos(halfTurn))) / std::sin(halfTurn);
    // For radius 10, a half turn and an extension of 5, the cut is 15 along the tangents and the
    // length is 15 - 10 = 5: two lines of 5 and a half circle that reaches 15. With no extension
    // it comes to zero, which rounding may miss to the negative side.
    const T length = toCut * (1 + std::cos(halfTurn)) - radius * std::sin(halfTurn);
    for (const auto& piece : MakeJoinedTangents(arc, std::max(T(0), length)))
        corner.AddGeometry(piece);
    return corner;
}

// The templates are defined in this file, so the types they can be used with have to be named
// here.
#define KX_INSTANTIATE(T)                                                                                              \
    template std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::SharpCornersOffsetContourLeft(                      \
        const std::vector<kx2dContour<T>>&, T, T, T, T, T);                                                            \
    template std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::SharpCornersOffsetContourOutside(                   \
        const std::vector<kx2dContour<T>>&, T, T, T, T);                                                               \
    template std::vector<kx2dContour<T>> kx2dContourOffsetterImpl::ReplaceArcsWithSharpCorners(                        \
        const std::vector<kx2dContour<T>>&, T, bool, T, T, T);                                                         \
    template kx2dContour<T> kx2dContourOffsetterImpl::ReplaceArcWithSharpCorner(const kx2dArc<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
