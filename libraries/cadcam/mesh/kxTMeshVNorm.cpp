/*
 * Turns a triangle mesh into one for smooth shading. Build welds the points and drops collapsed
 * and repeated triangles, while AssignUnified only joins runs of equal points; both then hand over
 * to Smooth. Smooth finds the neighbour across each edge, floods the triangles to align windings
 * and face normals, splits points by the angle between faces and sums the face normals at each new
 * point. The order matters, since splitting compares normals that the flood has aligned, and the
 * final normals are gathered by the indices that splitting hands out.
 */
#include "cadcam/mesh/kxTMeshVNorm.h"

#include "cadcam/mesh/MeshPointMerge.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <numbers>
#include <numeric>
#include <span>

namespace cadcam
{

namespace
{

// Stands for a missing neighbour and, while points are split, for a corner without a new point. It
// has to stay equal to noNeighbour, by which the finished table is read.
constexpr std::uint32_t none = 0xFFFFFFFF;
constexpr std::uint32_t invalidArrayAccess = 22639;
constexpr double creaseCosine = 0.9428;

/// The corners at each point, in the order of their triangles. Corner k of triangle t is 3 t + k.
class CornerTable
{
public:
    // A counting sort without a list per point. Triangles {0,1,2} and {2,1,3} give the counts 1 2
    // 2 1 0, the sums 1 3 5 6 6 and in the end the starts 0 1 3 5 6 with the corners 0 | 1 4 | 2 3
    // | 5.
    template <class Triangle>
    CornerTable(std::size_t pointCount, const std::vector<Triangle>& triangles)
        : m_starts(pointCount + 1), m_corners(3 * triangles.size())
    {
        // Point indices aren't checked here, so each has to be below the point count.
        for (const Triangle& triangle : triangles)
            for (const std::uint32_t point : triangle.points)
                ++m_starts[point];
        // Now each entry is the end of its point's run, and the extra last one is the total.
        std::partial_sum(m_starts.begin(), m_starts.end(), m_starts.begin());
        // Every decrement moves an end towards its start. Going backwards through the corners
        // leaves each run in ascending order, on which the searches for the first triangle rely.
        for (auto corner = static_cast<std::uint32_t>(m_corners.size()); corner-- > 0;)
            m_corners[--m_starts[triangles[corner / 3].points[corner % 3]]] = corner;
    }

    std::span<const std::uint32_t> operator[](std::size_t point) const
    {
        // The extra entry in m_starts gives the last point an end too. A point without corners
        // yields an empty span.
        return {m_corners.data() + m_starts[point], m_corners.data() + m_starts[point + 1]};
    }

private:
    std::vector<std::uint32_t> m_starts;
    std::vector<std::uint32_t> m_corners;
};

/// Triangles over points of which no two are equal, on their way to a smooth mesh.
template <class T>
struct Surface
{
    using Point = kxTPoint3d<T>;
    using Triangle = kxMeshTriangle<T>;
    using Neighbours = std::array<std::uint32_t, 3>;

    // Only a reference, so the points have to outlive the surface.
    const std::vector<Point>& points;
    std::vector<Triangle> triangles;

    // The bound is the square of 1e-12, which spares the root.
    static bool Coincide(const Point& a, const Point& b) { return kxTPoint3d<double>(a - b).SquaredLength() <= 1e-24; }

    const Point& At(std::size_t triangle, std::size_t corner) const
    {
        // The remainder lets callers pass corner + 1 for the end of an edge: the edge from corner
        // 2 ends at corner 3, which is corner 0.
        return points[triangles[triangle].points[corner % 3]];
    }
    // Not normalized: its length is twice the area, and it is zero for a collapsed triangle.
    Point GetWindingNormal(std::size_t t) const { return CrossProduct(At(t, 1) - At(t, 0), At(t, 2) - At(t, 0)); }

    bool HasCornerAt(std::size_t t, const Point& point) const
    {
        return Coincide(At(t, 0), point) || Coincide(At(t, 1), point) || Coincide(At(t, 2), point);
    }

