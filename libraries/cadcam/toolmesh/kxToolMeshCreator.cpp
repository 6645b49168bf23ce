/*
 * Picks the mesh creator for a tool's family and keeps it for GetMesh. Accepting the visitor leads
 * to one of the overloads below, which puts the tool and this object's settings into a new creator
 * and stores that in m_creator. No overload calls GetMesh, so meshing waits until the caller asks.
 * A further visit replaces the stored creator.
 */
#include "cadcam/toolmesh/kxToolMeshCreator.h"

#include "cadcam/approximations/MillForWire.h"
#include "cadcam/toolmesh/AssembledToolMeshCreators.h"
#include "cadcam/toolmesh/kxOpticDiamondToolMeshCreator.h"
#include "cadcam/toolmesh/kxRevolvedToolMeshCreator.h"
#include "cadcam/toolmesh/kxSawingToolMeshCreator.h"
#include "cadcam/toolmesh/kxSpeedShapeToolMeshCreator.h"
#include "cadcam/tools/generic/kxGenericTool.h"
#include "cadcam/tools/kxExtrudedTool.h"

namespace cadcam
{

template <class T>
void kxToolMeshCreator<T>::Visit(const kxSpeedShapeTool& tool)
{
    // This creator has no offset parameter, so m_offset doesn't act on speed shapes.
    m_creator = Creator(new kxSpeedShapeToolMeshCreator<T>(tool, SpeedShapeMeshMode::Body, m_tolerance, m_partMask));
}

template <class T>
void kxToolMeshCreator<T>::Visit(const kxGenericTool& tool)
{
    m_creator = Creator(new kxGenericToolMeshCreator<T>(tool, m_tolerance, m_offset, m_partMask));
}

template <class T>
void kxToolMeshCreator<T>::Visit(const kxExtrudedTool& tool)
{
    m_creator = Creator(new kxExtrudedToolMeshCreator<T>(tool, m_tolerance, m_offset, m_partMask));
}

template <class T>
void kxToolMeshCreator<T>::Visit(const kxOpticDiamondTool& tool)
{
    m_creator = Creator(new kxOpticDiamondToolMeshCreator<T>(tool, m_tolerance, m_offset, m_partMask));
}

template <class T>
void kxToolMeshCreator<T>::Visit(const kxSawingTool& tool)
{
    m_creator = Creator(new kxSawingToolMeshCreator<T>(tool, m_tolerance, m_offset, m_partMask, m_extension));
}

template <class T>
void kxToolMeshCreator<T>::Visit(const kxWireTool& wire)
{
    // A wire has no creator of its own: a substitute tool is made and passed to another overload.
    if (wire.IsInfinite())
        Visit(*MakeRevolvedToolForWire(wire));
    else
        Visit(MakeMillForWire<kxSpherMill>(wire));
}

template <class T>
void kxToolMeshCreator<T>::Visit(const kxRevolvedTool& tool)
{
    m_creator = Creator(new kxRevolvedToolMeshCreator<T>(tool, m_tolerance, m_offset, m_partMask));
}

template <class T>
void kxToolMeshCreator<T>::Visit(const kxTool&)
{
    // Throwing before any assignment leaves the creator of an earlier tool in place.
    throw misc::kxException(0, L"Abstract class passed in ToolMeshCreator");
}

// The members are defined in this .cpp, so another number type would need its own instantiation to
// link.
template class kxToolMeshCreator<float>;
template class kxToolMeshCreator<double>;

} // namespace cadcam
