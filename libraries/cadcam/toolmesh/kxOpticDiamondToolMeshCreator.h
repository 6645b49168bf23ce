#pragma once

#include "cadcam/toolmesh/kxToolMeshBase.h"
#include "cadcam/tools/special/kxOpticDiamondTool.h"

namespace cadcam
{

/// Meshes a copy of an optic diamond. Its body is two convex solids, the cutting part below the centre of the nose and
/// the non-cutting part above it; tangent planes stand for the clearance surface. Each is OPEN where they meet, so that
/// together they make one closed surface. Arbor and holder stand on the top of the back face, and are not offset.
template <class T>
class kxOpticDiamondToolMeshCreator : public kxToolMeshBase<T>
{
public:
    kxOpticDiamondToolMeshCreator(const kxOpticDiamondTool& tool, T tolerance, T offset, std::uint32_t partMask)
        : m_tool(tool), m_tolerance(tolerance), m_offset(offset), m_partMask(partMask)
    {
    }

    /// Without it each of the two solids is closed.
    void SetOmitSeam(bool omitSeam) { m_omitSeam = omitSeam; }

    /// kxException for a tolerance that isn't positive.
    misc::kxAutoPointer<kxTMesh<T>> GetMesh() override;

private:
    kxTMesh<T> CreateBodyMesh() const;

    kxOpticDiamondTool m_tool;
    T m_tolerance;
    T m_offset;
    std::uint32_t m_partMask;
    bool m_omitSeam = true;
};

extern template class kxOpticDiamondToolMeshCreator<float>;
extern template class kxOpticDiamondToolMeshCreator<double>;

} // namespace cadcam
