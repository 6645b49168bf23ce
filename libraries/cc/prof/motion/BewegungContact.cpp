#include "cc/prof/motion/Bewegung.h"

#include "cc/prof/motion/Clearance.h"
#include "cc/prof/shapes/Werkzeug.h"

#include <algorithm>

namespace prof
{

/// Finds where a moving tool first touches a simplex (a point, an edge or a triangle), by conservative advancement:
/// measure the distance between the two, advance the motion's parameter t as far as they certainly stay apart, and
/// repeat until they touch or the motion ends. No leap passes over a contact, and near one the leaps close in on it.
///
/// What makes a leap certain is a separating plane. Both bodies are convex, so the plane that touches the simplex
/// square to their shortest connection keeps them apart for as long as the tool doesn't reach it. How far the tool
/// reaches along a direction (its support function) is known in closed form at every parameter, and bounded in between.
///
/// A tool that slides along the simplex would take endless tiny leaps. Two things help there: a plane that turns with
/// the tool, and slack, which is a depth by which the tool may pass the plane unnoticed.
class Bewegung::ContactSearch
{
public:
    ContactSearch(const Bewegung& motion, const Werkzeug& tool, Simplex& simplex)
        : m_motion(motion), m_tool(tool), m_simplex(simplex)
    {
    }

    /// Whether a plane across the line between the middles of both keeps them apart. Quickly settles most of what isn't
    /// near.
    bool PassesBy(double t0, double t1) const
    {
        const double* vertices[3];
        const int count = m_simplex.GetVertices(vertices);
        const ToolPlacement& start = m_motion.m_start;
        const double t = 0.5 * (t0 + t1);
        const double height = 0.5 * (m_tool.GetBottomHeight() + m_tool.GetTopHeight());
        double between[3];
        for (int k = 0; k < 3; ++k)
        {
            double middle = 0.0;
            for (int i = 0; i < count; ++i)
                middle += vertices[i][k];
            between[k] = middle / count - start.toWorldOffset[k] - t * m_motion.m_displacement[k] -
                         height * start.toWorld[3 * k + 2];
        }
        const double length = Length(between);
        if (!(length > 0.0))
            return false;
        const Plane plane = MakePlane(LinearCombination(1.0 / length, between, 0.0, between, between));
        const double gap = GapAt(plane, t0);
        return gap > 0.0 && KeepsApart(plane, gap, leastSlack, t0, t1);
    }

    /// The advancement itself. Moves t to the first parameter of contact on the way to the limit, which may lie before
    /// it; false when there is none.
    bool FindContact(double& t, double limit) const
    {
        double slack = leastSlack;
        double stride = 0.0;
        Place place = Look(t, false);
        double lastT = t;
        double lastDistance = 0.0;
        for (int leap = 0; leap < maxLeaps; ++leap)
        {
            t = place.t;
            if (!(place.distance > touching))
                return true;
            double next = t;
            if (t == limit || KeepsApart(place.plane, place.gap, slack, next, limit))
                return false;

            // A turning tool can reach a plane that stands still long before it reaches the simplex. Where the last
            // distances promise a longer leap, and a believable one, a plane that turns is tried.
            const double certain = std::abs(next - t);
            double width = WidthToContact(std::abs(t - lastT), lastDistance, place.distance);
            lastT = t;
            lastDistance = place.distance;

            // Many leaps mean that the tool slides along the simplex. Then it is let in a little deeper, and the
            // turning plane is tried over a stride that grows while it holds.
            const bool slides = leap >= leapsBeforeSliding;
            if (slides)
            {
                slack = std::min(slackGrowth * slack, GreatestSlack());
                stride = std::max(stride, strideGrowth * certain);
                width = width > 0.0 ? std::min(width, stride) : stride;
            }
            if (width > leastGain * certain && (slides || width < believableGain * certain))
            {
                const Place ahead = Look(StepTowards(t, width, limit), slides);
                if (KeepApart(place, ahead, slack))
                {
                    place = ahead;
                    stride = strideGrowth * width;
                    continue;
                }
                stride = strideCut * width;
            }
            place = Look(next, slides);
        }
        throw DecreaseIntervalMayHelpFehler();
    }

private:
    /// What passes a flat shape by this much still touches it.
    static constexpr double leastSlack = 0.5 * touching;

