#pragma once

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
