/*
 * Flattens an object into its leaves: a visitor that meets a group starts a fresh visitor for each
 * member, nested groups included, and splices the leaves found there onto the end of its own list.
 */
#include "solid/adapters/kxCollObjectVisitor.h"

#include "solid/adapters/kxCollGroup.h"

namespace collision
{

template <class T>
void kxCollObjectsVisitor<T>::Visit(const kxCollGroup<T>& group)
{
    for (const Pointer& member : group.GetMembers())
    {
        kxCollObjectsVisitor inner(member);
        member->AcceptVisitor(inner);
        m_leaves.splice(m_leaves.end(), inner.m_leaves);
    }
}

template class kxCollObjectsVisitor<double>;

std::list<ObjectPointer> CollectLeaves(const ObjectPointer& object)
{
    kxCollObjectsVisitor<double> visitor(object);
    object->AcceptVisitor(visitor);
    return visitor.GetLeaves();
}

} // namespace collision
