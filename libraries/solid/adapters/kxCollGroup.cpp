/*
 * Lets several objects be placed, bounded and copied as one. The member list holds the objects,
 * and two sets of bare pointers mirror it for quick lookup, so AddObject and RemoveObject have to
 * change both.
 */
#include "solid/adapters/kxCollGroup.h"

#include "misc/errors/kxException.h"

#include <algorithm>

namespace collision
{

template <class T>
auto kxCollGroup<T>::Clone() const -> Pointer
{
    // The copied sets stay valid because the clone shares the members they point to.
    return Pointer(new kxCollGroup(*this));
}

template <class T>
cadcam::kx3dBoundingBox<T> kxCollGroup<T>::GetBoundingBox() const
{
    cadcam::kx3dBoundingBox<T> box;
    for (const Pointer& member : m_members)
    {
        const cadcam::kx3dBoundingBox<T> own = member->GetBoundingBox();
        box.Extend(own.min);
        box.Extend(own.max);
    }
    return box;
}

template <class T>
void kxCollGroup<T>::UpdateTransform()
{
    for (const Pointer& member : m_members)
    {
        // Has to precede the member's update, by which a nested group hands the placement further
        // down.
        member->SetPlacement(this->GetPlacement());
        member->UpdateTransform();
    }
}

template <class T>
void kxCollGroup<T>::AddObject(const Pointer& object)
{
    // All leaves are checked before anything changes, so a refused object leaves the group as it
    // was.
    for (const Pointer& leaf : CollectLeaves(object))
    {
        if (HasLeaf(leaf))
            throw misc::kxException(0, L"collision::One can't add objects that are already in the group");
    }
    m_members.push_back(object);
    if (const auto* const group = dynamic_cast<const kxCollGroup*>(object.Get()))
        m_groups.insert(group);
    else
        m_leaves.insert(object.Get());
}

template <class T>
void kxCollGroup<T>::RemoveObject(const Pointer& object)
{
    m_members.remove(object);
    m_leaves.erase(object.Get());
    // For a leaf the cast gives null, which is never in the set, so nothing is erased.
    m_groups.erase(dynamic_cast<const kxCollGroup*>(object.Get()));
}

template <class T>
bool kxCollGroup<T>::HasLeaf(const Pointer& leaf) const
{
    return m_leaves.contains(leaf.Get()) ||
           std::ranges::any_of(m_groups, [&](const kxCollGroup* group) { return group->HasLeaf(leaf); });
}

template class kxCollGroup<double>;

} // namespace collision
