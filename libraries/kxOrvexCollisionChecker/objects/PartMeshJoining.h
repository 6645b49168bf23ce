#pragma once

#include "cadcam/mesh/kxTMesh.h"
#include "cadcam/toolparts/ToolParts.h"

/// Empty pointers for parts that a tool lacks.
using PartMeshes = cadcam::ToolParts<misc::kxAutoPointer<cadcam::kxTMesh<double>>>;

/// Parts that are shrunk one by one leave a slit of twice the depth between them, through which a thin plate would
/// pass unnoticed. This closes the slits that lie across the axis: the smaller face moves onto the larger one.
void JoinPartMeshes(const PartMeshes& meshes, double depth);
