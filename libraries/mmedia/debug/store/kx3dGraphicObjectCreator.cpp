/*
 * Builds the scene graphic for a model object through double dispatch. The caller stores a shared
 * pointer in m_source and lets the object accept the creator; the Visit overload that is reached
 * takes the pointer back out as its own family and leaves the new graphic in m_result. The object
 * has to be set before the visit.
 */
#include "mmedia/debug/store/kx3dGraphicObjectCreator.h"

#include "mmedia/scene/objects/kx3dGeometryGraphic.h"
#include "mmedia/scene/objects/kx3dShapeGraphic.h"
#include "mmedia/scene/objects/kxMeshGraphic.h"
#include "mmedia/scene/objects/kxOrderedPntCloudGraphic.h"

namespace mmedia
{

// std::get_if gives null when m_source holds another family. VisitUnknown throws and never
// returns, so the dereference is reached with a valid pointer alone.
template <class T>
template <class Family>
kxAutoPointer<Family> kx3dGraphicObjectCreator<T>::GetSource() const
{
    auto* const object = std::get_if<kxAutoPointer<Family>>(&m_source);
    if (!object)
        VisitUnknown();
    return *object;
}

template <class T>
void kx3dGraphicObjectCreator<T>::Visit(const cadcam::kx3dShape<T>&)
{
    constexpr T tessellationTolerance = T(0.1);
    m_result = kxAutoPointer(new kx3dShapeGraphic<T>(GetSource<cadcam::kx3dShape<T>>(), tessellationTolerance));
}

template <class T>
void kx3dGraphicObjectCreator<T>::Visit(const cadcam::kxTMesh<T>&)
{
    m_result = kxAutoPointer(new kxMeshGraphic(GetSource<cadcam::kxTMesh<T>>()));
}

template <class T>
void kx3dGraphicObjectCreator<T>::Visit(const cadcam::kxTOrderedPntCloud<T>&)
{
    constexpr std::uint16_t step = 1;
    constexpr float flatTolerance = 20;
    m_result = kxAutoPointer(
        new kxOrderedPntCloudGraphic(GetSource<cadcam::kxTOrderedPntCloud<T>>(), step, flatTolerance, true, false));
}

template <class T>
void kx3dGraphicObjectCreator<T>::Visit(const cadcam::kx3dGeometry<T>&)
{
    m_result = kxAutoPointer(new kx3dGeometryGraphic(GetSource<cadcam::kx3dGeometry<T>>()));
}

template <class T>
void kx3dGraphicObjectCreator<T>::VisitUnknown() const
{
    ThrowViewError(L"Unknown object");
}

// The header declares this instantiation extern, so the member code is emitted here; another T
// would fail to link.
template class kx3dGraphicObjectCreator<float>;

} // namespace mmedia
