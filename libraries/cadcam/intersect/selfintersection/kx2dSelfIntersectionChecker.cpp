/*
 * Decides whether contours or polylines meet themselves. The checks for one figure and for several
 * pass a span to the same template, which goes once over the pieces to count and validate them and
 * only then picks a search. The two functions at the end judge a single pair of geometries
 * instead: they take the pair's intersection points and sort contacts inside a piece from those at
 * its ends. They turn away pieces without length first, because the sorting divides by the length.
 */
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"

#include "cadcam/geometry/algebra/kxScaleCalculator.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/intersect/points/IntersectionPoints.h"
#include "cadcam/intersect/selfintersection/SelfIntersectionSearch.h"
#include "cadcam/measure/ArcEndDeviation.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <span>

namespace cadcam
{

namespace
{

/// From here on the sweep line is the quicker search.
constexpr std::size_t sweepLinePieces = 55;
constexpr double largestLengthRatio = 1e12;

template <class T, class Action>
void ForPieces(const kx2dContour<T>& contour, Action action)
{
    for (const auto& element : contour.GetElements())
        action(*element);
}
template <class T, class Action>
void ForPieces(const kx2dPolyLine<T>& polyLine, Action action)
{
    for (auto segment = polyLine.LinesBegin(); segment != polyLine.LinesEnd(); ++segment)
        action(*segment);
}

/// What decides about the search.
struct Pieces
{
    std::size_t count = 0;
    std::size_t lines = 0;
    std::size_t arcs = 0;
};

// Counts the pieces of all items together and throws on lengths or kinds that aren't supported. An
// empty figure and a single piece without length pass, since lengths matter only in comparison.
template <class Item>
Pieces Validate(std::span<const Item> items)
{
    using T = typename Item::T;
    Pieces pieces;
    T shortest = GeometryConstants<T>::noDistance;
    T longest = 0;
    bool haveLengths = true;
    for (const Item& item : items)
        ForPieces(item,
                  [&](const kx2dGeometry<T>& piece)
                  {
                      ++pieces.count;
                      pieces.lines += kxGeometryUtils::Is2dLine(piece);
                      pieces.arcs += kxGeometryUtils::Is2dArc(piece);
                      const T length = piece.GetLength();
                      haveLengths = haveLengths && length > 0;
                      shortest = std::min(shortest, length);
                      longest = std::max(longest, length);
                  });
    // A length of zero makes haveLengths false, which also keeps it from being the divisor. The
    // comparison is negated as a whole, so a ratio that is not a number throws as well.
    if (pieces.count > 1 && !(haveLengths && longest / shortest <= largestLengthRatio))
        throw misc::kxException(0, L"cadcam::ValidateGeometriesLengths: kx2dSelfIntersectionChecker: Unsupported "
                                   L"contour or polyline. There are too big and too small geometries together.");
    if (pieces.lines + pieces.arcs != pieces.count)
        throw misc::kxException(0, L"kx2dSelfIntersectionChecker: Unsupported contour. Only Arc and Line geometries "
                                   L"are supported.");
    return pieces;
}

template <class Item>
bool IsSelfIntersecting(std::span<const Item> items)
{
    const Pieces pieces = Validate(items);
    // One arc is enough to rule out the sweep line, whatever the count: 54 lines, or 200 lines
    // with an arc, are searched by pairs, 55 lines by sweep line.
    return pieces.count < sweepLinePieces || pieces.arcs > 0 ? IsSelfIntersectingByPairs(items)
                                                             : IsSelfIntersectingBySweepLine(items);
}

/// Tells contacts inside a piece from those in the ends that two pieces have in common.
template <class T>
class InnerContactTest
{
    using Point = kxTPoint2d<T>;

public:
    // The tolerance is a distance: rounding at the larger of the two scales, plus how far the ends
    // of arcs lie off their circles. The pieces are kept by reference and have to outlive the
    // test.
    InnerContactTest(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b)
        : m_a(a), m_b(b), m_tolerance(std::max(kxScaleCalculator<T>::GetScale(a), kxScaleCalculator<T>::GetScale(b)) *
                                          GeometryConstants<T>::relativeTolerance +
                                      GetEndDeviation(a) + GetEndDeviation(b))
    {
    }

    bool IsAnyInside(const kxIsIntersect::IntersectionPoints<T>& points) const
    {
        // Being inside one piece is enough, so an end that touches the middle of the other piece
        // counts, while two ends that meet do not.
        return std::ranges::any_of(points,
                                   [this](const auto& point) {
                                       return (IsInside(m_a, point.firstParam) || IsInside(m_b, point.secondParam)) &&
                                              !IsCommonEnd(point.point);
                                   });
    }

