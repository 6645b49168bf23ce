#pragma once

#include "cadcam/mesh/decimation/MeshRegions.h"
#include "cadcam/mesh/decimation/VertexHeap.h"
#include "cadcam/mesh/decimation/kxTrianglePrecomputation.h"

#include <optional>

namespace OpenMeshUtils
{

/// What a decimation knows about the elements of its mesh, for as long as it runs.
struct DecimationState
{
    struct VertexState
    {
        /// The quadric error: the sum of the squared distances from the planes of the faces that the vertex stands for,
        /// weighted by their areas.
        OpenMesh::Geometry::Quadricf quadric;
        float accumulatedError = 0.0f;
        Halfedge target;   ///< of its best collapse; invalid when there is none, or none is known
        float cost = 0.0f; ///< the deviation that this collapse makes
    };

    /// Brings the mesh's normals up to date.
    explicit DecimationState(const kxDecimationSettings& settings);

    const kxDecimationSettings& settings;
    DecimationMesh& mesh;
    std::vector<VertexState> vertices;
    std::vector<std::int32_t> heapPositions;
    std::vector<std::vector<Point>> facePoints; ///< the removed points that lie nearest to each face
};

/// One pass of a decimation, on one thread: it collapses vertices, the one that deviates least first, until none is
/// left that may go.
///
/// A vertex tries its edges in the order of their quadric error. It takes the first that tilts no face too far, keeps
/// the deviation within the tolerance, and leaves the topology alone.
class EdgeCollapser
{
public:
    /// With a partition it removes only vertices whose neighbours all lie in a region. It then writes to no vertex
    /// outside it, and to no face or edge without a corner in it.
    explicit EdgeCollapser(DecimationState& state, const Partition* partition = nullptr, std::int32_t region = 0);

    void Run(const Vertices& vertices);

private:
    struct CollapseCandidate
    {
        float cost;
        Halfedge edge;
    };
    struct DeviationPoint
    {
        Point position;
        Face nearestFace{};
        float squaredDistance = 0.0f;
    };
    struct MeasuredFace
    {
        Face face;
        kxTrianglePrecomputation triangle;
    };

    DecimationState::VertexState& GetState(Vertex vertex) const { return m_state.vertices[vertex.idx()]; }
    bool IsAllowed(Vertex vertex) const { return !m_partition || m_partition->GetRegion(vertex) == m_region; }
    bool IsWithinTolerance(float deviation, float usedUp) const;

    // Choosing a collapse. A deviation is empty for a collapse that is refused.
    bool ComputeCollapseTarget(Vertex vertex);
    bool CollectCandidates(Vertex vertex);
    bool HasNeighboursOfTwoColours(Vertex vertex) const;
    float MaxNeighbourhoodError(Vertex vertex) const;
    template <class Accepts>
    bool AllNewFaces(Halfedge edge, float leastSquaredNormal, const Accepts& accepts) const;
    std::optional<float> CheckPlaneDeviation(Halfedge edge, float usedUp) const;
    std::optional<float> CheckPointDeviation(Halfedge edge);
    bool KeepsTopology(Halfedge edge) const;

    // Carrying it out.
    bool HoldsForAllPoints(Vertex vertex);
    void PerformCollapse(Vertex vertex);
    void SpreadError(Halfedge edge, float cost);
    void UpdateFaces(Vertex vertex);
    void Reconsider(Vertex vertex, bool canWait);
    void Enqueue(Vertex vertex);

    void GatherPoints(Vertex vertex, std::uint64_t subsampleLimit);
    void TestPointsAgainstTriangles(float nearEnough, float tooFar);

    DecimationState& m_state;
    const kxDecimationSettings& m_settings;
    DecimationMesh& m_mesh;
    const Partition* m_partition;
    std::int32_t m_region;

    VertexHeap m_heap;
    // Kept for their memory.
    std::vector<CollapseCandidate> m_candidates;
    std::vector<DeviationPoint> m_points;
    std::vector<MeasuredFace> m_faces;
};

} // namespace OpenMeshUtils
