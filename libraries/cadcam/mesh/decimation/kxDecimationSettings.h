#pragma once

#include <cstdint>

namespace OpenMeshUtils
{

class DecimationMesh;

/// What a decimation works on and how far it goes.
struct kxDecimationSettings
{
    static constexpr float smallestDeviation = 1e-6f;

    /// Every collapse stays below it, in the mesh's units.
    float maxDeviation = smallestDeviation;
    DecimationMesh* decimationMesh = nullptr;
    /// True estimates the deviation from errors that add up at the vertices, which is fast and cautious. False keeps
    /// the removed points on the faces and measures it, which removes several times more.
    bool accumulateVertexErrors = true;

    /// When collapses are limited, the budget ends the work and the deviation doesn't count.
    std::int32_t collapseBudget = 0;
    bool unlimitedCollapses = true;
    /// Otherwise a vertex stays whose neighbours differ in colour.
    bool ignoreVertexColours = false;

    /// A region, the work of one thread, ends where the normals of neighbours differ by this many radians, or where the
    /// surface has bent this far away from its seed.
    float regionMaxNormalAngle = 1.04f;
    float regionMaxHeight = 10.0f;
    /// So many are aimed at, unless that holds them below the least capacity. Those with too few vertices are dropped.
    std::int32_t regionCount = 16;
    std::int32_t regionMinVertices = 100;
    std::int32_t regionMinCapacity = 25000;

    /// Of more points on a face only every second one has a say in choosing a collapse. All must allow it.
    std::uint64_t facePointSubsampleLimit = 100;
    std::uint64_t maxValence = 150;      ///< a vertex with more edges stays
    std::int32_t maxCandidatesTried = 5; ///< of the edges of a vertex
};

} // namespace OpenMeshUtils
