#pragma once

#include "cadcam/mesh/kxTMesh.h"
#include "cadcam/tools/kxTool.h"
#include "cc/operations/CollOperationIf.h"
#include "cc/operations/mesh/kxCollOptMeshCache.h"
#include "kxOrvexCollisionChecker/pairs/kxCollisionChecker.h"

#include <memory>
#include <set>

/// A mesh that tools are swept against. Its grid is built for the first of its pairs, serves all, and goes with them.
/// Sweeps pass over triangles without area, which count at rest: here they are widened a little.
struct SweptMesh
{
    explicit SweptMesh(const cadcam::kxTMesh<float>& source);

    misc::kxAutoPointer<const cadcam::kxTMesh<double>> mesh;
    cc::kxCollOptMeshCache grid{1};
};

/// Sweeps some parts of a tool (the first object) along its last move relative to a mesh (the second). Seen from the
/// mesh, the tip runs straight and the axis turns by the shortest way.
class kxToolMotionCheck
{
public:
    using Matrix = cadcam::kxMatrix<float, 4, 4>;
    using Event = kxCollisionChecker::Event;

    /// Throws misc::kxException for a tool that has no exact primitives. Their chords keep to the precision.
    kxToolMotionCheck(const misc::kxAutoPointer<const cadcam::kxTool>& tool, unsigned int partSelector,
                      SweptMesh& otherMesh, double tolerance, const std::set<double>& depthThresholds,
                      const kxCollisionChecker::Threshold& threshold, double precision);

    /// Takes revolved tools only; kxOrvexCollisionCheckException 191 for one no thicker than the tolerance. The next
    /// check is at rest.
    void SetTool(const misc::kxAutoPointer<const cadcam::kxTool>& tool);
    /// Only the outermost zone counts, with its limit along x.
    void SetProximityThreshold(const kxCollisionChecker::Threshold& threshold);
    void SetIgnoredParts(unsigned int mask);

    /// Without a start the move begins where the last one ended. Until the first check nothing is swept.
    void MoveFirst(const Matrix& end) { Move(m_first, m_first.end, end); }
    void MoveFirst(const Matrix& start, const Matrix& end) { Move(m_first, start, end); }
    void MoveSecond(const Matrix& end) { Move(m_second, m_second.end, end); }
    void MoveSecond(const Matrix& start, const Matrix& end) { Move(m_second, start, end); }

    /// Of the tool in the frame of the mesh. Throws misc::kxException when one is scaled against the other, or when
    /// the axis turns right round, or when a meshed part is mirrored.
    cc::kxFrameMove GetMove() const;
    /// A move is tested once. After that a collision is repeated without its depth, and a warning isn't.
    Event CheckMotion();
    /// From start to end in 10 to 500 steps, of 3 units where that is possible.
    std::vector<Matrix> GetInterpolationSteps() const;
    /// Counts the move as checked, so that the next one is swept from here.
    void ClearFirstPlacement();

private:
    struct Travel
    {
        Matrix start;
        Matrix end;
    };
    enum class Result
    {
        Untested,
        NoCollision,
        Collision
    };

    void Move(Travel& travel, Matrix start, const Matrix& end);
    /// Builds the tool for every depth and for the distance, so that no check has to.
    void PrepareDepths(unsigned int parts, double proximityDistance);
    std::ptrdiff_t CountUsableDepths();
    Event CheckMotionProximity(const cc::kxFrameMove& move);
    Event CheckMotionCollision(const cc::kxFrameMove& move);

    std::unique_ptr<cc::CollOperationIf> m_operation;
    unsigned int m_partSelector;
    unsigned int m_parts; ///< those that aren't ignored
    unsigned int m_meshedParts = 0;
    double m_tolerance;
    std::set<double> m_depths;       ///< with the tolerance
    std::ptrdiff_t m_depthCount = 0; ///< those that the tool can be shrunk by
    double m_proximityDistance;

    Travel m_first;
    Travel m_second;
    bool m_isFirstPlacement = true;
    bool m_isMoveOver = false; ///< the next change of a placement begins a new one
    Result m_result = Result::Untested;
};
