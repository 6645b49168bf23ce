#pragma once

#include "solid/adapters/kxCollObject.h"

#include <list>

namespace solid
{
class kxCollSolidObject;
}

namespace collision
{

template <class T>
class kxCollGroup;

/// Tells groups from leaves.
template <class T>
class kxCollObjectVisitor
{
public:
    virtual ~kxCollObjectVisitor() = default;

    virtual void Visit(kxCollGroup<T>& group) = 0;
    virtual void Visit(const kxCollGroup<T>& group) = 0;
    virtual void Visit(solid::kxCollSolidObject& object) = 0;
    virtual void Visit(const solid::kxCollSolidObject& object) = 0;
};

/// Collects the leaves of an object, depth first and in the order of the members. A visit sees only the object, so
/// the visitor is told the pointer that holds it.
template <class T>
class kxCollObjectsVisitor : public kxCollObjectVisitor<T>
{
public:
    using Pointer = typename kxCollObject<T>::Pointer;

    explicit kxCollObjectsVisitor(const Pointer& current = {}) : m_current(current) {}

    void SetCurrentObject(const Pointer& current) { m_current = current; }
    const std::list<Pointer>& GetLeaves() const { return m_leaves; }

    void Visit(kxCollGroup<T>& group) override { Visit(std::as_const(group)); }
    void Visit(const kxCollGroup<T>& group) override;
    void Visit(solid::kxCollSolidObject&) override { m_leaves.push_back(m_current); }
    void Visit(const solid::kxCollSolidObject&) override { m_leaves.push_back(m_current); }

private:
    Pointer m_current;
    std::list<Pointer> m_leaves;
};

extern template class kxCollObjectsVisitor<double>;

/// A leaf is its own only leaf.
std::list<ObjectPointer> CollectLeaves(const ObjectPointer& object);

} // namespace collision
