#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>

namespace cadcam
{

/// The parts of a tool from its tip upwards. A selection of parts is the bitwise or of their flags, their mask.
enum ToolPartFlag : std::int32_t
{
    CUTTING_PART = 1,
    NON_CUTTING_PART = 2,
    ARBOR_PART = 4,
    HOLDER_PART = 8,
    ALL_TOOL_PARTS = 15
};

constexpr std::int32_t OrToolParts(std::int32_t first, std::int32_t second)
{
    return first | second;
}

/// The parts of a mask from the tip upwards: `for (const ToolPartFlag part : PartsOf(mask))`.
class PartsOf
{
public:
    class Iterator
    {
    public:
        using value_type = ToolPartFlag;
        using difference_type = std::ptrdiff_t;

        constexpr Iterator() = default;
        constexpr explicit Iterator(std::uint32_t rest) : m_rest(rest) {}

        constexpr ToolPartFlag operator*() const { return ToolPartFlag(m_rest & -m_rest); }
        constexpr Iterator& operator++()
        {
            m_rest &= m_rest - 1;
            return *this;
        }
        constexpr Iterator operator++(int)
        {
            const Iterator old = *this;
            ++*this;
            return old;
        }
        constexpr bool operator==(const Iterator&) const = default;

    private:
        std::uint32_t m_rest = 0; ///< the parts that are still to come
    };

    /// Other bits don't count.
    constexpr explicit PartsOf(std::uint32_t mask) : m_mask(mask & ALL_TOOL_PARTS) {}

    constexpr Iterator begin() const { return Iterator(m_mask); }
    constexpr Iterator end() const { return Iterator(); }

private:
    std::uint32_t m_mask;
};

/// The place of a single part, from 0 at the tip.
constexpr std::size_t GetToolPartIndex(ToolPartFlag part)
{
    return std::size_t(std::countr_zero(std::uint32_t(part | HOLDER_PART))); // no value leads past the end
}

/// One value for each part of a tool, from the tip upwards: `ToolParts<double> lengths{20, 30, 0, 40}`.
template <class T>
struct ToolParts
{
    constexpr T& operator[](ToolPartFlag part) { return values[GetToolPartIndex(part)]; }
    constexpr const T& operator[](ToolPartFlag part) const { return values[GetToolPartIndex(part)]; }

    constexpr auto begin() { return values.begin(); }
    constexpr auto begin() const { return values.begin(); }
    constexpr auto end() { return values.end(); }
    constexpr auto end() const { return values.end(); }

    bool operator==(const ToolParts&) const = default;

    std::array<T, 4> values;
};

/// make(part) for each part.
template <class Make>
constexpr auto MakeToolParts(const Make& make) -> ToolParts<decltype(make(CUTTING_PART))>
{
    return {make(CUTTING_PART), make(NON_CUTTING_PART), make(ARBOR_PART), make(HOLDER_PART)};
}

/// Whether each part is meant.
using ToolPartSelection = ToolParts<bool>;

constexpr ToolPartSelection SelectToolParts(std::uint32_t partMask)
{
    return MakeToolParts([=](ToolPartFlag part) { return (partMask & static_cast<std::uint32_t>(part)) != 0; });
}

constexpr std::int32_t GetPartMask(const ToolPartSelection& parts)
{
    std::int32_t mask = 0;
    for (const ToolPartFlag part : PartsOf(ALL_TOOL_PARTS))
        if (parts[part])
            mask |= part;
    return mask;
}

} // namespace cadcam
