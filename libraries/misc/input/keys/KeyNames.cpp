/*
 * Translates keys and modifier sets to names and back by searching two constant tables. The key
 * table is scanned from the front in both directions, so the order of its rows matters where a key
 * has two names. In the modifier table the position of a name is its mask, so its rows can't be
 * moved or left out.
 */
#include "misc/input/keys/KeyNames.h"

#include <algorithm>
#include <cwctype>
#include <string_view>

namespace misc
{

namespace
{

struct KeyName
{
    std::wstring_view name;
    std::uint32_t code;
    // Part of the key's identity: Home is 36 with the flag and NumHome 36 without. Enter is the
    // other way round, with the flag on NumEnter.
    bool isExtended = false;
};

/// Of two names for one key, the first is written.
// clang-format off
constexpr KeyName keyNameTable[] = {
    {L"0", 48}, {L"1", 49}, {L"2", 50}, {L"3", 51}, {L"4", 52}, {L"5", 53}, {L"6", 54}, {L"7", 55}, {L"8", 56},
    {L"9", 57}, {L"=", 187}, {L"-", 189},
    {L"A", 65}, {L"B", 66}, {L"C", 67}, {L"D", 68}, {L"E", 69}, {L"F", 70}, {L"G", 71}, {L"H", 72}, {L"I", 73},
    {L"J", 74}, {L"K", 75}, {L"L", 76}, {L"M", 77}, {L"N", 78}, {L"O", 79}, {L"P", 80}, {L"Q", 81}, {L"R", 82},
    {L"S", 83}, {L"T", 84}, {L"U", 85}, {L"V", 86}, {L"W", 87}, {L"X", 88}, {L"Y", 89}, {L"Z", 90},
    {L"`", 192}, {L"]", 221}, {L"[", 219}, {L"\\", 220}, {L"Left\\", 226}, {L"'", 222}, {L";", 186}, {L"/", 191},
    {L".", 190}, {L",", 188},
    {L"NumLock", 144, true}, {L"Num0", 96}, {L"Num1", 97}, {L"Num2", 98}, {L"Num3", 99}, {L"Num4", 100},
    {L"Num5", 101}, {L"Num6", 102}, {L"Num7", 103}, {L"Num8", 104}, {L"Num9", 105},
    {L"Num*", 106}, {L"Num+", 107}, {L"Num.", 110}, {L"Num-", 109}, {L"Num/", 111, true},
    {L"F1", 112}, {L"F2", 113}, {L"F3", 114}, {L"F4", 115}, {L"F5", 116}, {L"F6", 117}, {L"F7", 118}, {L"F8", 119},
    {L"F9", 120}, {L"F10", 121}, {L"F11", 122}, {L"F12", 123},
    {L"Back", 8}, {L"Caps", 20}, {L"Scroll", 145}, {L"Insert", 45, true}, {L"NumIns", 45}, {L"Clear", 12, true},
    {L"NumClear", 12}, {L"Tab", 9}, {L"Enter", 13}, {L"NumEnter", 13, true}, {L"Delete", 46, true}, {L"NumDel", 46},
    {L"Space", 32}, {L"PgUp", 33, true}, {L"NumPgUp", 33}, {L"PgDn", 34, true}, {L"NumPgDn", 34},
    {L"Home", 36, true}, {L"NumHome", 36}, {L"End", 35, true}, {L"NumEnd", 35},
    {L"UpArrw", 38, true}, {L"NumUpArrw", 38}, {L"DnArrw", 40, true}, {L"NumDnArrw", 40},
    {L"LftArrw", 37, true}, {L"NumLftArrw", 37}, {L"RtArrw", 39, true}, {L"NumRtArrw", 39},
    {L"lMouse", 0x100}, {L"rMouse", 0x200}, {L"lrMouse", 0x300}, {L"mMouse", 0x400}, {L"wMouse", 0x800},
    {L"dlMouse", 0x1000}, {L"drMouse", 0x1800}, {L"dmMouse", 0x2000},
    {L"SbMove", 0x3000}, {L"SbZero", 0x4000}, {L"SbButtDwn", 0x5000}, {L"SbButtUp", 0x6000},
    {L"+", 187}};
// clang-format on

/// By their masks.
constexpr const wchar_t* modifierNameTable[] = {L"NONE", L"S", L"C", L"SC", L"A", L"SA", L"CA", L"SCA"};

} // namespace

// Whole names are compared, so "uparrw" gives code 38 with the extended flag, while "Num" matches
// nothing. Both "=" and "+" give 187.
kxKeyCode KeyCodeFromName(const kxstring& name)
{
    const auto toLower = [](wchar_t unit) { return std::towlower(unit); };
    for (const KeyName& row : keyNameTable)
        if (std::ranges::equal(row.name, name, {}, toLower, toLower))
            return {row.code, row.isExtended};
    return {};
}

// Code and flag must both match: 144 is NumLock with the flag and has no name without it. 187
// gives "=", whose row comes before that of "+".
kxstring KeyNameFromCode(const kxKeyCode& key)
{
    for (const KeyName& row : keyNameTable)
        if (key == kxKeyCode(row.code, row.isExtended))
            return std::wstring(row.name);
    return {};
}

// "SC" stands at index 3, which is shift 1 plus ctrl 2. A result of 0 can mean "NONE" or an
// unknown name; callers can't tell them apart.
std::uint16_t ModifiersFromName(const kxstring& name)
{
    for (std::uint16_t mask = 0; mask < std::size(modifierNameTable); ++mask)
        if (name == modifierNameTable[mask])
            return mask;
    return 0;
}

kxstring ModifierNameFromMask(std::uint16_t mask)
{
    return mask < std::size(modifierNameTable) ? modifierNameTable[mask] : L"";
}

} // namespace misc
