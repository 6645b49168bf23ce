#pragma once

#include "misc/files/kxFileName.h"
#include "misc/memory/kxAutoPointer.h"
#include "misc/streams/kxBinStream.h"

#include <ostream>

namespace misc
{

/// Writes to a standard stream, a character a byte. One that fails throws kxmiscException 2149.
template <class Char>
class kxTStdOutputStream final : public kxBinOutputStream
{
public:
    /// The stream stays the caller's and must outlive this one.
    explicit kxTStdOutputStream(std::basic_ostream<Char>& stream);
    /// Replaces the file. One that can't be opened shows at the first write.
    explicit kxTStdOutputStream(const kxstring& path);
    explicit kxTStdOutputStream(const kxFileName& name);

    void Write(const void* data, std::uint64_t count) override;
    void Flush() override;
    /// Leaves the stream at its end.
    std::uint64_t GetSize() override;

private:
    template <class Action>
    void Checked(Action action);

    kxAutoPointer<std::basic_ostream<Char>> m_stream;
};

using kxStdBinaryStream = kxTStdOutputStream<char>;
using kxStdOutputStream = kxTStdOutputStream<wchar_t>;

extern template class kxTStdOutputStream<char>;
extern template class kxTStdOutputStream<wchar_t>;

} // namespace misc
