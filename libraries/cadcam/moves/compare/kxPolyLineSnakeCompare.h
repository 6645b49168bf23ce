#pragma once

#include "cadcam/moves/toolpath/kxToolPath.h"

#include <limits>

/// Whether the tool of one sequence of moves stays near the path of another, the reference, however
/// both are cut into moves. A move matches a segment of the reference when its tip and a point up its
/// axis both lie within their tolerance of the way that those points take there.
///
/// Both sequences are walked forward together, like a snake: the search for a move begins where the one
/// before it matched and never steps back. That is linear while they agree; a long stretch that doesn't
/// can cost the square of its length. A Position is one of a toolpath or of a section.
namespace cadcam::kxPolyLineSnakeCompare
{

struct Tolerances
{
    double position;
    double axis;
    double axisLength; ///< how far up the axis the second point lies; with 0 only the tips count
};

/// From the first move to behind the last.
template <class Position>
struct Range
{
    Position begin;
    Position end;
};

template <class Moves>
Range<typename Moves::iterator> GetRange(const Moves& moves)
{
    return {moves.begin(), moves.end()};
}

/// Between two moves of the reference. Its end is the reference's when there is no further one.
template <class Position>
struct Segment
{
    Position start;
    Position end;
};

/// Of moves in their sequence, from 0 and ascending.
using Indices = std::list<std::uint64_t>;

/// When a search along the reference gives up.
class ExitCondition
{
public:
    virtual ~ExitCondition() = default;

    /// The distances at which the search begins.
    virtual void SetReference(double tipDistance, double axisDistance) = 0;
    virtual bool ShouldExit(double tipDistance, double axisDistance) const = 0;
};

/// At the first segment that is in neither distance closer than where the search began.
class ExitGettingFarther : public ExitCondition
{
public:
    void SetReference(double tipDistance, double axisDistance) override
    {
        m_tipDistance = tipDistance;
        m_axisDistance = axisDistance;
    }
    bool ShouldExit(double tipDistance, double axisDistance) const override
    {
        return tipDistance >= m_tipDistance && axisDistance >= m_axisDistance;
    }

private:
    double m_tipDistance = 0;
    double m_axisDistance = 0;
};

enum class Stop
{
    AtTheEnd,
    AtFirstDifference ///< also asks that the first move match the very first segment
};

/// Steps on to the segment that ends at the next move which doesn't coincide with this one's end.
template <class Position>
void NextSegment(Segment<Position>& segment, const Position& referenceEnd, double axisLength);

/// Searches behind the segment for one that the move matches. Only when there is one, the segment
/// becomes it and the distance that of the move's tip.
template <class Position>
bool FindCloseSegment(const Position& move, Segment<Position>& segment, const Position& referenceEnd,
                      const Tolerances& tolerances, const ExitCondition& exit, double& tipDistance);

/// The compared moves that match nothing. The reference must have two moves or more.
template <class Position>
Indices SnakeCompare(const Range<Position>& compared, const Range<Position>& reference, const Tolerances& tolerances,
                     Stop stop, ExitCondition& exit);

/// The same for any reference. A single move is matched as a point; an empty reference by nothing.
template <class Position>
Indices GetDifferentMoves(const Range<Position>& compared, const Range<Position>& reference,
                          const Tolerances& tolerances);

/// Whether both start together and every move matches. An empty reference objects to nothing; an empty
/// sequence is within the tolerance of an empty one only.
bool IsWithinTolerance(const Range<kxToolPath::iterator>& compared, const Range<kxToolPath::iterator>& reference,
                       const Tolerances& tolerances);

/// Each of the other.
bool AreToolPathsWithinTolerance(const kxToolPath& a, const kxToolPath& b, double positionTolerance,
                                 double axisTolerance, double axisLength);

/// Attaches a kxToolPathDifferenceMarker to each compared move that matches nothing.
void MarkPolyLineDifferences(const kxToolPath& compared, const kxToolPath& reference, double positionTolerance,
                             double axisTolerance, double axisLength, MarkerMap& markers);

/// Attaches a kxToolPathVisualDifferenceMarker. It gives up once the map has so many entries.
void MarkPolyLineDifferences(const kxTPSection& compared, const kxTPSection& reference, double positionTolerance,
                             double axisTolerance, double axisLength, MarkerMap& markers,
                             std::size_t enoughEntries = std::numeric_limits<std::size_t>::max());

} // namespace cadcam::kxPolyLineSnakeCompare
