#pragma once

#include "cadcam/toolmesh/kxToolMeshBase.h"
#include "cadcam/tools/visitors/kxToolBranchVisitor.h"

namespace cadcam
{

/// Turns any tool into a triangle mesh: let the tool accept it, then ask for the mesh while the tool is still alive.
/// It hands the work to the creator for the tool's family; see kxToolMeshBase for the frame and the two lengths.
///
///     kxToolMeshCreator<double> creator(0.01, 0, CUTTING_PART | HOLDER_PART);
///     tool.AcceptVisitor(creator);
///     const auto mesh = creator.GetMesh();
template <class T>
class kxToolMeshCreator : public kxToolBranchVisitor
{
public:
    /// The mask is a bitwise or of ToolPartFlag. The extension lengthens the blade of a saw.
    kxToolMeshCreator(T tolerance, T offset, std::uint32_t partMask, T extension = 0)
        : m_tolerance(tolerance), m_offset(offset), m_partMask(partMask), m_extension(extension)
    {
    }

    /// Of the tool that was last visited without an error. Before that "Accessing KX_NULL pointer".
    misc::kxAutoPointer<kxTMesh<T>> GetMesh() const { return m_creator->GetMesh(); }

    using kxToolBranchVisitor::Visit;
    void Visit(const kxSpeedShapeTool& tool) override;
    void Visit(const kxGenericTool& tool) override;
    void Visit(const kxExtrudedTool& tool) override;
    void Visit(const kxOpticDiamondTool& tool) override;
    void Visit(const kxSawingTool& tool) override;
    /// As a ball mill of its length; an infinite one as an end mill.
    void Visit(const kxWireTool& wire) override;
    void Visit(const kxRevolvedTool& tool) override;
    void Visit(const kxTool& tool) override;

private:
    using Creator = misc::kxAutoPointer<kxToolMeshBase<T>>;

    T m_tolerance;
    T m_offset;
    std::uint32_t m_partMask;
    T m_extension;
    Creator m_creator;
};

extern template class kxToolMeshCreator<float>;
extern template class kxToolMeshCreator<double>;

} // namespace cadcam
