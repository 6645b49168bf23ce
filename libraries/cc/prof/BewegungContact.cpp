#include "cc/prof/Bewegung.h"

#include "cc/prof/Simplex.h"
#include "cc/prof/Werkzeug.h"

#include <algorithm>

namespace prof
{

namespace
{

constexpr double touching = 1e-9;

} // namespace

/// Looks for contacts by separating planes. The plane between tool and simplex, square to their shortest connection,
/// keeps them apart for as long as the tool doesn't reach it. How far the tool reaches along a direction is known in
/// closed form at every parameter, and bounded in between. So the search leaps from plane to plane and never over a
/// contact.
class Bewegung::ContactSearch
{
public:
    ContactSearch(const Bewegung& motion, const Werkzeug& tool, Simplex& simplex)
        : m_motion(motion), m_tool(tool), m_simplex(simplex), m_swing(motion.m_spin * tool.GetBoundingRadius()),
          m_bend(motion.m_spin * m_swing), m_speed(m_swing + Length(motion.m_displacement))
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
        LinearCombination(1.0 / length, between, 0.0, between, between);
        return KeepsApart(between, touching, t0, t1);
    }

    /// Moves t to the first parameter of contact on the way to the limit; false when there is none.
    bool FindContact(double& t, double limit) const
    {
        constexpr int maxLeaps = 10000;
        constexpr double maxSlack = 2e-7;
        const double sense = limit > t ? 1.0 : -1.0;
        double slack = touching;
        double stride = 0.0;
        Place place = Look(t);
        for (int leap = 0; leap < maxLeaps; ++leap)
        {
            t = place.t;
            if (!(place.distance > touching))
                return true;
            if (t == limit)
                return false;
            double next = t;
            if (KeepsApart(place.direction, slack, next, limit))
                return false;

            // Many short leaps mean that the tool slides along the simplex. Then a plane that turns with them lasts
            // longer, and the tool is let in a little deeper.
            if (leap >= 8)
            {
                slack = std::min(2.0 * slack, maxSlack);
                stride = std::max(stride, 2.0 * std::abs(next - t));
                const Place ahead = Look(stride < std::abs(limit - t) ? t + sense * stride : limit);
                if (ahead.distance > touching && KeepApart(place, ahead, slack))
                {
                    place = ahead;
                    stride *= 2.0;
                    continue;
                }
                stride *= 0.25;
            }
            place = Look(next);
        }
        // An unfinished search must not hide a contact.
        return true;
    }

private:
    /// The distance at a parameter and the direction from the tool to the simplex.
    struct Place
    {
        double t;
        double distance;
        double direction[3];
    };

    Place Look(double t) const
    {
        Place place;
        place.t = t;
        ToolPlacement placement;
        m_motion.FrameAt(t, placement);
        place.distance = m_simplex.DistanceToTool(placement, m_tool, place.direction);
        if (place.distance > touching && place.distance < 1e-4)
        {
            // Rounding spoils the direction of a tiny distance. A tool that steps back along it keeps the same nearest
            // points, now far enough apart to tell the direction.
            double origin[3];
            LinearCombination(1.0, placement.toWorldOffset, -1e-2, place.direction, origin);
            ToolPlacement back;
            back.SetRotation(placement.toTool, origin);
            m_simplex.DistanceToTool(back, m_tool, place.direction);
        }
        return place;
    }

    /// Width of the gap between the tool and the simplex along a direction; negative when no plane square to it parts
    /// them.
    double GapAlong(const double* direction, double t) const
    {
        double local[3];
        m_motion.m_start.DirectionToTool(direction, local);
        double s;
        double c;
        m_motion.TurnAt(t, s, c);
        const double reach =
            Dot(m_motion.m_start.toWorldOffset, direction) + t * Dot(m_motion.m_displacement, direction) +
            m_tool.Support(c * local[2] - s * local[1], std::hypot(local[0], c * local[1] + s * local[2]));
        return m_simplex.LowestAlong(direction) - reach;
    }

