/*
 * Wraps a triangle mesh as a solid and leaves boxes, comparison and unit conversion to that mesh.
 * The constructors all end in the one that takes a pointer, which reads the units from the mesh,
 * so the pointer must not be null. Since a mesh may be shared, changes replace the pointer and
 * never write into the mesh.
 */
#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"

namespace cadcam
{

template <class T>
kxMeshSolidDefinition<T>::kxMeshSolidDefinition(measures::Units units)
    : kxMeshSolidDefinition(MeshPointer(new kxTMesh<T>(units)))
{
}

template <class T>
kxMeshSolidDefinition<T>::kxMeshSolidDefinition(const kxTMesh<T>& mesh)
    : kxMeshSolidDefinition(MeshPointer(new kxTMesh<T>(mesh)))
{
}

template <class T>
kxMeshSolidDefinition<T>::kxMeshSolidDefinition(const MeshPointer& mesh)
    : kxMeshSolidDefinition::kxSolidKind(mesh->GetUnits()), m_mesh(mesh)
{
}

template <class T>
bool kxMeshSolidDefinition<T>::operator==(const kxMeshSolidDefinition& other) const
{
    return this == &other || (this->GetUnits() == other.GetUnits() && m_mesh->IsEqual(*other.m_mesh));
}

template <class T>
void kxMeshSolidDefinition<T>::SetMesh(const kxTMesh<T>& mesh)
{
    m_mesh = MeshPointer(new kxTMesh<T>(mesh));
}

template <class T>
kx3dBoundingBox<T>& kxMeshSolidDefinition<T>::GetBoundingBox(kx3dBoundingBox<T>& box) const
{
    return box = m_mesh->GetBoundingBox();
}

template <class T>
void kxMeshSolidDefinition<T>::Scale(measures::Units units, const double& factor)
{
    // Asks the mesh and not the factor: SetMesh can bring in a mesh whose units differ from the
    // definition's, and it may already have the wanted ones.
    if (m_mesh->GetUnits() == units)
        return;
    const MeshPointer own(new kxTMesh<T>(*m_mesh));
    own->SetUnits(units, factor == 1);
    m_mesh = own;
}

template class kxMeshSolidDefinition<float>;
template class kxMeshSolidDefinition<double>;

} // namespace cadcam