    // These decide how fast the search gets on, or when it gives up. None of them makes a leap less certain.
    static constexpr int maxLeaps = 5000;
    static constexpr int maxStepsPerPlane = 50;
    static constexpr int leapsBeforeSliding = 8;
    static constexpr double slackGrowth = 4.0; ///< with each leap while sliding
    /// The stride is the width over which a turning plane is tried. It grows when the plane holds and is cut when not.
    static constexpr double strideGrowth = 2.0;
    static constexpr double strideCut = 0.25;
    /// A guessed leap is worth a try from this multiple of the certain one, and up to that.
    static constexpr double leastGain = 1.02;
    static constexpr double believableGain = 50.0;
    /// Of the distance, at most: a guess aims short of the contact, for one that ends in it proves nothing.
    static constexpr double shareKept = 0.1;
    /// The direction of a tiny distance is in doubt when its plane leaves less than this share of the distance as gap.
    /// It is then measured again from a step back.
    static constexpr double tinyDistance = 1e-4;
    static constexpr double soundGapShare = 0.99;
    static constexpr double stepBack = 1e-2;

    /// A plane of the world that has the simplex on one side and touches it.
    struct Plane
    {
        double normal[3]; ///< towards the simplex, in the tool's frame at the start
        double offset;    ///< from the tool's origin at the start
        double approach;  ///< of the origin during the whole motion
    };

    /// What is known at a parameter. Only where the two are apart do they have a direction and a plane between them.
    struct Place
    {
        double t;
        double distance;
        double direction[3]; ///< from the tool to the simplex
        Plane plane;
        double gap; ///< between the tool and the plane: the distance, as far as the direction is right
    };

    /// How far to go on from a distance that has shrunk over a width, to end a little before it is used up; 0 when it
    /// hasn't shrunk. The faster it shrinks the better the guess.
    static double WidthToContact(double lastWidth, double lastDistance, double distance)
    {
        if (!(distance < lastDistance))
            return 0.0;
        const double remainder = shareKept * distance * (distance / lastDistance);
        return lastWidth * (distance - remainder) / (lastDistance - distance);
    }

    Plane MakePlane(const double* direction) const
    {
        Plane plane;
        m_motion.m_start.DirectionToTool(direction, plane.normal);
        plane.offset = m_simplex.LowestAlong(direction) - Dot(m_motion.m_start.toWorldOffset, direction);
        plane.approach = Dot(m_motion.m_displacement, direction);
        return plane;
    }

    /// Never so much that a simplex could get through the tool.
    double GreatestSlack() const
    {
        const double thickness = std::min(m_tool.GetTopHeight() - m_tool.GetBottomHeight(), m_tool.Support(0.0, 1.0));
        return std::clamp(0.5 * thickness, leastSlack, maxSlack);
    }

    /// Of any point of the tool.
    double FastestSpeed(const TurnBounds& turn) const
    {
        return turn.speed * m_tool.GetBoundingRadius() + Length(m_motion.m_displacement);
    }

    /// In the tool's frame at t.
    void NormalAt(const Plane& plane, double t, double* normal) const
    {
        double s;
        double c;
        m_motion.TurnAt(t, s, c);
        normal[0] = plane.normal[0];
        normal[1] = c * plane.normal[1] + s * plane.normal[2];
        normal[2] = c * plane.normal[2] - s * plane.normal[1];
    }

    /// Negative when the tool reaches through the plane.
    double GapAt(const Plane& plane, double t) const
    {
        double normal[3];
        NormalAt(plane, t, normal);
        return plane.offset - t * plane.approach - m_tool.Support(normal[2], Length2d(normal));
    }

    Place Look(double t, bool slides) const
    {
        Place place;
        place.t = t;
        ToolPlacement placement;
        m_motion.FrameAt(t, placement);
        place.distance = m_simplex.DistanceToTool(placement, m_tool, place.direction);
        if (!(place.distance > touching))
            return place;
        place.plane = MakePlane(place.direction);
        place.gap = GapAt(place.plane, t);
        if (place.distance < tinyDistance && (slides || place.gap < soundGapShare * place.distance))
        {
            // Rounding spoils the direction of a tiny distance. A tool that steps back along it keeps the same nearest
            // points, now far enough apart to tell the direction.
            double origin[3];
            LinearCombination(1.0, placement.toWorldOffset, -stepBack, place.direction, origin);
            ToolPlacement back;
            back.SetRotation(placement.toTool, origin);
            double direction[3];
            if (m_simplex.DistanceToTool(back, m_tool, direction) > 0.0)
            {
                std::copy(direction, direction + 3, place.direction);
                place.plane = MakePlane(place.direction);
                place.gap = GapAt(place.plane, t);
            }
        }
        return place;
    }

