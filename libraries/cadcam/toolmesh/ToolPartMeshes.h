#pragma once

#include "cadcam/mesh/kxTMesh.h"
#include "cadcam/toolparts/solids/kxSolidDefinition.h"

/// Brings single parts into the mesh of a tool. They are always meshed in double; the offset, inwards, and the
/// tolerance are those of kxToolPartMeshCreator.
namespace cadcam
{

/// The mesh of a solid of any kind that has one, converted to the given units and moved by the placement.
template <class T>
kxTMesh<T> CreatePlacedPartMesh(const kxSolidDefinition<double>& solid, measures::Units units,
                                const kxMatrix<T, 4, 4>& placement, T offset, T tolerance);

/// Merges a solid that is given as a mesh into the target, and does nothing for one of another kind.
template <class T>
void AddMeshDefinitionMesh(const misc::kxAutoPointer<kxTMesh<T>>& target, const kxSolidDefinition<double>& solid,
                           const kxMatrix<T, 4, 4>& placement, T offset, T tolerance)
{
    if (solid.GetKind() == SolidKind::Mesh)
        target->Merge(CreatePlacedPartMesh(solid, target->GetUnits(), placement, offset, tolerance));
}

} // namespace cadcam
