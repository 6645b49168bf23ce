#pragma once

#include "cadcam/mesh/kxTMesh.h"

namespace cadcam
{

/// Makes the triangle mesh of one kind of tool; kxToolMeshCreator picks the right one. Meshes lie in the tool's own
/// frame and units: the tip is at the bottom, and the parts are stacked along z.
///
/// All creators take the same two lengths. The tolerance is how far a facet may be from its curved surface; the offset
/// is how far the surface moves INWARDS.
template <class T>
class kxToolMeshBase
{
public:
    virtual ~kxToolMeshBase() = default;

    /// A new mesh at every call.
    virtual misc::kxAutoPointer<kxTMesh<T>> GetMesh() = 0;
    bool IsMeshGenerated() const { return m_isMeshGenerated; }

protected:
    /// Whether the last part that a kxToolPartMeshCreator meshed for this one wasn't given as a mesh.
    bool m_isMeshGenerated = false;
};

} // namespace cadcam
