#pragma once

#include "mmedia/scene/objects/kx3dGraphicObject.h"

#include <list>

namespace mmedia
{

/// Graphic objects that are drawn as one, from one display list, with the container's material
/// and transformation.
class kxContainerObject : public kx3dGraphicObjectBase
{
public:
    using Members = std::list<kxAutoPointer<kx3dGraphicObject>>;

    kxContainerObject() = default;
    kxContainerObject(kxContainerObject&&) = default;
    kxContainerObject& operator=(kxContainerObject&&) = default;

    void AcceptVisitor(kx3dGraphicObjectVisitor& visitor) override { visitor.Visit(*this); }
    const BoundingBox& GetBoundingBox() const override { return m_boundingBox; }

    /// misc::kxException for a dynamic object.
    void AddObject(const kxAutoPointer<kx3dGraphicObject>& object);
    const Members& GetMembers() const { return m_members; }

private:
    Members m_members;
    BoundingBox m_boundingBox;
};

/// Extends the target by the box of an object. One that is flat along any axis is first widened by
/// a thousandth of its centre's coordinates.
void MergeObjectBox(BoundingBox& target, const BoundingBox& box);

} // namespace mmedia
