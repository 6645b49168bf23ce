#pragma once

#include "misc/memory/kxAutoPointer.h"
#include "misc/streams/kxBinStream.h"
#include "misc/text/kxstring.h"

#include <istream>

namespace misc
{

/// Reads from a standard stream. A read that finds nothing more throws kxmiscException 10012.
class kxStdInputStream final : public kxBinInputStream
{
public:
    /// The stream stays the caller's and must outlive this one.
    explicit kxStdInputStream(std::istream& stream);
    /// Opens a file. Throws kxmiscException 3601 when that fails.
    explicit kxStdInputStream(const kxstring& path);
    static kxAutoPointer<kxStdInputStream> Create(const kxstring& path);

    std::uint64_t Read(void* buffer, std::uint64_t count) override;
    /// Leaves the stream at its end: seek before you read on.
    std::uint64_t GetSize() override;
    /// The offset counts from the start.
    void Seek(std::int64_t offset);

private:
    kxAutoPointer<std::istream> m_stream;
};

} // namespace misc
