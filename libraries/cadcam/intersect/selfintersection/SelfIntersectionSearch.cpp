/*
 * Tells in two ways whether contours or polylines intersect themselves or one another. Both first
 * compare the pieces that follow on one another, because these share an end that must not count.
 * The search by pairs then tests the remaining pieces within each item and finally the items
 * against each other. The sweep instead collects the pieces of all items in one list, which covers
 * both questions in a single run. Small overloads hide that polylines yield lines and contours
 * yield pointers to elements.
 */
#include "cadcam/intersect/selfintersection/SelfIntersectionSearch.h"

#include "cadcam/geometry/algebra/kxScaleCalculator.h"
#include "cadcam/intersect/kxIsIntersect.h"
#include "cadcam/intersect/selfintersection/SegmentSweep.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"

#include <algorithm>
#include <vector>

namespace cadcam
{

namespace
{

// Builds a new vector, whereas the overload for contours passes on what the contour returns.
// Callers bind the result to a const reference, which also keeps the temporary vector alive.
template <class T>
std::vector<kx2dLine<T>> GetPieces(const kx2dPolyLine<T>& polyLine)
{
    return {polyLine.LinesBegin(), polyLine.LinesEnd()};
}
template <class T>
const auto& GetPieces(const kx2dContour<T>& contour)
{
    return contour.GetElements();
}

template <class T>
const kx2dLine<T>& GetPiece(const kx2dLine<T>& line)
{
    return line;
}
template <class T>
const kx2dGeometry<T>& GetPiece(const misc::kxAutoPointer<kx2dGeometry<T>>& element)
{
    return *element;
}

template <class T>
bool DoItemsMeet(const kx2dPolyLine<T>& a, const kx2dPolyLine<T>& b)
{
    return kxIsIntersect::CheckPolyLines(a, b);
}
template <class T>
bool DoItemsMeet(const kx2dContour<T>& a, const kx2dContour<T>& b)
{
    return kxIsIntersect::CheckContours(a, b);
}

/// Compares the pieces of a chain that follow on one another, the last and the first one of a closed
/// chain included.
template <class Pieces>
bool AreAnyNeighboursIntersecting(const Pieces& pieces)
{
    // A single piece has no neighbour, and front() and back() need at least one piece.
    if (pieces.size() < 2)
        return false;
    const auto& first = GetPiece(pieces.front());
    const auto& last = GetPiece(pieces.back());
    if (first.GetStartPoint() == last.GetEndPoint() && AreNeighboursIntersecting(first, last))
        return true;
    // Used only to ask whether some pair fulfils the test; the position found doesn't matter.
    return std::adjacent_find(pieces.begin(), pieces.end(),
                              [](const auto& a, const auto& b)
                              { return AreNeighboursIntersecting(GetPiece(a), GetPiece(b)); }) != pieces.end();
}

/// The boxes of the pieces, so much larger that no touch within rounding is missed.
template <class T, class Pieces>
std::vector<kx2dBoundingBox<T>> GetBoxes(const Pieces& pieces, T scale)
{
    // A scale of 100 gives 100 times the relative tolerance, while one of 0.1 still gives the full
    // tolerance, so that small figures keep a margin.
    const T margin = GeometryConstants<T>::relativeTolerance * std::max(T(1), scale);
    std::vector<kx2dBoundingBox<T>> boxes;
    boxes.reserve(pieces.size());
    for (const auto& piece : pieces)
        boxes.push_back(kx2dBoundingBox<T>(GetPiece(piece).GetBoundingBox()).Inflate(margin, margin));
    return boxes;
}

template <class T, class Pieces>
bool AreAnyOthersIntersecting(const Pieces& pieces, T scale)
{
    // Among fewer than three pieces there are only neighbours.
    if (pieces.size() < 3)
        return false;
    const auto boxes = GetBoxes(pieces, scale);
    const bool isClosed = GetPiece(pieces.front()).GetStartPoint() == GetPiece(pieces.back()).GetEndPoint();
    auto a = pieces.begin();
    for (std::size_t i = 0; i + 2 < boxes.size(); ++i, ++a)
    {
        auto b = std::next(a, 2);
        // The last piece of a closed chain is a neighbour of the first one and has been compared
        // already. With four pieces only 0 with 2 and 1 with 3 remain.
        const std::size_t end = isClosed && i == 0 ? boxes.size() - 1 : boxes.size();
        // The boxes are asked first, so that the full test runs only for pairs that may touch. b
        // moves along with j and stays on the same piece.
        for (std::size_t j = i + 2; j < end; ++j, ++b)
            if (boxes[i].Overlaps(boxes[j]) && kxIsIntersect::IsIntersect(GetPiece(*a), GetPiece(*b)))
                return true;
    }
    return false;
}

} // namespace

template <class Item>
bool IsSelfIntersectingByPairs(std::span<const Item> items)
{
    for (const Item& item : items)
    {
        const auto& pieces = GetPieces(item);
        if (AreAnyNeighboursIntersecting(pieces) ||
            AreAnyOthersIntersecting(pieces, kxScaleCalculator<typename Item::T>::GetScale(item)))
            return true;
    }
    // Takes each pair of items once: 0 with 1, 0 with 2 and 1 with 2 for three of them.
    for (std::size_t i = 0; i < items.size(); ++i)
        for (std::size_t j = i + 1; j < items.size(); ++j)
            if (DoItemsMeet(items[i], items[j]))
                return true;
    return false;
}

template <class Item>
bool IsSelfIntersectingBySweepLine(std::span<const Item> items)
{
    using T = typename Item::T;
    std::vector<kx2dLine<T>> segments;
    for (const Item& item : items)
    {
        const auto& pieces = GetPieces(item);
        // Looks at the pieces as they are, before their starts are moved below.
        if (AreAnyNeighboursIntersecting(pieces))
            return true;
        // Neighbours may miss each other by rounding, and cross there. They are joined, so that it
        // doesn't count.
        const T gap = 2 * GeometryConstants<T>::relativeTolerance * kxScaleCalculator<T>::GetScale(item);
        // Where the segments of this item begin. Without it the first piece could be joined to the
        // end of the item before.
        const std::size_t first = segments.size();
        for (const auto& piece : pieces)
        {
            kxTPoint2d<T> start = GetPiece(piece).GetStartPoint();
            // The sweep compares points with ==, so ends that differ in the last digit would be
            // two points to it. A start further away than the gap stays where it is.
            if (segments.size() > first && (segments.back().GetEndPoint() - start).Length() <= gap)
                start = segments.back().GetEndPoint();
            segments.emplace_back(start, GetPiece(piece).GetEndPoint());
        }
    }
    return DoSegmentsMeet(segments);
}

#define KX_INSTANTIATE(Item)                                                                                           \
    template bool IsSelfIntersectingByPairs(std::span<const Item>);                                                    \
    template bool IsSelfIntersectingBySweepLine(std::span<const Item>);
KX_INSTANTIATE(kx2dContour<float>)
KX_INSTANTIATE(kx2dContour<double>)
KX_INSTANTIATE(kx2dPolyLine<float>)
KX_INSTANTIATE(kx2dPolyLine<double>)
#undef KX_INSTANTIATE

} // namespace cadcam
