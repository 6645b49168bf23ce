/*
 * Joins a key and a bit mask of modifiers into one value. Two combinations are equal only if code,
 * extended flag and the whole mask agree, so Z with Shift doesn't match plain Z.
 */
#pragma once

#include "misc/input/keys/KeyNames.h"

namespace misc
{

/// A key with the modifiers that are held. The default value is the empty combination.
class kxKeyCombination
{
public:
    // These bits must fit the order of the modifier names in KeyNames.cpp: ctrl and alt make 6,
    // the index of "CA".
    static constexpr std::uint16_t shift = 1;
    static constexpr std::uint16_t ctrl = 2;
    static constexpr std::uint16_t alt = 4;

    kxKeyCombination() = default;
    explicit kxKeyCombination(const kxKeyCode& key, std::uint16_t modifiers = 0) : m_key(key), m_modifiers(modifiers) {}

    bool operator==(const kxKeyCombination&) const = default;

    const kxKeyCode& GetKey() const { return m_key; }
    void SetKey(const kxKeyCode& key) { m_key = key; }
    std::uint16_t GetModifiers() const { return m_modifiers; }
    void SetModifiers(std::uint16_t modifiers) { m_modifiers = modifiers; }
    bool HasShift() const { return (m_modifiers & shift) != 0; }
    bool HasCtrl() const { return (m_modifiers & ctrl) != 0; }
    bool HasAlt() const { return (m_modifiers & alt) != 0; }

    /// As a menu shows it: Ctrl+Shift+Alt+Z.
    kxstring ToString() const
    {
        // Mask 3 with Z gives Ctrl+Shift+Z, though files write it as SC.
        return kxstring(HasCtrl() ? L"Ctrl+" : L"") + (HasShift() ? L"Shift+" : L"") + (HasAlt() ? L"Alt+" : L"") +
               KeyNameFromCode(m_key);
    }

private:
    kxKeyCode m_key;
    std::uint16_t m_modifiers = 0;
};

} // namespace misc
