#pragma once

#include "cadcam/toolmesh/kxToolMeshBase.h"
#include "cadcam/tools/ToolClasses.h"

namespace cadcam
{

/// Meshes a chain saw: a flat blade with a rounded nose, which is its cutting part, and the holder on top. The blade's
/// width runs along x and its thickness along y. The tool must outlive the creator.
template <class T>
class kxSawingToolMeshCreator : public kxToolMeshBase<T>
{
public:
    /// The extension lengthens the blade at its top. kxException for another saw, for a tolerance that isn't positive,
    /// and for a blade that has no outline or is too small for the offset.
    kxSawingToolMeshCreator(const kxSawingTool& tool, T tolerance, T offset, std::uint32_t partMask, T extension);

    misc::kxAutoPointer<kxTMesh<T>> GetMesh() override;

private:
    const kxSawingTool& m_tool;
    T m_tolerance;
    T m_offset;
    T m_extension;
    std::uint32_t m_partMask;
    misc::kxAutoPointer<kxTMesh<T>> m_blade;
};

extern template class kxSawingToolMeshCreator<float>;
extern template class kxSawingToolMeshCreator<double>;

} // namespace cadcam
