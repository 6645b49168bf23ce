/*
 * Assembles the mesh of a whole tool, with the creator itself acting as the visitor. GetMesh
 * starts an empty mesh in the units of the tool and sends the creator through it; the Visit
 * methods of the derived creators hand each part with its placement to AddPartMesh, which merges
 * it into the shared m_mesh. A typed turning tool that reaches Default is converted to the generic
 * form and then takes the same path.
 */
#include "cadcam/toolmesh/AssembledToolMeshCreators.h"

#include "cadcam/toolmesh/ToolPartMeshes.h"
#include "cadcam/tools/generic/kxGenericTool.h"
#include "cadcam/turning/kxTypedExtrudedToGenericExtrudedConverter.h"
#include "misc/errors/kxException.h"

#include <type_traits>

namespace cadcam
{

template <class T>
misc::kxAutoPointer<kxTMesh<T>> kxAssembledToolMeshCreator<T>::GetMesh()
{
    // Has to exist before the visit, as AddPartMesh merges into it. Starting afresh on each call
    // keeps the parts of an earlier call out.
    m_mesh = misc::kxAutoPointer<kxTMesh<T>>(new kxTMesh<T>(m_tool.GetUnits()));
    m_tool.AcceptVisitor(*this);
    return m_mesh;
}

template <class T>
void kxAssembledToolMeshCreator<T>::AddPartMesh(const kxToolPartDefinition<double>& part,
                                                const kxMatrix<double, 4, 4>& placement)
{
    if (!(m_partMask & GetPartFlag(part)))
        return;
    const kxSolidDefinition<double>& solid = *part.GetSolidDefinition();
    kxTMesh<T> mesh(m_tool.GetUnits());
    // The part is meshed in double whatever T is, and only the finished mesh is copied into one of
    // type T.
    CopyMeshData(CreatePlacedPartMesh<double>(solid, m_tool.GetUnits(), placement, m_offset, m_tolerance), mesh);
    if (mesh.GetTriangleCount() > 0)
        m_mesh->Merge(mesh);
    this->m_isMeshGenerated = solid.GetKind() != SolidKind::Mesh;
}

template <class T>
void kxGenericToolMeshCreator<T>::Visit(const kxGenericTool& tool)
{
    const auto add = [this](const auto& parts)
    {
        for (const auto& [part, placement] : parts)
            this->AddPartMesh(*part, *placement);
    };
    add(tool.GetArbors());
    add(tool.GetHolders());
    add(tool.GetCuttingParts());
    add(tool.GetNonCuttingParts());
}

template <class T>
void kxExtrudedToolMeshCreator<T>::Visit(const kxGenericExtrudedTool& tool)
{
    // Cutting part, arbor and holder share this one matrix; unlike the parts of a generic tool,
    // they bring no placement along.
    const kxMatrix<double, 4, 4> inPlace;
    this->AddPartMesh(tool.GetCuttingPart(), inPlace);
    this->AddPartMesh(tool.GetArbor(), inPlace);
    this->AddPartMesh(tool.GetHolder(), inPlace);
}

template <class T>
void kxExtrudedToolMeshCreator<T>::Default(const kxTool& tool)
{
    // The cast gives null for any tool of another type, which ends in the exception below.
    const auto* const typed = dynamic_cast<const kxTypedExtrudedTool*>(&tool);
    if (!typed)
        throw misc::kxException(0, misc::kxstring(L"cadcam::kxExtrudedToolMeshCreator<") +
                                       (std::is_same_v<T, float> ? L"float" : L"double") +
                                       L">::Default: kxExtrudedToolMeshCreator: unexpected tool");
    // The conversion works with the same tolerance as the meshing. The converted tool is needed
    // only during this statement, since its parts end up merged into m_mesh.
    Visit(*kxTypedExtrudedToGenericExtrudedConverter::Convert(*typed, this->m_tolerance));
}

template class kxAssembledToolMeshCreator<float>;
template class kxAssembledToolMeshCreator<double>;
template class kxGenericToolMeshCreator<float>;
template class kxGenericToolMeshCreator<double>;
template class kxExtrudedToolMeshCreator<float>;
template class kxExtrudedToolMeshCreator<double>;

} // namespace cadcam
