#include "kxOrvexCollisionChecker/objects/PartMeshJoining.h"

#include "cadcam/geometry/algebra/Areas.h"
#include "cadcam/intersect/regions/PointLocation.h"
#include "cadcam/mesh/ConvexHull2d.h"
#include "cadcam/toolmesh/ConvexSolidMesh.h"

#include <algorithm>
#include <cmath>
#include <optional>

using namespace cadcam;

namespace
{

using Mesh = kxTMesh<double>;

struct Interval
{
    double low;
    double high;
};

/// The heights at which the mesh has material, ascending and apart.
std::vector<Interval> GetZIntervals(const Mesh& mesh)
{
    std::vector<Interval> ranges;
    for (const kxMeshTriangle<double>& triangle : mesh.GetTriangles())
    {
        const auto height = [&](std::size_t corner) { return mesh.GetPoint(triangle.points[corner]).z; };
        const auto [low, high] = std::minmax({height(0), height(1), height(2)});
        ranges.push_back({low, high});
    }
    std::ranges::sort(ranges, {}, &Interval::low);

    std::vector<Interval> intervals;
    for (const Interval& range : ranges)
    {
        if (intervals.empty() || range.low > intervals.back().high + 1e-12)
            intervals.push_back(range);
        intervals.back().high = std::max(intervals.back().high, range.high);
    }
    return intervals;
}

/// The convex hull of the points at that height; none where the mesh ends in an edge or a tip.
std::optional<kx2dPolyLine<double>> GetOutlineAtHeight(const Mesh& mesh, double height, double eps)
{
    std::vector<kxTPoint2d<double>> points, lower, upper;
    for (const kxTPoint3d<double>& point : mesh.GetPoints())
        if (std::abs(point.z - height) <= eps)
            points.emplace_back(point.x, point.y);
    ConvexHullChains(points, lower, upper);
    if (lower.size() < 3 && upper.size() < 3)
        return std::nullopt;
    kx2dPolyLine<double> outline;
    ConvexHullPolyLine(points, outline);
    return outline;
}

bool IsOpposite(const kxTPoint2d<double>& point, const kx2dPolyLine<double>& face, double eps)
{
    return GetPointLocation(point, face, eps) != PointLocation::Outside;
}

/// Moves the points of a face that lie opposite the other one.
void MoveFacePoints(Mesh& mesh, double from, double to, const kx2dPolyLine<double>& opposite, double eps)
{
    for (kxTPoint3d<double>& point : mesh.ChangePoints())
        if (std::abs(point.z - from) <= eps && IsOpposite({point.x, point.y}, opposite, eps))
            point.z = to;
}

/// What two faces that stick out from each other have between them.
Mesh MakePlug(const kx2dPolyLine<double>& a, const kx2dPolyLine<double>& b, double low, double high,
              measures::Units units)
{
    const kxPlane<double> floor{{0, 0, -1}, -low}, roof{{0, 0, 1}, high};
    std::vector planes{floor, roof};
    for (const kx2dPolyLine<double>* outline : {&a, &b})
        for (std::size_t i = 1; i < outline->GetPoints().size(); ++i)
        {
            const kxTPoint2d<double> from = outline->GetPoints()[i - 1], along = outline->GetPoints()[i] - from;
            if (along.Length() > 0)
                planes.push_back(MakePlaneFromNormalAndPoint<double>({along.y, -along.x, 0}, {from.x, from.y, low}));
        }
    return *BuildConvexSolidMesh(planes, floor, units, false);
}

void CloseGap(Mesh& a, Mesh& b, double heightA, double heightB, double eps)
{
    const auto outlineA = GetOutlineAtHeight(a, heightA, eps);
    const auto outlineB = GetOutlineAtHeight(b, heightB, eps);
    const auto sticksOut = [&](const kx2dPolyLine<double>& face, const kx2dPolyLine<double>& other) {
        return !std::ranges::all_of(face.GetPoints(), [&](const auto& point) { return IsOpposite(point, other, eps); });
    };
    if (outlineA && outlineB && sticksOut(*outlineA, *outlineB) && sticksOut(*outlineB, *outlineA))
        a.Append(MakePlug(*outlineA, *outlineB, std::min(heightA, heightB) - eps, std::max(heightA, heightB) + eps,
                          a.GetUnits()));
    else if (outlineB && (!outlineA || GetArea(*outlineB) > GetArea(*outlineA)))
        MoveFacePoints(a, heightA, heightB, *outlineB, eps);
    else if (outlineA)
        MoveFacePoints(b, heightB, heightA, *outlineA, eps);
}

/// Either may consist of several bodies, between which those of the other lie.
void CloseGaps(Mesh& a, Mesh& b, double depth)
{
    const double eps = 0.01 * depth;
    const auto isSlit = [&](double gap) { return gap > eps && gap <= 2 * depth + eps; };
    const std::vector<Interval> intervalsB = GetZIntervals(b);
    for (const Interval& inA : GetZIntervals(a))
        for (const Interval& inB : intervalsB)
        {
            if (isSlit(inB.low - inA.high))
                CloseGap(a, b, inA.high, inB.low, eps);
            else if (isSlit(inA.low - inB.high))
                CloseGap(a, b, inA.low, inB.high, eps);
        }
}

} // namespace

void JoinPartMeshes(const PartMeshes& meshes, double depth)
{
    Mesh* below = nullptr;
    for (const auto& mesh : meshes)
    {
        if (!mesh || mesh->GetTriangleCount() == 0)
            continue;
        if (below)
            CloseGaps(*below, *mesh, depth);
        below = mesh.Get();
    }
}
