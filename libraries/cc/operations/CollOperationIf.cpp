/*
 * Gives operations without a sorted mesh an empty pointer as their default answer.
 */
#include "cc/operations/CollOperationIf.h"

#include "cc/operations/mesh/CollOptMesh.h"

namespace cc
{

misc::kxAutoPointer<const CollOptMesh> CollOperationIf::GetOptMesh() const
{
    return nullptr;
}

} // namespace cc
