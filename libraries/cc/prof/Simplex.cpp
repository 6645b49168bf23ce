#include "cc/prof/Simplex.h"

#include "cc/prof/HohlWerkzeug.h"
#include "cc/prof/Motion.h"
#include "cc/prof/ToolPlacement.h"

#include <algorithm>

namespace prof
{

double Simplex::LowestAlong(const double* direction) const
{
    const double* vertices[3];
    const int count = GetVertices(vertices);
    double lowest = Dot(vertices[0], direction);
    for (int i = 1; i < count; ++i)
        lowest = std::min(lowest, Dot(vertices[i], direction));
    return lowest;
}

namespace
{

constexpr double touching = 1e-9;

/// The corners of a simplex in the tool's frame, at one parameter of a motion.
struct View
{
    double t;
    int count;
    double points[3][3];
};

View Look(const Simplex& simplex, const Motion& motion, double t)
{
    ToolPlacement placement;
    motion.FrameAt(t, placement);
    const double* vertices[3];
    View view;
    view.t = t;
    view.count = simplex.GetVertices(vertices);
    for (int i = 0; i < view.count; ++i)
        placement.PointToTool(vertices[i], view.points[i]);
    return view;
}

/// The cavity of a hollow tool: an inner shape, open at its bottom and top.
class Cavity
{
public:
    explicit Cavity(const HohlWerkzeugTeil& part)
        : m_shape(part.GetShape()), m_bottom(part.GetBottomHeight()), m_top(part.GetTopHeight())
    {
    }

    /// Whether what lies at the cavity's heights of the convex hull of some points lies within the cavity, and stays
    /// there when every point moves by the margin.
    bool Encloses(const double (*points)[3], int count, double margin) const
    {
        // The hull cut at both heights has its corners among the points and on the connections of two of them.
        const double cuts[2] = {m_bottom - margin, m_top + margin};
        for (int i = 0; i < count; ++i)
        {
            const double z = points[i][2];
            if (z >= cuts[0] && z <= cuts[1] && !Fits(z, Length2d(points[i]), margin))
                return false;
            for (int k = 0; k < i; ++k)
            {
                for (const double cut : cuts)
                {
                    if ((z - cut) * (points[k][2] - cut) >= 0.0)
                        continue;
                    const double share = (cut - z) / (points[k][2] - z);
                    double crossing[2];
                    LinearCombination2d(1.0 - share, points[i], share, points[k], crossing);
                    if (!Fits(cut, Length2d(crossing), margin))
                        return false;
                }
            }
        }
        return true;
    }

private:
    bool Fits(double z, double r, double margin) const
    {
        const double below = m_shape.RadiusAtHeight(std::clamp(z - margin, m_bottom, m_top));
        const double above = margin > 0.0 ? m_shape.RadiusAtHeight(std::clamp(z + margin, m_bottom, m_top)) : below;
        return r + margin <= std::min(below, above) + touching;
    }

    const Werkzeug& m_shape;
    double m_bottom;
    double m_top;
};

/// Looks for contacts of a simplex with the material around a cavity.
class MaterialSearch
{
public:
    MaterialSearch(const HohlWerkzeugTeil& outer, const HohlWerkzeugTeil& inner, const Motion& motion, Simplex& simplex)
        : m_outer(outer), m_cavity(inner), m_motion(motion), m_simplex(simplex)
    {
    }

    bool TouchesMaterial(double t) const
    {
        const View view = Look(m_simplex, m_motion, t);
        return !m_cavity.Encloses(view.points, view.count, 0.0) &&
               m_outer.DistanceAt(t, m_motion, m_simplex) <= touching;
    }

