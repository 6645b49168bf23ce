/*
 * Answers distance and intersection queries between a body of revolution about the z axis and
 * points, lines and planes. Point and line queries are turned into the half plane of height and
 * radius, where the virtual NearestInProfile finds the foot, and its facing and contact are turned
 * back into space. Where several facings share a foot, its set and slope select the routine that
 * checks them against the normals. Plane queries start from the extreme points along the normal.
 * The WithContact variants keep the contact in m_contactPoint, which the next such call
 * overwrites; the const ones drop it.
 */
#include "cc/prof/shapes/Werkzeug.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/profile/ProfileRoutines.h"

#include <algorithm>

namespace prof
{

Werkzeug::Werkzeug(double boundingRadius, double bottom, double top)
    : m_boundingRadius(boundingRadius), m_bottom(bottom), m_top(top)
{
    // NaN or infinite sizes stop here, before a subclass constructor's body runs its own checks.
    if (!std::isfinite(boundingRadius) || !std::isfinite(bottom) || !std::isfinite(top))
        throw WerkzeugFehler();
}

bool Werkzeug::DistanceToPoint(const double* point, const double* firstNormal, int* firstSide,
                               const double* secondNormal, int* secondSide, double* direction, double& distance) const
{
    double contact[3];
    return NearestToPoint(point, firstNormal, firstSide, secondNormal, secondSide, direction, distance, contact);
}

bool Werkzeug::DistanceToLine(const double* point, const double* line, const double* normal, const double* companion,
                              double* direction, double& distance) const
{
    double contact[3];
    return NearestToLine(point, line, normal, companion, direction, distance, contact);
}

double Werkzeug::DistanceToPlane(const double* point, const double* normal, double* direction) const
{
    double contact[3];
    return NearestToPlane(point, normal, direction, contact);
}

bool Werkzeug::DistanceToPointWithContact(const double* point, const double* firstNormal, int* firstSide,
                                          const double* secondNormal, int* secondSide, double* direction,
                                          double& distance)
{
    return NearestToPoint(point, firstNormal, firstSide, secondNormal, secondSide, direction, distance, m_contactPoint);
}

bool Werkzeug::DistanceToLineWithContact(const double* point, const double* line, const double* normal,
                                         const double* companion, double* direction, double& distance)
{
    return NearestToLine(point, line, normal, companion, direction, distance, m_contactPoint);
}

double Werkzeug::DistanceToPlaneWithContact(const double* point, const double* normal, double* direction)
{
    return NearestToPlane(point, normal, direction, m_contactPoint);
}

bool Werkzeug::NearestToPoint(const double* point, const double* firstNormal, int* firstSide,
                              const double* secondNormal, int* secondSide, double* direction, double& distance,
                              double* contact) const
{
    const ProfileTurn turn(point);
    const ProfileFoot foot = NearestInProfile(point[2], turn.GetRadius());
    // Distance, direction and contact are written before the normals are checked, so they are set
    // even when the result is false.
    distance = foot.distance;
    turn.FromProfile(foot.facing, direction);
    turn.FromProfile(foot.contact, contact);

    if (foot.set == FacingSet::Single)
    {
        // A side is written only if its normal is given, and then its pointer must not be null.
        if (firstNormal)
            *firstSide = SideCode(Dot(direction, firstNormal));
        if (secondNormal)
            *secondSide = SideCode(Dot(direction, secondNormal));
        // The direction may lie on neither the positive side of the first normal nor the negative
        // side of the second. A missing normal rules nothing out.
        return !(firstNormal && *firstSide > 0) && !(secondNormal && *secondSide < 0);
    }
    // Each direction is equally good at such a foot, so no normal can exclude it, and both sides
    // keep the values the caller gave them.
    if (foot.set == FacingSet::Any)
        return true;

    double turnedFirst[3];
    double turnedSecond[3];
    if (firstNormal)
        turn.ToProfile(firstNormal, turnedFirst);
    if (secondNormal)
        turn.ToProfile(secondNormal, turnedSecond);
    // The five routines take the same arguments, so the switch only picks one. Null stands for a
    // normal that is not given, whose turned copy was never filled.
    const auto classify = [&](auto routine)
    {
        return routine(foot.slope, firstNormal ? turnedFirst : nullptr, firstSide,
                       secondNormal ? turnedSecond : nullptr, secondSide);
    };
    switch (foot.set)
    {
    case FacingSet::LowerFan:
        return classify(ClassifyNormalsLowerFan);
    case FacingSet::UpperFan:
        return classify(ClassifyNormalsUpperFan);
    case FacingSet::MidFan:
        return classify(ClassifyNormalsMidFan);
    case FacingSet::LowerCone:
        return classify(ClassifyNormalsLowerCone);
    default:
        return classify(ClassifyNormalsUpperCone);
    }
}

bool Werkzeug::NearestToLine(const double* point, const double* line, const double* normal, const double* companion,
                             double* direction, double& distance, double* contact) const
{
    double chosen[3];
    // From here on the line query is a point query for the chosen point; only the check of the
    // normal differs.
    ChoosePointOfLine(point, line, chosen);
    const ProfileTurn turn(chosen);
    const ProfileFoot foot = NearestInProfile(chosen[2], turn.GetRadius());
    distance = foot.distance;
    turn.FromProfile(foot.facing, direction);
    turn.FromProfile(foot.contact, contact);

    if (!normal || foot.set == FacingSet::Any)
        return true;
    // The small allowance accepts a direction at right angles to the normal in spite of rounding.
    if (foot.set == FacingSet::Single)
        return Dot(direction, normal) >= -1e-12;

    double turnedLine[3];
    double turnedNormal[3];
    double turnedCompanion[3];
    turn.ToProfile(line, turnedLine);
    turn.ToProfile(normal, turnedNormal);
    turn.ToProfile(companion, turnedCompanion);
    switch (foot.set)
    {
    case FacingSet::LowerCone:
        return CheckLineNormalLowerCone(foot.slope, turnedLine, turnedNormal, turnedCompanion);
    case FacingSet::UpperCone:
        return CheckLineNormalUpperCone(foot.slope, turnedLine, turnedNormal, turnedCompanion);
    case FacingSet::LowerFan:
        return CheckLineNormalLowerFan(foot.slope, turnedLine, turnedNormal);
    case FacingSet::UpperFan:
        return CheckLineNormalUpperFan(foot.slope, turnedLine, turnedNormal);
    default:
        return CheckLineNormalMidFan(foot.slope, turnedLine, turnedNormal);
    }
}

namespace
{

/// A point of the set, the middle one of a segment.
void MiddleOf(const ExtremePoint& extreme, double* out)
{
    if (extreme.kind == ExtremePoint::Segment)
        LinearCombination(0.5, extreme.p, 0.5, extreme.q, out);
    else
        std::copy(extreme.p, extreme.p + 3, out);
}

} // namespace

double Werkzeug::NearestToPlane(const double* point, const double* normal, double* direction, double* contact) const
{
    const double offset = Dot(point, normal);
    const double across = Length2d(normal);
    // A horizontal plane has no radial direction to build a trace from. Dividing by normal[2]
    // gives its height for a normal up or down: a point at height 5 with normal (0, 0, -1) has
    // offset -5 and yields 5 again.
    if (across < 1e-12)
    {
        const ProfileFoot foot = NearestInProfile(offset / normal[2], 0.0);
        direction[0] = direction[1] = contact[0] = contact[1] = 0.0;
        direction[2] = foot.facing[0];
        contact[2] = foot.contact[0];
        return foot.distance;
    }

    ExtremePoint extremes[2];
    ExtremePoints(normal, extremes[0], extremes[1]);
    const double gaps[2] = {offset - Dot(normal, extremes[0].p), offset - Dot(normal, extremes[1].p)};
    // Gaps of equal sign mean that the whole shape lies on one side of the plane. With offset 5
    // and extremes at 3 and -3 the gaps are 2 and 8: the first extreme is nearer, the distance is
    // 2 and the direction is the normal itself.
    if (gaps[0] * gaps[1] > 0.0)
    {
        const int nearer = std::abs(gaps[1]) < std::abs(gaps[0]);
        LinearCombination(gaps[nearer] > 0.0 ? 1.0 : -1.0, normal, 0.0, normal, direction);
        MiddleOf(extremes[nearer], contact);
        return std::abs(gaps[nearer]);
    }

    // By symmetry the deepest point lies on the plane's trace in the plane that holds the axis and the normal.
    const double onTrace[3] = {offset * normal[0], offset * normal[1], offset * normal[2]};
    // At right angles to the normal and, like it, of unit length. The starting point above is the
    // plane's point nearest to the origin, which also relies on a unit normal.
    const double trace[3] = {-normal[2] * normal[0] / across, -normal[2] * normal[1] / across, across};
    ChoosePointOfLine(onTrace, trace, contact);
    std::copy(normal, normal + 3, direction);
    // A plane that cuts or just touches has no positive distance, so what rounding leaves above 0
    // is cut off.
    return std::min(NearestInProfile(contact[2], Length2d(contact)).distance, 0.0);
}

bool Werkzeug::IntersectsPlane(const double* normal, double offset, double* point) const
{
    ExtremePoint first;
    ExtremePoint second;
    ExtremePoints(normal, first, second);
    // The plane is where Dot(normal, x) + offset is 0, so offset has the opposite sign to the one
    // in NearestToPlane.
    const double firstHeight = Dot(normal, first.p) + offset;
    const double secondHeight = Dot(normal, second.p) + offset;
    // A plane that misses the shape by no more than 1e-9 still counts as touching.
    if (std::min(firstHeight, secondHeight) > 1e-9 || std::max(firstHeight, secondHeight) < -1e-9)
        return false;
    double a[3];
    double b[3];
    MiddleOf(first, a);
    MiddleOf(second, b);
    const double range = firstHeight - secondHeight;
    // Heights 3 and -1 give 3 / 4, and the point three quarters of the way to the second extreme
    // has height 0. The clamp keeps a plane that only touches at an extreme, and equal heights
    // fall back to the first.
    const double share = range == 0.0 ? 0.0 : std::clamp(firstHeight / range, 0.0, 1.0);
    LinearCombination(1.0 - share, a, share, b, point);
    return true;
}

double Werkzeug::Support(double axial, double radial) const
{
    // By symmetry any radial direction will do, so x stands for all.
    const double direction[3] = {radial, 0.0, axial};
    ExtremePoint first;
    ExtremePoint second;
    ExtremePoints(direction, first, second);
    // For a circle p is the centre, so its radius has to be added to reach the farthest point. The
    // greater reach is taken because the order of the extremes is not fixed for a vertical
    // direction.
    const auto reach = [&](const ExtremePoint& extreme)
    { return Dot(direction, extreme.p) + (extreme.kind == ExtremePoint::Circle ? radial * extreme.radius : 0.0); };
    return std::max(reach(first), reach(second));
}

} // namespace prof
