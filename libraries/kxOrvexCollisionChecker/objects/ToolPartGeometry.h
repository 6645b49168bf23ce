#pragma once

#include "cadcam/geometry/shapes/kx3dShapeList.h"
#include "cadcam/tools/kxTool.h"
#include "kxOrvexCollisionChecker/objects/PartMeshJoining.h"

#include <optional>

// The geometry of some parts of a tool that is shrunk by a depth. Chords leave its curved surfaces by the
// approximation tolerance at most.

/// How far primitives may leave an outline: as wanted, whatever the sign, but for 0 by the approximation tolerance.
double GetPrimitivePrecision(double wanted, double approximationTolerance);

/// The tool itself, or with fewer joints on an arbor or holder that has hundreds. Half of the tolerance is left for the
/// chords of arcs.
misc::kxAutoPointer<const cadcam::kxTool> SimplifyProfiles(const misc::kxAutoPointer<const cadcam::kxTool>& tool,
                                                           double approximationTolerance);

using PartShapes = cadcam::ToolParts<cadcam::kx3dShapeList<double>>;

/// Exact where the tool consists of cylinders, cones, balls and tori; else cylinders and cones along its profile.
/// Nothing when solid shapes can't describe the tool: it isn't revolved all through, or it has a cavity.
std::optional<PartShapes> CreatePartShapes(const cadcam::kxTool& tool, unsigned int partMask,
                                           double approximationTolerance, double depth);

/// The same for parts that are checked one by one: nothing for one that solid shapes can't describe.
using SeparatePartShapes = cadcam::ToolParts<std::optional<cadcam::kx3dShapeList<double>>>;
SeparatePartShapes CreateSeparatePartShapes(const cadcam::kxTool& tool, unsigned int partMask,
                                            double approximationTolerance, double depth);

/// Whether the tool has the part; whatever is left of it at a depth.
bool HasPart(const cadcam::kxTool& tool, cadcam::ToolPartFlag flag);

/// The radius of each part's widest circle; 0 for a part that isn't revolved about the tool's axis.
cadcam::ToolParts<double> GetRevolvedRadii(const cadcam::kxTool& tool);

/// Without slits between them, nor towards the parts that are left out.
PartMeshes CreatePartMeshes(const cadcam::kxTool& tool, unsigned int partMask, double approximationTolerance,
                            double depth);

/// "40 x 40 x 80".
misc::kxstring DescribeSize(const cadcam::kxTool::Box& box);

/// Of one part; without triangles when the tool lacks it.
misc::kxAutoPointer<cadcam::kxTMesh<double>> CreatePartMesh(const cadcam::kxTool& tool, unsigned int flag,
                                                            double approximationTolerance, double depth);
