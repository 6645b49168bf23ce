/*
 * Follows one sequence of moves along another, the reference, and finds those that lie near none
 * of the reference segments searched for them. A move is near when both its tip and the point up
 * its axis are within their tolerances. The walk keeps its place from one move to the next, so the
 * compared moves must be handed over one by one in their order. A single walk can't tell what the
 * reference has in addition; comparisons of whole toolpaths therefore run once in each direction.
 * The differences end up as indices or as markers.
 */
#include "cadcam/moves/compare/kxPolyLineSnakeCompare.h"

#include "cadcam/moves/cnc/MoveTolerance.h"
#include "cadcam/moves/compare/kxMovePolyLineDistance.h"

#include <optional>

namespace cadcam::kxPolyLineSnakeCompare
{

namespace
{

struct Distances
{
    // A distance that equals its tolerance still passes.
    bool AreWithin(const Tolerances& tolerances) const { return tip <= tolerances.position && axis <= tolerances.axis; }

    double tip;
    double axis;
};

template <class Position>
Distances Measure(const Position& move, const Segment<Position>& segment, double axisLength)
{
    Distances distances;
    // MoveToSegment expects the segment's end before its start.
    kxMovePolyLineDistance().MoveToSegment(move, segment.end, segment.start, axisLength, distances.tip, distances.axis);
    return distances;
}

template <class Position>
Distances Measure(const Position& move, const Position& other, double axisLength)
{
    Distances distances;
    kxMovePolyLineDistance().MoveToMove(move, other, axisLength, distances.tip, distances.axis);
    return distances;
}

// ReferenceEnded means that no segment matched up to the reference's end, SearchFailed that the
// search gave up before. Both count as a difference, but only SearchFailed ends a comparison with
// Stop::AtFirstDifference.
enum class Match
{
    Found,
    ReferenceEnded,
    SearchFailed
};

/// The walk along a reference of two moves or more. A run is a series of segments that a move matches.
///
/// For each move it looks at every segment from the restart to the end of the window, which is as far as
/// the move before it matched. Behind the window it goes on only to the end of a run or, while there is
/// none, as long as the exit condition lets it.
template <class Position>
class Snake
{
public:
    // Begins with the first two moves of the reference as segment, so the caller must have made
    // sure of both. The exit condition is held by reference and must outlive the walk.
    Snake(const Range<Position>& reference, const Tolerances& tolerances, Stop stop, ExitCondition& exit)
        : m_referenceEnd(reference.end), m_tolerances(tolerances), m_stop(stop),
          m_exit(exit), m_restart{reference.begin, std::next(reference.begin)}, m_reach(m_restart.end),
          m_last(m_restart.end), m_way(m_restart), m_previous(reference.begin), m_runStart(m_restart)
    {
    }

    /// For each compared move in turn.
    Match Follow(const Position& move)
    {
        const bool isFirstMove = std::exchange(m_isAtFirstMove, false);
        // Runs even while the compared moves are on the way, to keep the restart and the window up
        // to date for the time after they leave it.
        const Match match = Walk(move, isFirstMove);
        // Once false, this stays false: a path that has left the way can't get back onto it and
        // depends on Walk alone from then on.
        m_isOnWay = m_isOnWay && (isFirstMove ? IsWithin(move, m_way.start) : StaysOnWay(move));
        m_previous = move;
        if (!m_isOnWay)
            return match;
        // Where a way runs back on itself the walk stays on the way out, and can lose a copy of that very way.
        if (match != Match::Found && !isFirstMove)
        {
            // Walk found nothing although the move is on the way, so the walk is put back there.
            // The next move's window is then just the way's current segment.
            m_last = m_way.end;
            RestartAt(m_way);
        }
        return Match::Found;
    }

private:
    bool IsWithin(const Position& move, const auto& place) const
    {
        return Measure(move, place, m_tolerances.axisLength).AreWithin(m_tolerances);
    }

