/*
 * Draws triangle meshes smooth or flat, and black lines along their creases and borders. Visit
 * picks the way by the smoothing angle. On the smooth path it computes corner normals if the mesh
 * has none, draws the two sides in separate passes and adds the edges on request. Edges come from
 * the smoothed mesh, or, for a mesh with its own normals, from FindCreaseEdges, which pairs
 * triangles by the positions of their corners.
 */
#include "mmedia/scene/compiler/MeshDrawing.h"

#include "cadcam/mesh/kxTMeshVNorm.h"
#include "mmedia/scene/OpenGL.h"
#include "mmedia/scene/compiler/kxOpenGLCompiler.h"
#include "mmedia/scene/objects/kxMeshGraphic.h"

#include <algorithm>
#include <numbers>
#include <optional>

namespace mmedia
{

namespace
{

using Mesh = cadcam::kxTMesh<float>;

constexpr double smallestSmoothAngle = 0.0001;
constexpr double largestSmoothAngle = 60;
constexpr float creaseTolerance = 1e-6f;
constexpr float creaseAngle = 20;

/// The triangles of a mesh by the cells of their corners.
class CornerCells
{
public:
    using Cell = std::array<float, 3>;
    using Entry = std::pair<Cell, std::size_t>;

    // A cell is a cube with sides of the given size, and each triangle is entered once per corner.
    // Sorting is what lets Find search by halving; its results are only candidates, whose
    // distances FindCorner checks.
    CornerCells(const Mesh& mesh, float size) : m_size(size)
    {
        for (std::size_t triangle = 0; triangle < mesh.GetTriangleCount(); ++triangle)
            for (std::size_t corner = 0; corner < 3; ++corner)
                m_entries.emplace_back(GetCell(mesh.GetTrianglePoint(triangle, corner)), triangle);
        std::ranges::sort(m_entries);
    }

    auto Find(const Point3d& point) const
    {
        return std::ranges::equal_range(m_entries, GetCell(point), {}, &Entry::first);
    }

private:
    Cell GetCell(const Point3d& point) const
    {
        // NaN compares unordered and would break the order that the sort and the search depend on,
        // so it goes into cell 0.
        const auto index = [&](float value) { return std::isnan(value) ? 0 : std::trunc(value / m_size); };
        return {index(point.x), index(point.y), index(point.z)};
    }

