/*
 * Puts error reporting on top of the platform's module calls: loading and symbol lookup check for
 * null and throw with the system's reason. TryLoadDynamicLibrary is the quiet path, and
 * LoadDynamicLibrary goes through it.
 */
#include "misc/files/DynamicLibrary.h"

#include "misc/errors/kxException.h"
#include "platform/Modules.h"

namespace misc
{

namespace
{

[[noreturn]] void ThrowNotLoaded(const kxstring& what)
{
    // This uses up the error text, so a handler finds it in the exception, not by asking again.
    throw kxException(0, what + L"\nLast error message: " + GetLastErrorText());
}

} // namespace

kxModule TryLoadDynamicLibrary(const kxstring& name)
{
    return platform::LoadModule(name);
}

kxModule LoadDynamicLibrary(const kxstring& name)
{
    const kxModule module = TryLoadDynamicLibrary(name);
    if (!module)
        ThrowNotLoaded(L"The library \"" + name + L"\" could not be loaded!");
    return module;
}

void* GetDynamicLibrarySymbol(kxModule module, const char* name)
{
    void* const symbol = platform::FindSymbol(module, name);
    // A symbol whose address is null counts as missing.
    if (!symbol)
        ThrowNotLoaded(L"Symbol \"" + kxstring(name) + L"\" could not be loaded from the library!");
    return symbol;
}

bool FreeDynamicLibrary(kxModule module)
{
    return platform::FreeModule(module);
}

kxstring GetLastErrorText()
{
    return platform::GetModuleError();
}

} // namespace misc
