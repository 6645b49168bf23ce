/*
 * Opens, locks, reads and writes files through the system's descriptors, and keeps errno
 * meaningful on failure. File::Open first gets a descriptor, then has Claim take a lock on it, and
 * only then empties the file or gives up the one held before. The process id stored with the
 * descriptor lets Close tell the opener from a forked child, which shares the lock. Two free
 * functions create a file exclusively and read its times.
 */
#include "platform/Files.h"

#include "platform/Paths.h"
#include "platform/Process.h"

#include <cerrno>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace platform
{

namespace
{

/// Repeats a call that a signal interrupts.
template <class Call>
auto Uninterrupted(Call call)
{
    auto result = call();
    while (result < 0 && errno == EINTR)
        result = call();
    return result;
}

/// Only regular files are locked: a device or pipe belongs to nobody.
bool Claim(int descriptor, File::Others others)
{
    struct stat status;
    if (fstat(descriptor, &status) != 0)
        return false;
    if (S_ISDIR(status.st_mode))
    {
        // fstat has succeeded and set no error, so the reason for the refusal is given here.
        errno = EISDIR;
        return false;
    }
    if (!S_ISREG(status.st_mode))
        return true;
    // Shared locks go together, whereas an exclusive one tolerates no other. LOCK_NB makes a
    // conflict fail at once with EWOULDBLOCK instead of waiting.
    const int operation = others == File::Others::StayOut ? LOCK_EX : LOCK_SH;
    // A file system without locks can't keep anybody out.
    return Uninterrupted([=] { return flock(descriptor, operation | LOCK_NB); }) == 0 || errno != EWOULDBLOCK;
}

} // namespace

bool File::Open(std::wstring_view path, Mode mode, Others others)
{
    int flags = O_CLOEXEC | (mode.read && mode.write ? O_RDWR : mode.write ? O_WRONLY : O_RDONLY);
    // Truncation is left out of the flags: O_TRUNC would empty the file before the lock is
    // obtained, even while somebody else holds it.
    flags |= (mode.append ? O_APPEND : 0) | (mode.create ? O_CREAT : 0);
    const std::string native = ToNativePath(path);
    const int descriptor = Uninterrupted([&] { return open(native.c_str(), flags, 0666); });
    if (descriptor < 0)
        return false;
    // EINVAL is accepted because devices and pipes can't be truncated, and Claim lets them
    // through.
    if (Claim(descriptor, others) && (!mode.truncate || ftruncate(descriptor, 0) == 0 || errno == EINVAL))
    {
        // The former file goes only now, so a failed Open leaves it in place. Its lock counts as
        // another's until then: to open the same file again with StayOut, close it first.
        Close();
        m_descriptor = descriptor;
        m_process = GetProcessId();
        return true;
    }
    // The call of close may overwrite the errno that the caller is to see.
    const int error = errno;
    close(descriptor);
    errno = error;
    return false;
}

bool File::IsOwn() const
{
    return IsOpen() && m_process == GetProcessId();
}

bool File::Close()
{
    // Closing alone would leave the lock with the children forked in the meantime. It is one lock for all of them, so
    // that a child would take it from its parent.
    if (IsOwn())
        flock(m_descriptor, LOCK_UN);
    // The descriptor is forgotten before the result is known. It isn't closed again after a
    // failure, since Linux has released the number by then and another thread may have got it.
    // Without an open file this is true.
    return !IsOpen() || close(std::exchange(m_descriptor, -1)) == 0;
}

std::optional<std::size_t> File::Read(void* buffer, std::size_t size)
{
    const ssize_t count = Uninterrupted([&] { return read(m_descriptor, buffer, size); });
    if (count < 0)
        return std::nullopt;
    return static_cast<std::size_t>(count);
}

bool File::Write(const void* data, std::size_t size)
{
    // The system may take less than it is offered: of 10 bytes 4 may go first, and the loop offers
    // the other 6. After a failure the earlier part stays written. A size of 0 succeeds without a
    // call.
    for (auto bytes = static_cast<const char*>(data); size > 0;)
    {
        const ssize_t count = Uninterrupted([&] { return write(m_descriptor, bytes, size); });
        if (count < 0)
            return false;
        bytes += count;
        size -= static_cast<std::size_t>(count);
    }
    return true;
}

std::int64_t File::Seek(std::int64_t offset, Origin origin)
{
    // In the order of the enumerators of Origin, which serve as the index.
    const int whence[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    return lseek(m_descriptor, offset, whence[static_cast<int>(origin)]);
}

bool CreateNewFile(std::wstring_view path)
{
    const std::string native = ToNativePath(path);
    // O_EXCL joins the test for the name and the creation in one step, so that of two callers only
    // one succeeds.
    const int descriptor =
        Uninterrupted([&] { return open(native.c_str(), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, 0600); });
    return descriptor >= 0 && close(descriptor) == 0;
}

std::optional<FileTimes> GetFileTimes(std::wstring_view path)
{
    struct statx status;
    if (statx(AT_FDCWD, ToNativePath(path).c_str(), 0, STATX_BASIC_STATS | STATX_BTIME, &status) != 0)
        return std::nullopt;
    // statx succeeds even if the creation time is missing; only the returned mask tells.
    const bool creationKnown = status.stx_mask & STATX_BTIME;
    return FileTimes{creationKnown ? status.stx_btime.tv_sec : status.stx_mtime.tv_sec, status.stx_atime.tv_sec,
                     status.stx_mtime.tv_sec};
}

} // namespace platform
