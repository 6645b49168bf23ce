#pragma once

#include "cadcam/serialize/types/kxBICadcamTypes.h"
#include "cadcam/serialize/types/kxBOCadcamTypes.h"
#include "kxOrvexCollisionChecker/session/LogFiles.h"
#include "misc/streams/kxMemoryIOStream.h"
#include "platform/Files.h"
#include "platform/LargeMemory.h"

/// The two ends of a session log, each with the writers or readers of its values. Both begin with the format version
/// and the two flags.
namespace session
{

/// A log that is being written. Bytes gather in memory, and only whole records go to the file. Once that has failed,
/// with kxmiscException 2149, every later record does. A process forked from this one writes nothing.
class LogOutput final : public misc::kxBinOutputStream
{
public:
    /// Replaces the file, and keeps others out of it.
    explicit LogOutput(const LogFile& file);

    void Write(const void* data, std::uint64_t count) override;
    /// Drops what was written since the last EndRecord, which is a record whose writer has thrown.
    void BeginRecord();
    void EndRecord();
    void Flush() override;

    misc::kxBOBasicTypes basic{*this, false};
    cadcam::kxBOCadcamTypes types{*this, false};

private:
    platform::File m_file; ///< closed after a failure
    platform::LargeVector<char> m_waiting;
    std::size_t m_wholeRecords = 0; ///< bytes of m_waiting
};

/// A log in memory, with the position up to which it has been read.
class LogInput
{
    platform::LargeBuffer m_bytes;

public:
    /// kxmiscException 2018 when the bytes end too early, misc::kxException 2335 for a version that can't be read.
    explicit LogInput(platform::LargeBuffer bytes);

    misc::kxMemoryIOStream stream;
    const std::uint32_t version;
    misc::kxBIBasicTypes basic;
    cadcam::kxBICadcamTypes2 types;
};

} // namespace session
