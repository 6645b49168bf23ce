#pragma once

#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "cadcam/toolmesh/kxToolMeshBase.h"
#include "cadcam/tools/ToolClasses.h"
#include "misc/text/kxstring.h"

#include <vector>

namespace cadcam
{

enum class ToolShrinking
{
    ByClass, ///< by the rules of the tool's class, which refuse an offset beyond its radius
    AsBody   ///< as the solid that the selected parts make, of which nothing may be left
};

/// Meshes a revolved tool by revolving the joined profile of the selected parts. Parts that can't be joined are
/// revolved one by one. An arbor or holder that isn't revolved is meshed by itself and put in its place. The tool is
/// read only while the creator is built.
template <class T>
class kxRevolvedToolMeshCreator : public kxToolMeshBase<T>
{
public:
    using MeshPointer = misc::kxAutoPointer<kxTMesh<T>>;

    /// Fails as the tool's approximation does. kxException for a tool of a class that has none. A generic tool always
    /// shrinks as a body.
    kxRevolvedToolMeshCreator(const kxRevolvedTool& tool, T tolerance, T offset, std::uint32_t partMask,
                              ToolShrinking shrinking = ToolShrinking::ByClass);

    MeshPointer GetMesh() override { return GetMesh(false); }
    /// With flip the revolved surface faces inwards.
    MeshPointer GetMesh(bool flip) const;

    /// In the xz plane: from axis to axis, or closed. kxcadcamException 2179 when the parts can't be joined.
    kx3dPolyLine<T> GetProfile() const;
    std::vector<kx3dPolyLine<T>> GetSilhouettes() const;
    void WriteProfile(const misc::kxstring& path) const;

private:
    T m_tolerance;
    std::vector<kx3dPolyLine<T>> m_profiles; ///< one for each body
    kxTMesh<T> m_otherParts;
};

extern template class kxRevolvedToolMeshCreator<float>;
extern template class kxRevolvedToolMeshCreator<double>;

} // namespace cadcam
