#pragma once

#include "solid/adapters/kxCollObjectVisitor.h"

#include <unordered_set>

namespace collision
{

/// Objects that are placed and tested as one, such as the shapes of a tool. Members are shared and may be groups.
template <class T>
class kxCollGroup : public kxCollObject<T>
{
public:
    using Pointer = typename kxCollObject<T>::Pointer;

    /// The clone has the same members, not clones of them: moving it moves them.
    Pointer Clone() const override;
    void AcceptVisitor(kxCollObjectVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(kxCollObjectVisitor<T>& visitor) const override { visitor.Visit(*this); }
    /// Empty without members. A member that is an empty group makes it reach everywhere.
    cadcam::kx3dBoundingBox<T> GetBoundingBox() const override;
    /// Every member takes the group's placement in place of its own.
    void UpdateTransform() override;

    /// kxException when the object has a leaf that is in the group already.
    virtual void AddObject(const Pointer& object);
    /// Looks at the members only, not into them.
    virtual void RemoveObject(const Pointer& object);

    const std::list<Pointer>& GetMembers() const { return m_members; }

private:
    bool HasLeaf(const Pointer& leaf) const;

    std::list<Pointer> m_members;
    // The same members: a tool can have thousands of leaves.
    std::unordered_set<const kxCollObject<T>*> m_leaves;
    std::unordered_set<const kxCollGroup*> m_groups;
};

extern template class kxCollGroup<double>;

} // namespace collision
