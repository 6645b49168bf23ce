/*
 * Supplies the defaults that solids share. Height and the 2D box are derived from the virtual 3D
 * box, so a kind that computes that one gets both. Clone and IsEqual throw here until a class
 * overrides them, as kxSolidKind does.
 */
#include "cadcam/toolparts/solids/kxSolidDefinition.h"

#include "misc/errors/kxcadcamException.h"

namespace cadcam
{

template <class T>
T kxSolidDefinition<T>::GetHeight() const
{
    kx3dBoundingBox<T> box;
    return GetBoundingBox(box).GetSizeZ();
}

template <class T>
kx2dBoundingBox<T>& kxSolidDefinition<T>::Get2dBoundingBox(kx2dBoundingBox<T>& box) const
{
    kx3dBoundingBox<T> full;
    GetBoundingBox(full);
    // An empty solid has no limits to project, so its 2D box stays uninitialised too.
    if (!full.IsInitialized())
        return box = kx2dBoundingBox<T>();
    return box = kx2dBoundingBox<T>({full.min.x, full.min.z}, {full.max.x, full.max.z});
}

template <class T>
misc::kxAutoPointer<kxSolidDefinition<T>> kxSolidDefinition<T>::Clone() const
{
    throw kxcadcamException(kxcadcamException::unknownSolidDefinition);
}

template <class T>
bool kxSolidDefinition<T>::IsEqual(const kxSolidDefinition&) const
{
    throw kxcadcamException(kxcadcamException::unknownSolidDefinition);
}

void ThrowUnhandledSolid(SolidKind kind)
{
    using enum kxcadcamException::Code;
    // Indexed by the value of the kind, so a new SolidKind needs its entry at the same position:
    // Mesh is 3 and picks unhandledMeshSolid.
    constexpr kxcadcamException::Code codeOfKind[] = {
        unhandledSolid,        unhandledRevolvedSolid, unhandledExtrudedSolid,      unhandledMeshSolid,
        unhandledTurningSolid, unhandledWireSolid,     unhandledContourTurningSolid};
    throw kxcadcamException(codeOfKind[static_cast<int>(kind)]);
}

template class kxSolidDefinition<float>;
template class kxSolidDefinition<double>;

} // namespace cadcam
