#pragma once

#include "cadcam/geodef/kxTCoordSystem.h"

namespace geoDef
{

/// Reads origin and axes of a system in space. Two axes are completed by their cross product; fewer
/// throw kxException and leave the getter as it was.
template <class T>
class kxTCSijkGetter : public kxTCSGetter3dIntf<T>
{
public:
    using Vector = mathdef::kxTVector3<T>;

    kxTCSijkGetter() = default;
    explicit kxTCSijkGetter(const kxTAbstractCoordSystem3d<T>& system) { system.Accept(*this); }

    void Visit(const kxTijkCoordSystem3d<T>& system) override;
    void Visit(const kxTijCoordSystem3d<T>& system) override;
    void Visit(const kxTiCoordSystem3d<T>& system) override;
    void Visit(const kxTCoordSystem3d<T>& system) override;
    void Visit(const kxTAbstractCoordSystem3d<T>& system) override;

    const Vector& GetOrigin() const { return m_origin; }
    const Vector& GetI() const { return m_i; }
    const Vector& GetJ() const { return m_j; }
    const Vector& GetK() const { return m_k; }

private:
    Vector m_origin;
    Vector m_i;
    Vector m_j;
    Vector m_k;
};

extern template class kxTCSijkGetter<float>;
extern template class kxTCSijkGetter<double>;

} // namespace geoDef
