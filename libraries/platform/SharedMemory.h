#pragma once

#include <cstddef>
#include <optional>
#include <string>

namespace platform
{

/// A named block of memory that processes of the same user share. A block exists from its creation
/// until somebody removes its name and the last one that holds it lets go.
class SharedMemory
{
public:
    /// Opens an existing block as well, when it is large enough. A new one is filled with zeros.
    static std::optional<SharedMemory> Create(const std::string& name, std::size_t size);
    /// Nothing when there is no such block or it is smaller.
    static std::optional<SharedMemory> Open(const std::string& name, std::size_t size);
    static void Remove(const std::string& name);

    SharedMemory(SharedMemory&& other) noexcept;
    SharedMemory& operator=(SharedMemory&& other) noexcept;
    ~SharedMemory();

    void* GetData() const { return m_data; }

private:
    SharedMemory(void* data, std::size_t size) : m_data(data), m_size(size) {}
    static std::optional<SharedMemory> Map(const std::string& name, std::size_t size, bool create);

    void* m_data;
    std::size_t m_size;
};

} // namespace platform
