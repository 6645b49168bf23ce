/*
 * Builds the body from a flat mesh of the profile. The constructor checks its input, picks Z
 * levels that follow the curve of the bar, triangulates the profile and cuts the triangles into
 * bands at those levels. This root mesh has to come first: its points are lifted to the upper and
 * the lower surface, and its border edges become the side walls. The three parts are then appended
 * and their common points joined. Grow and Shrink change only this joined result, not the parts
 * that WriteAllMeshes also writes.
 */
#include "cadcam/mesh/kxCylinderPolyLineIntersection.h"

#include "cadcam/geometry/algebra/ArcNumerics.h"
#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/mesh/ContourTriangulation.h"
#include "cadcam/mesh/MeshPlacement.h"
#include "cadcam/mesh/StlWriter.h"
#include "misc/errors/kxcadcamException.h"
#include "misc/math/FastTrigonometry.h"
#include "misc/text/NumberText.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace intersect
{
namespace
{

using namespace cadcam;
using Mesher = kxCylinderPolyLineIntersection;
using Mesh = Mesher::Mesh;
using Point = kxTPoint3d<double>;
using Arrays = kxMeshArrays<double>;

constexpr double largestStep = 3; ///< degrees
constexpr double mostBands = 1e5;
/// Levels are kept this far apart, and a corner this near to one counts as on it, so that no band is only rounding.
constexpr double thinnestBand = 1e-9;

/// The cross-section of the bar.
struct Section
{
    double radius;
    double excess;
    double heightMin;
    double heightMax;

    /// The side is 1 for the upper surface, -1 for the lower.
    Point Lift(const Point& point, double side) const
    {
        // Rounding can put Z slightly beyond the radius, and the maximum keeps the root from
        // becoming not a number. With radius 5, excess 1 and heights from -1 to 2, Z = 3 gives 4 -
        // 1 = 3, which is clamped to 2 above and to -1 below.
        const double height = std::sqrt(std::max(0.0, radius * radius - point.z * point.z)) - excess;
        return {point.x, std::clamp(side * height, heightMin, heightMax), point.z};
    }
    /// The Z at which a surface has this height; 0 where it never does.
    double GetReach(double height) const
    {
        // Reverses Lift: with radius 5 and excess 1, height 3 lies at 4 on the circle and so at Z
        // = 3. Height 7 is limited to the radius and gives 0.
        const double onCircle = std::min(radius, std::abs(height) + excess);
        return std::sqrt(radius * radius - onCircle * onCircle);
    }
};

/// The borders of the bands, upwards from the lowest Z of the body to its highest.
std::vector<double> GetLevels(const Section& section, double tolerance, double zLimitLow, double zLimitHigh)
{
    const double freeStep = Mesher::GetStepAngleDegrees(tolerance, section.radius);
    if (freeStep > 90)
        throw Mesher::StepSizeException();
    // A coarse tolerance still gets steps of 3 degrees, which makes 59 levels between -90 and 90
    // degrees.
    const double step = std::min(freeStep, largestStep);
    // The negated comparison also refuses a step of 0 or one that is not a number. It bounds the
    // loop below, too.
    if (!(180 / step <= mostBands))
        throw misc::kxException(0, L"The tolerance is too small for the radius.");

    // The allowed height nearest to 0 is where the body is widest. With radius 5, excess 1 and
    // heights from 2 to 3 it ends at Z = 4, because beyond that both surfaces would be clamped to
    // 2.
    const double reach = section.GetReach(std::clamp(0.0, section.heightMin, section.heightMax));
    // The sign of a limit doesn't matter: 2 and -2 both cut at -2 here.
    const double low = -std::min(reach, std::abs(zLimitLow));
    const double high = std::min(reach, std::abs(zLimitHigh));
    std::vector<double> inner;
    for (int i = 1; i * step < 180; ++i)
        inner.push_back(Mesher::GetLevelHeight(section.radius, i * step - 90));
    // The surfaces turn flat where they meet a height limit. A level there keeps the bend on the
    // border of a band instead of inside a facet.
    for (const double height : {section.heightMin, section.heightMax})
        inner.insert(inner.end(), {-section.GetReach(height), section.GetReach(height)});
    std::ranges::sort(inner);

    std::vector<double> levels{low};
    // Compares with the last level taken, so the list has to be sorted. The double distance means
    // that a corner can't be within thinnestBand of two of the levels kept here.
    for (const double level : inner)
        if (level > levels.back() + 2 * thinnestBand && level < high - 2 * thinnestBand)
            levels.push_back(level);
    levels.push_back(high);
    return levels;
}

void AddTriangle(Arrays& arrays, const Point& a, const Point& b, const Point& c)
{
    // Triangles without area are dropped here, so the callers can pass on corners that coincide.
    AddMeshTriangleIfValid(arrays, a, b, c, GetFaceNormal(a, b, c));
}

Mesh Unify(const Arrays& arrays)
{
    Mesh mesh(measures::Units::METRIC);
    mesh.AssignUnified(arrays);
    return mesh;
}

/// Adds the part of a triangle between two levels. Both triangles at an edge find the same points on it.
void AddBand(Arrays& arrays, const std::array<Point, 3>& corners, double low, double high)
{
    // Walks around the triangle and collects the corners of the part in order. A triangle with
    // corners at Z 0, 3 and 0, cut at 1 and 2, gives four crossings and so two triangles.
    std::vector<Point> band;
    for (std::size_t i = 0; i < 3; ++i)
    {
        const Point& from = corners[i];
        const Point& to = corners[(i + 1) % 3];
        if (from.z >= low && from.z <= high)
            band.push_back(from);
        const bool rises = from.z < to.z;
        // Interpolates from the lower end whichever way the edge runs, as the neighbour runs along
        // it the other way and rounding could otherwise differ.
        const Point& lower = rises ? from : to;
        const Point& upper = rises ? to : from;
        // The levels come in the direction of the edge to keep the corners in order. The strict
        // comparisons leave out crossings at a corner, which is added as such, and rule out a
        // division by 0.
        for (const double z : {rises ? low : high, rises ? high : low})
            if (lower.z < z && z < upper.z)
                band.emplace_back(lower.x + (upper.x - lower.x) * (z - lower.z) / (upper.z - lower.z), 0, z);
    }
    // The part is convex, so a fan from its first corner fills it. Fewer than three points add
    // nothing.
    for (std::size_t i = 2; i < band.size(); ++i)
        AddTriangle(arrays, band[0], band[i - 1], band[i]);
}

Mesh BuildRootMesh(const kx2dPolyLine<double>& profile, const std::vector<double>& levels)
{
    Mesh pieces = TriangulateOutlines<double>({profile}, 0, measures::Units::METRIC, true, CoordinatePlane::XZ);
    // Moves a corner that is within thinnestBand of a level onto it: with a level at 2, Z =
    // 2.0000000005 becomes 2.
    for (Point& point : pieces.ChangePoints())
        if (const auto level = std::ranges::lower_bound(levels, point.z - thinnestBand);
            level != levels.end() && *level <= point.z + thinnestBand)
            point.z = *level;

    Arrays arrays;
    for (std::size_t piece = 0; piece < pieces.GetTriangleCount(); ++piece)
    {
        const std::array corners{pieces.GetTrianglePoint(piece, 0), pieces.GetTrianglePoint(piece, 1),
                                 pieces.GetTrianglePoint(piece, 2)};
        // What lies below the first level or above the last falls into no band, which is how the Z
        // limits cut.
        for (std::size_t i = 1; i < levels.size(); ++i)
            AddBand(arrays, corners, levels[i - 1], levels[i]);
    }
    return Unify(arrays);
}

Mesh BuildTopMesh(const Mesh& root, const Section& section, double side)
{
    Arrays arrays;
    for (std::size_t i = 0; i < root.GetTriangleCount(); ++i)
    {
        const auto lift = [&](std::size_t corner) { return section.Lift(root.GetTrianglePoint(i, corner), side); };
        // The root faces +Y. The lower surface has to face -Y, so its second and third corners
        // change places.
        AddTriangle(arrays, lift(0), lift(side > 0 ? 1 : 2), lift(side > 0 ? 2 : 1));
    }
    return Unify(arrays);
}

/// At the edges of the root mesh that have a triangle on one side only.
Mesh BuildSideWalls(const Mesh& root, const Section& section)
{
    // Neighbours run along their common edge in opposite directions, so the second one erases what
    // the first one stored. Triangles 0, 1, 2 and 2, 1, 3 leave 0-1, 2-0, 1-3 and 3-2. This needs
    // the points joined by Unify.
    std::set<std::pair<std::uint32_t, std::uint32_t>> border;
    for (const auto& triangle : root.GetTriangles())
        for (std::size_t i = 0; i < 3; ++i)
            if (!border.erase({triangle.points[(i + 1) % 3], triangle.points[i]}))
                border.emplace(triangle.points[i], triangle.points[(i + 1) % 3]);

    Arrays arrays;
    for (const auto& [first, second] : border)
    {
        const Point& from = root.GetPoint(first);
        const Point& to = root.GetPoint(second);
        // The upper edge of the wall runs against that of the surface above it, so the wall faces
        // outwards. Where both surfaces meet, the triangles have no area and are dropped.
        AddTriangle(arrays, section.Lift(to, 1), section.Lift(from, 1), section.Lift(from, -1));
        AddTriangle(arrays, section.Lift(to, 1), section.Lift(from, -1), section.Lift(to, -1));
    }
    return Unify(arrays);
}

} // namespace

Mesher::InitializationException::InitializationException() : kxTypedException(0, L"Uninitialized object.") {}

Mesher::ToleranceException::ToleranceException() : kxTypedException(1, L"Tolerance must be greater than 0.") {}

Mesher::RadiusException::RadiusException(double profileRadius, double radius)
    : kxTypedException(2, L"For this profile the radius must be at least " + misc::ToString(profileRadius) +
                              L" . You have inserted " + misc::ToString(radius))
{
}

Mesher::StepSizeException::StepSizeException()
    : kxTypedException(3, L"Impossible to subdivide the contour at least once. Please decrease tolerance.")
{
}

Mesher::kxCylinderPolyLineIntersection(const kx2dPolyLine<double>& profile, double tolerance, double radius,
                                       double heightLimit1, double heightLimit2, double zLimitLow, double zLimitHigh)
{
    if (!profile.IsClosed())
        throw kxcadcamException(kxcadcamException::areaOfOpenPolyLine);
    tolerance = std::abs(tolerance);
    radius = std::abs(radius);
    if (!(tolerance > 0))
        throw ToleranceException();
    // The profile's Y becomes the Z of the body, so this is its largest distance from the axis: 4
    // for a profile from -4 to 3.
    const double profileRadius = std::max(profile.GetBoundingBox().max.y, -profile.GetBoundingBox().min.y);
    // With tolerance 0.01 and a profile that needs 4, a radius of 3.995 passes and is raised to 4
    // below, while 3.98 is refused.
    if (radius != 0 && !(radius - profileRadius > -tolerance))
        throw RadiusException(profileRadius, radius);

    radius = std::max(radius, profileRadius);
    const Section section{radius, radius - profileRadius, std::min(heightLimit1, heightLimit2),
                          std::max(heightLimit1, heightLimit2)};
    m_rootMesh = BuildRootMesh(profile, GetLevels(section, tolerance, zLimitLow, zLimitHigh));
    m_positiveTopMesh = BuildTopMesh(m_rootMesh, section, 1);
    m_negativeTopMesh = BuildTopMesh(m_rootMesh, section, -1);
    m_sideWalls = BuildSideWalls(m_rootMesh, section);

    Mesh body = m_negativeTopMesh;
    body.Append(m_positiveTopMesh);
    body.Append(m_sideWalls);
    // Append leaves the points along the seams double; joining them closes the body.
    m_resultingMesh = misc::kxAutoPointer<Mesh>(new Mesh(Unify(body.GetArrays())));
}

void Mesher::MoveAlongY(double distance)
{
    // A positive distance moves points away from Y = 0, a negative one towards it: with 2, 3
    // becomes 5 and -1 becomes -3. Points at 0 go with the upper half.
    for (Point& point : m_resultingMesh->ChangePoints())
        point.y += point.y >= 0 ? distance : -distance;
    m_resultingMesh->UpdateAllTriangleNormals();
}

void Mesher::Grow(double distance)
{
    MoveAlongY(std::abs(distance));
    m_accumulatedOffset += distance;
}

void Mesher::Shrink(double distance)
{
    // After Grow(2) and Shrink(0.5), 1.5 is left, and Shrink(2) is ignored as a whole rather than
    // cut down to 1.5.
    if (m_accumulatedOffset - distance < 0)
        return;
    MoveAlongY(-std::abs(distance));
    m_accumulatedOffset -= distance;
}

void Mesher::WriteResultingMesh(misc::kxFileName& directory) const
{
    directory.SetFullName(L"kxvCPLIResultingMesh.stl");
    WriteMesh(directory, *m_resultingMesh);
}

void Mesher::WriteAllMeshes(const misc::kxFileName& directory) const
{
    // A copy, because the root mesh itself is written too and has to keep facing +Y.
    Mesh facingDown = m_rootMesh;
    PlaceMesh(facingDown, MakeReflectionMatrix<double>({0, 1, 0}));
    const std::pair<const wchar_t*, const Mesh*> files[] = {{L"kxvRootMeshNegativeHalf.stl", &m_rootMesh},
                                                            {L"kxvRootMeshPositiveHalf.stl", &facingDown},
                                                            {L"kxvPositiveTopMesh.stl", &m_positiveTopMesh},
                                                            {L"kxvNegativeTopMesh.stl", &m_negativeTopMesh},
                                                            {L"kxvUnionMesh.stl", &m_sideWalls},
                                                            {L"kxvResultingMesh.stl", &*m_resultingMesh}};
    misc::kxFileName file = directory;
    for (const auto& [name, mesh] : files)
    {
        file.SetFullName(name);
        WriteMesh(file, *mesh);
    }
}

void Mesher::WriteMesh(const misc::kxFileName& file, const Mesh& mesh)
{
    WriteStl(file, mesh, false, true, true);
}

double Mesher::GetStepAngleDegrees(double tolerance, double radius)
{
    return GetArcStepAngle(tolerance, radius) * measures::degreesPerRadian<double>;
}

double Mesher::GetLevelHeight(double radius, double angle)
{
    // The angle counts from the Y axis, so its sine gives Z: radius 10 and -30 degrees give -5.
    // Only the size comes from the product; the sign is that of the angle.
    return std::copysign(radius * mathdef::SinDeg(angle), angle);
}

} // namespace intersect
