#pragma once

#include "cadcam/geometry/space/kx3dPoint.h"
#include "solid/adapters/kxCollObject.h"

namespace collision
{

/// Hears of the contacts that a checker finds.
template <class T>
class kxCollEvent
{
public:
    using Object = misc::kxAutoPointer<kxCollObject<T>>;
    using Point = misc::kxAutoPointer<cadcam::kx3dPoint<T>>;

    virtual ~kxCollEvent() = default;

    /// The two leaves, the point where each meets the other, and the number of the triangle or segment that does;
    /// 0 for a convex leaf.
    virtual void OnCollision(const Object& firstObject, const Object& secondObject, const Point& firstPoint,
                             const Point& secondPoint, std::uint32_t firstIndex, std::uint32_t secondIndex) = 0;
};

/// Keeps the last contact. Before the first one the pointers are empty and the indices noIndex.
template <class T>
class kxCollEventGet : public kxCollEvent<T>
{
public:
    using typename kxCollEvent<T>::Object;
    using typename kxCollEvent<T>::Point;

    static constexpr std::uint32_t noIndex = 0xffff'ffff;

    void OnCollision(const Object& firstObject, const Object& secondObject, const Point& firstPoint,
                     const Point& secondPoint, std::uint32_t firstIndex, std::uint32_t secondIndex) override
    {
        m_first = {firstObject, firstPoint, firstIndex};
        m_second = {secondObject, secondPoint, secondIndex};
    }

    std::uint32_t GetFirstIndex() const { return m_first.index; }
    std::uint32_t GetSecondIndex() const { return m_second.index; }
    Object GetFirstObject() const { return m_first.object; }
    Object GetSecondObject() const { return m_second.object; }
    Point GetFirstPoint() const { return m_first.point; }
    Point GetSecondPoint() const { return m_second.point; }

private:
    struct Side
    {
        Object object;
        Point point;
        std::uint32_t index = noIndex;
    };

    Side m_first;
    Side m_second;
};

} // namespace collision
