#pragma once

#include "cadcam/mesh/kxTMesh.h"
#include "misc/progress/kxUpdateHandlerExecutant.h"

namespace OpenMeshUtils
{

class DecimationMesh;
struct kxDecimationSettings;

/// Lowers the number of triangles of a mesh by half-edge collapses: a vertex is moved onto a neighbour, and the two
/// triangles between them vanish. The cheapest collapse comes first. The vertices that remain keep their places, those
/// on a border all remain, and the topology stays as it is.
///
/// Regions of the mesh that don't touch are decimated by several threads; the result doesn't depend on how many.
class kxMeshDecimator
{
public:
    /// May be empty. A cancel arrives as kxmiscException 6000.
    using Handler = misc::kxAutoPointer<interact::kxUpdateHandlerExecutant>;

    /// The removed vertices lie within the tolerance of the new faces, which can be twice as far from the old ones.
    /// With vertexMode that is estimated from errors that add up at the vertices, which is fast and cautious; without,
    /// it is measured, and several times more triangles go. Works in single precision, with a tolerance of at least
    /// 1e-6. Reports progress 0, and then from 0.3 to 0.6. Throws misc::kxException 3514 for a point that isn't finite.
    /// Whatever it throws, the mesh stays as it was.
    static void DecimateMesh(cadcam::kxTMesh<float>& mesh, float tolerance, bool vertexMode, const Handler& handler);
    static void DecimateMesh(cadcam::kxTMesh<double>& mesh, double tolerance, bool vertexMode, const Handler& handler);

    // The following work on a half-edge mesh, which only the library's own sources know, and end by renumbering its
    // elements.

    /// CollapseEdges with these settings.
    static void DecimateHalfEdgeMesh(DecimationMesh* mesh, float tolerance, bool vertexMode, bool finalPass,
                                     bool ignoreVertexColours, float regionMaxNormalAngle, float regionMaxHeight,
                                     std::int32_t regionCount, std::int32_t regionMinVertices,
                                     std::int32_t regionMinCapacity, std::uint64_t facePointSubsampleLimit,
                                     std::uint64_t maxValence, std::int32_t maxCandidatesTried, const Handler& handler);
    /// Goes on, whatever the deviation, until just fewer faces are left or no collapse is. Without a positive target it
    /// removes what deviates less than 1e-6.
    static void DecimateToFaceCount(DecimationMesh* mesh, std::int32_t targetFaces, bool vertexMode,
                                    bool ignoreVertexColours);

    /// Decimates the regions, whose number is the measure of progress. The final pass takes the whole mesh, with the
    /// seams between them; a mesh of fewer than two regions gets no other.
    static void CollapseEdges(const kxDecimationSettings& settings, bool finalPass, const Handler& handler);
    /// One pass over the whole mesh.
    static void CollapseEdgesToCount(const kxDecimationSettings& settings);
};

} // namespace OpenMeshUtils
