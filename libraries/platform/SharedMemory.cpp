/*
 * Maps named shared memory and tells by a file lock whether a creator is still there. Creating and
 * opening share one path: open the object, check its owner and size, then either take a shared
 * lock or insist that somebody holds one. A creator keeps the file open, and with it the lock, as
 * long as its mapping; an opener closes it at once.
 */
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
    // User 1000 and the name state give /1000-state.
    std::string result = "/";
    result += std::to_string(::getuid());
    result += '-';
    result += name;
    return result;
}

using FileLock = struct flock;

/// Creators share a lock on the whole file. The system takes it back from a process that is killed, too.
bool Lock(int file)
{
    // Zero for start and length covers the whole file, however it grows.
    FileLock lock{};
    lock.l_type = F_RDLCK;
    return ::fcntl(file, F_OFD_SETLK, &lock) == 0;
}

bool IsLocked(int file)
{
    // Asks whether a write lock would be possible, without taking it. A creator's read lock stands
    // in the way and is reported in l_type; otherwise that becomes F_UNLCK.
    FileLock lock{};
    lock.l_type = F_WRLCK;
    return ::fcntl(file, F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
}

} // namespace

std::optional<SharedMemory> SharedMemory::Map(const std::string& name, std::size_t size, bool create)
{
    const int file = ::shm_open(GetSystemName(name).c_str(), O_RDWR | O_CLOEXEC | (create ? O_CREAT : 0), 0600);
    if (file < 0)
        return std::nullopt;

    struct stat status;
    bool usable = ::fstat(file, &status) == 0 && status.st_uid == ::geteuid();
    // Only a creator may enlarge the object. A larger one keeps its size.
    if (usable && static_cast<std::size_t>(status.st_size) < size)
        usable = create && ::ftruncate(file, static_cast<off_t>(size)) == 0;
    usable = usable && (create ? Lock(file) : IsLocked(file));
    void* const data = usable ? ::mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file, 0) : MAP_FAILED;
    const bool keepsLock = create && data != MAP_FAILED;
    // The mapping stays valid without the descriptor.
    if (!keepsLock)
        ::close(file);
    if (data == MAP_FAILED)
        return std::nullopt;
    return SharedMemory(data, size, keepsLock ? file : -1);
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

// Leaves the source with a null pointer and -1, so its destructor releases nothing.
SharedMemory::SharedMemory(SharedMemory&& other) noexcept
    : m_data(std::exchange(other.m_data, nullptr)), m_size(other.m_size),
      m_lockedFile(std::exchange(other.m_lockedFile, -1))
{
}

SharedMemory& SharedMemory::operator=(SharedMemory&& other) noexcept
{
    // What this object held is released when the other one is destroyed.
    std::swap(m_data, other.m_data);
    std::swap(m_size, other.m_size);
    std::swap(m_lockedFile, other.m_lockedFile);
    return *this;
}

SharedMemory::~SharedMemory()
{
    if (m_data)
        ::munmap(m_data, m_size);
    if (m_lockedFile >= 0)
        ::close(m_lockedFile);
}

} // namespace platform
