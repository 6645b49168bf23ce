/*
 * Works out where a drop along a line has to begin and end. The mesh box is widened by a clearance
 * taken from the tool and cut with the line, and the two points are then put in order along the
 * direction.
 */
#include "cc/operations/checks/DropRange.h"

#include "cadcam/intersect/space/LineBoxIntersection.h"
#include "cc/convert/tool/kxCollTool.h"
#include "cc/operations/mesh/CollOptMesh.h"

namespace cc
{

double GetDropClearance(const kxCollTool& tool)
{
    // Without its lower parts a tool begins far above its origin.
    const kxCollTool::Box box = tool.GetBoundingBox(kxFrame());
    // A diagonal of 80 and a lowest z of 50 give 130. A tool that reaches below its origin gets
    // the diagonal alone, as the negative z is cut to 0.
    return tool.GetBoxDiagonal() + (box.IsInitialized() ? std::max(box.min.z, 0.0) : 0.0);
}

DropRange FindDropRange(const CollOptMesh& mesh, const kxCollTool& tool, const DropLine& line)
{
    const cadcam::kxTPoint3d<double> direction = line.direction.GetNormalized();
    const double clearance = GetDropClearance(tool);
    cadcam::kx3dBoundingBox<double> box = mesh.GetMeshBox();
    if (!box.IsInitialized())
        return {{}, {}, DropTool3dResult()};

    const auto points = cadcam::kxLineBoxIntersection3d(cadcam::kx3dLine<double>(line.point, line.point + direction),
                                                        box.Inflate(clearance, clearance, clearance))
                            .points;
    // Two points are needed for a stretch. No point means a free drop, and a single one is
    // returned as the resting place.
    if (points.size() < 2)
        return {{}, {}, points.empty() ? DropTool3dResult() : DropTool3dResult{false, points[0], noPoint}};
    // The intersection's order isn't relied on: the sign of the dot product tells which point lies
    // further along the direction.
    const bool ascends = DotProduct(points[1] - points[0], direction) > 0.0;
    return {points[ascends ? 0 : 1], points[ascends ? 1 : 0], {}};
}

} // namespace cc
