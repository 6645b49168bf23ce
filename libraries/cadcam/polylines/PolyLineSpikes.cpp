/*
 * Finds the sharp left corners of a polyline and follows both arms away from each, to tell a
 * simplifier which points to keep and how closely to pass the others. The corners are tested in
 * turn; from a spike's tip one walk goes backward and one forward, with marks kept in a list of
 * its own and tolerances written straight into the caller's. A later walk may overwrite a
 * tolerance, so marked points get their 0 only after the last walk. A closed polyline holds its
 * first point twice, and both indices must end up alike.
 */
#include "cadcam/polylines/PolyLineSpikes.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"

#include <algorithm>
#include <optional>

namespace cadcam
{

namespace
{

// Compared below with lengths and cross products as they are, so it is an absolute limit that
// doesn't scale with the polyline.
template <class T>
constexpr T epsilon = GeometryConstants<T>::relativeTolerance;

/// A reversal isn't one, nor is a corner to the right.
template <class T>
bool IsSpike(const kxTPoint2d<T>& corner, const kxTPoint2d<T>& previous, const kxTPoint2d<T>& next)
{
    // Both vectors point away from the corner. Coming in along +x and leaving at 175 degrees gives
    // back at 180 and on at 175, which is 5 degrees clockwise and a spike; leaving at 185 gives
    // 355 and none.
    const kxTPoint2d<T> back = previous - corner;
    const kxTPoint2d<T> on = next - corner;
    return std::abs(CrossProduct(back, on)) > epsilon<T> && back.Length() > epsilon<T> && on.Length() > epsilon<T> &&
           GetClockwiseAngleDeg2d(back, on) < 10;
}

template <class T>
int GetSign(T value)
{
    return value > 0 ? 1 : value < 0 ? -1 : 0;
}

// Holds references to the points and to the caller's tolerances, so both must outlive it. Mark
// moves the marks out and is meant for one call.
template <class T>
class SpikeMarker
{
public:
    SpikeMarker(const kx2dPolyLine<T>& polyLine, std::vector<T>& tolerances, T tolerance)
        : m_points(polyLine.GetPoints()), m_tolerances(tolerances), m_tolerance(tolerance),
          m_isClosed(polyLine.IsClosed()), m_marks(m_points.size())
    {
    }

    std::vector<bool> Mark()
    {
        const int last = GetCount() - 1;
        for (int i = 1; i < last; ++i)
        {
            MarkSpike(i - 1, i, i, i + 1);
            if (!m_isClosed)
                continue;
            // The ends are one point.
            m_marks[0] = m_marks[last] = m_marks[0] || m_marks[last];
            // A walk may have reached just one of the two indices. The smaller tolerance wins, so
            // the tighter demand holds for both.
            m_tolerances[0] = m_tolerances[last] = std::min(m_tolerances[0], m_tolerances[last]);
        }
        if (m_isClosed)
            MarkSpike(last - 1, last, 0, 1);
        else
            m_marks[0] = m_marks[last] = true;
        for (int i = 0; i <= last; ++i)
            if (m_marks[i])
                m_tolerances[i] = 0;
        return std::move(m_marks);
    }

private:
    int GetCount() const { return static_cast<int>(m_points.size()); }

    /// The tip has two indices where a closed polyline starts and ends.
    void MarkSpike(int previous, int tipBefore, int tipAfter, int next)
    {
        const kxTPoint2d<T>& tip = m_points[tipAfter];
        if (!IsSpike(tip, m_points[previous], m_points[next]))
            return;
        // The sign tells on which side of the backward arm the other arm lies. From the forward
        // arm it is the reverse, hence -side: each walk stops where its arm bends towards the
        // other one.
        const int side = GetSign(CrossProduct(m_points[previous] - tip, m_points[next] - tip));
        const int before = WalkArm(tipBefore, -1, side);
        const int after = WalkArm(tipAfter, 1, -side);
        for (const int index : {before, after, tipBefore, tipAfter})
            m_marks[index] = true;
    }

    /// Nothing beyond the end of an open polyline.
    std::optional<int> Step(int index, int direction) const
    {
        const int count = GetCount();
        const int next = index + direction;
        if (next >= 0 && next < count)
            return next;
        if (!m_isClosed)
            return std::nullopt;
        // The last point was the first one already.
        const int wrapped = (count + next) % count;
        // With 5 points, a step forward from 4 gives 5, wraps to 0 and returns 1. A step back from
        // 0 returns 4, the same point again, which a walk passes with a bend of 0.
        return wrapped == 0 ? 1 : wrapped;
    }

    /// To where the arm bends to the given side, or leaves the band about its first edge.
    int WalkArm(int tip, int direction, int side)
    {
        std::optional<int> current = Step(tip, direction);
        if (!current)
            return tip;
        const kxTPoint2d<T> edge = (m_points[*current] - m_points[tip]).GetNormalized();
        // The count bounds the walk, as a closed polyline that stays within the band would lead
        // round for ever. In that case the tip stands for the arm's end.
        for (int steps = 0; steps < GetCount(); ++steps)
        {
            const std::optional<int> next = Step(*current, direction);
            if (!next)
                return *current;
            const kxTPoint2d<T> toNext = m_points[*next] - m_points[tip];
            const T bend = CrossProduct(m_points[*current] - m_points[tip], toNext);
            if (std::abs(bend) > epsilon<T> && GetSign(bend) == side)
                return *current;
            const T height = std::abs(CrossProduct(edge, toNext));
            if (height > 2 * m_tolerance + epsilon<T>)
                return *next;
            // Dividing by slightly more than 2 turns a height within the double band into less
            // than the tolerance: with 0.1, a height of 0.2 still passes and gives about 0.095.
            m_tolerances[*next] = height / T(2.1);
            current = next;
        }
        return tip;
    }

    // Must be declared before m_marks, which takes its size from here in the constructor.
    const std::vector<kxTPoint2d<T>>& m_points;
    std::vector<T>& m_tolerances;
    T m_tolerance;
    bool m_isClosed;
    std::vector<bool> m_marks;
};

} // namespace

template <class T>
std::vector<bool> MarkSpikes(const kx2dPolyLine<T>& polyLine, std::vector<T>& pointTolerances, T tolerance)
{
    const std::size_t count = polyLine.GetPoints().size();
    pointTolerances.assign(count, tolerance);
    if (count <= 3)
        return std::vector<bool>(count);
    return SpikeMarker<T>(polyLine, pointTolerances, tolerance).Mark();
}

template std::vector<bool> MarkSpikes(const kx2dPolyLine<float>&, std::vector<float>&, float);
template std::vector<bool> MarkSpikes(const kx2dPolyLine<double>&, std::vector<double>&, double);

} // namespace cadcam
