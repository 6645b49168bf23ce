#pragma once

#include "cc/prof/ProfMath.h"
#include "cc/prof/profile/ProfileFoot.h"

/// What the tool shapes share in the half-plane that holds the axis and a point: heights z, distances r from the axis,
/// pairs written (z, r).
namespace prof
{

/// The turn about the axis that carries a point into the half-plane x = 0, y >= 0. There y is the radial component and
/// z the axial one. A point on the axis is not turned.
class ProfileTurn
{
public:
    explicit ProfileTurn(const double* point) : m_radius(Length2d(point))
    {
        if (m_radius > 1e-150)
        {
            m_radial[0] = point[0] / m_radius;
            m_radial[1] = point[1] / m_radius;
        }
    }

    double GetRadius() const { return m_radius; }

    void ToProfile(const double* v, double* out) const
    {
        out[0] = m_radial[1] * v[0] - m_radial[0] * v[1];
        out[1] = m_radial[0] * v[0] + m_radial[1] * v[1];
        out[2] = v[2];
    }

    /// The space vector of a profile pair (z, r).
    void FromProfile(const double* pair, double* out) const
    {
        out[0] = m_radial[0] * pair[1];
        out[1] = m_radial[1] * pair[1];
        out[2] = pair[0];
    }

private:
    double m_radius;
    double m_radial[2] = {0.0, 1.0};
};

/// A straight line in a plane through the axis, r = slope z + offset. Where r is negative the line has passed the axis.
struct ProfileLine
{
    double slope;
    double offset;

    double RadiusAt(double z) const { return slope * z + offset; }
    /// The line as seen from the side of the axis on which it passes the given height.
    ProfileLine FacingAt(double z) const { return RadiusAt(z) < 0.0 ? ProfileLine{-slope, -offset} : *this; }
};

/// The profile of the surface that a straight line sweeps when it turns about the axis: r(z) = sqrt(k (z - zw)^2 +
/// c^2).
struct SweptHyperbola
{
    double k;  ///< square of the line's horizontal run per unit of height
    double zw; ///< height at which the line is nearest to the axis
    double c;  ///< its distance from the axis there
};

inline double HyperbolaRadius(const SweptHyperbola& hyperbola, double z)
{
    const double dz = z - hyperbola.zw;
    return std::sqrt(hyperbola.k * dz * dz + hyperbola.c * hyperbola.c);
}

/// Zero where (z, r(z)) is a foot of the perpendicular from the profile point.
double HyperbolaFootFunction(const double point[2], const SweptHyperbola& hyperbola, double z);

/// Height of the curve point that is nearest to the profile point (z, r). For a point on the far side of the curve from
/// the axis the foot that is reached from the point's own height counts, not the global minimum.
double HyperbolaFoot(const SweptHyperbola& hyperbola, double z, double r);

/// The distance of a profile point from that foot, and the foot's height.
double HyperbolaPointDistance(const double point[2], const SweptHyperbola& hyperbola, double& height);

/// The same for the point of the axis at height z.
double HyperbolaAxisPointDistance(const SweptHyperbola& hyperbola, double z, double& height);

/// Heights at which the hyperbola meets the line r = a z + b at r >= 0, ascending; returns their number.
int IntersectHyperbolaLine(const SweptHyperbola& hyperbola, double a, double b, double heights[2]);

/// Side code of a direction against a normal: 1, -1, or 0 when they are practically perpendicular.
inline int SideCode(double product)
{
    return product > 1e-8 ? 1 : product < -1e-8 ? -1 : 0;
}

/// Side code of a surface point with one or two outward normals against an edge: 1 when any normal leans along the
/// edge, -1 when all lean against it. The second normal can be null.
int ClassifySurfaceNormals(const double* firstNormal, const double* secondNormal, const double* edge);

/// The side tests of DistanceToPoint for a point that faces a set of directions (slope s as in FacingSet). The normals
/// are turned into the profile and can be null; a side is written when its normal is given: 1 when all directions lie
/// on the normal's positive side, -1 when all lie on its negative side, else 0. True when one direction of the set
/// leans neither along the first normal nor against the second.
bool ClassifyNormalsLowerFan(double slope, const double* firstNormal, int* firstSide, const double* secondNormal,
                             int* secondSide);
bool ClassifyNormalsUpperFan(double slope, const double* firstNormal, int* firstSide, const double* secondNormal,
                             int* secondSide);
bool ClassifyNormalsMidFan(double slope, const double* firstNormal, int* firstSide, const double* secondNormal,
                           int* secondSide);
bool ClassifyNormalsLowerCone(double slope, const double* firstNormal, int* firstSide, const double* secondNormal,
                              int* secondSide);
bool ClassifyNormalsUpperCone(double slope, const double* firstNormal, int* firstSide, const double* secondNormal,
                              int* secondSide);

/// The side tests of DistanceToLine for such a point of a line: whether moving from the line along the face (its normal
/// is the companion) to the side of the given normal leads out of the shape. All vectors are turned into the profile.
bool CheckLineNormalLowerFan(double slope, const double* line, const double* normal);
bool CheckLineNormalUpperFan(double slope, const double* line, const double* normal);
bool CheckLineNormalMidFan(double slope, const double* line, const double* normal);
bool CheckLineNormalLowerCone(double slope, const double* line, const double* normal, const double* companion);
bool CheckLineNormalUpperCone(double slope, const double* line, const double* normal, const double* companion);

} // namespace prof
