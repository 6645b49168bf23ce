#pragma once

#include "cc/primitives/shapes/CollisionInteriorGeometry.h"
#include "cc/primitives/shapes/kxCollPrimitiveTruncatedGeo.h"

#include <cstdint>
#include <vector>

namespace cc
{

/// The primitives of a tool part, all built for one tolerance.
class kxPrimitiveVector
{
public:
    using Primitives = std::vector<std::unique_ptr<kxCollPrimitiveGeo>>;

    explicit kxPrimitiveVector(const kxTolerance& tolerance) : m_tolerance(tolerance) {}
    /// Copies clone the primitives.
    kxPrimitiveVector(const kxPrimitiveVector& other);
    kxPrimitiveVector(kxPrimitiveVector&&) noexcept = default;
    kxPrimitiveVector& operator=(kxPrimitiveVector other) noexcept;

    const kxTolerance& GetTolerance() const { return m_tolerance; }

    std::size_t GetSize() const { return m_primitives.size(); }
    kxCollPrimitiveGeo& operator[](std::size_t index) { return *m_primitives[index]; }
    const kxCollPrimitiveGeo& operator[](std::size_t index) const { return *m_primitives[index]; }
    Primitives::const_iterator begin() const { return m_primitives.begin(); }
    Primitives::const_iterator end() const { return m_primitives.end(); }

    void Add(std::unique_ptr<kxCollPrimitiveGeo> primitive) { m_primitives.push_back(std::move(primitive)); }
    /// Appends clones. Throws misc::kxException for a vector of another tolerance.
    void Combine(const kxPrimitiveVector& other);

    void SetPosition(const kxFrame& frame);
    void SetMotion(const kxFrameMove& move);

    /// The one with the lowest bottom, the first of equals; null for an empty vector.
    kxCollPrimitiveGeo* GetLowestPrimitive() const;
    /// The one with the highest top, the first of those within 1e-12; null for an empty vector.
    kxCollPrimitiveGeo* GetHighestPrimitive() const;
    void RemoveLowestPrimitive();

    // Each of these appends one primitive. What its constructor throws leaves the vector as it was.

    void AddCylinder(double radius, double height, double axialPosition, std::uint32_t mode);
    /// A cylinder of the larger radius when both differ by less than 1e-6.
    void AddCone(double bottomRadius, double topRadius, double height, double axialPosition, std::uint32_t mode);
    void AddSphere(double radius, double axialPosition);
    /// A ball when both radii agree within 1e-6. Throws CollCoreException 7003 when the corner doesn't fit in.
    void AddTorus(double outerRadius, double cornerRadius, double axialPosition);
    void AddBarrel(const ArcProfile& profile, double axialPosition);
    void AddBarrelAdvanced(const ArcProfile& profile, double axialPosition);
    void AddLens(double diameter, double profileRadius, double axialPosition, std::uint32_t mode, double flatnessRadius,
                 double radiusReserve, double shrinkLimit);
    void AddTruncatedSphere(double radius, double axialPosition, const TruncationCuts& cuts);
    /// A piece of a ball when both radii agree within 1e-6, and of a barrel when the corner doesn't fit in. Throws
    /// CollCoreException 7003 when the cuts don't meet that barrel.
    void AddTruncatedTorus(double outerRadius, double cornerRadius, double axialPosition, const TruncationCuts& cuts);
    void AddTruncatedBarrel(const ArcProfile& profile, double axialPosition, const TruncationCuts& cuts);
    void AddTruncatedBarrelAdvanced(const ArcProfile& profile, double axialPosition, const TruncationCuts& cuts);

    // The following reshape the part as a whole. What they throw leaves it as it was.

    void SortByBottom();
    /// Sorts all primitives behind the first by their bottoms, and stretches neighbours until they overlap a little. A
    /// side goes on as it ends, so over a wide gap it may leave the tool.
    void StackPrimitives();

    /// Bores a cavity from the top of the last primitive downwards, through the primitives before it as far as it
    /// reaches. Throws CollCoreException when one of them is no cylinder or cone.
    void MakeHollow(CollisionInteriorGeometry cavity);
    void AddInteriorCone(double bottomRadius, double topRadius, double height)
    {
        MakeHollow(CollisionInteriorCone(bottomRadius, topRadius, height));
    }
    void AddInteriorCylinder(double radius, double height) { MakeHollow(CollisionInteriorCylinder(radius, height)); }

    bool HasTruncatedPrimitive() const;
    /// Puts the whole solid in the place of each truncated primitive where the part covers all of it anyway. A part
    /// with cavities stays as it is.
    void SimplifyTruncatedPrimitives();

private:
    Primitives::const_iterator FindLowest() const;

    Primitives m_primitives;
    kxTolerance m_tolerance;
};

/// Stretches the top of one part or the bottom of the next until they overlap a little, in the way of StackPrimitives.
void JoinPrimitiveVectors(kxPrimitiveVector& lower, kxPrimitiveVector& upper);

/// Whether a torus is a ball, because both radii agree within 1e-6. Throws CollCoreException 7003 when the outer radius
/// is smaller than that.
bool IsDegenerateTorus(double outerRadius, double cornerRadius);

} // namespace cc
