#pragma once

#include "cadcam/geometry/shapes/kx3dShapeList.h"
#include "cadcam/tools/kxTool.h"
#include "kxOrvexCollisionChecker/objects/PartMeshJoining.h"

#include <optional>

// The geometry of some parts of a tool that is shrunk by a depth. Chords leave its curved surfaces by the
// approximation tolerance at most.

/// How far primitives may leave an outline: as wanted, whatever the sign, but for 0 by the approximation tolerance.
double GetPrimitivePrecision(double wanted, double approximationTolerance);

/// The solid shapes of a tool's parts, from the tip upwards.
using PartShapes = std::array<cadcam::kx3dShapeList<double>, 4>;

/// Exact where the tool consists of cylinders, cones, balls and tori; else cylinders and cones along its profile.
/// Nothing when solid shapes can't describe the tool: it isn't revolved all through, or it has a cavity.
std::optional<PartShapes> CreatePartShapes(const cadcam::kxTool& tool, unsigned int partMask,
                                           double approximationTolerance, double depth);

/// Without slits between them, nor towards the parts that are left out.
PartMeshes CreatePartMeshes(const cadcam::kxTool& tool, unsigned int partMask, double approximationTolerance,
                            double depth);

/// Of one part; without triangles when the tool lacks it.
misc::kxAutoPointer<cadcam::kxTMesh<double>> CreatePartMesh(const cadcam::kxTool& tool, unsigned int flag,
                                                            double approximationTolerance, double depth);
