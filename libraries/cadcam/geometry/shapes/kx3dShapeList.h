#pragma once

#include "cadcam/geometry/space/kx3dObject.h"
#include "misc/memory/kxAutoPointer.h"

#include <list>

namespace cadcam
{

/// Solid shapes and meshes side by side. Lists share their objects.
template <class T>
class kx3dShapeList
{
public:
    using Element = misc::kxAutoPointer<kx3dObject<T>>;
    using Iterator = typename std::list<Element>::const_iterator;

    void Add(const Element& element) { m_elements.push_back(element); }
    /// A list appended to itself doubles.
    void Append(const kx3dShapeList& other) { Insert(end(), other); }

    /// Before the position.
    void Insert(Iterator position, const kx3dShapeList& other)
    {
        std::list<Element> shared = other.m_elements;
        m_elements.splice(position, shared);
    }
    /// Returns the position of the new element.
    Iterator Insert(Iterator position, const Element& element) { return m_elements.insert(position, element); }
    /// Returns the next position.
    Iterator Erase(Iterator position) { return m_elements.erase(position); }
    void Clear() { m_elements.clear(); }

    std::size_t GetSize() const { return m_elements.size(); }
    Iterator begin() const { return m_elements.begin(); }
    Iterator end() const { return m_elements.end(); }

private:
    std::list<Element> m_elements;
};

} // namespace cadcam
