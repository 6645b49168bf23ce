#pragma once

namespace prof
{

/// A plane through a point, with a unit normal.
class PlaneRecord
{
public:
    PlaneRecord(const double* point, const double* normal);

    const double* PlanePoint() const { return m_point; }
    const double* PlaneNormal() const { return m_normal; }

    bool ContainsPoint(const double* point) const;

    /// Where the line p + s d meets the plane, and whether that is within 0 <= s <= 1. Only parallel is written when
    /// the line is parallel to the plane.
    void IntersectSegment(const double* p, const double* d, bool& parallel, double* point, bool& within) const;

private:
    double m_point[3];
    double m_normal[3];
};

/// A flat disc across a unit axis.
class DiscRecord
{
public:
    DiscRecord(double radius, const double* centre, const double* axis);

    /// Whether the disc meets the plane, with a point of both. Throws kxcadcamException 2189 when they are parallel.
    bool IntersectPlane(const PlaneRecord& plane, double* point) const;
    bool ParallelToPlane(const PlaneRecord& plane) const;

private:
    double m_radius;
    double m_centre[3];
    double m_axis[3];
};

} // namespace prof
