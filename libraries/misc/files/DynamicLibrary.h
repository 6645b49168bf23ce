#pragma once

#include "misc/text/kxstring.h"

/// Shared libraries that are loaded by name at run time: NAME.dll stands for libNAME.so.
namespace misc
{

using kxModule = void*;

/// Null when the library can't be loaded.
kxModule TryLoadDynamicLibrary(const kxstring& name);
/// Both throw kxException with the system's reason.
kxModule LoadDynamicLibrary(const kxstring& name);
void* GetDynamicLibrarySymbol(kxModule module, const char* name);
bool FreeDynamicLibrary(kxModule module);

/// Why the last of these calls on this thread failed. The text is handed out once.
kxstring GetLastErrorText();

} // namespace misc