    void RemoveDegenerateAndDuplicateTriangles()
    {
        const CornerTable table(points.size(), triangles);
        std::vector<Triangle> kept;
        for (std::size_t t = 0; t < triangles.size(); ++t)
        {
            const auto& own = triangles[t].points;
            // Compares indices in any order, so {0,1,2} and {2,1,0} are twins despite their
            // opposite windings. This relies on equal points having been welded into one index.
            const auto isEarlierTwin = [&](std::uint32_t corner)
            { return corner / 3 < t && std::ranges::is_permutation(own, triangles[corner / 3].points); };
            const bool isCollapsed =
                Coincide(At(t, 0), At(t, 1)) || Coincide(At(t, 1), At(t, 2)) || Coincide(At(t, 2), At(t, 0));
            // A twin has a corner at each of the three points, so searching the point with the
            // fewest corners finds it with the least work.
            const std::uint32_t rarest =
                std::ranges::min(own, {}, [&](std::uint32_t point) { return table[point].size(); });
            if (!isCollapsed && std::ranges::none_of(table[rarest], isEarlierTwin))
                kept.push_back(triangles[t]);
        }
        // Replaced only now, because the table's corner numbers refer to the old list.
        triangles = std::move(kept);
    }

    std::vector<Neighbours> BuildNeighbours() const
    {
        const CornerTable table(points.size(), triangles);
        const auto find = [&](std::size_t t, std::size_t from, std::size_t to)
        {
            // The near end is matched by index and the far end by position. The lowest triangle
            // wins, so with three triangles on one edge, 0 and 1 name each other and 2 names 0,
            // which doesn't name it back.
            for (const std::uint32_t corner : table[triangles[t].points[from % 3]])
                if (corner / 3 != t && HasCornerAt(corner / 3, At(t, to)))
                    return corner / 3;
            return none;
        };
        std::vector<Neighbours> neighbours(triangles.size(), {none, none, none});
        for (std::size_t t = 0; t < triangles.size(); ++t)
            for (std::size_t edge = 0; edge < 3; ++edge)
                if (!Coincide(At(t, edge), At(t, edge + 1)))
                {
                    const std::uint32_t found = find(t, edge, edge + 1);
                    // The second search starts from the other end, for triangles that share only
                    // that index. If the edge runs from point 4 to 7 and the other triangle has 7
                    // but an equal point 9 for 4, only the search at 7 finds it.
                    neighbours[t][edge] = found != none ? found : find(t, edge + 1, edge);
                }
        return neighbours;
    }

    /// As it runs in the first triangle; zero when there is none.
    Point SharedEdge(std::size_t a, std::size_t b) const
    {
        for (std::size_t k = 0; k < 3; ++k)
            if (HasCornerAt(b, At(a, k)) && HasCornerAt(b, At(a, k + 1)))
                return At(a, k + 1) - At(a, k);
        return {};
    }

    /// A face without a normal would stay unlit.
    void AlignFaceNormal(std::size_t t)
    {
        Point& normal = triangles[t].normal;
        // Only the side is corrected: a normal that is already there keeps its length, and one
        // taken from the winding has twice the area as its length.
        if (normal.IsZero())
            normal = GetWindingNormal(t);
        else if (DotProduct(normal, GetWindingNormal(t)) < 0)
            normal = -normal;
    }

    /// Floods each connected piece from its first triangle.
    void UnifyOrientation(std::vector<Neighbours>& neighbours, bool mayFlip)
    {
        std::vector<bool> isReached(triangles.size());
        std::vector<std::uint32_t> stack;
        const auto reach = [&](std::uint32_t t)
        {
            // Runs after any flip of this triangle, so that the normal follows the final winding.
            // Marking it before it is popped keeps it from being stacked twice.
            AlignFaceNormal(t);
            isReached[t] = true;
            stack.push_back(t);
        };
        // Also reaches triangles without neighbours, so every normal gets aligned even when
        // nothing may flip.
        for (std::uint32_t start = 0; start < triangles.size(); ++start)
        {
            if (!isReached[start])
                reach(start);
            while (!stack.empty())
            {
                const std::uint32_t t = stack.back();
                stack.pop_back();
                for (const std::uint32_t next : neighbours[t])
                {
                    if (next == none || isReached[next])
                        continue;
                    // Triangles wound alike run along their common edge in opposite directions.
                    // Equal edge vectors therefore mean opposite windings. Two zero vectors would
                    // coincide as well, hence the check before.
                    if (const Point edge = SharedEdge(t, next);
                        mayFlip && !edge.IsZero() && Coincide(edge, SharedEdge(next, t)))
                    {
                        // {a,b,c} becomes {b,a,c}: edge 0 still joins a and b, while edges 1 and 2
                        // trade places, and their neighbours have to follow.
                        std::swap(triangles[next].points[0], triangles[next].points[1]);
                        std::swap(neighbours[next][1], neighbours[next][2]);
                    }
                    reach(next);
                }
            }
        }
    }

