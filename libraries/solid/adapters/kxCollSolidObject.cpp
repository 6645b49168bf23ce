/*
 * Ties an object with a placement to its counterpart in the convex library, which stands at the
 * placement combined with a local transform. Changes of either transform go through
 * PlaceConvexObject, and queries for the box or the transform read back from the library. The
 * object owns its library handle and destroys it in the end, while the shape may be shared between
 * clones.
 */
#include "solid/adapters/kxCollSolidObject.h"

#include "solid/adapters/kxSolidAdaptersException.h"

#include <atomic>

namespace solid
{

kxCollSolidObject::kxCollSolidObject(DT_Shape* shape, DT_Object* object)
{
    SetShape(shape, object);
}

// These two begin with another constructor, so that the convex object is destroyed when placing it fails.
kxCollSolidObject::kxCollSolidObject(const SolidShape& shape) : kxCollSolidObject()
{
    SetShape(shape.shape, CreateConvexObject(this, shape.shape->Get()));
    SetLocalTransform(shape.placement);
}

kxCollSolidObject::kxCollSolidObject(const kxCollSolidObject& other) : kxCollSolidObject()
{
    SetPartFlags(other.GetPartFlags());
    SetName(other.GetName());
    SetPlacement(other.GetPlacement());
    // Replaces the fresh rank drawn by the default constructor, so a clone counts as being as old
    // as its source.
    m_rank = other.m_rank;
    SetShape(other.m_shape, CreateConvexObject(this, other.m_shape->Get()));
    // Has to come last, as it places the new convex object by the placement set above.
    SetLocalTransform(other.m_local);
}

kxCollSolidObject::~kxCollSolidObject()
{
    DT_DestroyObject(m_object);
}

collision::ObjectPointer kxCollSolidObject::Clone() const
{
    return Pointer(new kxCollSolidObject(*this));
}

cadcam::kx3dBoundingBox<double> kxCollSolidObject::GetBoundingBox() const
{
    cadcam::kx3dBoundingBox<double> box;
    DT_GetBBox(m_object, box.min.GetCoordinates(), box.max.GetCoordinates());
    return box;
}

void kxCollSolidObject::UpdateTransform()
{
    PlaceConvexObject(m_object, GetPlacement(), m_local);
}

void kxCollSolidObject::SetShape(DT_Shape* shape, DT_Object* object)
{
    SetShape(ShapePointer(new ShapeCell(shape)), object);
}

void kxCollSolidObject::SetShape(const ShapePointer& shape, DT_Object* object)
{
    m_shape = shape;
    // The handle may be the one already held, when only the shape is exchanged; destroying it then
    // would leave a dangling member.
    if (object != m_object)
        DT_DestroyObject(std::exchange(m_object, object));
}

void kxCollSolidObject::SetLocalTransform(const Matrix& local)
{
    // Placing may throw, so the member is changed only afterwards and keeps matching where the
    // shape stands.
    PlaceConvexObject(m_object, GetPlacement(), local);
    m_local = local;
}

Matrix kxCollSolidObject::GetTransform() const
{
    Matrix transform;
    DT_GetMatrixd(m_object, transform.values.data());
    transform.Transpose();
    return transform;
}

void kxCollSolidObject::Show() const
{
    throw misc::kxException(0, L"solid::kxCollSolidObject::Show - disabled (intended only for Quillark internal use)!");
}

std::uint64_t kxCollSolidObject::NextRank()
{
    // Atomic because objects may be made on several threads at once. Relaxed order is enough,
    // since the number guards no other data.
    static std::atomic<std::uint64_t> next{0};
    return next.fetch_add(1, std::memory_order_relaxed);
}

collision::ObjectPointer kxCollSolidComplexObject::Clone() const
{
    // Without this override a clone would be a plain object and lose its components.
    return Pointer(new kxCollSolidComplexObject(*this));
}

collision::ObjectPointer MakeSolidObject(const SolidShape& shape)
{
    return collision::ObjectPointer(shape.components.empty() ? new kxCollSolidObject(shape)
                                                             : new kxCollSolidComplexObject(shape));
}

const kxCollSolidObject& AsSolidObject(const collision::ObjectPointer& object)
{
    const auto* leaf = dynamic_cast<const kxCollSolidObject*>(&*object);
    if (leaf == nullptr || leaf->GetShape()->Get() == nullptr || leaf->GetConvexObject() == nullptr)
        throw kxSolidAdaptersException(kxSolidAdaptersException::invalidObject);
    return *leaf;
}

} // namespace solid
