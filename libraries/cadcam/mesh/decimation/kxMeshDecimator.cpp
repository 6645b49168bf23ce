/*
 * Runs decimations from end to end: it builds the settings, collapses edges on a half-edge mesh
 * and compacts the result. Triangle meshes go through a working copy and are written back at the
 * end. CollapseEdges first lets threads work on separate regions that share one DecimationState,
 * then may send a single collapser over the whole mesh; CollapseEdgesToCount uses such a single
 * pass alone. Garbage collection renumbers the elements, so it comes after the last use of the
 * state and the partition.
 */
#include "cadcam/mesh/decimation/kxMeshDecimator.h"

#include "cadcam/mesh/decimation/EdgeCollapser.h"
#include "misc/errors/kxException.h"
#include "misc/math/kxFloatExceptionGuard.h"
#include "misc/settings/ThreadPriorityLowerer.h"
#include "misc/settings/kxOpenMPParams.h"
#include "platform/ParallelFor.h"

#include <atomic>
#include <mutex>
#include <optional>

namespace OpenMeshUtils
{

namespace
{

using Handler = kxMeshDecimator::Handler;

/// Counts the regions that threads have begun.
class kxRegionProgress
{
public:
    kxRegionProgress(std::size_t total, const Handler& handler) : m_total(total), m_handler(handler) {}

