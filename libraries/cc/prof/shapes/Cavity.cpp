#include "cc/prof/shapes/Cavity.h"

#include "cc/prof/shapes/Werkzeug.h"

namespace prof
{

/// The simplex at both ends of a step.
struct Cavity::Step
{
    Step(const SimplexView& start, const SimplexView& end, const TurnBounds& bounds, double width)
        : from(start), to(end), turn(bounds), halfSquaredWidth(0.5 * width * width)
    {
        for (int i = 0; i < from.count; ++i)
            sags[i] = SagOfPath(from.corners[i], to.corners[i]);
    }

    double SagOfPath(const double* start, const double* end) const
    {
        return BendOfPath(turn, start, end) * halfSquaredWidth;
    }

    /// For which share a vertex stays above a height, or with a negative sense below it.
    double ShareBeyond(int vertex, double height, double sense) const
    {
        return ShareOfOpenGap(sense * (from.corners[vertex][2] - height), sense * (to.corners[vertex][2] - height),
                              sags[vertex]);
    }

    /// For which share a vertex stays within a cone that has a radius at a height and widens by a slope.
    double ShareWithinCone(int vertex, double height, double radius, double slope) const
    {
        const auto gapOf = [&](const double* point) { return radius + slope * (point[2] - height) - Length2d(point); };
        return ShareOfOpenGap(gapOf(from.corners[vertex]), gapOf(to.corners[vertex]),
                              sags[vertex] * (1.0 + std::abs(slope)));
    }

    /// For which share the line through two vertices passes through an opening.
    ///
    /// The line through the point p with the direction d meets the plane z = 0 at (p d_z - d p_z) / d_z. So the gap
    /// radius |d_z| - |p d_z - d p_z| has the right sign, and unlike that place it stays smooth when the line comes to
    /// lie flat.
    double ShareThroughOpening(int first, int second, double height, double radius) const
    {
        // Of the edge's points the one nearest to the middle of the opening has the shortest lever.
        const double* start = from.corners[first];
        const double toMiddle[3] = {-start[0], -start[1], height - start[2]};
        double d[2][3];
        LinearCombination(1.0, from.corners[second], -1.0, start, d[0]);
        LinearCombination(1.0, to.corners[second], -1.0, to.corners[first], d[1]);
        const double along = Dot(toMiddle, d[0]) / Dot(d[0], d[0]);
        double p[2][3];
        LinearCombination(1.0, start, along, d[0], p[0]);
        LinearCombination(1.0, to.corners[first], along, d[1], p[1]);
        const double pointSag = SagOfPath(p[0], p[1]);
        const double directionSag = turn.acceleration * Length2d(d[0] + 1) * halfSquaredWidth;

        const double sense = d[0][2] < 0.0 ? -1.0 : 1.0;
        double gaps[2];
        for (int end = 0; end < 2; ++end)
        {
            p[end][2] -= height;
            double moment[2];
            LinearCombination2d(d[end][2], p[end], -p[end][2], d[end], moment);
            gaps[end] = radius * sense * d[end][2] - Length2d(moment);
        }
        double shift[3];
        double swing[3];
        LinearCombination(1.0, p[1], -1.0, p[0], shift);
        LinearCombination(1.0, d[1], -1.0, d[0], swing);
        const double lever = std::sqrt(std::max(Dot(p[0], p[0]), Dot(p[1], p[1]))) + 0.25 * pointSag;
        const double sag = Length(shift) * Length(swing) + pointSag * Length(d[0]) + (lever + radius) * directionSag;
        return ShareOfOpenGap(gaps[0], gaps[1], sag);
    }

