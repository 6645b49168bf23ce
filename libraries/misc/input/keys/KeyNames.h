#pragma once

#include "misc/input/keys/kxKeyCode.h"
#include "misc/text/kxstring.h"

/// What bindings call keys ("Z", "UpArrw", "lMouse") and sets of modifiers ("NONE", "SC").
namespace misc
{

/// In any case. An unknown name gives no key.
kxKeyCode KeyCodeFromName(const kxstring& name);
/// Empty for a key without a name.
kxstring KeyNameFromCode(const kxKeyCode& key);

/// In capitals and in the order S, C, A. Any other name gives 0.
std::uint16_t ModifiersFromName(const kxstring& name);
/// Empty for a mask above 7.
kxstring ModifierNameFromMask(std::uint16_t mask);

} // namespace misc
