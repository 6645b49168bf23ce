#pragma once

#include <string>
#include <string_view>

/// Shared libraries that are loaded by name at run time.
namespace platform
{

using Module = void*;

/// NAME.dll is looked for as libNAME.so. Null on failure.
Module LoadModule(std::wstring_view name);
/// Null when the module has no such symbol.
void* FindSymbol(Module module, const char* name);
bool FreeModule(Module module);

/// Why the last of these calls on this thread failed. The text is handed out once.
std::wstring GetModuleError();

} // namespace platform
