#include "cc/prof/profile/ProfileRoutines.h"

#include "cc/prof/ProfExceptions.h"

#include <algorithm>
#include <cstdio>

namespace prof
{

double HyperbolaFootFunction(const double point[2], const SweptHyperbola& hyperbola, double z)
{
    const double radius = HyperbolaRadius(hyperbola, z);
    return (z - point[0]) + hyperbola.k * (z - hyperbola.zw) / radius * (radius - point[1]);
}

namespace
{

/// The foot of a point on the axis' side of the curve, as a height above the point. From the point towards the waist
/// the foot function bends one way only, so that Newton's method approaches the foot from one side: from below, or from
/// above for a point beyond the axis.
double FootFromAxisSide(const SweptHyperbola& hyperbola, double z, double r)
{
    const auto& [k, zw, c] = hyperbola;
    const double toWaist = zw - z;
    if (toWaist == 0.0)
        return 0.0;
    // The foot on the curve's asymptote lies on that side too.
    const double asymptotic = (k * std::abs(toWaist) - std::sqrt(k) * r) / (k + 1.0);
    double height = std::copysign(std::clamp(asymptotic, 0.0, std::abs(toWaist)), toWaist);
    constexpr int maxSteps = 50;
    for (int step = 0; step < maxSteps; ++step)
    {
        const double u = height - toWaist;
        const double square = k * u * u + c * c;
        const double radius = std::sqrt(square);
        const double cube = radius * square;
        const double change = (height * radius + k * u * (radius - r)) * square / (cube + k * (cube - r * c * c));
        height -= change;
        // The curve bends over heights of radius / sqrt(k). Against that, the error left is the square of the change.
        if (!(k * change * change > 1e-17 * square && std::abs(change) > 1e-15 * std::abs(height)))
            break;
    }
    return height;
}

/// The foot of a point on the curve's far side lies between the point's height and the one at which the curve is as far
/// from the axis as the point.
double FootFromFarSide(const SweptHyperbola& hyperbola, double z0, double r)
{
    const auto& [k, zw, c] = hyperbola;
    const double point[2] = {z0, r};
    const double f0 = HyperbolaFootFunction(point, hyperbola, z0);
    if (std::abs(f0) < 1e-14)
        return z0;

    const double fromWaist = std::sqrt((r * r - c * c) / k);
    const double z1 = zw <= z0 ? zw + fromWaist : zw - fromWaist;
    const double f1 = z1 - z0;
    if (f0 * f1 > 0.0 && std::abs(z1 - z0) > 1e-9)
    {
        std::fprintf(stderr, "z0=%.10f  z1=%.10f\n", z0, z1);
        std::fprintf(stderr, "f0=%.10f  f1=%.10f\n", f0, f1);
        std::fprintf(stderr, "para: %.10f %.10f %.10f\n", k, zw, c);
        std::fprintf(stderr, "punkt: %.10f %.10f\n", z0, r);
        std::fprintf(stderr, "z0: %.10f  z1: %.10f\n", z0, z1);
        throw WerkzeugFehler();
    }
    // The direction of a short distance hangs on the foot, so the search goes down to rounding.
    return FindRoot([&](double z) { return HyperbolaFootFunction(point, hyperbola, z); }, z0, f0, z1, f1, 1e-15,
                    1e-15 * std::max(1.0, std::abs(z0)));
}

} // namespace

double HyperbolaFoot(const SweptHyperbola& hyperbola, double z, double r)
{
    return HyperbolaRadius(hyperbola, z) >= r ? z + FootFromAxisSide(hyperbola, z, r)
                                              : FootFromFarSide(hyperbola, z, r);
}

double HyperbolaPointDistance(const double point[2], const SweptHyperbola& hyperbola, double& height)
{
    height = HyperbolaFoot(hyperbola, point[0], point[1]);
    const double offset[2] = {height - point[0], HyperbolaRadius(hyperbola, height) - point[1]};
    return Length2d(offset);
}

double HyperbolaAxisPointDistance(const SweptHyperbola& hyperbola, double z, double& height)
{
    height = (hyperbola.k * hyperbola.zw + z) / (hyperbola.k + 1.0);
    const double offset[2] = {height - z, HyperbolaRadius(hyperbola, height)};
    return Length2d(offset);
}

int IntersectHyperbolaLine(const SweptHyperbola& hyperbola, double a, double b, double heights[2])
{
    const auto& [k, zw, c] = hyperbola;
    const double A = k - a * a;
    const double B = -2.0 * k * zw - 2.0 * a * b;
    const double C = k * zw * zw + c * c - b * b;
    int count = 0;
    const auto keep = [&](double z)
    {
        if (a * z + b >= 0.0)
            heights[count++] = z;
    };

    if (std::abs(A) > 1e-9)
    {
        const double h = B / (2.0 * A);
        const double discriminant = h * h - C / A;
        if (!(discriminant >= -1e-9))
            return 0;
        const double w = std::sqrt(std::max(0.0, discriminant));
        if (w < 1e-9)
        {
            keep(-h);
            return count;
        }
        keep(-h - w);
        keep(w - h);
        return count;
    }
    if (!(std::abs(B) > 1e-9))
        throw WerkzeugFehler();
    keep(-C / B);
    return count;
}

int ClassifySurfaceNormals(const double* firstNormal, const double* secondNormal, const double* edge)
{
    const int first = SideCode(Dot(firstNormal, edge));
    return secondNormal ? std::max(first, SideCode(Dot(secondNormal, edge))) : first;
}

namespace
{

constexpr double sideTolerance = 1e-9;

/// Directions (y, z) between two that are less than a half-turn apart.
struct Fan
{
    double first[2];
    double second[2];
};

int SideOf(const Fan& fan, const double* normal)
{
    const double first = Dot2d(fan.first, normal + 1);
    const double second = Dot2d(fan.second, normal + 1);
    if (std::min(first, second) > sideTolerance)
        return 1;
    return std::max(first, second) < -sideTolerance ? -1 : 0;
}

/// Narrows the range of mixing ratios t to those where (1 - t) first + t second isn't positive.
void KeepNotPositive(double first, double second, double range[2])
{
    if (first > sideTolerance && second > sideTolerance)
        range[1] = -1.0;
    else if (first > sideTolerance)
        range[0] = std::max(range[0], std::min(first / (first - second), 1.0));
    else if (second > sideTolerance)
        range[1] = std::min(range[1], std::max(first / (first - second), 0.0));
}

/// Whether a direction of the fan leans neither along the first normal nor against the second.
bool HoldsBetween(const Fan& fan, const double* firstNormal, const double* secondNormal)
{
    double range[2] = {0.0, 1.0};
    KeepNotPositive(Dot2d(fan.first, firstNormal + 1), Dot2d(fan.second, firstNormal + 1), range);
    KeepNotPositive(-Dot2d(fan.first, secondNormal + 1), -Dot2d(fan.second, secondNormal + 1), range);
    return range[0] <= range[1] + sideTolerance;
}

/// The directions (cos a, sin a, -slope) for all a, and all that they enclose.
struct Cone
{
    double slope;
};

int SideOf(const Cone& cone, const double* normal)
{
    const double axial = -cone.slope * normal[2];
    const double radial = Length2d(normal);
    if (axial > radial + sideTolerance)
        return 1;
    return -axial > radial + sideTolerance ? -1 : 0;
}

/// No direction fits exactly when some mix of the first normal and the reversed second has all directions on its
/// positive side. With the ends of the mix ruled out by their sides, such mixes lie between two that touch the cone.
bool HoldsBetween(const Cone& cone, const double* firstNormal, const double* secondNormal)
{
    double sum[3];
    LinearCombination(1.0, firstNormal, 1.0, secondNormal, sum);
    const auto form = [&](const double* u, const double* v)
    { return Dot2d(u, v) - cone.slope * cone.slope * u[2] * v[2]; };
    double mixes[2];
    if (SolveQuadratic(form(sum, sum), -2.0 * form(firstNormal, sum), form(firstNormal, firstNormal), mixes) != 2)
        return true;
    const double middle = 0.5 * (std::clamp(mixes[0], 0.0, 1.0) + std::clamp(mixes[1], 0.0, 1.0));
    double mix[3];
    return SideOf(cone, LinearCombination(1.0, firstNormal, -middle, sum, mix)) <= 0;
}

template <class Set>
bool ClassifyNormals(const Set& set, const double* firstNormal, int* firstSide, const double* secondNormal,
                     int* secondSide)
{
    if (firstNormal)
        *firstSide = SideOf(set, firstNormal);
    if (secondNormal)
        *secondSide = SideOf(set, secondNormal);
    if ((firstNormal && *firstSide > 0) || (secondNormal && *secondSide < 0))
        return false;
    return !firstNormal || !secondNormal || HoldsBetween(set, firstNormal, secondNormal);
}

Fan MakeFan(double slope, double secondY, double secondZ)
{
    Fan fan = {{1.0, -slope}, {secondY, secondZ}};
    Normalize2d(fan.first);
    Normalize2d(fan.second);
    return fan;
}

} // namespace

bool ClassifyNormalsLowerFan(double slope, const double* firstNormal, int* firstSide, const double* secondNormal,
                             int* secondSide)
{
    return ClassifyNormals(MakeFan(slope, 0.0, -1.0), firstNormal, firstSide, secondNormal, secondSide);
}

bool ClassifyNormalsUpperFan(double slope, const double* firstNormal, int* firstSide, const double* secondNormal,
                             int* secondSide)
{
    return ClassifyNormals(MakeFan(slope, 0.0, 1.0), firstNormal, firstSide, secondNormal, secondSide);
}

bool ClassifyNormalsMidFan(double slope, const double* firstNormal, int* firstSide, const double* secondNormal,
                           int* secondSide)
{
    return ClassifyNormals(MakeFan(slope, 1.0, slope), firstNormal, firstSide, secondNormal, secondSide);
}

bool ClassifyNormalsLowerCone(double slope, const double* firstNormal, int* firstSide, const double* secondNormal,
                              int* secondSide)
{
    return ClassifyNormals(Cone{slope}, firstNormal, firstSide, secondNormal, secondSide);
}

bool ClassifyNormalsUpperCone(double slope, const double* firstNormal, int* firstSide, const double* secondNormal,
                              int* secondSide)
{
    return ClassifyNormals(Cone{slope}, firstNormal, firstSide, secondNormal, secondSide);
}

namespace
{

/// Of the fan's directions, the one square to the line speaks for the line's point. A line across the profile is square
/// to all of them: there the face is as deep as any of them lets it be.
bool CheckLineNormalFan(const Fan& fan, const double* line, const double* normal)
{
    const double along[2] = {Dot2d(fan.first, line + 1), Dot2d(fan.second, line + 1)};
    const double lean[2] = {Dot2d(fan.first, normal + 1), Dot2d(fan.second, normal + 1)};
    const double square = 1e-8 * Length(line);
    if (std::max(std::abs(along[0]), std::abs(along[1])) < square)
        return std::max(lean[0], lean[1]) >= -sideTolerance;
    // Next to a tip the point may be only as good as the deepest, and face elsewhere. It then vouches for nothing.
    if (std::min(along[0], along[1]) > square || std::max(along[0], along[1]) < -square)
        return false;
    const double range = along[0] - along[1];
    const double share = range == 0.0 ? 0.0 : std::clamp(along[0] / range, 0.0, 1.0);
    return (1.0 - share) * lean[0] + share * lean[1] >= -sideTolerance;
}

} // namespace

bool CheckLineNormalLowerFan(double slope, const double* line, const double* normal)
{
    return CheckLineNormalFan(MakeFan(slope, 0.0, -1.0), line, normal);
}

bool CheckLineNormalUpperFan(double slope, const double* line, const double* normal)
{
    return CheckLineNormalFan(MakeFan(slope, 0.0, 1.0), line, normal);
}

bool CheckLineNormalMidFan(double slope, const double* line, const double* normal)
{
    return CheckLineNormalFan(MakeFan(slope, 1.0, slope), line, normal);
}

namespace
{

/// The line meets the axis at the point. Near it the distance grows by |xy| - slope z, up to a factor. Of the steps
/// that lead as far across the line's own plane, the one that gains the most depth counts.
bool CheckLineNormalCone(double slope, const double* line, const double* normal, const double* companion)
{
    const ProfileTurn turn(line);
    double A[3];
    double B[3];
    turn.ToProfile(normal, A);
    turn.ToProfile(companion, B);
    double along[2] = {-B[2], B[0]}; // x and z of the direction within the face and across the line's plane
    if (along[0] * A[0] + along[1] * A[2] < 0.0)
    {
        along[0] = -along[0];
        along[1] = -along[1];
    }
    const double lean = slope * line[2] / turn.GetRadius();
    return std::abs(along[0]) * std::sqrt(std::max(0.0, 1.0 - lean * lean)) >= slope * along[1];
}

} // namespace

bool CheckLineNormalLowerCone(double slope, const double* line, const double* normal, const double* companion)
{
    return CheckLineNormalCone(slope, line, normal, companion);
}

bool CheckLineNormalUpperCone(double slope, const double* line, const double* normal, const double* companion)
{
    return CheckLineNormalCone(slope, line, normal, companion);
}

} // namespace prof
