/*
 * Supplies the steps that the checking strategies share: telling mesh primitives from the others,
 * and testing a primitive against the triangles its filter offers.
 */
#include "cc/operations/checks/CheckStrategy.h"

#include "cc/primitives/kxCollPrimitiveTypeTeller.h"

namespace cc
{

kxCollMesh* CheckStrategy::AsMesh(kxCollPrimitiveGeo& primitive)
{
    // The cast is unchecked, so it depends on the type teller's answer.
    return GetPrimitiveType(primitive) == kxCollPrimitiveType::Mesh ? static_cast<kxCollMesh*>(&primitive) : nullptr;
}

bool CheckStrategy::TouchesFiltered(const kxCollPrimitiveGeo& primitive, CollFilterIf& filter) const
{
    for (filter.Start(); !filter.IsDone(); filter.MoveNext())
        if (primitive.CheckTriangle(GetCurrent(filter)).collides)
        {
            // Has to come before the filter moves on, as it marks the current triangle, where a
            // later search can begin.
            filter.MarkCollision();
            return true;
        }
    return false;
}

} // namespace cc
