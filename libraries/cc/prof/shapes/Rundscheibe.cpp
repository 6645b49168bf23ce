/*
 * Computes distances, extremes and normals of a disc with a rounded edge from a single arc, the
 * upper one. Queries fold the height about the mid plane, work in the arc's coordinates, which
 * count from the mid plane and the flat radius, and then restore the sign. Below the flat radius
 * the face takes the arc's place. At the mid plane both arcs meet, so there the facing can be
 * shared and the surface has two normals.
 */
#include "cc/prof/shapes/Rundscheibe.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/profile/ProfileRoutines.h"

#include <algorithm>

namespace prof
{

namespace
{

constexpr double tolerance = 1e-9;

/// The arc ends level at the face.
ProfileArc MakeArc(double halfHeight, double edgeWidth)
{
    if (!(halfHeight > 0.0 && edgeWidth >= halfHeight))
        throw WerkzeugFehler();
    // The centre lies on the line where the arc meets the face, which makes the arc end level.
    // Half height 1 and edge width 2 give radius 0.5 (4 + 1) = 2.5 and a centre 1.5 beyond the mid
    // plane: 1.5² + 2² = 2.5².
    return {0.0, edgeWidth, halfHeight, 0.0, 0.5 * (edgeWidth / halfHeight * edgeWidth + halfHeight)};
}

} // namespace

Rundscheibe::Rundscheibe(double height, double flatRadius, double edgeWidth, double axialPosition)
    : Rundscheibe(MakeArc(0.5 * height, edgeWidth), height, flatRadius, edgeWidth, axialPosition)
{
    if (!(flatRadius >= 0.0))
        throw WerkzeugFehler();
}

// Seen from the arc's coordinates the origin lies at minus the mid height and minus the flat
// radius. The negative absolute value puts it on the side away from the upper arc, which then
// holds the farthest point also for a disc below the origin.
Rundscheibe::Rundscheibe(const ProfileArc& arc, double height, double flatRadius, double edgeWidth,
                         double axialPosition)
    : Werkzeug(arc.FarthestFrom(-std::abs(axialPosition + 0.5 * height), -flatRadius), axialPosition,
               axialPosition + height),
      m_arc(arc), m_middle(axialPosition + 0.5 * height), m_halfHeight(0.5 * height), m_flatRadius(flatRadius),
      m_edgeWidth(edgeWidth), m_toCentre(arc.GetRadius() - m_halfHeight)
{
}

ProfileFoot Rundscheibe::NearestInProfile(double z, double r) const
{
    const double up = z < m_middle ? -1.0 : 1.0;
    const double height = std::abs(z - m_middle);
    const double width = r - m_flatRadius;
    // Here, on the mid plane under the flat faces, lie the deepest points, as deep as half the
    // height.
    if (height < tolerance && width < tolerance)
        return ProfileFoot::Shared(-m_halfHeight, z, r, FacingSet::Any);

    const SideFoot foot = width > 0.0 ? m_arc.NearestTo(height, width) : SideFoot{height - m_halfHeight, {1.0, 0.0}, 0};
    const double axial = up * foot.facing[0];
    const double radial = foot.facing[1];
    if (foot.distance > 0.0)
    {
        // The arc begins at the rim, so a foot before its beginning means that the rim itself is
        // nearest.
        const ProfileFoot outside = foot.beyond < 0
                                        ? ProfileFoot::Corner(z, r, m_middle, m_flatRadius + m_edgeWidth)
                                        : ProfileFoot::Facing(foot.distance, axial, radial, z - foot.distance * axial,
                                                              r - foot.distance * radial);
        // A point closer than this counts as touching and is handled like one inside, with itself
        // as the contact.
        if (outside.distance > tolerance)
            return outside;
    }
    if (height < tolerance)
        return ProfileFoot::Shared(foot.distance, z, r, FacingSet::MidFan, -axial / radial);
    return ProfileFoot::Facing(std::min(foot.distance, 0.0), axial, radial, z, r);
}

/// By symmetry the place lies where the line comes nearer to the axis, at the mid plane or on that side of it.
bool Rundscheibe::HeightOfTrace(const ProfileLine& trace, double& height) const
{
    const ProfileLine line = trace.FacingAt(m_middle);
    const double steepness = std::abs(line.slope);
    const double width = line.RadiusAt(m_middle) - m_flatRadius;
    double fromMiddle = 0.0;
    // The line's normal falls within the arc's range of normals, so the foot is that of the
    // perpendicular from the arc's centre. With edge width 2, centre 1.5 beyond the mid plane,
    // steepness 1 and width 4 this gives 2.5, and the height lies 2.5 / 2 = 1.25 from the middle.
    if (steepness * m_edgeWidth >= m_toCentre)
        fromMiddle = steepness * width - m_toCentre;
    else if (width > m_edgeWidth)
        fromMiddle = steepness * (width - m_edgeWidth);
    height = m_middle - std::copysign(std::max(0.0, fromMiddle) / (1.0 + steepness * steepness), line.slope);
    return true;
}

bool Rundscheibe::HeightOfHyperbola(const SweptHyperbola& line, double& height) const
{
    const double width = HyperbolaRadius(line, m_middle) - m_flatRadius;
    if (width > 0.0)
    {
        const double up = line.zw < m_middle ? -1.0 : 1.0;
        height = HyperbolaFoot(line, m_middle - up * m_toCentre, m_flatRadius);
        const double fromMiddle = up * (height - m_middle);
        const double footWidth = HyperbolaRadius(line, height) - m_flatRadius;
        // Cross-multiplied test that the foot, seen from the arc's centre, lies on the face's side
        // of the rim. Otherwise the arc does not reach that far and the rim is tried.
        if (fromMiddle * m_edgeWidth >= (footWidth - m_edgeWidth) * m_toCentre && fromMiddle >= 0.0)
            return true;
        if (width > m_edgeWidth)
        {
            height = HyperbolaFoot(line, m_middle, m_flatRadius + m_edgeWidth);
            return true;
        }
    }
    height = m_middle;
    return true;
}

double Rundscheibe::RadiusAtHeight(double z) const
{
    if (z < GetBottomHeight() || z > GetTopHeight())
        return 0.0;
    // Gives the rim its exact radius, free of the rounding of the root below.
    if (z == m_middle)
        return m_flatRadius + m_edgeWidth;
    const double fromFace = std::min(z - GetBottomHeight(), GetTopHeight() - z);
    return m_flatRadius + std::sqrt(fromFace * (2.0 * m_arc.GetRadius() - fromFace));
}

void Rundscheibe::ExtremePoints(const double* direction, ExtremePoint& first, ExtremePoint& second) const
{
    const double across = Length2d(direction);
    if (across < 1e-12)
    {
        // For a vertical direction the extremes are whole faces, and the bottom comes first
        // whichever way the direction points. Callers must not take the first one for the farther
        // one.
        const int kind = m_flatRadius > 0.0 ? ExtremePoint::Circle : ExtremePoint::Point;
        first = {kind, {0.0, 0.0, GetBottomHeight()}, {}, m_flatRadius};
        second = {kind, {0.0, 0.0, GetTopHeight()}, {}, m_flatRadius};
        return;
    }
    double reach[2];
    m_arc.Support(std::abs(direction[2]), across, reach);
    const double height = std::copysign(reach[0], direction[2]);
    const double scale = (m_flatRadius + reach[1]) / across;
    first = {ExtremePoint::Point, {scale * direction[0], scale * direction[1], m_middle + height}, {}, 0.0};
    second = {ExtremePoint::Point, {-scale * direction[0], -scale * direction[1], m_middle - height}, {}, 0.0};
}

double Rundscheibe::Support(double axial, double radial) const
{
    double reach[2];
    m_arc.Support(std::abs(axial), radial, reach);
    return axial * m_middle + std::abs(axial) * reach[0] + radial * (m_flatRadius + reach[1]);
}

int Rundscheibe::ClassifyPoint(const double* surfacePoint, const double* edge, const double*, int) const
{
    const ProfileTurn turn(surfacePoint);
    const double height = surfacePoint[2] - m_middle;
    const double width = std::max(0.0, turn.GetRadius() - m_flatRadius);
    const SideFoot foot = m_arc.NearestTo(std::abs(height), width);
    const double above[2] = {foot.facing[0], foot.facing[1]};
    const double below[2] = {-foot.facing[0], foot.facing[1]};
    double normals[2][3];
    turn.FromProfile(above, normals[0]);
    turn.FromProfile(below, normals[1]);
    // On the rim both arcs' normals count; elsewhere only the one of the point's own half does.
    if (std::abs(height) < tolerance)
        return ClassifySurfaceNormals(normals[0], normals[1], edge);
    return ClassifySurfaceNormals(normals[height < 0.0], nullptr, edge);
}

} // namespace prof
