/*
 * Walks along a contour and swaps runs of lines back for pieces of the source arcs that they
 * follow. ArcRestorer wraps the source arcs in tracks and puts these in a tree of bounding boxes.
 * Restore first joins chords that were cut in two, then goes through the elements: a line either
 * continues the current run, or the run is finished as one arc and the line may start another. The
 * run lives in members between these steps, and finishing it clears the current track, so one
 * restorer can serve several contours in turn.
 */
#include "cadcam/contours/repair/ArcRestoration.h"

#include "cadcam/contours/pieces/ContourBuilding.h"
#include "cadcam/contours/pieces/ContourElements.h"
#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/contours/pieces/SubGeometry.h"
#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/algebra/kxScaleCalculator.h"
#include "cadcam/geometry/bounds/kxBoundingBoxesTree.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>

namespace cadcam::kx2dContourUtils
{

namespace
{

template <class T>
bool HoldsBothEnds(const kx2dBoundingBox<T>& box, const kx2dGeometry<T>& line)
{
    return box.Overlaps({line.GetStartPoint(), line.GetStartPoint()}) &&
           box.Overlaps({line.GetEndPoint(), line.GetEndPoint()});
}

/// An arc that lines may follow.
template <class T>
class ArcTrack
{
public:
    // Rounding grows with the coordinates: a centre at (30, 40) and a radius of 30 give an extent
    // of 100, so 100 times the relative tolerance is allowed. Extents below 1 count as 1. The
    // largest sagitta is slightly above the tolerance, since chords made with exactly that
    // tolerance could otherwise fail by rounding.
    ArcTrack(const kx2dArc<T>& arc, T tolerance) : m_arc(&arc), m_box(arc.GetBoundingBox())
    {
        const T extent = std::abs(arc.GetCenter().x) + std::abs(arc.GetCenter().y) + arc.GetRadius();
        m_rounding = std::max<T>(1, extent) * GeometryConstants<T>::relativeTolerance;
        m_largestSagitta = tolerance * T(1.001) + m_rounding;
        m_box.Inflate(m_rounding, m_rounding);
    }

    /// Around whatever may follow the arc.
    const kx2dBoundingBox<T>& GetBoundingBox() const { return m_box; }

    /// By how many degrees the line turns about the centre; 0 when it doesn't follow the arc.
    T GetTurn(const kx2dGeometry<T>& line) const
    {
        const kxTPoint2d<T>& start = line.GetStartPoint();
        const kxTPoint2d<T>& end = line.GetEndPoint();
        if (!HoldsBothEnds(m_box, line) || !IsOnArc(start) || !IsOnArc(end))
            return 0;
        const T turn = GetSignedAngleInRad2d(start - GetCenter(), end - GetCenter());
        // How far the arc rises above the middle of the chord: a turn of 60 degrees at a radius of
        // 10 gives 10 * (1 - cos 30°) = 1.34.
        const T sagitta = m_arc->GetRadius() * (1 - std::cos(turn / 2));
        const T middle = GetStartAngle(start) + turn / 2 * measures::degreesPerRadian<T>;
        // Both ends may lie on the arc while the line spans the part of the circle that the arc
        // leaves out, so the middle has to be on it as well.
        const bool follows = sagitta <= m_largestSagitta && IsOnArc(m_arc->GetPointAtAngle(middle));
        return follows ? turn * measures::degreesPerRadian<T> : 0;
    }

    // Equal points stand for a full circle, of which the turn then gives only the direction. The
    // ends are handed over too, rather than left to be calculated from the angles.
    kx2dArc<T> GetPiece(const kxTPoint2d<T>& start, const kxTPoint2d<T>& end, T turn) const
    {
        return kx2dArc<T>(GetCenter(), m_arc->GetRadius(), GetStartAngle(start),
                          start == end ? std::copysign(T(360), turn) : turn, start, end,
                          GeometryConstants<T>::largestRadius);
    }

private:
    const kxTPoint2d<T>& GetCenter() const { return m_arc->GetCenter(); }
    T GetStartAngle(const kxTPoint2d<T>& start) const { return GetPolarAngleDeg2d(start - GetCenter()); }
    bool IsOnArc(const kxTPoint2d<T>& point) const
    {
        return kxMinSquaredDistance::CalculateToGeometry(point, *m_arc) <= m_rounding * m_rounding;
    }

