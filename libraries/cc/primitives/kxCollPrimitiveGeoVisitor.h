/*
 * Lets code act on the concrete kind of a primitive without casts. One template lists a pure
 * virtual Visit slot for each kind it knows and a last one for the rest, and its parameter decides
 * whether the slots take constant or changeable references. Both visitors derive from it, so they
 * can't drift apart, and a slot added here has to be overridden in every concrete visitor before
 * it compiles.
 */
#pragma once

#include <type_traits>

namespace cc
{

// The slots take references only, so these declarations are enough. The header of the base class
// includes this one and couldn't be included back.
class kxCollPrimitiveGeo;
class kxCollMesh;
class CollisionHollowGeometry;
class kxCollTruncatedBarrelAdvanced;
class kxCollTruncatedBarrel;
class kxCollTruncatedTorus;
class kxCollTruncatedSphere;
class kxCollLens;
class kxCollBarrelAdvanced;
class kxCollBarrel;
class kxCollTorus;
class kxCollSphere;
class kxCollCylinder;
class kxCollCone;

/// Sees the kind of a primitive. A kind without a slot of its own arrives in that of the kind it derives from.
template <template <class> class Access>
class kxCollPrimitiveGeoVisitorBase
{
public:
    virtual ~kxCollPrimitiveGeoVisitorBase() = default;

    virtual void Visit(Access<kxCollMesh>& mesh) = 0;
    virtual void Visit(Access<CollisionHollowGeometry>& hollow) = 0;
    virtual void Visit(Access<kxCollTruncatedBarrelAdvanced>& barrel) = 0;
    virtual void Visit(Access<kxCollTruncatedBarrel>& barrel) = 0;
    virtual void Visit(Access<kxCollTruncatedTorus>& torus) = 0;
    virtual void Visit(Access<kxCollTruncatedSphere>& sphere) = 0;
    virtual void Visit(Access<kxCollLens>& lens) = 0;
    virtual void Visit(Access<kxCollBarrelAdvanced>& barrel) = 0;
    virtual void Visit(Access<kxCollBarrel>& barrel) = 0;
    virtual void Visit(Access<kxCollTorus>& torus) = 0;
    virtual void Visit(Access<kxCollSphere>& sphere) = 0;
    virtual void Visit(Access<kxCollCylinder>& cylinder) = 0;
    virtual void Visit(Access<kxCollCone>& cone) = 0;
    /// Any other kind.
    virtual void Visit(Access<kxCollPrimitiveGeo>& primitive) = 0;
};

// The identity leaves the kind as it is, so the slots read Visit(kxCollCone&) and may change the
// primitive.
class kxCollPrimitiveGeoVisitor : public kxCollPrimitiveGeoVisitorBase<std::type_identity_t>
{
};

// Adds const to the kind, so the slots read Visit(const kxCollCone&).
class kxCollPrimitiveGeoConstVisitor : public kxCollPrimitiveGeoVisitorBase<std::add_const_t>
{
};

} // namespace cc
