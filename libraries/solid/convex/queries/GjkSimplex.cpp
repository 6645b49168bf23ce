/*
 * Runs GJK on the Minkowski difference of two convex cores, whose distance from the origin is the
 * distance between the cores. Search adds one support point at a time, FindFace picks the part of
 * the simplex nearest to the origin, and that part's direction leads to the next point. The
 * corners Search leaves behind are what PointOfA reads, so it must run afterwards. IsApart needs
 * no simplex and tests a single direction.
 */
#include "solid/convex/queries/GjkSimplex.h"

#include "solid/convex/DT_Settings.h"

#include <limits>

namespace convex
{

[[gnu::always_inline]] inline GjkSimplex::Face GjkSimplex::CornerFace(const Vector& newest) const
{
    // In every face, offset / |direction| is the distance, so no root is needed. For a corner at
    // (0, 3, 4) the offset is 25 and the squared distance 25 * 25 / 25 = 25.
    return {newest, Dot(newest, newest), 0, 0, 0};
}

[[gnu::always_inline]] inline GjkSimplex::Face GjkSimplex::EdgeFace(int first, const Vector& newest) const
{
    const Vector edge = m_vertex[first] - newest;
    // Unless the edge leads towards the origin, the corner itself is nearest. An edge of no length
    // ends up here too.
    if (!(Dot(newest, edge) < 0))
        return CornerFace(newest);
    // This is the part of newest perpendicular to the edge, times the edge's squared length. From
    // (1, 1, 0) to (-1, 1, 0) it is (0, 4, 0) with offset 4, so the squared distance is 16 / 16 =
    // 1.
    const Vector direction = Cross(edge, Cross(newest, edge));
    return {direction, Dot(direction, newest), 1, first, 0};
}

/// The newest corner is nearer to the origin than the plane of the others, so the closest point never
/// lies on a face without it.
[[gnu::always_inline]] inline GjkSimplex::Face GjkSimplex::TriangleFace(int first, int second, const Vector& newest,
                                                                        const Vector& toFirst, const Vector& toSecond,
                                                                        const Vector& normal) const
{
    // The weights are barycentric, times the squared length of the normal. Both positive means
    // that the foot of the origin lies inside the two edges at the newest corner.
    const Vector inPlane = Cross(newest, normal);
    const double weightOfFirst = Dot(toSecond, inPlane);
    const double weightOfSecond = -Dot(toFirst, inPlane);
    if (weightOfFirst > 0 && weightOfSecond > 0)
    {
        const double offset = Dot(normal, newest);
        // Turned so that the offset is never negative, which the comparisons in FindFace and
        // Search depend on.
        return {offset < 0 ? -normal : normal, std::abs(offset), 2, first, second};
    }
    // A weight that isn't positive puts the foot beyond the edge to the other corner. If both
    // fail, the second edge is taken only if it leads towards the origin; EdgeFace falls back to
    // the corner.
    const bool besideSecond = !(weightOfFirst > 0) && (weightOfSecond > 0 || Dot(newest, toSecond) < 0);
    return EdgeFace(besideSecond ? second : first, newest);
}

/// False when the simplex encloses the origin.
[[gnu::always_inline]] inline bool GjkSimplex::FindFace(const Vector& newest, Face& face) const
{
    if (m_count == 0)
    {
        face = CornerFace(newest);
        return true;
    }
    if (m_count == 1)
    {
        face = EdgeFace(0, newest);
        return true;
    }
    const Vector edge0 = m_vertex[0] - newest;
    const Vector edge1 = m_vertex[1] - newest;
    const Vector normal01 = Cross(edge0, edge1);
    if (m_count == 2)
    {
        face = TriangleFace(0, 1, newest, edge0, edge1, normal01);
        return true;
    }
    const Vector edge2 = m_vertex[2] - newest;
    const Vector normal12 = Cross(edge1, edge2);
    const Vector normal20 = Cross(edge2, edge0);
    // The weights of the old corners, were the origin enclosed: positive and at most the volume together.
    // A flat simplex encloses nothing.
    const double volume = Dot(normal01, edge2);
    const double sign = std::copysign(1.0, -volume);
    // Named after the opposite face: weight01 belongs to corner 2. With newest (-1, -1, -1) and
    // edges of 4 along the axes, the volume is 64 and each weight 16; their sum of 48 leaves 16
    // for the newest corner, so the origin is enclosed.
    const double weight01 = sign * Dot(normal01, newest);
    const double weight12 = sign * Dot(normal12, newest);
    const double weight20 = sign * Dot(normal20, newest);
    bool beyond01 = !(weight01 > 0);
    bool beyond12 = !(weight12 > 0);
    bool beyond20 = !(weight20 > 0);
    if (!(beyond01 || beyond12 || beyond20))
    {
        if (weight01 + weight12 + weight20 <= std::abs(volume))
            return false;
        // The weights contradict each other, as in a flat simplex, so none of the three faces can
        // be ruled out.
        beyond01 = beyond12 = beyond20 = true;
    }

    // Stands for "none yet". Every face has a point as near as the newest corner, which belongs to all of them.
    face = {{}, 1, 0, 0, 0};
    // Compares squared distances multiplied out instead of divided. The starting face has a zero
    // direction, so it loses to the first face that has a direction.
    const auto consider = [&face](const Face& other)
    {
        // Where the origin lies on an edge, the direction is 0 as well.
        if (other.offset * other.offset * Dot(face.direction, face.direction) <
                face.offset * face.offset * Dot(other.direction, other.direction) ||
            !(other.offset > 0))
            face = other;
    };
    if (beyond01)
        consider(TriangleFace(0, 1, newest, edge0, edge1, normal01));
    if (beyond12)
        consider(TriangleFace(1, 2, newest, edge1, edge2, normal12));
    // The normal must be Cross(edge0, edge2), hence the minus; the other sign would turn both
    // weights around.
    if (beyond20)
        consider(TriangleFace(0, 2, newest, edge0, edge2, -normal20));
    return true;
}

double GetTouchingDistance(const DT_Convex& a, const DT_Convex& b)
{
    // Tolerance is a squared relative distance: 1e-16 with sizes 2 and 3 would give 5e-8.
    return std::sqrt(Tolerance.load(std::memory_order_relaxed)) * (a.size + b.size);
}

bool GjkSimplex::IsApart(const DT_Convex& a, const DT_Convex& b, double limit, const Vector& direction)
{
    std::uint32_t hintA = 0;
    std::uint32_t hintB = 0;
    const Vector nearest = CoreSupport(a, -direction, hintA) - CoreSupport(b, direction, hintB) + (a.centre - b.centre);
    const double reach = Dot(direction, nearest);
    const double apart = limit + GetTouchingDistance(a, b);
    // True proves a gap wider than the limit, false proves nothing. The sign is tested first
    // because squaring loses it, and a zero direction gives false.
    return reach > 0 && reach * reach > apart * apart * Dot(direction, direction);
}

GjkSimplex::Outcome GjkSimplex::Search(const DT_Convex& a, const DT_Convex& b, const GjkGoal& goal, Vector& guess)
{
    constexpr int iterationLimit = 100;
    const Vector betweenCentres = a.centre - b.centre;
    std::uint32_t hintA = 0;
    std::uint32_t hintB = 0;
    int stalls = 0;
    m_touching = GetTouchingDistance(a, b);
    const double noise = 16 * std::numeric_limits<double>::epsilon() * (a.size + b.size);
    const double apart = goal.apart + m_touching;
    const double together = goal.together + m_touching;

    m_count = 0;
    m_enclosed = false;
    // Starting at the maximum keeps the first point from counting as measured or stalled.
    m_distance2 = std::numeric_limits<double>::max();
    m_offset = std::numeric_limits<double>::max();

    Vector direction = guess;
    // A support point needs a direction: without a guess it is the line between the centres, and
    // with equal centres an arbitrary axis.
    if (!(Dot(direction, direction) > 0))
        direction = betweenCentres;
    if (!(Dot(direction, direction) > 0))
        direction = {1, 0, 0};
    const auto end = [&](Outcome outcome)
    {
        guess = direction;
        return outcome;
    };

    for (int i = 0; i < iterationLimit; ++i)
    {
        const Vector pointA = CoreSupport(a, -direction, hintA);
        const Vector newest = pointA - (CoreSupport(b, direction, hintB) - betweenCentres);

        // No vector of the difference reaches less far along the direction than the newest one.
        const double reach = Dot(direction, newest);
        m_reach = reach;
        const double direction2 = Dot(direction, direction);
        if (reach > 0 && reach * reach > apart * apart * direction2)
            return end(Outcome::Apart);
        const double length = std::sqrt(direction2);
        // The offset bounds the distance from above and reach from below, both times length. With
        // length 2, offset 10 and reach 9.999, it lies between 4.9995 and 5. The noise term ends
        // the search where rounding hides further progress.
        if (m_offset - reach <= std::max(goal.precision * std::abs(m_offset - goal.offset * length), noise * length))
            return end(Outcome::Measured);

        Face face;
        if (!FindFace(newest, face))
        {
            // The three old corners are still in slots 0 to 2, so the fourth completes the simplex
            // for PointOfA.
            m_vertex[3] = newest;
            m_pointA[3] = pointA;
            m_count = 4;
            m_enclosed = true;
            return end(Outcome::Together);
        }
        // A zero direction: the origin lies on an edge or a corner.
        const double distance2 = face.offset > 0 ? face.offset * face.offset / Dot(face.direction, face.direction) : 0;
        // Counts over the whole search, not in a row: four steps without progress are forgiven,
        // and the fifth ends it with the previous simplex kept.
        if (!(distance2 < m_distance2) && ++stalls > 4)
            return end(Outcome::Stalled);

        // Kept corners move to the front, lower index first. For corners 1 and 2, slot 0 takes 1
        // and then slot 1 takes 2; the other order would overwrite corner 1 before it is copied.
        if (face.others >= 1 && face.first != 0)
        {
            m_vertex[0] = m_vertex[face.first];
            m_pointA[0] = m_pointA[face.first];
        }
        if (face.others == 2 && face.second != 1)
        {
            m_vertex[1] = m_vertex[face.second];
            m_pointA[1] = m_pointA[face.second];
        }
        // The newest corner goes last, where PointOfA looks for it.
        m_vertex[face.others] = newest;
        m_pointA[face.others] = pointA;
        m_count = face.others + 1;
        m_direction = direction = face.direction;
        m_offset = face.offset;
        m_distance2 = distance2;

        if (distance2 <= together * together)
            return end(Outcome::Together);
    }
    return end(Outcome::Stalled);
}

Vector GjkSimplex::PointOfA() const
{
    // Needs at least one stored corner; a search that ends Apart on its first point has none. The
    // weights that give the closest point of the difference are applied to a's own points.
    const Vector& newest = m_vertex[m_count - 1];
    const Vector& pointA = m_pointA[m_count - 1];
    if (m_count == 1)
        return pointA;
    const Vector edge0 = m_vertex[0] - newest;
    if (m_count == 2)
        return pointA + (m_pointA[0] - pointA) * (-Dot(newest, edge0) / Dot(edge0, edge0));
    const Vector edge1 = m_vertex[1] - newest;
    const Vector normal = Cross(edge0, edge1);
    if (m_count == 3)
    {
        const Vector inPlane = Cross(newest, normal);
        const double normal2 = Dot(normal, normal);
        return pointA + (m_pointA[0] - pointA) * (Dot(edge1, inPlane) / normal2) -
               (m_pointA[1] - pointA) * (Dot(edge0, inPlane) / normal2);
    }
    const Vector edge2 = m_vertex[2] - newest;
    // Negated because the weights solve for the way from newest to the origin, which is -newest.
    const double volume = -Dot(normal, edge2);
    return pointA + (m_pointA[0] - pointA) * (Dot(Cross(edge1, edge2), newest) / volume) +
           (m_pointA[1] - pointA) * (Dot(Cross(edge2, edge0), newest) / volume) +
           (m_pointA[2] - pointA) * (Dot(normal, newest) / volume);
}

} // namespace convex