    /// Whether the compared way has followed the reference from its start, corner by corner, also from the move before
    /// to this one.
    bool StaysOnWay(const Position& move)
    {
        Position from = m_previous; // where the rest of the segment begins
        // An example with a small tolerance: the reference runs (0,0), (10,0), (10,10), and the
        // move before was at (8,0). A move to (10,0) reaches the corner and stays on the first
        // segment. The next, to (10,5), is off that segment, but the corner has been passed, so
        // the way advances and the move lies on the second.
        for (; m_way.end != m_referenceEnd; from = m_way.start)
        {
            m_isAtCorner = m_isAtCorner || IsWithin(m_way.end, Segment<Position>{m_previous, move});
            // The second test rejects going backwards: after (8,0) a move to (3,0) is still on the
            // segment from (0,0) to (10,0), but 5 away from the rest of it.
            if (IsWithin(move, m_way) && IsWithin(move, Segment<Position>{from, m_way.end}))
                return true;
            // A segment may be left only through its corner. The flag is cleared with it, as the
            // next segment has a corner of its own.
            if (!std::exchange(m_isAtCorner, false))
                return false;
            NextSegment(m_way, m_referenceEnd, m_tolerances.axisLength);
        }
        return false;
    }

    Match Walk(const Position& move, bool isFirstMove)
    {
        // A restart that no EndRun has dealt with, from a run up to the reference's end or from
        // Follow, extends the window now.
        if (std::exchange(m_restartChanged, false))
            m_reach = m_last;
        // A copy, because EndRun can change m_reach while this move is still being followed.
        const Position windowEnd = m_reach;
        bool isPastWindow = false;
        m_found = m_isInRun = false;

        for (Segment<Position> cursor = m_restart; cursor.end != m_referenceEnd; Advance(cursor))
        {
            isPastWindow = isPastWindow || cursor.start == windowEnd;
            const Distances distances = Measure(move, cursor, m_tolerances.axisLength);
            if (distances.AreWithin(m_tolerances))
            {
                ExtendRun(cursor, distances.tip);
                continue;
            }
            // Here the first move has to match the very first segment; a later start already
            // counts as a difference.
            if (isFirstMove && !m_found && m_stop == Stop::AtFirstDifference)
                return Match::SearchFailed;

            EndRun();
            // The first move takes the first run it meets. Later moves search the whole window for
            // a nearer one, and behind it settle for what they have.
            if (m_found && (isFirstMove || isPastWindow))
                return Match::Found;
            // Inside the window a segment that doesn't match is just passed over.
            if (isPastWindow && !SearchAhead(move, cursor, distances))
                return Match::SearchFailed;
        }
        return m_found ? Match::Found : Match::ReferenceEnded;
    }

    void Advance(Segment<Position>& cursor)
    {
        // Must be noted before NextSegment moves the cursor's end.
        m_last = cursor.end;
        NextSegment(cursor, m_referenceEnd, m_tolerances.axisLength);
    }

    /// The next move starts at the run that holds the closest segment; of equal ones at the first.
    void ExtendRun(const Segment<Position>& cursor, double tipDistance)
    {
        if (!std::exchange(m_isInRun, true))
            m_runStart = cursor;
        // If a run of three segments has the distances 0.3, 0.1 and 0.2, the first two set the
        // restart, both times to the run's first segment, and the third changes nothing.
        if (!m_found || tipDistance < m_best)
        {
            m_best = tipDistance;
            RestartAt(m_runStart);
        }
    }

    void EndRun()
    {
        // Only a run that has set the restart moves the window's end, to the end of its last
        // segment. One that came no nearer leaves the window alone.
        if (m_found && m_restartChanged)
            m_reach = m_last;
        m_isInRun = m_restartChanged = false;
    }

    bool SearchAhead(const Position& move, Segment<Position>& cursor, const Distances& distances)
    {
        // The exit condition measures the following segments against the one that has just failed.
        m_exit.SetReference(distances.tip, distances.axis);
        if (!FindCloseSegment(move, cursor, m_referenceEnd, m_tolerances, m_exit, m_best))
            return false;
        // The cursor has moved as well, so Walk goes on behind the segment found and can still
        // pick a nearer one there.
        RestartAt(cursor);
        return true;
    }

    void RestartAt(const Segment<Position>& segment)
    {
        m_restart = segment;
        m_found = m_restartChanged = true;
    }

    const Position m_referenceEnd;
    const Tolerances m_tolerances;
    const Stop m_stop;
    ExitCondition& m_exit;

