#pragma once

#include "solid/adapters/kxCollObject.h"

namespace collision
{

/// Watches two objects: whether they come too close, by which of several nested safety distances (the levels, the
/// largest first), and how far apart they are.
template <class T>
class kxCollChecker
{
public:
    using Pointer = typename kxCollObject<T>::Pointer;

    virtual ~kxCollChecker() = default;

    /// Whether at least level 0 is violated.
    virtual bool Check() = 0;
    /// Of all leaves, ignored or not, with the closest points; 0 when they meet. Where one object has nothing to
    /// measure from it is noDistance, and the points stay as they were.
    virtual T GetMinimalDistance(cadcam::kxTPoint3d<T>& firstPoint, cadcam::kxTPoint3d<T>& secondPoint) const = 0;
    /// The deepest level that the last check found violated, 0 when it found none.
    virtual std::int32_t GetLevel() const = 0;
    virtual bool IsLastLevel() const = 0;

    virtual const Pointer& GetFirstObject() const { return m_first; }
    virtual const Pointer& GetSecondObject() const { return m_second; }

    /// A check leaves out the leaves whose part flags share a bit with the mask of their side.
    void SetIgnoreMasks(std::uint32_t first, std::uint32_t second)
    {
        m_firstIgnoreMask = first;
        m_secondIgnoreMask = second;
    }
    std::uint32_t GetFirstIgnoreMask() const { return m_firstIgnoreMask; }
    std::uint32_t GetSecondIgnoreMask() const { return m_secondIgnoreMask; }

    static constexpr T noDistance = 3e38f;

protected:
    kxCollChecker(const Pointer& first, const Pointer& second) : m_first(first), m_second(second) {}

private:
    Pointer m_first;
    Pointer m_second;
    std::uint32_t m_firstIgnoreMask = 0;
    std::uint32_t m_secondIgnoreMask = 0;
};

} // namespace collision
