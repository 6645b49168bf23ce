#pragma once

#include "cadcam/mesh/kxTMesh.h"

#include <cstdint>

namespace cadcam
{

/// What the simulation library kxVolumex offers to grow or shrink a mesh. Its entry point CreateMeshOffsetter makes
/// one, and FreeMeshOffsetter releases it.
class kxVolumexMeshOffsetter
{
public:
    using MeshPointer = misc::kxAutoPointer<kxTMesh<float>>;

    virtual ~kxVolumexMeshOffsetter() = default;

    virtual void SetMesh(const MeshPointer* mesh) = 0;
    virtual void SetOffset(float offset) = 0;
    virtual void SetScaledTolerance(float tolerance) = 0;
    virtual void SetTolerance(float tolerance) = 0;
    virtual void SetFlag(bool flag) = 0;
    virtual void SetIntegerOption(std::int32_t option) = 0;
    virtual MeshPointer GetOffsetMesh() = 0;
};

} // namespace cadcam