    /// One new point for each cluster of the corners at a point. A cluster grows from corner to
    /// corner in the order of the triangles. The triangles then refer to the points returned.
    std::vector<Point> SplitVerticesByAngle(double degrees)
    {
        // The slack keeps faces that bend by exactly the angle together despite rounding: 60
        // degrees gives 0.5 - 1e-12.
        const double limit = std::cos(degrees * std::numbers::pi / 180) - 1e-12;
        const auto accepts = [&](std::uint32_t corner, std::uint32_t other)
        {
            const kxTPoint3d<double> a(triangles[corner / 3].normal), b(triangles[other / 3].normal);
            // A zero normal makes this NaN, which fails the comparison, so such a corner gets a
            // point of its own.
            return DotProduct(a, b) / std::sqrt(a.SquaredLength() * b.SquaredLength()) >= limit;
        };
        const CornerTable table(points.size(), triangles);
        std::vector<Point> split;
        std::vector<std::uint32_t> given;
        for (std::size_t point = 0; point < points.size(); ++point)
        {
            const auto corners = table[point];
            given.assign(corners.size(), none);
            for (std::size_t i = 0; i < corners.size(); ++i)
            {
                // Joins a cluster that an earlier corner has passed on to a later one. With a
                // limit of 45 degrees and normals at 0, 80 and 40, the first corner takes in the
                // third, and the second then joins through the third.
                for (std::size_t later = i + 1; given[i] == none && later < corners.size(); ++later)
                    if (given[later] != none && accepts(corners[i], corners[later]))
                        given[i] = given[later];
                // Points are copied only for a corner, so those that no triangle uses disappear.
                if (given[i] == none)
                {
                    given[i] = static_cast<std::uint32_t>(split.size());
                    split.push_back(points[point]);
                }
                // Clusters chain: with normals at 0, 40 and 80 degrees and a limit of 45, all
                // three share a point although the outer two bend by 80.
                for (std::size_t later = i + 1; later < corners.size(); ++later)
                    if (given[later] == none && accepts(corners[i], corners[later]))
                        given[later] = given[i];
                // From here on the index refers to the returned points, no longer to this
                // surface's own, so At must not be used for this triangle any more.
                triangles[corners[i] / 3].points[corners[i] % 3] = given[i];
            }
        }
        return split;
    }

