#include "misc/streams/kxStdOutputStream.h"

#include "misc/errors/kxmiscException.h"
#include "misc/files/kxOFStream.h"
#include "platform/Paths.h"

#include <algorithm>
#include <array>
#include <fstream>

namespace misc
{

namespace
{

constexpr std::uint32_t endOfOutput = 2149;

void Put(std::ostream& stream, const std::uint8_t* bytes, std::uint64_t count)
{
    stream.write(reinterpret_cast<const char*>(bytes), static_cast<std::streamsize>(count));
}

void Put(std::wostream& stream, const std::uint8_t* bytes, std::uint64_t count)
{
    std::array<wchar_t, 1024> wide;
    while (count > 0 && stream.good())
    {
        const std::uint64_t part = std::min<std::uint64_t>(count, wide.size());
        std::copy_n(bytes, part, wide.begin());
        stream.write(wide.data(), static_cast<std::streamsize>(part));
        bytes += part;
        count -= part;
    }
}

template <class Char>
std::basic_ostream<Char>* OpenFile(const kxstring& path)
{
    if constexpr (std::is_same_v<Char, char>)
        return new std::ofstream(platform::ToNativePath(path), std::ios::binary);
    else
        return new kxOFStream(path, std::ios::binary);
}

} // namespace

template <class Char>
kxTStdOutputStream<Char>::kxTStdOutputStream(std::basic_ostream<Char>& stream) : m_stream(&stream)
{
    m_stream.ReleaseOwnership();
}

template <class Char>
kxTStdOutputStream<Char>::kxTStdOutputStream(const kxstring& path) : m_stream(OpenFile<Char>(path))
{
}

template <class Char>
kxTStdOutputStream<Char>::kxTStdOutputStream(const kxFileName& name) : kxTStdOutputStream(name.GetFullPath())
{
}

/// Whatever the standard stream does to tell of a failure ends in the one documented error.
template <class Char>
template <class Action>
void kxTStdOutputStream<Char>::Checked(Action action)
{
    try
    {
        action(*m_stream);
    }
    catch (const kxException&)
    {
        throw;
    }
    catch (...)
    {
        throw kxmiscException(endOfOutput);
    }
    if (!m_stream->good())
        throw kxmiscException(endOfOutput);
}

template <class Char>
void kxTStdOutputStream<Char>::Write(const void* data, std::uint64_t count)
{
    Checked([=](auto& stream) { Put(stream, static_cast<const std::uint8_t*>(data), count); });
}

template <class Char>
void kxTStdOutputStream<Char>::Flush()
{
    Checked([](auto& stream) { stream.flush(); });
}

template <class Char>
std::uint64_t kxTStdOutputStream<Char>::GetSize()
{
    const std::streamoff position = m_stream->rdbuf()->pubseekoff(0, std::ios::end, std::ios::out);
    if (position < 0)
        throw kxmiscException(endOfOutput);
    return static_cast<std::uint64_t>(position);
}

template class kxTStdOutputStream<char>;
template class kxTStdOutputStream<wchar_t>;

} // namespace misc