    /// Moves t to the first contact with material on the way to the limit; false when there is none.
    bool FindContact(double& t, double limit) const
    {
        constexpr int maxVisits = 1000;
        for (int visit = 0; visit < maxVisits; ++visit)
        {
            double contact[2];
            if (m_outer.ContactInterval(m_motion, m_simplex, contact, std::min(t, limit), std::max(t, limit)) == 0)
                return false;
            t = contact[t > limit];
            if (TouchesMaterial(t))
                return true;
            if (t == limit || FollowsCavity(t, limit))
                return false;
            if (TouchesMaterial(t))
                return true;
        }
        // An unfinished search must not hide a contact.
        return true;
    }

private:
    /// Moves t on for as long as the simplex certainly stays within the cavity or beyond its openings. True when that
    /// lasts to the limit; otherwise t ends a little after it.
    bool FollowsCavity(double& t, double limit) const
    {
        constexpr double shortestStride = 1e-7;
        View here = Look(m_simplex, m_motion, t);
        double stride = std::abs(limit - t);
        while (true)
        {
            const double left = std::abs(limit - t);
            const View there = Look(m_simplex, m_motion, stride < left ? t + (limit > t ? stride : -stride) : limit);
            const bool enclosed = StaysEnclosed(here, there);
            if (!enclosed && stride > shortestStride)
            {
                stride *= 0.5;
                continue;
            }
            t = there.t;
            if (!enclosed)
                return false;
            if (t == limit)
                return true;
            here = there;
            stride *= 2.0;
        }
    }

    /// Between two parameters every corner keeps near its chord, so the simplex keeps within the hull of both views.
    bool StaysEnclosed(const View& from, const View& to) const
    {
        double points[6][3];
        double farthest = 0.0;
        for (int i = 0; i < from.count; ++i)
        {
            std::copy(from.points[i], from.points[i] + 3, points[i]);
            std::copy(to.points[i], to.points[i] + 3, points[from.count + i]);
            farthest = std::max({farthest, Length(from.points[i]), Length(to.points[i])});
        }
        const double width = std::abs(to.t - from.t);
        const double sag = m_motion.BendAt(farthest) * width * width / 8.0;
        return m_cavity.Encloses(points, 2 * from.count, sag);
    }

    const HohlWerkzeugTeil& m_outer;
    Cavity m_cavity;
    const Motion& m_motion;
    Simplex& m_simplex;
};

} // namespace

int Simplex::SideOfPart(const HohlWerkzeugTeil& inner, const Motion& motion, double t)
{
    if (inner.DistanceAt(t, motion, *this) > 0.0)
        return -1;
    const View view = Look(*this, motion, t);
    return Cavity(inner).Encloses(view.points, view.count, 0.0) ? 1 : 0;
}

bool Simplex::FindHollowContact(const HohlWerkzeugTeil& outer, const HohlWerkzeugTeil& inner, const Motion& motion,
                                double* interval, double t0, double t1)
{
    const MaterialSearch search(outer, inner, motion, *this);
    interval[0] = t0;
    if (!search.FindContact(interval[0], t1))
        return false;
    interval[1] = t1;
    if (interval[0] < t1 && !search.FindContact(interval[1], interval[0]))
        interval[1] = interval[0];
    return true;
}

int Simplex::HollowToolIntervals(const HohlWerkzeugTeil& outer, const HohlWerkzeugTeil& inner, const Motion& motion,
                                 int capacity, double* starts, double* ends, double t0, double t1)
{
    double hull[2];
    if (!FindHollowContact(outer, inner, motion, hull, t0, t1))
        return 0;
    const auto [first, last] = hull;
    const MaterialSearch search(outer, inner, motion, *this);

    // Stretches without contact between the two are told apart when they are longer than a sample.
    constexpr int samples = 32;
    int count = 0;
    starts[0] = first;
    for (int i = 1; i < samples; ++i)
    {
        const double t = first + (last - first) * i / samples;
        if (t <= starts[count] || search.TouchesMaterial(t))
            continue;
        if (count + 1 == capacity)
        {
            ends[count] = last;
            return -capacity;
        }
        double end = t;
        double start = t;
        search.FindContact(end, starts[count]);
        search.FindContact(start, last);
        ends[count] = end;
        starts[++count] = start;
    }
    ends[count] = last;
    return count + 1;
}

} // namespace prof
