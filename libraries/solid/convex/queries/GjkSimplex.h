#pragma once

#include "solid/convex/shapes/DT_Convex.h"

namespace convex
{

/// How close two convexes of this size must come to touch.
double GetTouchingDistance(const DT_Convex& a, const DT_Convex& b);

/// What a search has to find out about the distance of two cores, and so when it may stop.
struct GjkGoal
{
    double apart;     ///< stop when they are proven to be farther apart than this
    double together;  ///< stop when they are known to be at most this far apart
    double precision; ///< stop when the distance beyond the offset is proven to this part of itself
    double offset = 0;
};

/// The distance of two convexes by GJK (Gilbert, Johnson and Keerthi).
///
/// It works on their Minkowski difference: the set of all vectors from a point of b to a point of a, which is convex
/// itself. The shortest of these vectors is their distance, and they meet when the set holds the origin. The set is
/// never built. All that is needed is its support point, the farthest one in a direction, and that is a's farthest
/// point less b's farthest the other way.
///
/// A simplex of one to four such points (a point, a segment, a triangle, a tetrahedron) walks towards the origin: each
/// step takes the support point in the direction of the origin, and drops the corners that the nearest point of the
/// simplex doesn't need. That nearest point bounds the distance from above, the support point from below.
///
/// A direction is never normalised: the closest point is direction * offset / direction². So nothing
/// waits for a division, and directions stay exact where the distance is next to nothing.
class GjkSimplex
{
public:
    enum class Outcome
    {
        Apart,    ///< farther apart than the goal's limit
        Together, ///< as close as the goal asks
        Measured, ///< neither: Distance() is exact enough
        Stalled   ///< rounding ended the search within a hair of where it was going
    };

    /// Whether a plane across the direction keeps the cores farther apart than the limit.
    static bool IsApart(const DT_Convex& a, const DT_Convex& b, double limit, const Vector& direction);

    /// Looks at the cores alone. The guess, a direction from b to a, is where the search begins (the centres
    /// decide when it is zero). It comes back as the last one tried.
    Outcome Search(const DT_Convex& a, const DT_Convex& b, const GjkGoal& goal, Vector& guess);

    /// 0 when the simplex encloses the origin.
    double Distance() const { return m_enclosed ? 0 : std::sqrt(m_distance2); }
    /// How far the nearest vector of the difference reaches along the last direction tried.
    double Reach() const { return m_reach; }
    double TouchingDistance() const { return m_touching; }
    /// The point of a's core, seen from a's centre, whose partner on b is Closest() away.
    Vector PointOfA() const;
    /// From the partner on b to the point of a.
    Vector Closest() const
    {
        return m_distance2 > 0 && !m_enclosed ? m_direction * (m_offset / Dot(m_direction, m_direction)) : Vector();
    }

private:
    /// The part of the simplex closest to the origin: the newest corner and up to two others.
    struct Face
    {
        Vector direction;
        double offset;
        int others;
        int first;
        int second;
    };

    Face CornerFace(const Vector& newest) const;
    Face EdgeFace(int first, const Vector& newest) const;
    Face TriangleFace(int first, int second, const Vector& newest, const Vector& toFirst, const Vector& toSecond,
                      const Vector& normal) const;
    bool FindFace(const Vector& newest, Face& face) const;

    Vector m_vertex[4];
    Vector m_pointA[4];
    int m_count;
    bool m_enclosed;
    Vector m_direction;
    double m_offset;
    double m_distance2;
    double m_reach;
    double m_touching;
};

} // namespace convex
