/*
 * Answers where lines and flat discs meet a plane by projecting differences of points onto the
 * plane's normal. The constructors copy normal and axis as given, so both must be unit vectors for
 * the tolerances to be lengths. A disc is reduced to one of its diameters, which is then cut with
 * the plane like a line.
 */
#include "cc/prof/obstacles/PlaneRecord.h"

#include "cc/prof/ProfMath.h"
#include "misc/errors/kxcadcamException.h"

namespace prof
{

namespace
{

} // namespace

PlaneRecord::PlaneRecord(const double* point, const double* normal)
    : m_point{point[0], point[1], point[2]}, m_normal{normal[0], normal[1], normal[2]}
{
}

bool PlaneRecord::ContainsPoint(const double* point) const
{
    double difference[3];
    return std::abs(Dot(LinearCombination(1.0, point, -1.0, m_point, difference), m_normal)) < 1e-10;
}

void PlaneRecord::IntersectSegment(const double* p, const double* d, bool& parallel, double* point, bool& within) const
{
    const double approach = Dot(m_normal, d);
    parallel = std::abs(approach) < 1e-12;
    if (parallel)
        return;
    double toPlane[3];
    // With the plane z = 0, p at z = 2 and d = (0, 0, -4), s is -2 / -4 = 0.5, which is within.
    const double s = Dot(LinearCombination(1.0, m_point, -1.0, p, toPlane), m_normal) / approach;
    LinearCombination(1.0, p, s, d, point);
    within = s >= 0.0 && s <= 1.0;
}

DiscRecord::DiscRecord(double radius, const double* centre, const double* axis)
    : m_radius(radius), m_centre{centre[0], centre[1], centre[2]}, m_axis{axis[0], axis[1], axis[2]}
{
}

bool DiscRecord::IntersectPlane(const PlaneRecord& plane, double* point) const
{
    // The diameter that runs most steeply to the plane decides.
    double across[3];
    double diameter[3];
    CrossProduct(m_axis, plane.PlaneNormal(), across);
    CrossProduct(across, m_axis, diameter);
    // The double product leaves the plane's normal without its part along the axis, so it vanishes
    // when the two are parallel.
    if (diameter[0] == 0.0 && diameter[1] == 0.0 && diameter[2] == 0.0)
        throw kxcadcamException(kxcadcamException::cannotNormalizeNullVector);
    Normalize(diameter);

    const double approach = Dot(diameter, plane.PlaneNormal());
    double travel = 0.0;
    // Below this sine of the tilt the division would blow up, so the centre alone decides and is
    // itself the point returned.
    if (std::abs(approach) >= 1e-10)
    {
        double toPlane[3];
        LinearCombination(1.0, plane.PlanePoint(), -1.0, m_centre, toPlane);
        travel = Dot(toPlane, plane.PlaneNormal()) / approach;
        if (!(std::abs(travel) <= m_radius))
            return false;
    }
    else if (!plane.ContainsPoint(m_centre))
        return false;
    LinearCombination(1.0, m_centre, travel, diameter, point);
    return true;
}

bool DiscRecord::ParallelToPlane(const PlaneRecord& plane) const
{
    // The cosine is flat near 1, so this accepts tilts up to about 1.4e-6, more than
    // IntersectPlane treats as level.
    return std::abs(1.0 - std::abs(Dot(m_axis, plane.PlaneNormal()))) < 1e-12;
}

} // namespace prof
