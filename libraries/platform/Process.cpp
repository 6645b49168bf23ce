#include "platform/Process.h"

#include "platform/Paths.h"

#include <filesystem>

#include <unistd.h>

namespace platform
{

std::wstring GetExecutablePath()
{
    return FromNativePath(std::filesystem::read_symlink("/proc/self/exe").native());
}

int GetProcessId()
{
    return getpid();
}

unsigned int GetThreadId()
{
    return static_cast<unsigned int>(gettid());
}

} // namespace platform
