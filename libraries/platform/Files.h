#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>
#include <utility>

/// What the standard library doesn't know of files. Where a call fails, errno tells why.
namespace platform
{

/// An open file with a say in what others may do with it meanwhile. That holds among all who open
/// files this way, in this process and in others.
class File
{
public:
    enum class Others
    {
        MayRead, ///< but not write
        StayOut
    };
    struct Mode
    {
        bool read = false;
        bool write = false;
        bool append = false;
        bool create = false;
        bool truncate = false;
    };

    File() = default;
    File(const File&) = delete;
    File& operator=(const File&) = delete;
    ~File() { Close(); }

    /// Regular files are never touched before the others have agreed. Folders are refused.
    bool Open(std::wstring_view path, Mode mode, Others others);
    bool IsOpen() const { return m_descriptor >= 0; }
    /// Whether this process has opened it. A forked child only inherits it: what the child writes lands in the middle
    /// of its parent's data.
    bool IsOwn() const;
    /// False when data may be lost. What a child inherits stays locked until its parent closes it.
    bool Close();

    /// Nothing when reading fails, 0 at the end.
    std::optional<std::size_t> Read(void* buffer, std::size_t size);
    /// Everything or false.
    bool Write(const void* data, std::size_t size);

    enum class Origin
    {
        Start,
        Current,
        End
    };
    /// The new position from the start, or -1.
    std::int64_t Seek(std::int64_t offset, Origin origin);

private:
    int m_descriptor = -1;
    int m_process = 0; ///< that has opened it
};

/// Makes an empty file that only its owner can read. False when the name is taken.
bool CreateNewFile(std::wstring_view path);

/// In seconds since 1970 in UTC.
struct FileTimes
{
    std::int64_t creation; ///< the last modification where the file system doesn't keep it
    std::int64_t lastAccess;
    std::int64_t modification;
};
std::optional<FileTimes> GetFileTimes(std::wstring_view path);

} // namespace platform
