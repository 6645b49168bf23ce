/*
 * Fills a container and grows its bounding box with each member, leaving the members' own
 * transformations out of the box.
 */
#include "mmedia/scene/objects/kxContainerObject.h"

#include "mmedia/scene/view/SceneMath.h"

#include <algorithm>

namespace mmedia
{

void kxContainerObject::AddObject(const kxAutoPointer<kx3dGraphicObject>& object)
{
    if (object->IsDynamic())
        ThrowViewError(L"Can't add dynamic graphic object");
    // Read before the insertion, so that a throw here leaves the container unchanged.
    const BoundingBox box = object->GetBoundingBox();
    m_members.push_back(object);
    MergeObjectBox(m_boundingBox, box);
}

void MergeObjectBox(BoundingBox& target, const BoundingBox& box)
{
    constexpr double flat = 1e-12;
    constexpr float widening = 0.001f;
    if (!IsMeasurable(box))
        return;
    target.Extend(box);
    if (std::min({box.GetSizeX(), box.GetSizeY(), box.GetSizeZ()}) >= flat)
        return;
    const Point3d center = (box.min + box.max) * 0.5f;
    // A centre coordinate of 100 makes the target reach from 99.9 to 100.1.
    target.Extend(center - center * widening);
    target.Extend(center + center * widening);
}

} // namespace mmedia
