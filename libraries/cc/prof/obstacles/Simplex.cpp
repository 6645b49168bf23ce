#include "cc/prof/obstacles/Simplex.h"

#include "cc/prof/shapes/Cavity.h"
#include "cc/prof/shapes/HohlWerkzeug.h"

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

/// Looks for contacts of a simplex with the material around a cavity. What a simplex has at the tool's heights is
/// connected, so it meets the material when it meets the outer shape and doesn't keep within the cavity.
class MaterialSearch
{
public:
    MaterialSearch(const HohlWerkzeugTeil& outer, const HohlWerkzeugTeil& inner, const Motion& motion, Simplex& simplex)
        : m_outer(outer), m_cavity(inner.GetShape()), m_motion(motion), m_simplex(simplex)
    {
    }

    bool TouchesMaterial(double t) const
    {
        return !m_cavity.Encloses(SimplexView(m_simplex, m_motion, t)) && TouchesOuter(t);
    }

    /// Moves t to the first contact with material on the way to the limit; false when there is none. The caller may
    /// know that the simplex meets the outer shape at t.
    bool FindContact(double& t, double limit, bool touchesOuter) const
    {
        constexpr int maxVisits = 100;
        for (int visit = 0; visit < maxVisits; ++visit)
        {
            const double arrival = t;
            if (!m_cavity.FindExit(m_simplex, m_motion, t, limit))
                return false;
            if ((touchesOuter && t == arrival) || TouchesOuter(t))
                return true;
            double contact[2];
            if (m_outer.ContactInterval(m_motion, m_simplex, contact, std::min(t, limit), std::max(t, limit)) == 0)
                return false;
            t = contact[t > limit];
            touchesOuter = true;
        }
        throw DecreaseIntervalMayHelpFehler();
    }

private:
    bool TouchesOuter(double t) const { return m_outer.DistanceAt(t, m_motion, m_simplex) <= touching; }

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
    return Cavity(inner.GetShape()).Encloses(SimplexView(*this, motion, t)) ? 1 : 0;
}

bool Simplex::FindHollowContact(const HohlWerkzeugTeil& outer, const HohlWerkzeugTeil& inner, const Motion& motion,
                                double* interval, double t0, double t1)
{
    if (outer.ContactInterval(motion, *this, interval, t0, t1) == 0)
        return false;
    const MaterialSearch search(outer, inner, motion, *this);
    if (!search.FindContact(interval[0], interval[1], true))
        return false;
    if (!search.FindContact(interval[1], interval[0], true))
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
        ends[count] = search.FindContact(end, starts[count], false) ? end : starts[count];
        starts[++count] = search.FindContact(start, last, false) ? start : last;
    }
    ends[count] = last;
    return count + 1;
}

} // namespace prof
