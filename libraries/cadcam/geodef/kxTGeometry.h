#pragma once

#include "cadcam/geodef/kxTCoordSystem.h"

namespace geoDef
{

template <class CS>
constexpr bool isInSpace = false;
template <class T>
constexpr bool isInSpace<kxTAbstractCoordSystem3d<T>> = true;

/// What a shape is, without where it stands.
template <class T>
class kxTBaseGeometry
{
public:
    virtual ~kxTBaseGeometry() = default;
};
template <class T>
class kxTBaseGeometry2d : public kxTBaseGeometry<T>
{
};
template <class T>
class kxTBaseGeometry3d : public kxTBaseGeometry<T>
{
};

/// A coordinate system of its own, and the location that it is given in, which is shared. Points
/// are mapped by the coordinate system alone.
template <class CS>
class kxTSpaceLocation
{
public:
    using Parent = misc::kxAutoPointer<kxTSpaceLocation>;

    explicit kxTSpaceLocation(const CS& system, const Parent& parent = {}) : m_system(system.Clone()), m_parent(parent)
    {
    }
    virtual ~kxTSpaceLocation() = default;

    const CS& GetCoordSystem() const { return *m_system; }
    const Parent& GetParent() const { return m_parent; }

private:
    misc::kxAutoPointer<CS> m_system; // never changes, so copies of the location may share it
    Parent m_parent;
};

template <class T, class CS>
class kxTGeometry2d;
template <class T, class CS>
class kxTGeometry3d;
template <class T, class CS>
class kxTHelix;
template <class T, class CS>
class kxTArcCircle;

template <class T, class CS>
class kxTGeometryVisitor
{
public:
    virtual ~kxTGeometryVisitor() = default;

    virtual void Visit(const kxTGeometry3d<T, CS>& geometry) = 0;
    virtual void Visit(const kxTGeometry2d<T, CS>& geometry) = 0;
    virtual void Visit(const kxTHelix<T, CS>& helix) = 0;
    virtual void Visit(const kxTArcCircle<T, CS>& arc) = 0;
};

/// A shape in its place. CS is the coordinate system of the plane or of space.
template <class T, class CS>
class kxTGeometry : public kxTSpaceLocation<CS>
{
public:
    using kxTSpaceLocation<CS>::kxTSpaceLocation;

    virtual const kxTBaseGeometry<T>& GetBaseGeometry() const = 0;
    /// Visits it as what its dimension is.
    virtual void AcceptVisitor(kxTGeometryVisitor<T, CS>& visitor) const = 0;
    /// Visits it as what it is, if the visitor knows its kind.
    virtual void AcceptKindVisitor(kxTGeometryVisitor<T, CS>& visitor) const { AcceptVisitor(visitor); }

protected:
    /// The world's point of these local coordinates. Planar geometries may stand in space.
    typename CS::Vector ToGlobal(T x, T y, T z = 0) const
    {
        if constexpr (isInSpace<CS>)
            return this->GetCoordSystem().ToGlobal({x, y, z});
        else
            return this->GetCoordSystem().ToGlobal({x, y});
    }
};

template <class T, class CS>
class kxTGeometry2d : public kxTGeometry<T, CS>
{
public:
    using kxTGeometry<T, CS>::kxTGeometry;

    const kxTBaseGeometry2d<T>& GetBaseGeometry() const override = 0;
    void AcceptVisitor(kxTGeometryVisitor<T, CS>& visitor) const override { visitor.Visit(*this); }
};

template <class T, class CS>
class kxTGeometry3d : public kxTGeometry<T, CS>
{
public:
    using kxTGeometry<T, CS>::kxTGeometry;

    const kxTBaseGeometry3d<T>& GetBaseGeometry() const override = 0;
    void AcceptVisitor(kxTGeometryVisitor<T, CS>& visitor) const override { visitor.Visit(*this); }
};

/// What all placed geometries share: Geometry is the one of their dimension.
template <class Geometry, class Base>
class kxTPlacedGeometry : public Geometry
{
public:
    template <class CS>
    kxTPlacedGeometry(const Base& base, const CS& system, const typename Geometry::Parent& parent = {})
        : Geometry(system, parent), m_base(base)
    {
    }
    /// In a copy of the system that is moved by the offset.
    template <class CS>
    kxTPlacedGeometry(const Base& base, const CS& system, const typename CS::Vector& offset,
                      const typename Geometry::Parent& parent = {})
        : kxTPlacedGeometry(base, *Move(system, offset), parent)
    {
    }

    const Base& GetBaseGeometry() const override { return m_base; }
    void SetBaseGeometry(const Base& base) { m_base = base; }

private:
    template <class CS>
    static auto Move(const CS& system, const typename CS::Vector& offset)
    {
        const auto moved = system.Clone();
        TranslateCoordSystem(*moved, offset);
        return moved;
    }

    Base m_base;
};

} // namespace geoDef
