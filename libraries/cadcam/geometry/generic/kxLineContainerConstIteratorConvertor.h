#pragma once

#include <cstddef>
#include <iterator>
#include <vector>

namespace cadcam
{

/// Presents the consecutive points of a vector as lines: n points give n - 1 lines.
template <class P, class L>
class kxLineContainerConstIteratorConvertor
{
public:
    using iterator_category = std::input_iterator_tag;
    using value_type = L;
    using difference_type = std::ptrdiff_t;
    using pointer = const L*;
    using reference = const L&;

    kxLineContainerConstIteratorConvertor() = default;
    kxLineContainerConstIteratorConvertor(const std::vector<P>& points, std::size_t position)
        : m_points(&points), m_position(position)
    {
    }

    /// The line from this point to the next, good until the iterator moves or ends. "Dereference of
    /// bad pointer" where there is no next point.
    const L& operator*() const;
    const L* operator->() const { return &**this; }

    kxLineContainerConstIteratorConvertor& operator++() { return MoveBy(1); }
    kxLineContainerConstIteratorConvertor& operator--() { return MoveBy(-1); }
    kxLineContainerConstIteratorConvertor operator++(int)
    {
        const auto before = *this;
        MoveBy(1);
        return before;
    }
    kxLineContainerConstIteratorConvertor operator--(int)
    {
        const auto before = *this;
        MoveBy(-1);
        return before;
    }
    kxLineContainerConstIteratorConvertor Next() const
    {
        return kxLineContainerConstIteratorConvertor(*this).MoveBy(1);
    }
    kxLineContainerConstIteratorConvertor Prev() const
    {
        return kxLineContainerConstIteratorConvertor(*this).MoveBy(-1);
    }

    bool operator==(const kxLineContainerConstIteratorConvertor& other) const { return m_position == other.m_position; }

    /// The index of the line's first point.
    std::size_t GetPosition() const { return m_position; }

private:
    kxLineContainerConstIteratorConvertor& MoveBy(int step)
    {
        m_position += static_cast<std::size_t>(step);
        m_lineIsCurrent = false;
        return *this;
    }

    const std::vector<P>* m_points = nullptr;
    std::size_t m_position = 0;
    mutable L m_line;
    mutable bool m_lineIsCurrent = false;
};

} // namespace cadcam
