#include "platform/SharedMemory.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <utility>

namespace platform
{

namespace
{

/// The names of different users stay apart.
std::string GetSystemName(const std::string& name)
{
    std::string result = "/";
    result += std::to_string(::getuid());
    result += '-';
    result += name;
    return result;
}

} // namespace

std::optional<SharedMemory> SharedMemory::Map(const std::string& name, std::size_t size, bool create)
{
    const int file = ::shm_open(GetSystemName(name).c_str(), O_RDWR | O_CLOEXEC | (create ? O_CREAT : 0), 0600);
    if (file < 0)
        return std::nullopt;

    struct stat status;
    bool usable = ::fstat(file, &status) == 0 && status.st_uid == ::geteuid();
    if (usable && static_cast<std::size_t>(status.st_size) < size)
        usable = create && ::ftruncate(file, static_cast<off_t>(size)) == 0;
    void* const data = usable ? ::mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file, 0) : MAP_FAILED;
    ::close(file);
    if (data == MAP_FAILED)
        return std::nullopt;
    return SharedMemory(data, size);
}

std::optional<SharedMemory> SharedMemory::Create(const std::string& name, std::size_t size)
{
    return Map(name, size, true);
}

std::optional<SharedMemory> SharedMemory::Open(const std::string& name, std::size_t size)
{
    return Map(name, size, false);
}

void SharedMemory::Remove(const std::string& name)
{
    ::shm_unlink(GetSystemName(name).c_str());
}

SharedMemory::SharedMemory(SharedMemory&& other) noexcept
    : m_data(std::exchange(other.m_data, nullptr)), m_size(other.m_size)
{
}

SharedMemory& SharedMemory::operator=(SharedMemory&& other) noexcept
{
    std::swap(m_data, other.m_data);
    std::swap(m_size, other.m_size);
    return *this;
}

SharedMemory::~SharedMemory()
{
    if (m_data)
        ::munmap(m_data, m_size);
}

} // namespace platform
