#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "misc/memory/kxAutoPointer.h"
#include "misc/text/kxstring.h"

#include <cstdint>

namespace collision
{

template <class T>
class kxCollObjectVisitor;

/// Something that can be placed and tested for collisions: one solid (a leaf), or a group of them.
///
/// An object moves in two steps, SetPlacement and UpdateTransform. Any number of checkers may test it at the same
/// time, but none while it moves.
template <class T>
class kxCollObject
{
public:
    using Pointer = misc::kxAutoPointer<kxCollObject>;
    using Matrix = cadcam::kxMatrix<T, 4, 4>;

    kxCollObject& operator=(const kxCollObject&) = delete;
    virtual ~kxCollObject() = default;

    virtual Pointer Clone() const = 0;
    virtual void AcceptVisitor(kxCollObjectVisitor<T>& visitor) = 0;
    virtual void AcceptVisitor(kxCollObjectVisitor<T>& visitor) const = 0;
    /// In the world, as of the last UpdateTransform.
    virtual cadcam::kx3dBoundingBox<T> GetBoundingBox() const = 0;
    /// Makes the placement take effect. Allocates nothing.
    virtual void UpdateTransform() = 0;

    /// The parts of a tool that the object stands for, 0 for anything else. Checkers can ignore parts.
    std::uint32_t GetPartFlags() const { return m_partFlags; }
    void SetPartFlags(std::uint32_t flags) { m_partFlags = flags; }
    const misc::kxstring& GetName() const { return m_name; }
    void SetName(const misc::kxstring& name) { m_name = name; }
    const Matrix& GetPlacement() const { return m_placement; }
    void SetPlacement(const Matrix& placement) { m_placement = placement; }

protected:
    kxCollObject() = default;
    kxCollObject(const kxCollObject&) = default;

private:
    std::uint32_t m_partFlags = 0;
    misc::kxstring m_name;
    Matrix m_placement;
};

using ObjectPointer = kxCollObject<double>::Pointer;

} // namespace collision
