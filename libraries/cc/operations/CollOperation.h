#pragma once

#include "cadcam/toolparts/ToolParts.h"
#include "cc/operations/CollOperationIf.h"
#include "cc/operations/mesh/kxCollOptMeshCache.h"

namespace cc
{

class kxCheckCollToolSet;
class kxCollTool;
class kxToolManager;

/// The collision operation. It holds the meshes sorted into a grid, a tool manager that builds the tool's primitives
/// for each set of offsets, and the checks that bring the two together.
class CollOperation : public CollOperationIf
{
public:
    /// Takes the grid of the meshes from the cache, or builds it and puts it there; fails like CollOptMesh. The units
    /// are the tool's, the tolerance is the one that its primitives are built for.
    CollOperation(interact::kxUpdateHandlerExecutant& progress, measures::Units units,
                  const CollOptMesh::Meshes& meshes, kxCollOptMeshCache& cache, const kxCollOpPartParams& partParams,
                  double tolerance, std::uint64_t requestedCellCount = CollOptMesh::defaultCellCount,
                  bool limitCellCount = true);
    CollOperation(measures::Units units, const misc::kxAutoPointer<const CollOptMesh>& mesh,
                  const kxCollOpPartParams& partParams, double tolerance);
    CollOperation(const CollOperation& other);
    CollOperation& operator=(const CollOperation&) = delete;
    ~CollOperation() override;

    std::unique_ptr<CollOperationIf> Clone() const override;

    void SetTool(const ToolPointer& tool, const kxCollOpToolParams& params, const kxCollOpPartParams& partParams,
                 bool coneExtensions) override;
    void SetTool(const ToolPointer& tool, const kxCollOpToolParams& params, bool coneExtensions) override;
    const kxCollOpPartParams& GetPartParams() const override;
    void SetPartParams(const kxCollOpPartParams& partParams) override;

    bool CheckPosition(const kxFrame& frame, const kxCollOpToolParams& params) override;
    bool CheckMotion(const kxFrameMove& move, const kxCollOpToolParams& params) override;
    std::uint32_t CheckPositionParts(const kxFrame& frame, const kxCollOpToolParams& params) override;
    std::uint32_t CheckMotionParts(const kxFrameMove& move, const kxCollOpToolParams& params) override;

    double GetFirstCollisionParameter(const kxFrameMove& move, const kxCollOpToolParams& params) override;
    void GetCheckInfo(kxParamIntervalList& intervals, const kxFrameMove& move, const kxCollOpToolParams& params,
                      const Progress& progress) override;

    Distance GetDistanceAlongDirection(const kxFrame& frame, const Point& direction, double maxDistance,
                                       const kxCollOpToolParams& params) override;
    double RetractAlongVector(const kxFrame& frame, const Point& vector, const kxCollOpToolParams& params) override;

    DropTool3dResult DropTool3d(const DropLine& line, const kxCollOpToolParams& params) override;
    DropTool2dResult DropTool2d(double x, double y, const kxCollOpToolParams& params) override;
    DropTool3dResult SweepDropTool3d(const DropLine& line, const kxCollOpToolParams& params) override;

    void Unsupported() override;

    double GetTolerance() const override;
    double GetGridDiagonal() const override { return m_mesh->GetGrid().GetBox().GetDiagonal(); }
    cadcam::kx3dBoundingBox<double> GetMeshBox() const override { return m_mesh->GetMeshBox(); }
    double GetToolSize(const kxCollOpToolParams& params) override;
    misc::kxAutoPointer<const CollOptMesh> GetOptMesh() const override { return m_mesh; }

    void ClearFilterMarks() override;

    /// The radius of each active part's widest circle with these offsets; 0 when nothing is left of it.
    cadcam::ToolParts<double> GetPartRadii(const kxCollOpToolParams& params);
    /// Takes over copies of the tools that another operation has built, if it was given the same one.
    void CopyTools(const CollOperation& other);
    /// Forgets the tools that were built for other offsets.
    void KeepTools(std::span<const kxCollOpToolParams> params);

private:
    kxCollTool& GetTool(const kxCollOpToolParams& params);
    /// Moves the frame along a unit vector, and returns how far.
    double RetractUntilFree(kxCollTool& tool, kxFrame& frame, const Point& direction, Point* contactPoint = nullptr);

    measures::Units m_units;
    misc::kxAutoPointer<const CollOptMesh> m_mesh;
    std::unique_ptr<kxToolManager> m_toolManager;
    std::unique_ptr<kxCheckCollToolSet> m_checks;
};

} // namespace cc