    float m_size;
    std::vector<Entry> m_entries;
};

std::optional<std::size_t> FindCorner(const Mesh& mesh, std::size_t triangle, const Point3d& point, float tolerance)
{
    for (std::size_t corner = 0; corner < 3; ++corner)
        if (mesh.GetTrianglePoint(triangle, corner).IsWithinDistance(point, tolerance))
            return corner;
    return std::nullopt;
}

EdgeFlags GetCreaseEdges(const cadcam::kxTMeshVNorm<float>& mesh)
{
    EdgeFlags edges(mesh.GetTriangleCount());
    for (std::size_t triangle = 0; triangle < edges.size(); ++triangle)
        for (std::size_t edge = 0; edge < 3; ++edge)
            edges[triangle][edge] = mesh.IsCreaseEdge(triangle, edge);
    return edges;
}

/// Whether the triangles of a closed mesh are wound as seen from its inside.
bool IsInsideOut(const Mesh& mesh)
{
    // Adds up six times the signed volumes of the tetrahedra between a mesh corner and the
    // triangles. With the corners (0,0,0), (1,0,0), (0,1,0), (0,0,1) wound outwards the sum is 1,
    // wound inwards -1. An empty mesh gives 0 and never reads triangle 0.
    double volume = 0;
    for (std::size_t triangle = 0; triangle < mesh.GetTriangleCount(); ++triangle)
    {
        const Point3d& origin = mesh.GetTrianglePoint(0, 0);
        volume += DotProduct(
            mesh.GetTrianglePoint(triangle, 0) - origin,
            CrossProduct(mesh.GetTrianglePoint(triangle, 1) - origin, mesh.GetTrianglePoint(triangle, 2) - origin));
    }
    return volume < 0;
}

/// Each side in a pass of its own, so that the back is lit with its normals turned over. The outside comes last: a
/// transparent body is seen through it.
void DrawBothSides(const Mesh& mesh, bool showsOrientation)
{
    struct Side
    {
        GLenum winding;
        float sign;
        RgbColor color;
    };
    const SavedAttributes saved(GL_POLYGON_BIT | GL_ENABLE_BIT);
    // The surface steps back behind its outlines.
    SetEnabled({GL_POLYGON_OFFSET_FILL, GL_CULL_FACE}, true);
    glPolygonOffset(1, 1);
    // Back faces are culled in both passes and glFrontFace decides which those are: with GL_CW the
    // triangles that appear clockwise remain, with GL_CCW the others.
    glCullFace(GL_BACK);
    std::array sides{Side{GL_CW, -1, {0.8f, 0, 0}}, Side{GL_CCW, 1, {0, 0.8f, 0}}};
    // The whole entries change places, so sign and colour stay with their winding and only the
    // order of the passes differs.
    if (IsInsideOut(mesh))
        std::swap(sides[0], sides[1]);
    for (const Side& side : sides)
    {
        glFrontFace(side.winding);
        if (showsOrientation)
        {
            glDisable(GL_LIGHTING);
            glColor3fv(side.color.data());
        }
        DrawMeshTriangles(mesh, side.sign);
    }
}

} // namespace

void DrawMeshTriangles(const Mesh& mesh, float sign)
{
    const Primitive primitive(GL_TRIANGLES);
    for (std::size_t triangle = 0; triangle < mesh.GetTriangleCount(); ++triangle)
        for (std::size_t corner = 0; corner < 3; ++corner)
        {
            Normal(cadcam::GetCornerNormal(mesh, triangle, corner) * sign);
            Vertex(mesh.GetTrianglePoint(triangle, corner));
        }
}

void DrawMeshFlat(const Mesh& mesh, bool alignNormals)
{
    const Primitive primitive(GL_TRIANGLES);
    for (const auto& triangle : mesh.GetTriangles())
    {
        const auto& [a, b, c] = triangle.points;
        const std::array corners{mesh.GetPoint(a), mesh.GetPoint(b), mesh.GetPoint(c)};
        // A stored normal (0,0,-1) on corners whose winding gives (0,0,1) has the product -1 and
        // is turned. A product of 0, as from perpendicular normals, leaves it alone.
        const bool isTurned =
            alignNormals && DotProduct(triangle.normal, GetFaceNormal(corners[0], corners[1], corners[2])) < 0;
        Normal(isTurned ? -triangle.normal : triangle.normal);
        std::ranges::for_each(corners, Vertex);
    }
}

void DrawMeshEdges(const Mesh& mesh, const EdgeFlags& edges, float lineWidth)
{
    const SavedAttributes saved(GL_CURRENT_BIT | GL_LINE_BIT | GL_ENABLE_BIT);
    glDisable(GL_LIGHTING);
    glColor3f(0, 0, 0);
    glLineWidth(lineWidth);
    // Declared after the saved attributes and the state changes, so that the primitive ends before
    // the attributes are restored.
    const Primitive primitive(GL_LINES);
    for (std::size_t triangle = 0; triangle < edges.size(); ++triangle)
        for (std::size_t edge = 0; edge < 3; ++edge)
            if (edges[triangle][edge])
            {
                Vertex(mesh.GetTrianglePoint(triangle, edge));
                Vertex(mesh.GetTrianglePoint(triangle, (edge + 1) % 3));
            }
}

EdgeFlags FindCreaseEdges(const Mesh& mesh, float tolerance, float angle)
{
    // For 20 degrees the limit is about 0.94.
    const auto limit = static_cast<float>(std::cos(angle * std::numbers::pi / 180));
    const CornerCells cells(mesh, tolerance);
    EdgeFlags creases(mesh.GetTriangleCount());
    EdgeFlags done(creases.size());

    const auto examine = [&](std::size_t triangle, std::size_t edge)
    {
        const std::size_t next = (edge + 1) % 3;
        const Point3d& start = mesh.GetTrianglePoint(triangle, edge);
        for (const auto& [cell, other] : cells.Find(start))
        {
            const auto atStart = FindCorner(mesh, other, start, tolerance);
            const auto atEnd = FindCorner(mesh, other, mesh.GetTrianglePoint(triangle, next), tolerance);
            if (other == triangle || !atStart || !atEnd)
                continue;
            const auto isBent = [&](std::size_t own, std::size_t its)
            {
                return cadcam::IsCrease(cadcam::GetCornerNormal(mesh, triangle, own),
                                        cadcam::GetCornerNormal(mesh, other, its), limit);
            };
            // Corners 0 and 1 make edge 0, 1 and 2 make edge 1, while 0 and 2 make edge 2, which
            // their minimum would miss. A sum of 2 also comes from 1 and 1, when both ends match
            // the same corner of a tiny triangle; the second test keeps that case out.
            const std::size_t itsEdge = *atStart + *atEnd == 2 && *atStart != 1 ? 2 : std::min(*atStart, *atEnd);
            done[other][itsEdge] = true;
            return creases[other][itsEdge] = isBent(edge, *atStart) || isBent(next, *atEnd);
        }
        // No other triangle was found at both ends, so the edge is a border.
        return true;
    };
    // A pair of triangles is settled from the side met first: examine writes the partner's flag
    // and marks it done, so the partner's edge is skipped later.
    for (std::size_t triangle = 0; triangle < creases.size(); ++triangle)
        for (std::size_t edge = 0; edge < 3; ++edge)
            if (!std::exchange(done[triangle][edge], true))
                creases[triangle][edge] = examine(triangle, edge);
    return creases;
}

void kxOpenGLCompiler::Visit(kxMeshGraphic& graphic)
{
    const kxAutoPointer<Mesh> source = graphic.GetMesh();
    // Written as a negation so that a NaN angle draws flat too, like angles at or beyond the
    // limits. This way shows neither orientation colours nor edges.
    if (!(m_smoothAngle > smallestSmoothAngle && m_smoothAngle < largestSmoothAngle))
        return DrawMeshFlat(*source, false);

    const bool showsOrientation = graphic.GetProperties().IsFaceOrientationVisible();
    // Must outlive the reference below, which may point into it.
    std::optional<cadcam::kxTMeshVNorm<float>> smoothed;
    if (source->GetNormals().empty())
        smoothed.emplace(source, m_smoothAngle, !showsOrientation);
    const Mesh& mesh = smoothed ? *smoothed : *source;

    DrawBothSides(mesh, showsOrientation);
    // The smoothed mesh already knows its creases. For normals that came with the mesh, the fixed
    // crease angle applies instead of m_smoothAngle.
    if (graphic.GetShowEdges())
        DrawMeshEdges(mesh, smoothed ? GetCreaseEdges(*smoothed) : FindCreaseEdges(mesh, creaseTolerance, creaseAngle),
                      graphic.GetEdgeWidth());
}

} // namespace mmedia
