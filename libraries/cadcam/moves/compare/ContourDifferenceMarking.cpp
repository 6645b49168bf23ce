/*
 * Marks the moves in which two toolpaths differ, pairing their contours by place in the list and
 * comparing each pair in both directions. Contours and lists are also tried reversed, and the
 * attempt with the fewest marks wins. Marks gather in local maps and reach the caller's maps only
 * at the end. The contours are rotated, closed and reversed in place, so each step must restore
 * them for the next.
 */
#include "cadcam/moves/compare/ContourDifferenceMarking.h"

#include "cadcam/moves/compare/kxPolyLineSnakeCompare.h"

namespace cadcam
{

namespace
{

using kxPolyLineSnakeCompare::MarkPolyLineDifferences;

// Only the attempt with the fewest marks counts, and a wrong pairing is the costly one to walk. So every
// attempt is given up at the number of marks with which it has lost: "enough".
constexpr std::size_t neverEnough = std::numeric_limits<std::size_t>::max();

struct Marks
{
    // Counts marked moves, not markers, as a move with several markers is one entry.
    std::size_t GetCount() const { return first.size() + second.size(); }

    MarkerMap first;
    MarkerMap second;
};

MarkerMap MarkAgainst(const kxTPIndexedContour& compared, kxTPIndexedContour& reference, double tolerance,
                      std::size_t enough)
{
    MarkerMap markers;
    reference.AlignTo(compared);
    reference.CloseTemporarily();
    MarkPolyLineDifferences(compared, reference, tolerance, tolerance, 0, markers, enough);
    // Undone in the opposite order to the preparation, because this contour is the compared one in
    // the other call of MarkBoth.
    reference.Open();
    reference.UndoRotation();
    return markers;
}

Marks MarkBoth(kxTPIndexedContour& first, kxTPIndexedContour& second, double tolerance, std::size_t enough)
{
    // Braces evaluate from left to right, so the second call starts after the first has restored
    // its reference.
    return {MarkAgainst(first, second, tolerance, enough), MarkAgainst(second, first, tolerance, enough)};
}

Marks MarkPair(kxTPIndexedContour& first, kxTPIndexedContour& second, double tolerance, std::size_t enough)
{
    Marks forwards = MarkBoth(first, second, tolerance, enough);
    if (forwards.GetCount() == 0)
        return forwards;
    second.Reverse();
    // With 5 marks forwards and a limit of 100, the backwards attempt is given up at 5, since it
    // could no longer win.
    Marks backwards = MarkBoth(first, second, tolerance, std::min(enough, forwards.GetCount()));
    second.Reverse();
    return std::move(backwards.GetCount() < forwards.GetCount() ? backwards : forwards);
}

void MarkLeftOver(IndexedContours::const_iterator contour, IndexedContours::const_iterator end, MarkerMap& markers)
{
    for (; contour != end; ++contour)
        for (const MovePointer& move : **contour)
            if (!markers.contains(move))
                AttachVisualDifferenceMarker(markers, move);
}

Marks MarkLists(const IndexedContours& first, const IndexedContours& second, double tolerance, std::size_t enough)
{
    Marks marks;
    auto a = first.begin(), b = second.begin();
    for (; a != first.end() && b != second.end(); ++a, ++b)
    {
        // The partial result is enough to lose: against a best of 12, pairs with 5 and 7 marks end
        // the walk before the third.
        if (marks.GetCount() >= enough)
            return marks;
        Marks pair = MarkPair(**a, **b, tolerance, enough);
        // A move that is already marked keeps its entry; the newer one stays behind in pair and is
        // dropped.
        marks.first.merge(pair.first);
        marks.second.merge(pair.second);
    }
    MarkLeftOver(a, first.end(), marks.first);
    MarkLeftOver(b, second.end(), marks.second);
    return marks;
}

void AppendMarks(MarkerMap& target, MarkerMap& marks)
{
    for (auto& [move, markers] : marks)
    {
        // Unlike merge, this keeps both the markers that the move had before and the new ones.
        MarkerList& list = target[move];
        list.splice(list.end(), markers);
    }
}

} // namespace

void CompareContourLists(const IndexedContours& first, const IndexedContours& second, double tolerance,
                         MarkerMap& firstMarkers, MarkerMap& secondMarkers)
{
    Marks marks = MarkLists(first, second, tolerance, neverEnough);
    firstMarkers.merge(marks.first);
    secondMarkers.merge(marks.second);
}

void MarkToolPathContourDifferences(const kxToolPath& first, const kxToolPath& second, double tolerance,
                                    MarkerMap& firstMarkers, MarkerMap& secondMarkers)
{
    IndexedContours a = BuildIndexedContours(first), b = BuildIndexedContours(second);
    Marks best = MarkLists(a, b, tolerance, neverEnough);
    // Three reversals reach the remaining combinations: first list reversed, both reversed, then
    // only the second.
    for (IndexedContours* const reversed : {&a, &b, &a})
    {
        reversed->reverse();
        Marks marks = MarkLists(a, b, tolerance, best.GetCount());
        // Must be strictly less, because an attempt that was given up may stop at exactly the best
        // count with contours still unread.
        if (marks.GetCount() < best.GetCount())
            best = std::move(marks);
    }
    AppendMarks(firstMarkers, best.first);
    AppendMarks(secondMarkers, best.second);
}

void kxToolPath::MarkContourDifferences(kxToolPath& other, double tolerance)
{
    MarkToolPathContourDifferences(*this, other, tolerance, m_markers, other.m_markers);
}

} // namespace cadcam
