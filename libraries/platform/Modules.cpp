/*
 * Wraps the system's dynamic loader, turning the library's wide names into native file names and
 * the loader's errors into wide text.
 */
#include "platform/Modules.h"

#include "platform/Paths.h"
#include "platform/Text.h"

#include <dlfcn.h>

namespace platform
{

namespace
{

// plugins\foo.dll becomes plugins/foo.dll, then plugins/foo.so, then plugins/libfoo.so. The ending
// is matched in lower case only; without it only ToNativePath's changes apply.
std::string LibraryFile(std::wstring_view name)
{
    std::string file = ToNativePath(name);
    constexpr std::string_view ending = ".dll";
    if (!file.ends_with(ending))
        return file;
    file.replace(file.size() - ending.size(), ending.size(), ".so");
    const std::size_t separator = file.rfind('/');
    return file.insert(separator == std::string::npos ? 0 : separator + 1, "lib");
}

} // namespace

Module LoadModule(std::wstring_view name)
{
    const std::string file = LibraryFile(name);
    // An empty name would give the program itself; a folder is refused with a reason.
    return dlopen(file.empty() ? "/" : file.c_str(), RTLD_NOW | RTLD_LOCAL);
}

void* FindSymbol(Module module, const char* name)
{
    return dlsym(module, name);
}

bool FreeModule(Module module)
{
    return module && dlclose(module) == 0;
}

std::wstring GetModuleError()
{
    const char* error = dlerror();
    // dlerror gives null when nothing has failed since it was last asked.
    return error ? FromUtf8(error).value_or(std::wstring()) : std::wstring();
}

} // namespace platform
