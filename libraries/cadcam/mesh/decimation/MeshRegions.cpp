/*
 * Splits the vertices of a mesh into patches that no edge joins, growing one region at a time from
 * a seed. PartitionIntoRegions offers the vertices as seeds in mesh order, and the grower spreads
 * through a heap keyed by the height gained since the seed. The region under way already uses the
 * index it will get in the partition, so its vertices are marked before it is known to be kept,
 * and a region that is dropped has to be unmarked.
 */
#include "cadcam/mesh/decimation/MeshRegions.h"

#include "cadcam/mesh/decimation/VertexHeap.h"

#include <cmath>

namespace OpenMeshUtils
{

namespace
{

class RegionGrower
{
public:
    RegionGrower(const kxDecimationSettings& settings, const DecimationMesh& mesh, Partition& partition)
        : m_settings(settings), m_mesh(mesh), m_partition(partition),
          m_leastCosine(std::cos(settings.regionMaxNormalAngle)), m_heights(mesh.n_vertices()),
          m_heapPositions(mesh.n_vertices(), VertexHeap::notStored), m_heap(m_heapPositions)
    {
        // Below one, regionCount sets no practical limit. Otherwise 1,600,000 vertices in 16
        // regions give a share of 100,000, while 160,000 give 10,000, which a least capacity of
        // 25,000 raises.
        const std::int64_t share = settings.regionCount < 1 ? std::numeric_limits<std::int32_t>::max()
                                                            : std::int64_t(mesh.n_vertices()) / settings.regionCount;
        m_capacity = std::max<std::int64_t>(share, settings.regionMinCapacity);
    }

    /// Whether the vertex, and every neighbour, belongs to no region but the one that is grown.
    bool IsClearOfOthers(Vertex vertex) const
    {
        const auto isOfOther = [&](Vertex any) { return IsAssigned(any) && m_partition.GetRegion(any) != GetId(); };
        for (const Halfedge edge : Fan(m_mesh, vertex))
            if (isOfOther(m_mesh.to_vertex_handle(edge)))
                return false;
        return !isOfOther(vertex);
    }

    /// Adds the region to the partition, unless it stays too small.
    void GrowRegion(Vertex seed)
    {
        constexpr float flat = 1e-6f;
        m_region.clear();
        // The seed joins untested, so the caller must have checked IsClearOfOthers.
        Join(seed, 0.0f);
        while (!m_heap.IsEmpty())
        {
            const Vertex vertex = m_heap.Pop();
            if (CanExpand(vertex))
                for (const Halfedge edge : Fan(m_mesh, vertex))
                    if (const Vertex neighbour = m_mesh.to_vertex_handle(edge); !IsAssigned(neighbour))
                        Join(neighbour, GetHeight(vertex, neighbour));
            // Heights never fall along a way, so once a vertex above flat comes out, those that
            // wait are at least as high. Clearing the heap ends the loop; on level ground growth
            // goes on past the capacity.
            if (std::ssize(m_region) > m_capacity && m_heights[vertex.idx()] > flat)
                m_heap.Clear();
        }

        if (std::ssize(m_region) >= m_settings.regionMinVertices)
            return m_partition.regions.push_back(m_region);
        // The next region gets the same id, so marks left behind would count as its members.
        for (const Vertex vertex : m_region)
            m_partition.regionOfVertex[vertex.idx()] = Partition::unassigned;
    }

private:
    std::int32_t GetId() const { return std::int32_t(m_partition.regions.size()); }
    bool IsAssigned(Vertex vertex) const { return m_partition.GetRegion(vertex) != Partition::unassigned; }

    /// The sum of the steps out of the tangent plane on the way from the seed.
    float GetHeight(Vertex from, Vertex to) const
    {
        // Steps add up by size: 0.2 up and then 0.1 down make 0.3, not 0.1.
        return m_heights[from.idx()] + std::abs(dot(m_mesh.point(to) - m_mesh.point(from), m_mesh.normal(to)));
    }

    /// A vertex brings all its neighbours or none.
    bool CanExpand(Vertex vertex) const
    {
        // A neighbour already in this region passes untested. A vertex that fails stays in the
        // region as part of its rim.
        for (const Halfedge edge : Fan(m_mesh, vertex))
            if (const Vertex neighbour = m_mesh.to_vertex_handle(edge);
                m_partition.GetRegion(neighbour) != GetId() &&
                !(IsClearOfOthers(neighbour) && dot(m_mesh.normal(neighbour), m_mesh.normal(vertex)) >= m_leastCosine &&
                  GetHeight(vertex, neighbour) <= m_settings.regionMaxHeight))
                return false;
        return true;
    }

    void Join(Vertex vertex, float height)
    {
        m_heights[vertex.idx()] = height;
        m_heap.Set(vertex, height);
        m_partition.regionOfVertex[vertex.idx()] = GetId();
        m_region.push_back(vertex);
    }

    const kxDecimationSettings& m_settings;
    const DecimationMesh& m_mesh;
    Partition& m_partition;
    float m_leastCosine;
    std::int64_t m_capacity;

    std::vector<float> m_heights;
    std::vector<std::int32_t> m_heapPositions;
    VertexHeap m_heap;
    Vertices m_region;
};

} // namespace

Partition PartitionIntoRegions(const kxDecimationSettings& settings, const DecimationMesh& mesh)
{
    Partition partition{{}, std::vector(mesh.n_vertices(), Partition::unassigned)};
    RegionGrower grower(settings, mesh, partition);
    for (const Vertex vertex : mesh.vertices())
        if (partition.GetRegion(vertex) == Partition::unassigned && grower.IsClearOfOthers(vertex))
            grower.GrowRegion(vertex);
    return partition;
}

} // namespace OpenMeshUtils
