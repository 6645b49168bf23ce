#pragma once

#include "cadcam/toolmesh/kxToolMeshCreator.h"
#include "cadcam/tools/kxTool.h"
#include "support/SolidMeshes.h"

template <class T = double>
misc::kxAutoPointer<cadcam::kxTMesh<T>> MeshTool(const cadcam::kxTool& tool, std::int32_t partMask,
                                                 double tolerance = 0.01, double offset = 0)
{
    cadcam::kxToolMeshCreator<T> creator(T(tolerance), T(offset), partMask);
    tool.AcceptVisitor(creator);
    return creator.GetMesh();
}
