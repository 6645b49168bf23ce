#pragma once

#include "cadcam/toolmesh/kxToolMeshBase.h"
#include "cadcam/tools/kxTool.h"

namespace cadcam
{

/// Meshes the selected parts of a tool one by one, each where it stands, and merges the meshes; nothing is stacked.
/// The tool stays the caller's, and must be alive for GetMesh.
template <class T>
class kxAssembledToolMeshCreator : public kxToolVisitor, public kxToolMeshBase<T>
{
public:
    kxAssembledToolMeshCreator(const kxTool& tool, T tolerance, T offset, std::uint32_t partMask)
        : m_tolerance(tolerance), m_tool(tool), m_offset(offset), m_partMask(partMask)
    {
    }

    misc::kxAutoPointer<kxTMesh<T>> GetMesh() override;

protected:
    /// Does nothing for a part that isn't selected.
    void AddPartMesh(const kxToolPartDefinition<double>& part, const kxMatrix<double, 4, 4>& placement);

    T m_tolerance;

private:
    const kxTool& m_tool;
    T m_offset;
    std::uint32_t m_partMask;
    misc::kxAutoPointer<kxTMesh<T>> m_mesh;
};

/// For kxGenericTool: arbors, holders, cutting and non-cutting parts, in this order.
template <class T>
class kxGenericToolMeshCreator : public kxAssembledToolMeshCreator<T>
{
public:
    using kxAssembledToolMeshCreator<T>::kxAssembledToolMeshCreator;

    using kxToolVisitor::Visit;
    void Visit(const kxGenericTool& tool) override;
};

/// For all turning tools: insert, arbor and holder, in this order.
template <class T>
class kxExtrudedToolMeshCreator : public kxAssembledToolMeshCreator<T>
{
public:
    using kxAssembledToolMeshCreator<T>::kxAssembledToolMeshCreator;

    using kxToolVisitor::Visit;
    void Visit(const kxGenericExtrudedTool& tool) override;
    /// Converts a typed turning tool; kxException for any other.
    void Default(const kxTool& tool) override;
};

extern template class kxAssembledToolMeshCreator<float>;
extern template class kxAssembledToolMeshCreator<double>;
extern template class kxGenericToolMeshCreator<float>;
extern template class kxGenericToolMeshCreator<double>;
extern template class kxExtrudedToolMeshCreator<float>;
extern template class kxExtrudedToolMeshCreator<double>;

} // namespace cadcam