    /// Whether a piece ends next to the inside of the other one, as where a line runs back over the one
    /// before it, but for rounding.
    bool IsAnyEndInside() const { return EndsInside(m_a, m_b) || EndsInside(m_b, m_a); }

private:
    static T GetEndDeviation(const kx2dGeometry<T>& piece)
    {
        return kxGeometryUtils::Is2dArc(piece) ? GetArcEndDeviation(static_cast<const kx2dArc<T>&>(piece)) : 0;
    }
    bool IsInside(const kx2dGeometry<T>& piece, T parameter) const
    {
        // Turns the distance into a share of the piece, whose parameter runs from 0 to 1. With a
        // length of 10 and a tolerance of 0.001 the margin is 0.0001, so 0.00005 still belongs to
        // the end. A piece shorter than two tolerances has no inside.
        const T margin = m_tolerance / piece.GetLength();
        return parameter - margin > 0 && 1 - margin > parameter;
    }
    bool EndsInside(const kx2dGeometry<T>& piece, const kx2dGeometry<T>& other) const
    {
        const auto isInside = [&](const Point& end) {
            return !IsAtCorner(end, other.GetStartPoint()) && !IsAtCorner(end, other.GetEndPoint()) &&
                   IsNear(end, other);
        };
        return isInside(piece.GetStartPoint()) || isInside(piece.GetEndPoint());
    }
    /// So near to an end that rounding may turn pieces by any small angle.
    bool IsAtCorner(const Point& point, const Point& end) const { return (point - end).Length() <= 30 * m_tolerance; }
    bool IsNear(const Point& point, const kx2dGeometry<T>& piece) const
    {
        return kxMinSquaredDistance::CalculateToGeometry(point, piece) <= m_tolerance * m_tolerance;
    }

    /// Where an arc leaves a corner at a small angle, rounding moves the contact far from it. But the pieces don't part
    /// before.
    bool IsCommonEnd(const Point& contact) const
    {
        if (kxGeometryUtils::Is2dLine(m_a) && kxGeometryUtils::Is2dLine(m_b))
            return false;
        // An arc of radius 100 that leaves a line as its tangent is only 0.00005 off it after 0.1,
        // so a contact may be reported there. Halfway back to the corner the gap is a quarter of
        // that, and the middle is near both pieces. Where the arc has left the line and come back,
        // the middle lies off one of them.
        for (const Point& end : {m_a.GetStartPoint(), m_a.GetEndPoint()})
        {
            const Point middle = (end + contact) * T(0.5);
            const bool isCommon = (end - m_b.GetStartPoint()).Length() <= m_tolerance ||
                                  (end - m_b.GetEndPoint()).Length() <= m_tolerance;
            if (isCommon && IsNear(middle, m_a) && IsNear(middle, m_b))
                return true;
        }
        return false;
    }

    const kx2dGeometry<T>& m_a;
    const kx2dGeometry<T>& m_b;
    T m_tolerance;
};

} // namespace

template <class T>
bool kx2dSelfIntersectionChecker::IsContourSelfIntersecting(const kx2dContour<T>& contour)
{
    return IsSelfIntersecting(std::span(&contour, 1));
}

template <class T>
bool kx2dSelfIntersectionChecker::IsContourSelfIntersecting(const std::vector<kx2dContour<T>>& contours)
{
    return IsSelfIntersecting(std::span(contours));
}

template <class T>
bool kx2dSelfIntersectionChecker::IsPolyLineSelfIntersecting(const kx2dPolyLine<T>& polyLine)
{
    // Fewer than three points make at most one segment. The answer is then false without
    // validation, so nothing is thrown.
    return polyLine.GetPoints().size() >= 3 && IsSelfIntersecting(std::span(&polyLine, 1));
}

template <class T>
bool kx2dSelfIntersectionChecker::IsPolyLineSelfIntersecting(const std::vector<kx2dPolyLine<T>>& polyLines)
{
    // Three points of a closed polyline are A, B, A: the second segment covers the first. One such
    // polyline settles the answer before any validation.
    const bool goesBack = std::any_of(polyLines.begin(), polyLines.end(),
                                      [](const kx2dPolyLine<T>& polyLine)
                                      { return polyLine.GetPoints().size() == 3 && polyLine.IsClosed(); });
    return goesBack || IsSelfIntersecting(std::span(polyLines));
}

template <class T>
bool GeometriesIntersectInside(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b)
{
    return a.GetLength() != 0 && b.GetLength() != 0 &&
           InnerContactTest<T>(a, b).IsAnyInside(kxIsIntersect::GetIntersectionPoints(a, b));
}

template <class T>
bool AreNeighboursIntersecting(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b)
{
    if (a.GetLength() == 0 || b.GetLength() == 0)
        return false;
    const kxIsIntersect::IntersectionPoints<T> points = kxIsIntersect::GetIntersectionPoints(a, b);
    // Segments that cover each other meet in all of their ends.
    const InnerContactTest<T> contacts(a, b);
    // Contacts in ends alone don't pass the inside test, so for segments that cover each other
    // their number decides. The last test measures distances and can find an end next to the other
    // piece even where the points show no such contact.
    return points.size() >= 4 || contacts.IsAnyInside(points) || contacts.IsAnyEndInside();
}

// The templates are defined in this source file, so other sources can link only the scalar types
// listed here.
#define KX_INSTANTIATE(T)                                                                                              \
    template bool kx2dSelfIntersectionChecker::IsContourSelfIntersecting(const kx2dContour<T>&);                       \
    template bool kx2dSelfIntersectionChecker::IsContourSelfIntersecting(const std::vector<kx2dContour<T>>&);          \
    template bool kx2dSelfIntersectionChecker::IsPolyLineSelfIntersecting(const kx2dPolyLine<T>&);                     \
    template bool kx2dSelfIntersectionChecker::IsPolyLineSelfIntersecting(const std::vector<kx2dPolyLine<T>>&);        \
    template bool GeometriesIntersectInside(const kx2dGeometry<T>&, const kx2dGeometry<T>&);                           \
    template bool AreNeighboursIntersecting(const kx2dGeometry<T>&, const kx2dGeometry<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
