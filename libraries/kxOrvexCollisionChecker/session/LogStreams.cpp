/*
 * Carries the bytes of a session log to its file and back. The output gathers them in memory and
 * hands complete records to the file in blocks; BeginRecord and EndRecord bracket each record, so
 * that a half-written one can be dropped. Its constructor has already written the version and
 * flags by then. The input runs over bytes in memory and takes those same leading values while its
 * members are being built, because the reader of the later values depends on them.
 */
#include "kxOrvexCollisionChecker/session/LogStreams.h"

#include "cadcam/serialize/BasicValues.h"
#include "misc/errors/kxmiscException.h"

#include <cerrno>

namespace session
{

namespace
{

constexpr std::uint32_t endOfOutput = 2149;
/// As much as a host that is killed can lose: some 150 moves.
constexpr std::size_t blockSize = 1 << 14;
/// A workpiece that is registered again and again finds its room, and a larger mesh leaves none behind.
constexpr std::size_t mostIdleRoom = 1 << 20;

std::uint32_t AttachAndReadVersion(misc::kxMemoryIOStream& stream, const platform::LargeBuffer& bytes)
{
    if (bytes.GetSize() > 0)
        stream.AttachMemory(bytes.GetData(), bytes.GetSize());
    misc::kxBIBasicTypes in(stream, false, true, true);
    return cadcam::ReadValue<std::uint32_t>(in);
}

misc::kxBIBasicTypes ReadFlags(misc::kxMemoryIOStream& stream)
{
    misc::kxBIBasicTypes in(stream, false, true, true);
    cadcam::ReadFields(in, in.wideCharacters, in.longSizes);
    return in;
}

} // namespace

LogOutput::LogOutput(const LogFile& file)
{
    const auto open = [&](const misc::kxstring& path)
    { return m_file.Open(path, {.write = true, .create = true, .truncate = true}, platform::File::Others::StayOut); };
    bool isOpen = open(file.path);
    // Only a file held by someone else leads on to the next number. Any other error, such as a
    // folder without write access, would meet every neighbour alike and the loop would not end.
    for (int number = 2; !isOpen && file.hasNeighbours && errno == EWOULDBLOCK; ++number)
        isOpen = open(file.GetNeighbour(number));
    if (!isOpen)
    {
        // Taken first, since building the exception and its message may change errno.
        const bool isInUse = errno == EWOULDBLOCK;
        kxmiscException refusal(endOfOutput);
        refusal.SetMessage(L"The session log " + file.path + (isInUse ? L" is in use." : L" can't be written."));
        throw refusal;
    }
    const bool wideCharacters = true, longSizes = true;
    cadcam::WriteFields(basic, cadcam::newestBinaryVersion, wideCharacters, longSizes);
    // Makes the version and flags a whole record, or the first BeginRecord would cut them off.
    EndRecord();
}

void LogOutput::Write(const void* data, std::uint64_t count)
{
    const auto* const bytes = static_cast<const char*>(data);
    m_waiting.insert(m_waiting.end(), bytes, bytes + count);
}

void LogOutput::BeginRecord()
{
    m_waiting.resize(m_wholeRecords);
    types.EndRecord(false);
}

void LogOutput::EndRecord()
{
    types.EndRecord(true);
    m_wholeRecords = m_waiting.size();
    // A closed file leads to Flush at any size, which is how each record after a failure throws
    // again.
    if (m_wholeRecords >= blockSize || !m_file.IsOpen())
        Flush();
}

void LogOutput::Flush()
{
    // In a forked process the records count as written: they are discarded below without an
    // exception, and the parent's file stays untouched.
    const bool isInherited = m_file.IsOpen() && !m_file.IsOwn();
    const bool isWritten = isInherited || (m_file.IsOpen() && m_file.Write(m_waiting.data(), m_wholeRecords));
    // Bytes of a record still in progress move to the front and stay. The count returns to zero
    // even when writing has failed.
    m_waiting.erase(m_waiting.begin(), m_waiting.begin() + std::exchange(m_wholeRecords, 0));
    if (m_waiting.capacity() > mostIdleRoom)
        m_waiting.shrink_to_fit();
    if (isWritten)
        return;
    m_file.Close();
    throw kxmiscException(endOfOutput);
}

// Members are built in the order of their declaration, not of this list: bytes, stream, version,
// flags, then the reader that needs them all. Moving a declaration would read the values out of
// order or from a stream that doesn't exist yet.
LogInput::LogInput(platform::LargeBuffer bytes)
    : m_bytes(std::move(bytes)), version(AttachAndReadVersion(stream, m_bytes)), basic(ReadFlags(stream)),
      types(stream, version, false, nullptr, basic.wideCharacters, basic.longSizes)
{
}

} // namespace session
