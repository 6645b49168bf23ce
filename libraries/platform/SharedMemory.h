#pragma once

#include <cstddef>
#include <optional>
#include <string>

namespace platform
{

/// A named block of memory that processes of the same user share. It serves as long as one of those that have created
/// it holds it, and its name lasts until somebody removes that.
class SharedMemory
{
public:
    /// Opens an existing block as well, when it is large enough. A new one is filled with zeros.
    static std::optional<SharedMemory> Create(const std::string& name, std::size_t size);
    /// Nothing when there is no such block, it is smaller, or its creators are gone, however they ended.
    static std::optional<SharedMemory> Open(const std::string& name, std::size_t size);
    static void Remove(const std::string& name);

    SharedMemory(SharedMemory&& other) noexcept;
    SharedMemory& operator=(SharedMemory&& other) noexcept;
    ~SharedMemory();

    void* GetData() const { return m_data; }

private:
    SharedMemory(void* data, std::size_t size, int lockedFile) : m_data(data), m_size(size), m_lockedFile(lockedFile) {}
    static std::optional<SharedMemory> Map(const std::string& name, std::size_t size, bool create);

    void* m_data;
    std::size_t m_size;
    int m_lockedFile; ///< of a creator, else -1
};

} // namespace platform
