#include "platform/Process.h"

#include "platform/Paths.h"

#include <atomic>
#include <filesystem>

#include <pthread.h>
#include <unistd.h>

namespace platform
{

std::wstring GetExecutablePath()
{
    return FromNativePath(std::filesystem::read_symlink("/proc/self/exe").native());
}

int GetProcessId()
{
    // Asking the system takes a microsecond on some virtual machines.
    static std::atomic<int> id = getpid();
    static const bool isFollowed = pthread_atfork(nullptr, nullptr, [] { id = getpid(); }) == 0;
    return isFollowed ? int(id) : getpid();
}

unsigned int GetThreadId()
{
    return static_cast<unsigned int>(gettid());
}

} // namespace platform