    const SimplexView& from;
    const SimplexView& to;
    TurnBounds turn;
    double halfSquaredWidth;
    double sags[3]; ///< of the vertices' paths from their chords
};

Cavity::Cavity(const Werkzeug& shape, double slack) : m_shape(shape), m_slack(slack)
{
    // However thin a tool is, the slack leaves something of it.
    const double height = shape.GetTopHeight() - shape.GetBottomHeight();
    const double inset = slack * height / (height + 4.0 * slack);
    m_bottom = shape.GetBottomHeight() + inset;
    m_top = shape.GetTopHeight() - inset;
}

double Cavity::RadiusAt(double z) const
{
    return m_shape.RadiusAtHeight(z) + m_slack;
}

bool Cavity::Encloses(const SimplexView& view) const
{
    for (int i = 0; i < view.count; ++i)
    {
        const double* corner = view.corners[i];
        if (corner[2] >= m_bottom && corner[2] <= m_top && !(Length2d(corner) <= RadiusAt(corner[2])))
            return false;
        for (int k = 0; k < i; ++k)
        {
            const double* other = view.corners[k];
            for (const double height : {m_bottom, m_top})
            {
                if ((corner[2] - height) * (other[2] - height) >= 0.0)
                    continue;
                const double share = (height - corner[2]) / (other[2] - corner[2]);
                double passage[2];
                if (!(Length2d(LinearCombination2d(1.0 - share, corner, share, other, passage)) <= RadiusAt(height)))
                    return false;
            }
        }
    }
    return true;
}

/// The steps are sure of a slightly roomier cavity. They close in on its wall, and so come to leave this one.
bool Cavity::FindExit(const Simplex& simplex, const Motion& motion, double& t, double limit) const
{
    constexpr int maxSteps = 20000;
    constexpr int stepsBeforeSliding = 16;
    double slack = 4.0 * m_slack;
    double width = std::abs(limit - t);
    SimplexView here(simplex, motion, t);
    for (int step = 0; step < maxSteps; ++step)
    {
        if (!Encloses(here))
            return true;
        if (t == limit)
            return false;
        if (step >= stepsBeforeSliding)
            slack = std::max(slack, std::min(2.0 * slack, maxSlack));

        const double end = StepTowards(t, width, limit);
        width = std::abs(end - t);
        const SimplexView there(simplex, motion, end);
        const double share = Cavity(m_shape, slack).ShareEnclosed({here, there, motion.TurnBetween(t, end), width});
        if (share < 1.0)
        {
            t = StepTowards(t, share * width, end);
            here = SimplexView(simplex, motion, t);
            width *= std::clamp(share, 1.0 / 32.0, 0.7);
        }
        else
        {
            t = end;
            here = there;
            width *= 2.0;
        }
    }
    throw DecreaseIntervalMayHelpFehler();
}

double Cavity::ShareEnclosed(const Step& step) const
{
    double share = 1.0;
    for (int i = 0; i < step.from.count; ++i)
    {
        share = std::min(share, ShareOfVertex(step, i));
        for (int k = 0; k < i; ++k)
            share = std::min({share, ShareOfEdge(step, i, k, m_bottom), ShareOfEdge(step, i, k, m_top)});
    }
    return share;
}

/// A vertex stays beyond an opening, or within the wall.
double Cavity::ShareOfVertex(const Step& step, int vertex) const
{
    const double beyond = std::max(step.ShareBeyond(vertex, m_bottom, -1.0), step.ShareBeyond(vertex, m_top, 1.0));
    if (beyond >= 1.0)
        return 1.0;

    // The cavity is convex, so it holds the cone between its circles at the lowest and highest place of the path.
    const auto [low, high] = std::minmax(step.from.corners[vertex][2], step.to.corners[vertex][2]);
    const double lowest = std::clamp(low - 0.25 * step.sags[vertex], m_bottom, m_top);
    const double highest = std::clamp(high + 0.25 * step.sags[vertex], m_bottom, m_top);
    const double radius = RadiusAt(lowest);
    const double slope = highest > lowest ? (RadiusAt(highest) - radius) / (highest - lowest) : 0.0;
    return std::max(beyond, step.ShareWithinCone(vertex, lowest, radius, slope));
}

/// An edge stays on one side of the opening's plane, or as near to the axis as its rim, or it passes through.
double Cavity::ShareOfEdge(const Step& step, int first, int second, double height) const
{
    const double side = step.from.corners[first][2] > height ? 1.0 : -1.0;
    double share = std::min(step.ShareBeyond(first, height, side), step.ShareBeyond(second, height, side));
    if (share >= 1.0)
        return 1.0;
    const double radius = RadiusAt(height);
    share = std::max(share, std::min(step.ShareWithinCone(first, height, radius, 0.0),
                                     step.ShareWithinCone(second, height, radius, 0.0)));
    if (share >= 1.0)
        return 1.0;
    return std::max(share, step.ShareThroughOpening(first, second, height, radius));
}

} // namespace prof
