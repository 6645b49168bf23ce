#pragma once

#include <cstdint>

namespace misc
{

/// Something that an action can be bound to: a key by its virtual-key code or, above 255, a mouse
/// gesture or an event of the 3D mouse. The extended flag tells a navigation key from its twin on
/// the keypad. Code 0 is no key.
class kxKeyCode
{
public:
    constexpr kxKeyCode() = default;
    constexpr kxKeyCode(std::uint32_t code, bool isExtended) : m_code(code), m_isExtended(isExtended) {}

    bool operator==(const kxKeyCode&) const = default;

    std::uint32_t GetCode() const { return m_code; }
    bool IsExtended() const { return m_isExtended; }
    bool IsValid() const { return m_code != 0; }
    void Clear() { *this = {}; }

private:
    std::uint32_t m_code = 0;
    bool m_isExtended = false;
};

} // namespace misc
