#pragma once

#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "cadcam/toolmesh/kxToolMeshBase.h"
#include "cadcam/tools/ToolClasses.h"
#include "misc/text/kxstring.h"

#include <vector>

namespace cadcam
{

/// Meshes a revolved tool by revolving the joined profile of the selected parts. An arbor or holder that isn't revolved
/// is meshed by itself and put in its place. The tool is read only while the creator is built.
template <class T>
class kxRevolvedToolMeshCreator : public kxToolMeshBase<T>
{
public:
    using MeshPointer = misc::kxAutoPointer<kxTMesh<T>>;

    /// Fails as the tool's approximation does. kxException for a tool of a class that has none.
    kxRevolvedToolMeshCreator(const kxRevolvedTool& tool, T tolerance, T offset, std::uint32_t partMask);

    MeshPointer GetMesh() override { return GetMesh(false); }
    /// With flip the revolved surface faces inwards.
    MeshPointer GetMesh(bool flip) const;

    /// In the xz plane: from axis to axis, or closed.
    const kx3dPolyLine<T>& GetProfile() const { return m_profile; }
    std::vector<kx3dPolyLine<T>> GetSilhouettes() const;
    void WriteProfile(const misc::kxstring& path) const;

private:
    T m_tolerance;
    kx3dPolyLine<T> m_profile;
    kxTMesh<T> m_otherParts;
};

extern template class kxRevolvedToolMeshCreator<float>;
extern template class kxRevolvedToolMeshCreator<double>;

} // namespace cadcam
