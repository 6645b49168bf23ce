#pragma once

#include "cadcam/mesh/kxTMesh.h"

#include <array>

/// The meshes of a tool's parts from the tip upwards; empty pointers for those that it lacks.
using PartMeshes = std::array<misc::kxAutoPointer<cadcam::kxTMesh<double>>, 4>;

/// Parts that are shrunk one by one leave a slit of twice the depth between them, through which a thin plate would
/// pass unnoticed. This closes the slits that lie across the axis: the smaller face moves onto the larger one.
void JoinPartMeshes(const PartMeshes& meshes, double depth);
