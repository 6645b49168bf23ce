#include "cadcam/geodef/kxTCSijkGetter.h"

#include "misc/errors/kxException.h"

namespace geoDef
{

template <class T>
void kxTCSijkGetter<T>::Visit(const kxTijkCoordSystem3d<T>& system)
{
    m_origin = system.GetOrigin();
    m_i = system.GetI();
    m_j = system.GetJ();
    m_k = system.GetK();
}

template <class T>
void kxTCSijkGetter<T>::Visit(const kxTijCoordSystem3d<T>& system)
{
    m_origin = system.GetOrigin();
    m_i = system.GetI();
    m_j = system.GetJ();
    m_k = m_i.Cross(m_j);
}

template <class T>
void kxTCSijkGetter<T>::Visit(const kxTiCoordSystem3d<T>&)
{
    throw misc::kxException(0, L"Unable to get Helix coordinates from an kxTiCoordSystem3d");
}

template <class T>
void kxTCSijkGetter<T>::Visit(const kxTCoordSystem3d<T>&)
{
    throw misc::kxException(0, L"Unable to get Helix coordinates from an kxTCoordSystem3d");
}

template <class T>
void kxTCSijkGetter<T>::Visit(const kxTAbstractCoordSystem3d<T>&)
{
    throw misc::kxException(0, L"Unable to get coordinates from an abstract class");
}

template class kxTCSijkGetter<float>;
template class kxTCSijkGetter<double>;

} // namespace geoDef