    std::vector<Point> ComputeVertexNormals()
    {
        std::vector<Point> normals(points.size());
        // Normals add up with their own lengths, so larger faces weigh more where the normal came
        // from the winding.
        for (const Triangle& triangle : triangles)
            for (const std::uint32_t point : triangle.points)
                normals[point] += triangle.normal;
        for (Point& normal : normals)
            normal = Point(kxTPoint3d<double>(normal).GetNormalizedOrZero());
        // A separate pass, since the sums have to be complete before their side is judged. If the
        // triangles at a point disagree, the last one that isn't perpendicular to the normal
        // decides.
        for (std::size_t t = 0; t < triangles.size(); ++t)
        {
            const Point front = GetWindingNormal(t);
            for (std::size_t corner = 0; corner < 3; ++corner)
            {
                const std::uint32_t point = triangles[t].points[corner];
                if (DotProduct(normals[point], front) < 0)
                    normals[point] = -normals[point];
                // Normal i belongs to point i, so one index serves both.
                triangles[t].normals[corner] = static_cast<std::int32_t>(point);
            }
        }
        return normals;
    }
};

} // namespace

template <class T>
kxTMeshVNorm<T>::kxTMeshVNorm(const misc::kxAutoPointer<kxTMesh<T>>& source, double smoothingAngle,
                              bool unifyOrientation)
    : kxTMesh<T>(source->GetUnits()), m_smoothingAngle(smoothingAngle), m_unifiesOrientation(unifyOrientation)
{
    // Comes after the members are set, because Smooth reads m_unifiesOrientation.
    Build(*source, smoothingAngle);
}

template <class T>
void kxTMeshVNorm<T>::Build(const kxTMesh<T>& source, double smoothingAngle)
{
    // Welding changes the mesh, so it works on a copy.
    kxTMesh<T> welded(source);
    MergeMeshPointsByHash(welded, T(0));
    Surface<T> surface{welded.GetPoints(), welded.GetTriangles()};
    surface.RemoveDegenerateAndDuplicateTriangles();
    this->SetUnits(welded.GetUnits(), true);
    // Kept for Smooth, and for a later AssignUnified, which takes no angle.
    m_smoothingAngle = smoothingAngle;
    Smooth(surface.points, std::move(surface.triangles));
}

template <class T>
void kxTMeshVNorm<T>::AssignUnified(const Arrays& arrays)
{
    // Without points the mesh stays as it was.
    if (arrays.points->empty())
        return;
    std::vector<kxTPoint3d<T>> points;
    std::vector<std::uint32_t> joined;
    for (const kxTPoint3d<T>& point : *arrays.points)
    {
        // Compares only with the point before: A A B A becomes A B A, and joined holds 0 0 1 2.
        if (points.empty() || points.back() != point)
            points.push_back(point);
        joined.push_back(static_cast<std::uint32_t>(points.size() - 1));
    }
    std::vector<kxMeshTriangle<T>> triangles = *arrays.triangles;
    for (kxMeshTriangle<T>& triangle : triangles)
        for (std::uint32_t& point : triangle.points)
        {
            // Comes before the lookup, and also covers CornerTable, which doesn't check indices.
            CheckIndex(point, joined.size());
            point = joined[point];
        }
    Smooth(points, std::move(triangles));
}

template <class T>
void kxTMeshVNorm<T>::Smooth(const std::vector<kxTPoint3d<T>>& points, std::vector<kxMeshTriangle<T>> triangles)
{
    Surface<T> welded{points, std::move(triangles)};
    std::vector<Neighbours> neighbours = welded.BuildNeighbours();
    welded.UnifyOrientation(neighbours, m_unifiesOrientation);
    std::vector<kxTPoint3d<T>> splitPoints = welded.SplitVerticesByAngle(m_smoothingAngle);
    // The triangles now index the split points, so they need a surface over those.
    Surface<T> split{splitPoints, std::move(welded.triangles)};

    // Has to come before the moves below: it reads the split points through a reference and writes
    // the normal indices into the triangles.
    this->ChangeNormals() = split.ComputeVertexNormals();
    this->ChangeTriangles() = std::move(split.triangles);
    this->ChangePoints() = std::move(splitPoints);
    // Still fits, because splitting changes neither the number nor the order of the triangles.
    m_neighbours = std::move(neighbours);
}

template <class T>
auto kxTMeshVNorm<T>::GetNeighbours(std::size_t triangle) const -> const Neighbours&
{
    CheckIndex(triangle, m_neighbours.size());
    return m_neighbours[triangle];
}

/// Not when its corners lie on a line but for rounding.
template <class T>
bool kxTMeshVNorm<T>::HasDirection(std::size_t triangle) const
{
    constexpr double thinnest = 1e-6;
    const auto edge = [&](std::size_t k)
    {
        return kxTPoint3d<double>(this->GetTrianglePoint(triangle, (k + 1) % 3)) -
               kxTPoint3d<double>(this->GetTrianglePoint(triangle, k));
    };
    const double longest = std::max({edge(0).SquaredLength(), edge(1).SquaredLength(), edge(2).SquaredLength()});
    // The cross product is the longest edge times the height over it, so this bounds height to
    // length: with a longest edge of 10 the height has to exceed 1e-5. Zero edges fail too.
    return CrossProduct(edge(0), edge(1)).Length() > thinnest * longest;
}

template <class T>
bool kxTMeshVNorm<T>::IsCreaseEdge(std::size_t triangle, std::size_t edge) const
{
    const Neighbours& neighbours = GetNeighbours(triangle);
    // The array's own access doesn't check its index.
    if (edge > 2)
        throw misc::kxException(invalidArrayAccess, L"Invalid array access");
    const std::uint32_t other = neighbours[edge];
    // A bend of 30 degrees has the cosine 0.866 and is a crease; one of 10 degrees, with 0.985,
    // isn't. Slivers are left out, since rounding can turn their normals anywhere.
    return other == noNeighbour ||
           (IsCrease(this->GetTriangleNormal(triangle), this->GetTriangleNormal(other), T(creaseCosine)) &&
            HasDirection(triangle) && HasDirection(other));
}

// The members are defined only here, so other sources can link to the float version alone.
template class kxTMeshVNorm<float>;

} // namespace cadcam
