#include "cadcam/mesh/decimation/EdgeCollapser.h"

#include <cmath>

namespace OpenMeshUtils
{

namespace
{

/// A collapse that costs less changes next to nothing for its neighbours.
constexpr float negligibleCost = 1e-6f;
constexpr float infinite = std::numeric_limits<float>::infinity();

DecimationMesh& RequireMesh(const kxDecimationSettings& settings)
{
    if (!settings.decimationMesh)
        misc::ThrowNullPointerAccess();
    return *settings.decimationMesh;
}

} // namespace

DecimationState::DecimationState(const kxDecimationSettings& settings)
    : settings(settings), mesh(RequireMesh(settings)), vertices(mesh.n_vertices()),
      heapPositions(mesh.n_vertices(), VertexHeap::notStored),
      facePoints(settings.accumulateVertexErrors ? 0 : mesh.n_faces())
{
    mesh.update_normals();
    for (const Face face : mesh.faces())
    {
        const auto corners = GetCorners(mesh, face);
        const Point& first = mesh.point(corners[0]);
        const Point& normal = mesh.normal(face);
        const float area = 0.5f * cross(mesh.point(corners[1]) - first, mesh.point(corners[2]) - first).norm();
        const auto quadric = OpenMesh::Geometry::Quadricf(normal, first) * area;
        for (const Vertex corner : corners)
            vertices[corner.idx()].quadric += quadric;
    }
}

EdgeCollapser::EdgeCollapser(DecimationState& state, const Partition* partition, std::int32_t region)
    : m_state(state), m_settings(state.settings), m_mesh(state.mesh), m_partition(partition), m_region(region),
      m_heap(state.heapPositions)
{
}

void EdgeCollapser::Run(const Vertices& vertices)
{
    for (const Vertex vertex : vertices)
        if (ComputeCollapseTarget(vertex))
            Enqueue(vertex);

    std::int32_t collapses = 0;
    while (!m_heap.IsEmpty() && (m_settings.unlimitedCollapses || collapses < m_settings.collapseBudget))
    {
        const Vertex vertex = m_heap.Pop();
        if (!GetState(vertex).target.is_valid())
        {
            if (!ComputeCollapseTarget(vertex))
                continue;
            if (GetState(vertex).cost >= negligibleCost)
            {
                Enqueue(vertex);
                continue;
            }
        }
        if (!m_settings.accumulateVertexErrors && !HoldsForAllPoints(vertex))
            continue;
        PerformCollapse(vertex);
        ++collapses;
    }
    m_heap.Clear();
}

void EdgeCollapser::Enqueue(Vertex vertex)
{
    m_heap.Set(vertex, GetState(vertex).cost + GetState(vertex).accumulatedError);
}

bool EdgeCollapser::IsWithinTolerance(float deviation, float usedUp) const
{
    return deviation < (m_settings.unlimitedCollapses ? m_settings.maxDeviation - usedUp : infinite);
}

bool EdgeCollapser::ComputeCollapseTarget(Vertex vertex)
{
    DecimationState::VertexState& state = GetState(vertex);
    state.target.invalidate();
    if (m_mesh.is_boundary(vertex) || !CollectCandidates(vertex) || HasNeighboursOfTwoColours(vertex))
        return false;

    const bool estimates = m_settings.accumulateVertexErrors;
    const float usedUp = estimates ? MaxNeighbourhoodError(vertex) : 0.0f;
    if (!estimates)
        GatherPoints(vertex, m_settings.facePointSubsampleLimit);
    for (int i = 0; i < std::ssize(m_candidates) && i < m_settings.maxCandidatesTried; ++i)
    {
        const Halfedge edge = m_candidates[i].edge;
        const std::optional<float> deviation =
            estimates ? CheckPlaneDeviation(edge, usedUp) : CheckPointDeviation(edge);
        if (deviation && KeepsTopology(edge))
        {
            state.target = edge;
            state.cost = *deviation;
            return true;
        }
    }
    return false;
}

/// All edges of the vertex, the cheapest first and equals in the order of the fan. False when the vertex must stay.
bool EdgeCollapser::CollectCandidates(Vertex vertex)
{
    m_candidates.clear();
    for (const Halfedge edge : Fan(m_mesh, vertex))
    {
        const Vertex neighbour = m_mesh.to_vertex_handle(edge);
        if (!IsAllowed(neighbour) || m_candidates.size() == m_settings.maxValence)
            return false;
        const float cost = std::abs((GetState(vertex).quadric + GetState(neighbour).quadric)(m_mesh.point(neighbour)));
        m_candidates.push_back({cost, edge});
        for (std::size_t i = m_candidates.size() - 1; i > 0 && cost < m_candidates[i - 1].cost; --i)
            std::swap(m_candidates[i], m_candidates[i - 1]);
    }
    return true;
}

bool EdgeCollapser::HasNeighboursOfTwoColours(Vertex vertex) const
{
    if (m_settings.ignoreVertexColours || !m_mesh.has_vertex_colors())
        return false;
    const auto colourAt = [&](Halfedge edge) { return m_mesh.color(m_mesh.to_vertex_handle(edge)); };
    for (const Halfedge edge : Fan(m_mesh, vertex))
        if (colourAt(edge) != colourAt(m_mesh.halfedge_handle(vertex)))
            return true;
    return false;
}

float EdgeCollapser::MaxNeighbourhoodError(Vertex vertex) const
{
    float error = GetState(vertex).accumulatedError;
    for (const Halfedge edge : Fan(m_mesh, vertex))
        error = std::max(error, GetState(m_mesh.to_vertex_handle(edge)).accumulatedError);
    return error;
}

/// Whether all faces round the start of an edge that outlast its collapse keep an area, tilt by less than 53 degrees,
/// and pass accepts(face, its new corners, its new unit normal).
template <class Accepts>
bool EdgeCollapser::AllNewFaces(Halfedge edge, float leastSquaredNormal, const Accepts& accepts) const
{
    constexpr float leastCosine = 0.6f;
    const OpenMesh::ArrayKernel& kernel = m_mesh;
    const Point& apex = m_mesh.point(kernel.to_vertex_handle(edge));
    const Halfedge last = kernel.cw_rotated_halfedge_handle(edge);
    for (Halfedge spoke = kernel.ccw_rotated_halfedge_handle(edge); spoke != last;)
    {
        const Halfedge next = kernel.ccw_rotated_halfedge_handle(spoke);
        const std::array corners{apex, m_mesh.point(kernel.to_vertex_handle(spoke)),
                                 m_mesh.point(kernel.to_vertex_handle(next))};
        const Face face = kernel.face_handle(spoke);
        Point normal = cross(corners[2] - corners[1], corners[0] - corners[1]);
        const float squaredLength = normal.sqrnorm();
        if (!(squaredLength >= leastSquaredNormal))
            return false;
        normal /= std::sqrt(squaredLength);
        if (!(dot(normal, m_mesh.normal(face)) >= leastCosine && accepts(face, corners, normal)))
            return false;
        spoke = next;
    }
    return true;
}

/// How far the removed vertex lies from the planes of the new faces, and from the nearest of the faces themselves: past
/// a sharp edge it can be near all planes, and still far out.
std::optional<float> EdgeCollapser::CheckPlaneDeviation(Halfedge edge, float usedUp) const
{
    constexpr float leastSquaredNormal = 1e-24f;
    const Point& removed = m_mesh.point(m_mesh.from_vertex_handle(edge));
    float fromPlanes = 0.0f;
    float squaredFromFaces = infinite;
    const auto isNear = [&](Face, const std::array<Point, 3>& corners, const Point& normal)
    {
        fromPlanes = std::max(fromPlanes, std::abs(dot(removed - corners[0], normal)));
        if (squaredFromFaces > fromPlanes * fromPlanes)
            squaredFromFaces = std::min(
                squaredFromFaces,
                kxTrianglePrecomputation(corners[0], corners[1], corners[2]).SquaredDistanceToTriangle(removed));
        return IsWithinTolerance(fromPlanes, usedUp);
    };
    if (!AllNewFaces(edge, leastSquaredNormal, isNear))
        return {};
    const float deviation = std::max(fromPlanes, std::sqrt(squaredFromFaces));
    return IsWithinTolerance(deviation, usedUp) ? std::optional(deviation) : std::nullopt;
}

/// How far the gathered points and the middles of the vanishing edges lie from the new faces.
std::optional<float> EdgeCollapser::CheckPointDeviation(Halfedge edge)
{
    constexpr float leastSquaredNormal = 1e-12f;
    constexpr float squaredNearEnough = 1e-6f;
    m_faces.clear();
    const auto keep = [&](Face face, const std::array<Point, 3>& corners, const Point&)
    {
        m_faces.push_back({face, {corners[0], corners[1], corners[2]}});
        return true;
    };
    if (!AllNewFaces(edge, leastSquaredNormal, keep))
        return {};

    const std::size_t gathered = m_points.size();
    const Vertex vertex = m_mesh.from_vertex_handle(edge);
    for (const Halfedge spoke : Fan(m_mesh, vertex))
        if (const Point way = m_mesh.point(m_mesh.to_vertex_handle(spoke)) - m_mesh.point(vertex);
            way.norm() > m_settings.maxDeviation)
            m_points.push_back({m_mesh.point(vertex) + 0.5f * way});

    const float tooFar = m_settings.unlimitedCollapses ? m_settings.maxDeviation : infinite;
    TestPointsAgainstTriangles(squaredNearEnough, tooFar);
    const float deviation = std::sqrt(std::ranges::max(m_points, {}, &DeviationPoint::squaredDistance).squaredDistance);
    m_points.resize(gathered);
    return IsWithinTolerance(deviation, 0.0f) ? std::optional(deviation) : std::nullopt;
}

/// The link condition, for an edge that starts inside the mesh: its ends have no neighbours in common but the two
/// across it, and are no corners of a tetrahedron. OpenMesh's own test marks vertices, also those next to another
/// thread's region.
bool EdgeCollapser::KeepsTopology(Halfedge edge) const
{
    const Vertex end = m_mesh.to_vertex_handle(edge);
    int valence = 0;
    int common = 0;
    for (const Halfedge spoke : Fan(m_mesh, end))
    {
        ++valence;
        for (const CollapseCandidate& own : m_candidates)
            common += m_mesh.to_vertex_handle(own.edge) == m_mesh.to_vertex_handle(spoke);
    }
    return common == 2 && !(valence == 3 && m_candidates.size() == 3 && !m_mesh.is_boundary(end));
}

/// The target may have been chosen by a sample of the points. Leaves all of them gathered, for the collapse.
bool EdgeCollapser::HoldsForAllPoints(Vertex vertex)
{
    const std::uint64_t limit = m_settings.facePointSubsampleLimit;
    GatherPoints(vertex, std::numeric_limits<std::uint64_t>::max());
    return m_points.size() <= limit || CheckPointDeviation(GetState(vertex).target);
}

void EdgeCollapser::PerformCollapse(Vertex vertex)
{
    const DecimationState::VertexState& removed = GetState(vertex);
    const Vertex kept = m_mesh.to_vertex_handle(removed.target);
    if (m_settings.accumulateVertexErrors)
        SpreadError(removed.target, removed.cost);
    else
        for (const Halfedge edge : Fan(m_mesh, vertex))
            m_state.facePoints[m_mesh.face_handle(edge).idx()] = std::vector<Point>();
    GetState(kept).quadric += removed.quadric;
    m_mesh.collapse(removed.target);
    UpdateFaces(kept);

    const bool canWait = removed.cost < negligibleCost;
    for (const Halfedge edge : Fan(m_mesh, kept))
        Reconsider(m_mesh.to_vertex_handle(edge), canWait);
    Reconsider(kept, canWait);
}

/// The neighbours inherit the cost the more, the farther they lie in the direction of the collapse.
void EdgeCollapser::SpreadError(Halfedge edge, float cost)
{
    constexpr float noSpan = 1e-6f;
    const Vertex vertex = m_mesh.from_vertex_handle(edge);
    const auto wayAlong = [&](Halfedge spoke)
    { return m_mesh.point(m_mesh.to_vertex_handle(spoke)) - m_mesh.point(vertex); };
    const Point direction = wayAlong(edge);
    float rearmost = infinite;
    for (const Halfedge spoke : Fan(m_mesh, vertex))
        rearmost = std::min(rearmost, dot(wayAlong(spoke), direction));
    const float span = direction.sqrnorm() - rearmost;
    for (const Halfedge spoke : Fan(m_mesh, vertex))
    {
        const float share = span > noSpan ? std::min((dot(wayAlong(spoke), direction) - rearmost) / span, 1.0f) : 1.0f;
        GetState(m_mesh.to_vertex_handle(spoke)).accumulatedError += share * cost;
    }
}

/// The faces round a vertex get new normals, and the gathered points that lie nearest to them.
void EdgeCollapser::UpdateFaces(Vertex vertex)
{
    const bool keepsPoints = !m_settings.accumulateVertexErrors;
    m_faces.clear();
    for (const Halfedge edge : Fan(m_mesh, vertex))
    {
        const Face face = m_mesh.face_handle(edge);
        if (!face.is_valid())
            continue;
        const auto [a, b, c] = GetCorners(m_mesh, face);
        m_mesh.set_normal(face, m_mesh.calc_face_normal(face));
        if (keepsPoints)
            m_faces.push_back({face, {m_mesh.point(a), m_mesh.point(b), m_mesh.point(c)}});
    }
    if (!keepsPoints)
        return;
    TestPointsAgainstTriangles(0.0f, infinite);
    for (const DeviationPoint& point : m_points)
        if (point.nearestFace.is_valid())
            m_state.facePoints[point.nearestFace.idx()].push_back(point.position);
}

/// A vertex that can wait keeps its place in the heap, and looks for a new target when its turn comes.
void EdgeCollapser::Reconsider(Vertex vertex, bool canWait)
{
    if (!IsAllowed(vertex))
        return;
    if (canWait && m_heap.Contains(vertex))
        GetState(vertex).target.invalidate();
    else if (ComputeCollapseTarget(vertex))
        Enqueue(vertex);
    else
        m_heap.Remove(vertex);
}

/// The vertex itself and the points on its faces; every second one where a face has more than a limit.
void EdgeCollapser::GatherPoints(Vertex vertex, std::uint64_t subsampleLimit)
{
    m_points.assign(1, {m_mesh.point(vertex)});
    for (const Halfedge edge : Fan(m_mesh, vertex))
    {
        const std::vector<Point>& points = m_state.facePoints[m_mesh.face_handle(edge).idx()];
        const std::size_t step = points.size() > subsampleLimit ? 2 : 1;
        for (std::size_t i = 0; i < points.size(); i += step)
            m_points.push_back({points[i]});
    }
}

/// Finds the nearest of the measured faces for each point, or one whose squared distance is near enough. Once a point
/// is too far from all of them the others no longer matter, and may keep what they had.
void EdgeCollapser::TestPointsAgainstTriangles(float nearEnough, float tooFar)
{
    for (DeviationPoint& point : m_points)
    {
        point = {point.position, Face(), infinite};
        for (auto face = m_faces.begin(); face != m_faces.end() && point.squaredDistance > nearEnough; ++face)
            if (const float squared = face->triangle.SquaredDistanceToTriangle(point.position);
                squared < point.squaredDistance)
                point = {point.position, face->face, squared};
        if (std::sqrt(point.squaredDistance) > tooFar)
            return;
    }
}

} // namespace OpenMeshUtils