    /// Whether a plane, with its gap at t, keeps the tool and the simplex apart all the way to the limit, but for the
    /// slack. Otherwise t moves on to where it may fail.
    bool KeepsApart(const Plane& plane, double gap, double slack, double& t, double limit) const
    {
        // Turning carries nothing towards a plane that is square to its axis.
        const double lever = m_tool.GetBoundingRadius() * Length2d(plane.normal + 1);
        gap += slack;
        for (int step = 0; step < maxStepsPerPlane; ++step)
        {
            const double horizon = StepTowards(t, m_motion.SteadyWidthAt(t), limit);
            const TurnBounds turn = m_motion.TurnBetween(t, horizon);
            if (!(gap > 0.5 * slack))
            {
                // No plane, but no point is faster than this either.
                if (step == 0)
                    t = StepTowards(t, slack / FastestSpeed(turn), horizon);
                return false;
            }
            // Every point of the tool moves on a line plus a circle. The width is chosen so that an unchanged gap holds
            // out.
            const double bend = turn.acceleration * lever;
            const double end = StepTowards(t, std::sqrt(4.0 * gap / bend), horizon);
            const double width = std::abs(end - t);
            const double endGap = GapAt(plane, end) + slack;
            const double share = ShareOfOpenGap(gap, endGap, 0.5 * bend * width * width);
            if (share < 1.0)
            {
                t = StepTowards(t, share * width, end);
                return false;
            }
            t = end;
            gap = endGap;
            if (t == limit)
                return true;
        }
        return false;
    }

    /// The same for a plane that turns from the direction at one place to that at another, seen from the world or from
    /// the tool. The one suits a large triangle along which the tool slides, the other a tool that pivots about a point
    /// next to the triangle.
    bool KeepApart(const Place& from, const Place& to, double slack) const
    {
        const TurnBounds turn = m_motion.TurnBetween(from.t, to.t);
        // Contact leaves no plane, but so short a way can't hide anything deep.
        if (!(to.distance > touching))
            return FastestSpeed(turn) * std::abs(to.t - from.t) <= maxSlack;
        return Dot(from.direction, to.direction) > 0.0 &&
               (KeepApartInWorld(from, to, turn, slack) || KeepApartInTool(from, to, turn, slack));
    }

    bool KeepApartInWorld(const Place& from, const Place& to, const TurnBounds& turn, double slack) const
    {
        const double width = std::abs(to.t - from.t);
        double change[3];
        LinearCombination(1.0, to.plane.normal, -1.0, from.plane.normal, change);
        const double lean = std::max(Length2d(from.plane.normal + 1), Length2d(to.plane.normal + 1));
        const double sagOfTurn = 0.5 * turn.acceleration * lean * width + turn.speed * Length2d(change + 1);
        const double sag =
            (sagOfTurn * m_tool.GetBoundingRadius() + std::abs(to.plane.approach - from.plane.approach)) * width;
        return ShareOfOpenGap(from.gap + slack, to.gap + slack, sag) >= 1.0;
    }

    /// While the direction runs along a chord the tool reaches no farther than the chord of its reaches.
    bool KeepApartInTool(const Place& from, const Place& to, const TurnBounds& turn, double slack) const
    {
        const View start(*this, from);
        const View end(*this, to);
        const double width = to.t - from.t;
        double change[3];
        LinearCombination(1.0, end.direction, -1.0, start.direction, change);
        const double lean = std::max(Length2d(start.direction + 1), Length2d(end.direction + 1));
        for (int i = 0; i < start.count; ++i)
        {
            double travel[3];
            LinearCombination(1.0, end.corners[i], -1.0, start.corners[i], travel);
            const double sag = std::abs(Dot(change, travel)) +
                               0.5 * lean * BendOfPath(turn, start.corners[i], end.corners[i]) * width * width;
            const double gap = Dot(start.direction, start.corners[i]) - start.reach;
            const double endGap = Dot(end.direction, end.corners[i]) - end.reach;
            if (ShareOfOpenGap(gap + slack, endGap + slack, sag) < 1.0)
                return false;
        }
        return true;
    }

    /// A place as the tool sees it.
    struct View : SimplexView
    {
        View(const ContactSearch& search, const Place& place) : SimplexView(search.m_simplex, search.m_motion, place.t)
        {
            search.NormalAt(place.plane, place.t, direction);
            reach = search.m_tool.Support(direction[2], Length2d(direction));
        }

        double direction[3];
        double reach; ///< of the tool along the direction
    };

    const Bewegung& m_motion;
    const Werkzeug& m_tool;
    Simplex& m_simplex;
};

int Bewegung::CheckSimplex(const Werkzeug& tool, Simplex& simplex, double* interval, double t0, double t1) const
{
    const ContactSearch search(*this, tool, simplex);
    double first = t0;
    if (search.PassesBy(t0, t1) || !search.FindContact(first, t1))
        return 0;
    // The last contact is the first one of the motion run backwards.
    double last = t1;
    if (!search.FindContact(last, first))
        last = first;
    interval[0] = first;
    interval[1] = last;
    return 2;
}

int Bewegung::CheckSimplexFlat(const Werkzeug& tool, Simplex& simplex, double* interval, double t0, double t1) const
{
    return CheckSimplex(tool, simplex, interval, t0, t1);
}

} // namespace prof
