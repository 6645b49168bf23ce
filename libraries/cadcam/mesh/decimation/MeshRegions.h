#pragma once

#include "cadcam/mesh/decimation/DecimationMesh.h"

#include <limits>

namespace OpenMeshUtils
{

/// Connected patches of a mesh's vertices. No edge leads from one to another, so threads can each change one without a
/// lock. The vertices in between belong to none.
struct Partition
{
    static constexpr std::int32_t unassigned = std::numeric_limits<std::int32_t>::min();

    std::int32_t GetRegion(Vertex vertex) const { return regionOfVertex[vertex.idx()]; }

    std::vector<Vertices> regions;
    std::vector<std::int32_t> regionOfVertex;
};

/// Grows each region from a seed, the flattest way first, as far as the settings allow. Across a plane a region grows
/// beyond its capacity. The mesh's vertex normals must be up to date.
Partition PartitionIntoRegions(const kxDecimationSettings& settings, const DecimationMesh& mesh);

} // namespace OpenMeshUtils
