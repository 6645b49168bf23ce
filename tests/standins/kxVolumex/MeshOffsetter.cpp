#include "cadcam/volumex/kxVolumexMeshOffsetter.h"
#include "standins/kxVolumex/StandIn.h"

#include <cmath>

using namespace cadcam;

namespace
{

/// Moves every point away from the origin by the offset along each axis, which is right for a box about it.
class MeshOffsetter final : public kxVolumexMeshOffsetter
{
public:
    void SetMesh(const MeshPointer* mesh) override { m_mesh = *mesh; }
    void SetOffset(float offset) override { m_offset = offset; }
    void SetScaledTolerance(float tolerance) override { GetStandInState()->scaledTolerance = tolerance; }
    void SetTolerance(float tolerance) override { GetStandInState()->tolerance = tolerance; }
    void SetFlag(bool) override {}
    void SetIntegerOption(std::int32_t) override {}

    MeshPointer GetOffsetMesh() override
    {
        if (GetStandInState()->failsToOffset)
            return {};
        MeshPointer result(new kxTMesh<float>(*m_mesh));
        for (auto& point : result->ChangePoints())
            point += m_offset * kxTPoint3d<float>(std::copysign(1.0f, point.x), std::copysign(1.0f, point.y),
                                                  std::copysign(1.0f, point.z));
        return result;
    }

private:
    MeshPointer m_mesh;
    float m_offset = 0;
};

} // namespace

#pragma GCC visibility push(default)
extern "C"
{

    kxVolumexMeshOffsetter* CreateMeshOffsetter()
    {
        ++GetStandInState()->objectCount;
        return new MeshOffsetter;
    }

    void FreeMeshOffsetter(kxVolumexMeshOffsetter* offsetter)
    {
        --GetStandInState()->objectCount;
        delete offsetter;
    }
}
#pragma GCC visibility pop
