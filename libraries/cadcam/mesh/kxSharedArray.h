#pragma once

#include "misc/memory/kxAutoPointer.h"

#include <utility>
#include <vector>

namespace cadcam
{

/// A vector that its holders share until one of them changes it.
template <class Element>
class kxSharedArray
{
public:
    using Vector = std::vector<Element>;

    kxSharedArray() : kxSharedArray(Vector()) {}
    kxSharedArray(Vector elements) : m_vector(new Vector(std::move(elements))) {}
    /// Who gave the pointer only reads through it from then on. An empty one throws "Accessing
    /// KX_NULL pointer".
    kxSharedArray(const misc::kxAutoPointer<Vector>& vector) : m_vector(vector) { *m_vector; }
    // A moved array would be left without a vector.
    kxSharedArray(const kxSharedArray&) = default;
    kxSharedArray& operator=(const kxSharedArray&) = default;

    const Vector& operator*() const { return *m_vector; }
    const Vector* operator->() const { return m_vector.Get(); }

    /// The vector for this holder alone. Use the reference at once, don't keep it.
    Vector& Change()
    {
        if (m_vector.GetUseCount() > 1)
            m_vector = misc::kxAutoPointer<Vector>(new Vector(*m_vector));
        return *m_vector;
    }

private:
    misc::kxAutoPointer<Vector> m_vector;
};

} // namespace cadcam