    const kx2dArc<T>* m_arc;
    kx2dBoundingBox<T> m_box;
    T m_rounding;
    T m_largestSagitta;
};

template <class T>
class ArcRestorer
{
public:
    ArcRestorer(const std::vector<kx2dContour<T>>& sources, T tolerance)
        : m_arcs(CollectArcs(sources)), m_tracks(MakeTracks(m_arcs, tolerance))
    {
    }

    kx2dContour<T> Restore(const kx2dContour<T>& contour)
    {
        kx2dContour<T> result;
        const auto finishRun = [&]
        {
            if (m_current)
                AppendJoined(misc::kxAutoPointer<kx2dGeometry<T>>(
                                 new kx2dArc<T>(m_current->GetPiece(m_runStart, m_runEnd, m_turn))),
                             result);
            m_current = nullptr;
        };
        for (const auto& element : JoinCutChords(contour))
        {
            const bool isLine = kxGeometryUtils::Is2dLine(*element);
            if (isLine && ContinuesRun(*element))
                continue;
            finishRun();
            if (!isLine || !StartsRun(*element))
                AppendJoined(element, result);
        }
        finishRun();
        return result;
    }

private:
    using Tracks = kxBoundingBoxesTree<const ArcTrack<T>>;

    static typename Tracks::Items MakeTracks(const GeometryPointers<T>& arcs, T tolerance)
    {
        typename Tracks::Items tracks;
        for (const auto& arc : arcs)
            tracks.emplace_back(new ArcTrack<T>(static_cast<const kx2dArc<T>&>(*arc), tolerance));
        return tracks;
    }

    /// Chords of one arc that differ by rounding may cross, which leaves a corner on them that is off the arc.
    GeometryPointers<T> JoinCutChords(const kx2dContour<T>& contour) const
    {
        GeometryPointers<T> elements;
        for (const auto& element : contour.GetElements())
            if (elements.empty() || !JoinChord(elements.back(), *element))
                elements.push_back(element);
        // The contour may begin in the middle of a cut chord. The joined line stays at the end, so
        // the contour then starts one element later. With only two elements the chord from the
        // last to the first would begin and end at one point.
        if (elements.size() > 2 && contour.IsClosed() && JoinChord(elements.back(), *elements.front()))
            elements.erase(elements.begin());
        return elements;
    }

    // Replaces the first line by one that reaches to the end of the second, provided that the
    // corner between them lies on this chord but for rounding and that the chord follows an arc.
    // Otherwise the first is left as it is.
    bool JoinChord(misc::kxAutoPointer<kx2dGeometry<T>>& first, const kx2dGeometry<T>& second) const
    {
        if (!kxGeometryUtils::Is2dLine(*first) || !kxGeometryUtils::Is2dLine(second))
            return false;
        const kx2dLine<T> chord(first->GetStartPoint(), second.GetEndPoint());
        const T rounding =
            GeometryConstants<T>::relativeTolerance * std::max<T>(1, kxScaleCalculator<T>::GetScale(chord));
        T turn;
        if (kxMinSquaredDistance::CalculateToGeometry(second.GetStartPoint(), chord) > rounding * rounding ||
            !FindTrack(chord, turn))
            return false;
        first = MakeLine(chord.GetStartPoint(), chord.GetEndPoint());
        return true;
    }

