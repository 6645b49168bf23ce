#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/mesh/kxTMesh.h"
#include "cadcam/toolparts/solids/kxSolidDefinitionTypeFinder.h"

namespace cadcam
{

/// Makes the mesh of the solid definition that it visits, in that solid's own frame and units. A solid that is given
/// as a mesh is copied as it is. Turning solids are refused with a kxcadcamException.
template <class T>
class kxToolPartMeshCreator : public kxPartialSolidVisitor<T>
{
public:
    /// The OFFSET, inwards, comes FIRST here.
    kxToolPartMeshCreator(T offset, T tolerance) : m_offset(offset), m_tolerance(tolerance) {}

    using kxPartialSolidVisitor<T>::Visit;
    void Visit(const kxWireSolidDefinition<T>& wire) override;
    void Visit(const kxMeshSolidDefinition<T>& solid) override;
    void Visit(const kxExtrudedSolidDefinition<T>& solid) override;
    void Visit(const kxRevolvedSolidDefinition<T>& solid) override;

    /// Of the last visit that didn't fail; before it an empty metric one.
    const kxTMesh<T>& GetMesh() const { return m_mesh; }
    /// False once a solid was given as a mesh.
    bool IsMeshGenerated() const { return m_isGenerated; }

private:
    void VisitOther(SolidKind kind) override { ThrowUnhandledSolid(kind); }
    void Revolve(const kx2dContour<T>& profile, measures::Units units);

    kxTMesh<T> m_mesh{measures::Units::METRIC};
    T m_offset;
    T m_tolerance;
    bool m_isGenerated = true;
};

extern template class kxToolPartMeshCreator<float>;
extern template class kxToolPartMeshCreator<double>;

} // namespace cadcam
