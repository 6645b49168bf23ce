#pragma once

#include <cstddef>
#include <cstdlib>
#include <memory>

namespace platform
{

/// Bytes without first values, for the content of large files. They lie in large pages where the system has them:
/// taking many small ones into use can cost more than reading the file.
class LargeBuffer
{
public:
    explicit LargeBuffer(std::size_t size);

    char* GetData() const { return m_data.get(); }
    std::size_t GetSize() const { return m_size; }

private:
    struct Release
    {
        void operator()(char* data) const { std::free(data); }
    };

    std::unique_ptr<char, Release> m_data;
    std::size_t m_size;
};

} // namespace platform
