#pragma once

#include "cadcam/mesh/kxTMesh.h"
#include "cadcam/tools/kxTool.h"
#include "cc/operations/mesh/kxCollOptMeshCache.h"
#include "cc/primitives/placement/kxFrameMove.h"
#include "kxOrvexCollisionChecker/pairs/ObjectMove.h"
#include "kxOrvexCollisionChecker/pairs/kxCollisionChecker.h"

#include <map>
#include <memory>
#include <set>
#include <vector>

namespace cc
{
class CollOperation;
}

/// A mesh that tools are swept against. Its grid is built for the first of its pairs, serves all, and goes with them.
/// Sweeps pass over triangles without area, which count at rest: here they are widened a little.
struct SweptMesh
{
    explicit SweptMesh(const cadcam::kxTMesh<float>& source);

    misc::kxAutoPointer<const cadcam::kxTMesh<double>> mesh;
    cc::kxCollOptMeshCache grid{1};
};

/// A tool that is swept against meshes. For each choice of parts it knows the last operation, from which the next one
/// copies what takes time to build.
struct SweptTool
{
    misc::kxAutoPointer<const cadcam::kxTool> tool;
    std::map<unsigned int, std::weak_ptr<const cc::CollOperation>> operations = {};
};

/// Sweeps some parts of a tool (the first object) along its last move relative to a mesh (the second). Seen from the
/// mesh, the tip runs straight and the axis turns by the shortest way.
///
/// A copy has settings and answers of its own, and belongs to the same thread as its source.
class kxToolMotionCheck
{
public:
    using Matrix = cadcam::kxMatrix<float, 4, 4>;
    using Event = kxCollisionChecker::Event;

    /// Throws misc::kxException for a tool that has no exact primitives. Their chords keep to the precision.
    kxToolMotionCheck(SweptTool& tool, unsigned int partSelector, SweptMesh& otherMesh, double tolerance,
                      const std::set<double>& depthThresholds, const kxCollisionChecker::Threshold& threshold,
                      double precision);

    /// Takes revolved tools only; kxOrvexCollisionCheckException 191 for one no thicker than the tolerance. The next
    /// check is at rest.
    void SetTool(const misc::kxAutoPointer<const cadcam::kxTool>& tool);
    /// Only the outermost zone counts, with its largest limit in all directions.
    void SetProximityThreshold(const kxCollisionChecker::Threshold& threshold);
    void SetIgnoredParts(unsigned int mask);

    /// The moves of both objects that are to be tested next.
    void SetMotion(const PairMotion& motion);
    const PairMotion& GetMotion() const { return m_motion; }
    /// Of the tool in the frame of the mesh. Throws misc::kxException when one is scaled against the other, or when
    /// the axis turns right round, or when a meshed part is mirrored.
    cc::kxFrameMove GetMove() const;
    /// A motion is tested once. After that a collision is repeated without its depth, and a warning isn't.
    Event CheckMotion();
    /// The next check tests the same motion again.
    void ForgetAnswer() { m_result = Result::Untested; }
    /// From start to end in 10 to 500 steps, of 3 units where that is possible.
    std::vector<Matrix> GetInterpolationSteps() const;

private:
    enum class Result
    {
        Untested,
        NoCollision,
        Collision
    };

    /// The tool, or some parts of it, shrunk by a depth.
    struct ShrunkParts
    {
        double depth;
        unsigned int parts;
    };
    /// With the parts that are too narrow for its depth.
    using ShrunkTool = std::vector<ShrunkParts>;

    /// Builds the tool for every depth and for the distance, so that no check has to.
    void PrepareDepths(unsigned int parts, double proximityDistance);
    void BuildShrunkTools(unsigned int parts);
    /// At the tolerance. kxOrvexCollisionCheckException 191 when nothing of the whole tool is left.
    cadcam::ToolParts<double> GetThinnedRadii(unsigned int parts);
    void ForgetOtherDistances();
    void EndMoves();
    Event CheckMotionProximity(const cc::kxFrameMove& move);
    Event CheckMotionCollision(const cc::kxFrameMove& move);
    bool Collides(const cc::kxFrameMove& move, const ShrunkTool& tool);

    std::shared_ptr<cc::CollOperation> m_operation; ///< keeps the tools that were built; copies share it
    unsigned int m_partSelector;
    unsigned int m_parts; ///< those that aren't ignored
    unsigned int m_meshedParts = 0;
    cadcam::ToolParts<double> m_partRadii{}; ///< of the tool as it is drawn
    double m_tolerance;
    std::set<double> m_depths;             ///< the tolerance, and the thresholds beyond it
    std::vector<ShrunkTool> m_shrunkTools; ///< for each depth
    double m_proximityDistance;

    PairMotion m_motion;
    Result m_result = Result::Untested;
};
