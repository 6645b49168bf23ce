/*
 * Opens shared libraries on demand and looks up their functions, turning the loader's null results
 * into ServiceError, except in IsLibraryAvailable, which just reports them.
 */
#include "platform/Import.h"

#include <dlfcn.h>

#include <string>

namespace platform
{

namespace
{

void* Open(const char* library)
{
    // No handle is ever closed. RTLD_NODELETE also keeps the library mapped if somebody else
    // closes it, so the function pointers stored in Import remain valid.
    return dlopen(library, RTLD_LAZY | RTLD_LOCAL | RTLD_NODELETE);
}

void* OpenOrThrow(const char* library)
{
    if (void* handle = Open(library))
        return handle;
    // dlerror may return null, which must not be appended to a string.
    const char* reason = dlerror();
    throw ServiceError(std::string("Couldn't load the library ") + library + ": " + (reason ? reason : ""));
}

} // namespace

bool IsLibraryAvailable(const char* library)
{
    return Open(library) != nullptr;
}

void RequireLibrary(const char* library)
{
    OpenOrThrow(library);
}

void* RequireFunction(const char* library, const char* name)
{
    if (void* function = dlsym(OpenOrThrow(library), name))
        return function;
    throw ServiceError(std::string("Couldn't find required procedure ") + name);
}

} // namespace platform
