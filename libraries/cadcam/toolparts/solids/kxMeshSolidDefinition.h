#pragma once

#include "cadcam/mesh/kxTMesh.h"
#include "cadcam/toolparts/solids/kxSolidExtractor.h"

namespace cadcam
{

/// A solid given by a triangle mesh, in the units of that mesh, whatever those of the definition. Copies share the
/// mesh, and so does a caller who hands over a pointer; a change of units gives the definition a mesh of its own first.
template <class T>
class kxMeshSolidDefinition : public kxSolidKind<kxMeshSolidDefinition<T>, T>
{
public:
    static constexpr SolidKind kind = SolidKind::Mesh;
    using MeshPointer = misc::kxAutoPointer<kxTMesh<T>>;

    /// With an empty mesh.
    explicit kxMeshSolidDefinition(measures::Units units);
    /// Both take the units of the mesh.
    explicit kxMeshSolidDefinition(const kxTMesh<T>& mesh);
    explicit kxMeshSolidDefinition(const MeshPointer& mesh);

    bool operator==(const kxMeshSolidDefinition& other) const;

    const kxTMesh<T>& GetMesh() const { return *m_mesh; }
    const MeshPointer& GetMeshPtr() const { return m_mesh; }
    /// The units of the definition stay.
    void SetMesh(const kxTMesh<T>& mesh);
    void SetMesh(const MeshPointer& mesh) { m_mesh = mesh; }

    kx3dBoundingBox<T>& GetBoundingBox(kx3dBoundingBox<T>& box) const override;
    measures::Units GetLengthUnits() const override { return m_mesh->GetUnits(); }

private:
    void Scale(measures::Units units, const double& factor) override;

    MeshPointer m_mesh;
};

template <class T>
using kxMeshSolidExtractor = kxSolidExtractor<kxMeshSolidDefinition, T>;

/// Copies the mesh out of a definition. Other kinds leave the mesh that it found last: at first an empty metric one.
template <class T>
class kxMeshSolidDefinitionGetMesh : public kxPartialSolidVisitor<T>
{
public:
    kxTMesh<T> GetMesh(const kxSolidDefinition<T>& solid)
    {
        solid.AcceptVisitor(*this);
        return m_mesh;
    }

    using kxPartialSolidVisitor<T>::Visit;
    void Visit(const kxMeshSolidDefinition<T>& solid) override { m_mesh = solid.GetMesh(); }

private:
    void VisitOther(SolidKind) override {}

    kxTMesh<T> m_mesh{measures::Units::METRIC};
};

/// Tells whether the definition that it visited last is a mesh, and holds a copy of that mesh.
template <class T>
class kxSolidDefMeshVisitorGetter : public kxPartialSolidVisitor<T>
{
public:
    using MeshPointer = misc::kxAutoPointer<kxTMesh<T>>;

    bool IsMesh() const { return bool(m_mesh); }
    const MeshPointer& GetMesh() const { return m_mesh; }

    using kxPartialSolidVisitor<T>::Visit;
    void Visit(const kxMeshSolidDefinition<T>& solid) override
    {
        m_mesh = MeshPointer(new kxTMesh<T>(solid.GetMesh()));
    }

private:
    void VisitOther(SolidKind) override { m_mesh = nullptr; }

    MeshPointer m_mesh;
};

extern template class kxMeshSolidDefinition<float>;
extern template class kxMeshSolidDefinition<double>;

} // namespace cadcam
