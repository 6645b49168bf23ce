#pragma once

#include "misc/text/kxstring.h"

#include <cstdint>

namespace misc
{

/// Writes one bare line for each value.
class kxLogStream
{
public:
    kxLogStream& operator<<(const kxstring& text);
    kxLogStream& operator<<(double value);
    kxLogStream& operator<<(std::uint64_t value);
};

/// The process's log: one file, in the temporary folder unless told otherwise. It is open only
/// while a line is appended. A line that can't be written is lost.
class kxLogger
{
public:
    static constexpr std::uint32_t noLineNumber = 0xFFFFFFFF;
    /// Of everything that the library itself writes.
    static constexpr std::int32_t libraryLevel = 10;

    /// Levels 0, 1 and 2 are marked as debug, warning and error, all others as unknown. Throws
    /// kxmiscException 2576 when the time can't be written.
    static void Write(const kxstring& message, const kxstring& location, std::uint32_t line, std::int32_t level);

    /// Without a file name nothing is logged.
    static void SetLogFileName(const kxstring& path);
    static kxstring GetLogFileName();
    /// kxlog- and the time, in the temporary folder.
    static kxstring MakeDefaultLogFileName();

    /// Lines below this level are dropped.
    static void SetLevel(std::int32_t level);
    static bool IsEnabled();
    /// What a line shows beside its message.
    static void SetOptions(bool timeStamp, bool location, bool levelText);

    /// From here on all lines, not only those of the stream, consist of their message alone.
    static kxLogStream& GetStream();
};

} // namespace misc
