#pragma once

#include <atomic>
#include <stdexcept>

/// Functions of shared libraries that are opened at the first call, so that a host which never
/// shows or records anything neither loads these libraries nor needs them installed.
namespace platform
{

/// A library, a display or another service of the system isn't there, or has gone.
class ServiceError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

/// By its versioned name. A library that was opened stays for the life of the process.
bool IsLibraryAvailable(const char* library);

/// Both throw ServiceError.
void RequireLibrary(const char* library);
void* RequireFunction(const char* library, const char* name);

/// Is called like the function that it stands for.
template <class Function>
struct Import
{
    const char* library;
    const char* name;
    std::atomic<Function*> slot{};

    operator Function*()
    {
        Function* function = slot.load(std::memory_order_acquire);
        if (!function)
        {
            function = reinterpret_cast<Function*>(RequireFunction(library, name));
            slot.store(function, std::memory_order_release);
        }
        return function;
    }
};

} // namespace platform

/// Within the namespace where this stands, the import hides the function of the library's header.
#define KX_IMPORT(library, name) inline constinit ::platform::Import<decltype(::name)> name{library, #name};
