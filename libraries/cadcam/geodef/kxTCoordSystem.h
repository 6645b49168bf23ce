#pragma once

#include "misc/math/kxTVector2.h"
#include "misc/math/kxTVector3.h"
#include "misc/memory/kxAutoPointer.h"

#include <array>
#include <cstddef>

/// Where a shape stands: an origin and up to three axes, in the plane or in space.
namespace geoDef
{

template <class V>
class kxTCoordSystem
{
public:
    using Vector = V;

    virtual ~kxTCoordSystem() = default;

    /// The local coordinates of a point of the world; right for perpendicular unit axes.
    virtual V ToLocal(const V& point) const = 0;
    virtual V ToGlobal(const V& point) const = 0;
};

template <class V>
class kxTCSGetterIntf;

/// A coordinate system of any number of axes.
template <class V>
class kxTAbstractCoordSystem : public kxTCoordSystem<V>
{
public:
    virtual misc::kxAutoPointer<kxTAbstractCoordSystem> Clone() const = 0;
    virtual void Accept(kxTCSGetterIntf<V>& getter) const = 0;

    const V& GetOrigin() const { return m_origin; }
    void SetOrigin(const V& origin) { m_origin = origin; }

protected:
    explicit kxTAbstractCoordSystem(const V& origin) : m_origin(origin) {}

private:
    V m_origin;
};

/// The axes are used as they are given: nobody makes them perpendicular or of unit length. Local
/// coordinates without an axis don't count, except that a system without axes only moves points.
template <class V, std::size_t axisCount>
class kxTAxesCoordSystem : public kxTAbstractCoordSystem<V>
{
public:
    // clang-format off
    explicit kxTAxesCoordSystem(const V& origin) requires(axisCount == 0) : kxTAxesCoordSystem(origin, std::array<V, 0>()) {}
    kxTAxesCoordSystem(const V& origin, const V& i) requires(axisCount == 1) : kxTAxesCoordSystem(origin, std::array{i}) {}
    kxTAxesCoordSystem(const V& origin, const V& i, const V& j) requires(axisCount == 2) : kxTAxesCoordSystem(origin, std::array{i, j}) {}
    kxTAxesCoordSystem(const V& origin, const V& i, const V& j, const V& k) requires(axisCount == 3) : kxTAxesCoordSystem(origin, std::array{i, j, k}) {}
    // clang-format on

    V ToLocal(const V& point) const override
    {
        const V offset = point - this->GetOrigin();
        if constexpr (axisCount == 0)
            return offset;
        V local;
        for (std::int32_t i = 0; const V& axis : m_axes)
            local[i++] = offset.Dot(axis);
        return local;
    }
    V ToGlobal(const V& point) const override
    {
        if constexpr (axisCount == 0)
            return point + this->GetOrigin();
        V global = this->GetOrigin();
        for (std::int32_t i = 0; const V& axis : m_axes)
            global += axis * point[i++];
        return global;
    }

    misc::kxAutoPointer<kxTAbstractCoordSystem<V>> Clone() const override
    {
        return misc::kxAutoPointer<kxTAbstractCoordSystem<V>>(new kxTAxesCoordSystem(*this));
    }
    void Accept(kxTCSGetterIntf<V>& getter) const override { getter.Visit(*this); }

    const V& GetI() const requires(axisCount > 0) { return m_axes[0]; }
    const V& GetJ() const requires(axisCount > 1) { return m_axes[1]; }
    const V& GetK() const requires(axisCount > 2) { return m_axes[2]; }

private:
    kxTAxesCoordSystem(const V& origin, const std::array<V, axisCount>& axes)
        : kxTAbstractCoordSystem<V>(origin), m_axes(axes)
    {
    }

    std::array<V, axisCount> m_axes;
};

template <class T>
using kxTAbstractCoordSystem2d = kxTAbstractCoordSystem<mathdef::kxTVector2<T>>;
template <class T>
using kxTCoordSystem2d = kxTAxesCoordSystem<mathdef::kxTVector2<T>, 0>;
template <class T>
using kxTiCoordSystem2d = kxTAxesCoordSystem<mathdef::kxTVector2<T>, 1>;
template <class T>
using kxTijCoordSystem2d = kxTAxesCoordSystem<mathdef::kxTVector2<T>, 2>;

template <class T>
using kxTAbstractCoordSystem3d = kxTAbstractCoordSystem<mathdef::kxTVector3<T>>;
template <class T>
using kxTCoordSystem3d = kxTAxesCoordSystem<mathdef::kxTVector3<T>, 0>;
template <class T>
using kxTiCoordSystem3d = kxTAxesCoordSystem<mathdef::kxTVector3<T>, 1>;
template <class T>
using kxTijCoordSystem3d = kxTAxesCoordSystem<mathdef::kxTVector3<T>, 2>;
template <class T>
using kxTijkCoordSystem3d = kxTAxesCoordSystem<mathdef::kxTVector3<T>, 3>;

/// Learns the kind of a coordinate system.
template <class T>
class kxTCSGetterIntf<mathdef::kxTVector2<T>>
{
public:
    virtual ~kxTCSGetterIntf() = default;

    virtual void Visit(const kxTijCoordSystem2d<T>& system) = 0;
    virtual void Visit(const kxTiCoordSystem2d<T>& system) = 0;
    virtual void Visit(const kxTCoordSystem2d<T>& system) = 0;
};
template <class T>
class kxTCSGetterIntf<mathdef::kxTVector3<T>>
{
public:
    virtual ~kxTCSGetterIntf() = default;

    virtual void Visit(const kxTijkCoordSystem3d<T>& system) = 0;
    virtual void Visit(const kxTijCoordSystem3d<T>& system) = 0;
    virtual void Visit(const kxTiCoordSystem3d<T>& system) = 0;
    virtual void Visit(const kxTCoordSystem3d<T>& system) = 0;
    /// For a system of a kind of its own.
    virtual void Visit(const kxTAbstractCoordSystem3d<T>& system) = 0;
};
template <class T>
using kxTCSGetter2dIntf = kxTCSGetterIntf<mathdef::kxTVector2<T>>;
template <class T>
using kxTCSGetter3dIntf = kxTCSGetterIntf<mathdef::kxTVector3<T>>;

/// A system with as many axes as follow the origin.
template <class V, class... Axes>
misc::kxAutoPointer<kxTAbstractCoordSystem<V>> CreateCoordSystem(const V& origin, const Axes&... axes)
{
    return misc::kxAutoPointer<kxTAbstractCoordSystem<V>>(new kxTAxesCoordSystem<V, sizeof...(Axes)>(origin, axes...));
}

template <class V>
void TranslateCoordSystem(kxTAbstractCoordSystem<V>& system, const V& offset)
{
    system.SetOrigin(system.GetOrigin() + offset);
}

} // namespace geoDef
