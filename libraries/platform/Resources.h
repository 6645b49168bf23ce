#pragma once

#include "platform/Modules.h"

#include <cstdint>
#include <span>
#include <string_view>

/// Files that are embedded in a module. The resource NAME of type TYPE is what "ld -r -b binary"
/// makes of a file TYPE/NAME: the bytes between the exported symbols _binary_TYPE_NAME_start and
/// _binary_TYPE_NAME_end.
namespace platform
{

/// A null module means the program itself. Empty when there is no such resource; good while the
/// module stays loaded.
std::span<const std::uint8_t> FindResource(Module module, std::wstring_view type, std::wstring_view name);

} // namespace platform
