#pragma once

#include "misc/memory/kxAutoPointer.h"

#include <utility>
#include <vector>

namespace cadcam
{

/// A vector that is shared only on request: made from a pointer, it is the vector of everybody who
/// holds that pointer. A copy has elements of its own.
template <class Element>
class kxSharedArray
{
public:
    using Vector = std::vector<Element>;

    kxSharedArray() : kxSharedArray(Vector()) {}
    kxSharedArray(Vector elements) : m_vector(new Vector(std::move(elements))) {}
    /// An empty pointer throws "Accessing KX_NULL pointer".
    kxSharedArray(const misc::kxAutoPointer<Vector>& vector) : m_vector(vector) { *m_vector; }
    kxSharedArray(const kxSharedArray& other) : kxSharedArray(*other) {}
    /// Leaves an empty vector behind.
    kxSharedArray(kxSharedArray&& other) : kxSharedArray() { m_vector.Swap(other.m_vector); }
    /// Those who shared the old vector keep it.
    kxSharedArray& operator=(kxSharedArray other) noexcept
    {
        m_vector.Swap(other.m_vector);
        return *this;
    }

    const Vector& operator*() const { return *m_vector; }
    const Vector* operator->() const { return m_vector.Get(); }
    /// Who shares the vector sees the change.
    Vector& Change() { return *m_vector; }

private:
    misc::kxAutoPointer<Vector> m_vector;
};

} // namespace cadcam