    // The lock covers the handler call too, so reports come one at a time and never fall.
    void Step()
    {
        const std::lock_guard lock(m_lock);
        // Five regions report 0.25, 0.5, 0.75, 1 and again 1, where the clamp holds it. The total
        // must be at least 2, or the divisor is zero; CollapseEdges sees to that.
        SetHandlerProgress(m_handler, std::min(double(++m_count) / double(m_total - 1), 1.0));
    }

private:
    std::mutex m_lock;
    std::size_t m_count = 0;
    std::size_t m_total;
    const Handler& m_handler;
};

kxDecimationSettings MakeSettings(DecimationMesh* mesh, float tolerance, bool vertexMode)
{
    // std::max returns its first argument when the comparison fails, so a tolerance that is NaN
    // gives the smallest deviation, as zero or a negative one does.
    return {.maxDeviation = std::max(kxDecimationSettings::smallestDeviation, tolerance),
            .decimationMesh = mesh,
            .accumulateVertexErrors = vertexMode};
}

/// Works at the normal priority where the system refuses another.
void StandBack(std::optional<misc::ThreadPriorityLowerer>& lowerer)
{
    try
    {
        lowerer.emplace(true);
    }
    catch (const misc::kxException&)
    {
    }
}

void DecimateRegions(DecimationState& state, const Partition& partition, const Handler& handler)
{
    kxRegionProgress progress(partition.regions.size(), handler);
    std::atomic<bool> hasFailed = false;
    const auto decimate = [&](std::size_t region)
    {
        // After a failure, regions not yet begun are skipped; those under way aren't interrupted
        // by it.
        if (hasFailed)
            return;
        try
        {
            // The floating-point environment belongs to a thread, so the guard in CollapseEdges
            // doesn't reach the other workers.
            const misc::kxFloatExceptionGuard guard(false);
            std::optional<misc::ThreadPriorityLowerer> lowerer;
            StandBack(lowerer);
            progress.Step();
            EdgeCollapser(state, &partition, std::int32_t(region)).Run(partition.regions[region]);
        }
        catch (...)
        {
            hasFailed = true;
            throw;
        }
    };
    platform::ParallelFor(partition.regions.size(), int(kxOpenMPParams::GetThreadCount()), 1, decimate);
}

Vertices CollectVertices(const DecimationMesh& mesh)
{
    return Vertices(mesh.vertices_sbegin(), mesh.vertices_end());
}

/// All vertices, each followed by those of its neighbours that lie in a region and haven't come yet.
Vertices CollectFinalPassVertices(const DecimationMesh& mesh, const Partition& partition)
{
    Vertices vertices;
    std::vector<bool> isListed(mesh.n_vertices());
    const auto list = [&](Vertex vertex)
    {
        isListed[vertex.idx()] = true;
        vertices.push_back(vertex);
    };
    for (const Vertex vertex : mesh.vertices())
    {
        // A vertex listed as a neighbour doesn't bring its own neighbours. If vertex 0 has the
        // neighbours 5, in a region, and 7, in none, the list begins 0, 5, and 7 isn't brought in
        // by 0.
        if (isListed[vertex.idx()])
            continue;
        list(vertex);
        for (const Halfedge edge : Fan(mesh, vertex))
            if (const Vertex neighbour = mesh.to_vertex_handle(edge);
                !isListed[neighbour.idx()] && partition.GetRegion(neighbour) != Partition::unassigned)
                list(neighbour);
    }
    return vertices;
}

template <class T>
void Decimate(cadcam::kxTMesh<T>& mesh, float tolerance, bool vertexMode, const Handler& handler)
{
    DecimationMesh working;
    SetHandlerProgress(handler, 0.0);
    ConvertToDecimationMesh(working, mesh);
    const Handler collapsing =
        CreateChildHandler(handler, L" OpenMeshUtils::kxMeshDecimator::DecimateMesh::CollapseEdges", 1, 0.3, 0.6);
    kxMeshDecimator::CollapseEdges(MakeSettings(&working, tolerance, vertexMode), true, collapsing);
    // The caller's mesh is first written here, so an exception from the steps above leaves it as
    // it was.
    ConvertFromDecimationMesh(working, mesh);
}

} // namespace

void kxMeshDecimator::DecimateMesh(cadcam::kxTMesh<float>& mesh, float tolerance, bool vertexMode,
                                   const Handler& handler)
{
    Decimate(mesh, tolerance, vertexMode, handler);
}

void kxMeshDecimator::DecimateMesh(cadcam::kxTMesh<double>& mesh, double tolerance, bool vertexMode,
                                   const Handler& handler)
{
    Decimate(mesh, float(tolerance), vertexMode, handler);
}

void kxMeshDecimator::DecimateHalfEdgeMesh(DecimationMesh* mesh, float tolerance, bool vertexMode, bool finalPass,
                                           bool ignoreVertexColours, float regionMaxNormalAngle, float regionMaxHeight,
                                           std::int32_t regionCount, std::int32_t regionMinVertices,
                                           std::int32_t regionMinCapacity, std::uint64_t facePointSubsampleLimit,
                                           std::uint64_t maxValence, std::int32_t maxCandidatesTried,
                                           const Handler& handler)
{
    kxDecimationSettings settings = MakeSettings(mesh, tolerance, vertexMode);
    settings.ignoreVertexColours = ignoreVertexColours;
    settings.regionMaxNormalAngle = regionMaxNormalAngle;
    settings.regionMaxHeight = regionMaxHeight;
    settings.regionCount = regionCount;
    settings.regionMinVertices = regionMinVertices;
    settings.regionMinCapacity = regionMinCapacity;
    settings.facePointSubsampleLimit = facePointSubsampleLimit;
    settings.maxValence = maxValence;
    settings.maxCandidatesTried = maxCandidatesTried;
    CollapseEdges(settings, finalPass, handler);
}

void kxMeshDecimator::DecimateToFaceCount(DecimationMesh* mesh, std::int32_t targetFaces, bool vertexMode,
                                          bool ignoreVertexColours)
{
    kxDecimationSettings settings = MakeSettings(mesh, 0.0f, vertexMode);
    settings.ignoreVertexColours = ignoreVertexColours;
    if (mesh && targetFaces > 0)
    {
        settings.unlimitedCollapses = false;
        // An inner collapse takes two faces: going from 10,000 to 4,000 allows 3,001 collapses,
        // which leave 3,998. The cast comes before the subtraction because an unsigned difference
        // would wrap when the target exceeds the count; 100 faces with a target of 400 give -149,
        // raised to 0.
        settings.collapseBudget = std::max(0, (std::int32_t(mesh->n_faces()) - targetFaces) / 2 + 1);
    }
    CollapseEdgesToCount(settings);
}

void kxMeshDecimator::CollapseEdges(const kxDecimationSettings& settings, bool finalPass, const Handler& handler)
{
    const misc::kxFloatExceptionGuard guard(false);
    // Comes before the partition, which reads the vertex normals that this brings up to date.
    DecimationState state(settings);
    const Partition partition = PartitionIntoRegions(settings, state.mesh);
    // A single region offers no parallel work, so it is left to the final pass; without that pass
    // nothing is collapsed.
    const bool hasRegions = partition.regions.size() >= 2;
    if (hasRegions)
        DecimateRegions(state, partition, handler);
    if (finalPass)
        EdgeCollapser(state).Run(hasRegions ? CollectFinalPassVertices(state.mesh, partition)
                                            : CollectVertices(state.mesh));
    state.mesh.garbage_collection();
}

void kxMeshDecimator::CollapseEdgesToCount(const kxDecimationSettings& settings)
{
    const misc::kxFloatExceptionGuard guard(false);
    DecimationState state(settings);
    // One collapser takes the whole mesh, so the budget isn't divided among regions.
    EdgeCollapser(state).Run(CollectVertices(state.mesh));
    state.mesh.garbage_collection();
}

} // namespace OpenMeshUtils