    /// Whether a plane square to the direction keeps the tool and the simplex apart all the way to the limit, but for
    /// the slack. Otherwise t moves on to where it may fail.
    bool KeepsApart(const double* direction, double slack, double& t, double limit) const
    {
        const double sense = limit > t ? 1.0 : -1.0;
        double gap = GapAlong(direction, t) + slack;
        for (int step = 0; step < 50; ++step)
        {
            const double left = std::abs(limit - t);
            if (!(gap > 0.5 * slack))
            {
                // No plane, but no point moves faster than m_speed either.
                const double width = 0.5 * slack / m_speed;
                t = width < left ? t + sense * width : limit;
                return false;
            }
            // Every point of the tool moves on a line plus a circle, so over a width w the gap stays above its chord
            // less m_bend w^2 / 8. The width is chosen so that an unchanged gap holds out.
            const double width = std::min(left, std::sqrt(4.0 * gap / m_bend));
            const double end = width < left ? t + sense * width : limit;
            const double endGap = GapAlong(direction, end) + slack;
            const double share = ShareBelowChord(gap, endGap, 0.5 * m_bend * width * width);
            if (share < 1.0)
            {
                t += sense * share * width;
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
        return Dot(from.direction, to.direction) > 0.0 &&
               (KeepApartInWorld(from, to, slack) || KeepApartInTool(from, to, slack));
    }

    bool KeepApartInWorld(const Place& from, const Place& to, double slack) const
    {
        const double width = std::abs(to.t - from.t);
        double turn[3];
        LinearCombination(1.0, to.direction, -1.0, from.direction, turn);
        const double sag =
            (0.5 * m_bend * width + m_swing * Length(turn) + std::abs(Dot(m_motion.m_displacement, turn))) * width;
        return ShareBelowChord(GapAlong(from.direction, from.t) + slack, GapAlong(to.direction, to.t) + slack, sag) >=
               1.0;
    }

    /// While the direction runs along a chord the tool reaches no farther than the chord of its reaches.
    bool KeepApartInTool(const Place& from, const Place& to, double slack) const
    {
        const View start(*this, from);
        const View end(*this, to);
        const double width = to.t - from.t;
        double turn[3];
        LinearCombination(1.0, end.direction, -1.0, start.direction, turn);
        for (int i = 0; i < start.count; ++i)
        {
            double travel[3];
            LinearCombination(1.0, end.vertices[i], -1.0, start.vertices[i], travel);
            const double farthest = std::max(Length(start.vertices[i]), Length(end.vertices[i]));
            const double sag = std::abs(Dot(turn, travel)) + 0.5 * m_motion.BendAt(farthest) * width * width;
            const double gap = Dot(start.direction, start.vertices[i]) - start.reach;
            const double endGap = Dot(end.direction, end.vertices[i]) - end.reach;
            if (ShareBelowChord(gap + slack, endGap + slack, sag) < 1.0)
                return false;
        }
        return true;
    }

    /// A place as the tool sees it.
    struct View
    {
        View(const ContactSearch& search, const Place& place)
        {
            ToolPlacement placement;
            search.m_motion.FrameAt(place.t, placement);
            placement.DirectionToTool(place.direction, direction);
            reach = search.m_tool.Support(direction[2], Length2d(direction));
            const double* corners[3];
            count = search.m_simplex.GetVertices(corners);
            for (int i = 0; i < count; ++i)
                placement.PointToTool(corners[i], vertices[i]);
        }

        double direction[3];
        double reach; ///< of the tool along the direction
        int count;
        double vertices[3][3];
    };

    /// The first share s of the way from one gap to another at which gap + s (end - gap) - s (1 - s) sag isn't
    /// positive; 1 when there is none.
    static double ShareBelowChord(double gap, double endGap, double sag)
    {
        const double fall = gap - endGap + sag;
        const double discriminant = fall * fall - 4.0 * sag * gap;
        if (!(gap > 0.0))
            return 0.0;
        if (!(fall > 0.0 && discriminant >= 0.0))
            return 1.0;
        return std::min(1.0, 2.0 * gap / (fall + std::sqrt(discriminant)));
    }

    const Bewegung& m_motion;
    const Werkzeug& m_tool;
    Simplex& m_simplex;
    double m_swing; ///< the fastest that a point of the tool moves by turning
    double m_bend;  ///< and how much its velocity changes
    double m_speed;
};

int Bewegung::CheckSimplex(const Werkzeug& tool, Simplex& simplex, double* interval, double t0, double t1) const
{
    const ContactSearch search(*this, tool, simplex);
    double first = t0;
    if (search.PassesBy(t0, t1) || !search.FindContact(first, t1))
        return 0;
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