    // Must stay declared before the members that the constructor copies from it, since members are
    // initialized in the order of their declaration.
    Segment<Position> m_restart;
    Position m_reach; ///< where the next move's window ends
    Position m_last;  ///< the end of the segment before the cursor
    bool m_restartChanged = false;
    bool m_isAtFirstMove = true;

    // How far the compared moves have come along the reference without leaving it.
    bool m_isOnWay = true;
    Segment<Position> m_way;
    bool m_isAtCorner = false; ///< at the segment's end
    Position m_previous;       ///< the compared move before

    // Of the move that is being followed.
    Segment<Position> m_runStart;
    bool m_found = false;
    bool m_isInRun = false;
    double m_best = 0; ///< the least distance of its tip, once a segment is found
};

/// Hands each move that matches nothing, and its index, to the function, until that returns false.
template <class Position, class Report>
void ForEachDifferentMove(const Range<Position>& compared, const Range<Position>& reference,
                          const Tolerances& tolerances, Stop stop, ExitCondition& exit, const Report& report)
{
    // Stays empty if the reference has fewer than two moves and thus no segment.
    std::optional<Snake<Position>> snake;
    if (reference.begin != reference.end && std::next(reference.begin) != reference.end)
        snake.emplace(reference, tolerances, stop, exit);
    // Against a single move only the distance to it counts; against an empty reference every move
    // differs.
    const auto matchPoint = [&](const Position& move)
    {
        const bool isNear = reference.begin != reference.end &&
                            Measure(move, reference.begin, tolerances.axisLength).AreWithin(tolerances);
        return isNear ? Match::Found : Match::SearchFailed;
    };

    std::uint64_t index = 0;
    for (Position move = compared.begin; move != compared.end; ++move, ++index)
    {
        const Match match = snake ? snake->Follow(move) : matchPoint(move);
        if (match == Match::Found)
            continue;
        // The move is reported before the decision to stop, so the difference that ends the
        // comparison is included.
        if (!report(move, index) || (match == Match::SearchFailed && stop == Stop::AtFirstDifference))
            return;
    }
}

template <class Moves, class Attach>
void Mark(const Moves& compared, const Moves& reference, const Tolerances& tolerances, MarkerMap& markers,
          Attach attach, std::size_t enoughEntries)
{
    const auto mark = [&](const auto& move, std::uint64_t)
    {
        attach(markers, *move);
        // The size includes entries that were there before. As it is checked after attaching, a
        // first difference is marked even if the map already holds enough.
        return markers.size() < enoughEntries;
    };
    ExitGettingFarther exit;
    ForEachDifferentMove(GetRange(compared), GetRange(reference), tolerances, Stop::AtTheEnd, exit, mark);
}

} // namespace

template <class Position>
void NextSegment(Segment<Position>& segment, const Position& referenceEnd, double axisLength)
{
    segment.start = segment.end;
    // Moves that stay at the start with both tip and axis point make no segment. From 0–5 in the
    // positions 0, 5, 5, 9 the next segment is 5–9. A tool that turns on the spot moves its axis
    // point and so does make one. The end must not be the reference's end on entry.
    while (++segment.end != referenceEnd)
    {
        const Distances length = Measure(segment.end, segment.start, axisLength);
        if (length.tip > moveTolerance || length.axis > moveTolerance)
            return;
    }
}

template <class Position>
bool FindCloseSegment(const Position& move, Segment<Position>& segment, const Position& referenceEnd,
                      const Tolerances& tolerances, const ExitCondition& exit, double& tipDistance)
{
    // Starts behind the given segment, which the caller has already measured. That segment and the
    // distance are changed only on success.
    for (Segment<Position> candidate = segment;;)
    {
        NextSegment(candidate, referenceEnd, tolerances.axisLength);
        if (candidate.end == referenceEnd)
            return false;
        const Distances distances = Measure(move, candidate, tolerances.axisLength);
        if (distances.AreWithin(tolerances))
        {
            segment = candidate;
            tipDistance = distances.tip;
            return true;
        }
        if (exit.ShouldExit(distances.tip, distances.axis))
            return false;
    }
}

template <class Position>
Indices SnakeCompare(const Range<Position>& compared, const Range<Position>& reference, const Tolerances& tolerances,
                     Stop stop, ExitCondition& exit)
{
    Indices indices;
    const auto collect = [&](const Position&, std::uint64_t index)
    {
        indices.push_back(index);
        // Never asks to stop, so the stop mode alone can end the comparison early.
        return true;
    };
    ForEachDifferentMove(compared, reference, tolerances, stop, exit, collect);
    return indices;
}

template <class Position>
Indices GetDifferentMoves(const Range<Position>& compared, const Range<Position>& reference,
                          const Tolerances& tolerances)
{
    ExitGettingFarther exit;
    return SnakeCompare(compared, reference, tolerances, Stop::AtTheEnd, exit);
}

bool IsWithinTolerance(const Range<kxToolPath::iterator>& compared, const Range<kxToolPath::iterator>& reference,
                       const Tolerances& tolerances)
{
    // An empty reference accepts everything in this direction. For an empty and a filled toolpath
    // the opposite call returns false, as there the compared one is empty; two empty ones agree.
    if (reference.begin == reference.end)
        return true;
    ExitGettingFarther exit;
    return compared.begin != compared.end &&
           SnakeCompare(compared, reference, tolerances, Stop::AtFirstDifference, exit).empty();
}

bool AreToolPathsWithinTolerance(const kxToolPath& a, const kxToolPath& b, double positionTolerance,
                                 double axisTolerance, double axisLength)
{
    const Tolerances tolerances{positionTolerance, axisTolerance, axisLength};
    // Both directions are needed: if b is just the first half of a, each move of b lies on a, but
    // not the other way round.
    return IsWithinTolerance(GetRange(b), GetRange(a), tolerances) &&
           IsWithinTolerance(GetRange(a), GetRange(b), tolerances);
}

void MarkPolyLineDifferences(const kxToolPath& compared, const kxToolPath& reference, double positionTolerance,
                             double axisTolerance, double axisLength, MarkerMap& markers)
{
    // With the map's maximum size as limit, the marking goes on through the whole toolpath.
    Mark(compared, reference, {positionTolerance, axisTolerance, axisLength}, markers, AttachDifferenceMarker,
         markers.max_size());
}

void MarkPolyLineDifferences(const kxTPSection& compared, const kxTPSection& reference, double positionTolerance,
                             double axisTolerance, double axisLength, MarkerMap& markers, std::size_t enoughEntries)
{
    // Sections get visual markers, and the caller's limit can end the marking early.
    Mark(compared, reference, {positionTolerance, axisTolerance, axisLength}, markers, AttachVisualDifferenceMarker,
         enoughEntries);
}

// The templates are defined in this source file, so other files can link to them just for the
// iterator types listed below. A new type needs a line of its own.
#define KX_INSTANTIATE(Position)                                                                                       \
    template void NextSegment(Segment<Position>&, const Position&, double);                                            \
    template bool FindCloseSegment(const Position&, Segment<Position>&, const Position&, const Tolerances&,            \
                                   const ExitCondition&, double&);                                                     \
    template Indices SnakeCompare(const Range<Position>&, const Range<Position>&, const Tolerances&, Stop,             \
                                  ExitCondition&);                                                                     \
    template Indices GetDifferentMoves(const Range<Position>&, const Range<Position>&, const Tolerances&);
KX_INSTANTIATE(kxToolPath::iterator)
KX_INSTANTIATE(kxTPSection::iterator)
#undef KX_INSTANTIATE

} // namespace cadcam::kxPolyLineSnakeCompare

namespace cadcam
{

void kxToolPath::MarkDifferences(kxToolPath& other, double positionTolerance, double axisTolerance, double axisLength)
{
    MarkDifferences(other, positionTolerance, axisTolerance, axisLength, m_markers, other.m_markers);
}

void kxToolPath::MarkDifferences(const kxToolPath& other, double positionTolerance, double axisTolerance,
                                 double axisLength, MarkerMap& markers, MarkerMap& otherMarkers) const
{
    using kxPolyLineSnakeCompare::MarkPolyLineDifferences;
    // Each toolpath is compared once and serves once as reference, so that moves missing on either
    // side are marked in the map of the toolpath that has them.
    MarkPolyLineDifferences(*this, other, positionTolerance, axisTolerance, axisLength, markers);
    MarkPolyLineDifferences(other, *this, positionTolerance, axisTolerance, axisLength, otherMarkers);
}

} // namespace cadcam
