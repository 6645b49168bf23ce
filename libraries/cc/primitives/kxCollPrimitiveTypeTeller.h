/*
 * Turns the dynamic kind of a primitive into a number. A visitor stores the number that belongs to
 * the slot in which the primitive arrives, GetPrimitiveType wraps this for a single question, and
 * kxPrimitiveTypeInfo asks once on construction and then answers from the stored number. Because
 * the slot decides, a kind without one of its own is reported as the kind it derives from, or as
 * Other.
 */
#pragma once

#include "cc/primitives/kxCollPrimitiveGeo.h"

#include <cstdint>

namespace cc
{

/// Callers know the kinds by these numbers.
enum class kxCollPrimitiveType : std::int32_t
{
    // The values are spelled out because callers rely on them, so the order of the lines carries
    // no meaning. A new kind needs an unused number; Other sits at 6 in the middle and isn't an
    // upper bound.
    Torus = 0,
    Sphere = 1,
    Cylinder = 2,
    Cone = 3,
    Barrel = 4,
    BarrelAdvanced = 5,
    Other = 6,
    Lens = 7,
    TruncatedSphere = 8,
    TruncatedTorus = 9,
    TruncatedBarrel = 10,
    TruncatedBarrelAdvanced = 11,
    Hollow = 12,
    Mesh = 13
};

class kxCollPrimitiveTypeTeller : public kxCollPrimitiveGeoConstVisitor
{
public:
    /// The kind of the last primitive that accepted this visitor.
    kxCollPrimitiveType GetType() const { return m_type; }

    // Each slot only overwrites the number, so one teller can visit several primitives in turn and
    // keeps nothing of the earlier ones.
    void Visit(const kxCollMesh&) override { m_type = kxCollPrimitiveType::Mesh; }
    void Visit(const CollisionHollowGeometry&) override { m_type = kxCollPrimitiveType::Hollow; }
    void Visit(const kxCollTruncatedBarrelAdvanced&) override { m_type = kxCollPrimitiveType::TruncatedBarrelAdvanced; }
    void Visit(const kxCollTruncatedBarrel&) override { m_type = kxCollPrimitiveType::TruncatedBarrel; }
    void Visit(const kxCollTruncatedTorus&) override { m_type = kxCollPrimitiveType::TruncatedTorus; }
    void Visit(const kxCollTruncatedSphere&) override { m_type = kxCollPrimitiveType::TruncatedSphere; }
    void Visit(const kxCollLens&) override { m_type = kxCollPrimitiveType::Lens; }
    void Visit(const kxCollBarrelAdvanced&) override { m_type = kxCollPrimitiveType::BarrelAdvanced; }
    void Visit(const kxCollBarrel&) override { m_type = kxCollPrimitiveType::Barrel; }
    void Visit(const kxCollTorus&) override { m_type = kxCollPrimitiveType::Torus; }
    void Visit(const kxCollSphere&) override { m_type = kxCollPrimitiveType::Sphere; }
    void Visit(const kxCollCylinder&) override { m_type = kxCollPrimitiveType::Cylinder; }
    void Visit(const kxCollCone&) override { m_type = kxCollPrimitiveType::Cone; }
    void Visit(const kxCollPrimitiveGeo&) override { m_type = kxCollPrimitiveType::Other; }

private:
    // Before the first visit the answer is Other, the same as for a primitive that has no slot.
    kxCollPrimitiveType m_type = kxCollPrimitiveType::Other;
};

// The reference is const, so the const overload of Accept is chosen, and a fresh teller for each
// call leaves no state to share between threads.
inline kxCollPrimitiveType GetPrimitiveType(const kxCollPrimitiveGeo& primitive)
{
    kxCollPrimitiveTypeTeller teller;
    primitive.Accept(teller);
    return teller.GetType();
}

/// Answers for some kinds by name; none of them is set for a lens or a hollow primitive.
class kxPrimitiveTypeInfo
{
public:
    /// Throws misc::kxException for a kind without a type of its own.
    explicit kxPrimitiveTypeInfo(const kxCollPrimitiveGeo& primitive) : m_type(GetPrimitiveType(primitive))
    {
        // Rejecting Other here means that an object which exists always has a known kind. A lens
        // or a hollow primitive passes, yet every question below answers false for it.
        if (m_type == kxCollPrimitiveType::Other)
            throw misc::kxException(0, L"Unknown Primitive");
    }

    // Each question compares with exactly one number, so at most one is true: for a
    // BarrelAdvanced, IsBarrel is false.
    bool IsBarrel() const { return m_type == kxCollPrimitiveType::Barrel; }
    bool IsBarrelAdvanced() const { return m_type == kxCollPrimitiveType::BarrelAdvanced; }
    bool IsTruncatedBarrel() const { return m_type == kxCollPrimitiveType::TruncatedBarrel; }
    bool IsTruncatedBarrelAdvanced() const { return m_type == kxCollPrimitiveType::TruncatedBarrelAdvanced; }
    bool IsCone() const { return m_type == kxCollPrimitiveType::Cone; }
    bool IsCylinder() const { return m_type == kxCollPrimitiveType::Cylinder; }
    bool IsSphere() const { return m_type == kxCollPrimitiveType::Sphere; }
    bool IsTorus() const { return m_type == kxCollPrimitiveType::Torus; }
    bool IsTruncatedSphere() const { return m_type == kxCollPrimitiveType::TruncatedSphere; }
    bool IsTruncatedTorus() const { return m_type == kxCollPrimitiveType::TruncatedTorus; }
    bool IsMesh() const { return m_type == kxCollPrimitiveType::Mesh; }

private:
    // The number is kept and not the primitive, so this object may outlive the primitive it was
    // made from.
    kxCollPrimitiveType m_type;
};

} // namespace cc