    /// An arc that the line follows, and by how many degrees it turns there.
    const ArcTrack<T>* FindTrack(const kx2dGeometry<T>& line, T& turn) const
    {
        const ArcTrack<T>* found = nullptr;
        // The visitor answers true as long as nothing is found. If no track is visited the turn
        // isn't written, so callers have to go by the pointer.
        m_tracks.Search([&](const kx2dBoundingBox<T>& box) { return HoldsBothEnds(box, line); },
                        [&](const ArcTrack<T>& track)
                        {
                            turn = track.GetTurn(line);
                            if (turn != 0)
                                found = &track;
                            return turn == 0;
                        });
        return found;
    }

    // The line has to start exactly where the run ends and turn the same way; a turn of 0, for a
    // line off the arc, fails the product test too. A run that has come back to its start is
    // complete. After 300 degrees a further turn of 60 is accepted only if it ends at the start of
    // the run.
    bool ContinuesRun(const kx2dGeometry<T>& line)
    {
        if (!m_current || m_runEnd == m_runStart || !(line.GetStartPoint() == m_runEnd))
            return false;
        const T turn = m_current->GetTurn(line);
        const bool isSameWay = turn * m_turn > 0;
        // Only where the circle closes may a piece be as long as that.
        const bool isTooLong = std::abs(m_turn + turn) >= 360 && !(line.GetEndPoint() == m_runStart);
        if (!isSameWay || isTooLong)
            return false;
        m_turn += turn;
        m_runEnd = line.GetEndPoint();
        return true;
    }

    // FindTrack writes the turn of this first line to m_turn, to which ContinuesRun adds.
    bool StartsRun(const kx2dGeometry<T>& line)
    {
        m_current = FindTrack(line, m_turn);
        m_runStart = line.GetStartPoint();
        m_runEnd = line.GetEndPoint();
        return m_current;
    }

    // Declared before the tracks, which hold plain pointers to these arcs: they have to be made
    // first and destroyed last.
    GeometryPointers<T> m_arcs;
    Tracks m_tracks;
    const ArcTrack<T>* m_current = nullptr; ///< the arc that the run follows
    kxTPoint2d<T> m_runStart;
    kxTPoint2d<T> m_runEnd;
    T m_turn = 0;
};

} // namespace

template <class T>
kx2dContour<T> RestoreArcs(const kx2dContour<T>& contour, const std::vector<kx2dContour<T>>& sources,
                           std::type_identity_t<T> tolerance)
{
    return ArcRestorer<T>(sources, tolerance).Restore(contour);
}

// One restorer serves the whole list, so that the tree of tracks is built only once.
template <class T>
std::vector<kx2dContour<T>> RestoreArcs(const std::vector<kx2dContour<T>>& contours,
                                        const std::vector<kx2dContour<T>>& sources, std::type_identity_t<T> tolerance)
{
    ArcRestorer<T> restorer(sources, tolerance);
    std::vector<kx2dContour<T>> result;
    for (const kx2dContour<T>& contour : contours)
        result.push_back(restorer.Restore(contour));
    return result;
}

// Both points become parameters along the geometry, so exchanging them turns the piece round.
template <class T>
misc::kxAutoPointer<kx2dGeometry<T>>
GetSubGeometryBetweenPoints(const kx2dGeometry<T>& geometry, const kxTPoint2d<T>& first, const kxTPoint2d<T>& second)
{
    intersect::kx2dSubGeometryCalculator<T> calculator(kxGeometryEvaluator::GetParameterFromPoint(geometry, first),
                                                       kxGeometryEvaluator::GetParameterFromPoint(geometry, second));
    geometry.AcceptConstVisitor(calculator);
    return calculator.GetResult();
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kx2dContour<T> RestoreArcs(const kx2dContour<T>&, const std::vector<kx2dContour<T>>&, T);                 \
    template std::vector<kx2dContour<T>> RestoreArcs(const std::vector<kx2dContour<T>>&,                               \
                                                     const std::vector<kx2dContour<T>>&, T);                           \
    template misc::kxAutoPointer<kx2dGeometry<T>> GetSubGeometryBetweenPoints(                                         \
        const kx2dGeometry<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kx2dContourUtils
