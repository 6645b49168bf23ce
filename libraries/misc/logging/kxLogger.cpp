/*
 * Builds text lines and appends them to one file, under settings that all threads share. The lock
 * of these settings isn't recursive, so code that holds it must not call another function that
 * takes it. Write filters by level, joins the enabled parts and opens the file anew, and the
 * stream passes its values on to Write.
 */
#include "misc/logging/kxLogger.h"

#include "misc/errors/kxmiscException.h"
#include "misc/files/kxFileSystem.h"
#include "misc/files/kxOFStream.h"
#include "misc/text/NumberText.h"

#include <ctime>
#include <mutex>

namespace misc
{

namespace
{

// Runs while GetLog initialises its static, so nothing called from here may use the log: entering
// that initialisation again is undefined. A kxException gives an empty path, which Write takes as
// logging switched off.
kxstring FindDefaultLogFileName()
{
    try
    {
        return kxLogger::MakeDefaultLogFileName();
    }
    catch (const kxException&)
    {
        return {};
    }
}

struct Log
{
    std::mutex lock;
    kxstring path = FindDefaultLogFileName();
    std::int32_t level = 0;
    bool hasTimeStamp = true;
    bool hasLocation = true;
    bool hasLevelText = true;
};

/// Never destroyed: destructors may still log when the process ends.
Log& GetLog()
{
    static Log& log = *new Log;
    return log;
}

const wchar_t* GetLevelText(std::int32_t level)
{
    constexpr const wchar_t* texts[] = {L"Debug  :", L"Warning:", L"Error  :"};
    return level >= 0 && level <= 2 ? texts[level] : L"Unknown:";
}

std::tm GetLocalTime()
{
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    if (!localtime_r(&now, &local))
        throw kxmiscException(2576);
    return local;
}

kxstring GetTimeText()
{
    const std::tm local = GetLocalTime();
    char text[26];
    if (!asctime_r(&local, text))
        throw kxmiscException(2576);
    // asctime_r writes 24 characters, a line break and the terminator, hence the 26 above; the
    // break is cut off here.
    return kxstring(std::string(text, 24));
}

void AppendToFile(const kxstring& path, const kxstring& line)
{
    kxOFStream file(path, std::ios::out | std::ios::app, kxTextEncoding::UTF16LE);
    file << line;
}

} // namespace

void kxLogger::Write(const kxstring& message, const kxstring& location, std::uint32_t line, std::int32_t level)
{
    Log& log = GetLog();
    const std::lock_guard guard(log.lock);
    if (level < log.level || log.path.empty())
        return;

    kxstring text;
    if (log.hasLevelText)
        text += GetLevelText(level);
    if (log.hasTimeStamp)
        text += GetTimeText() + L": ";
    text += message;
    if (log.hasLocation && !location.empty())
    {
        text += L", location: " + location;
        if (line != noLineNumber)
            text += L":" + ToString(line);
    }
    text += L'\n';
    AppendToFile(log.path, text);
}

void kxLogger::SetLogFileName(const kxstring& path)
{
    Log& log = GetLog();
    const std::lock_guard guard(log.lock);
    log.path = path;
}

kxstring kxLogger::GetLogFileName()
{
    Log& log = GetLog();
    const std::lock_guard guard(log.lock);
    return log.path;
}

kxstring kxLogger::MakeDefaultLogFileName()
{
    const std::tm time = GetLocalTime();
    kxstring name = kxFileSystem::GetTempFolder() + L"kxlog";
    // The month counts from 0 and the year from 1900. Numbers aren't padded: five past nine gives
    // kxlog-9-5, then the seconds and the date.
    for (const int number :
         {time.tm_hour, time.tm_min, time.tm_sec, time.tm_mday, time.tm_mon + 1, time.tm_year + 1900})
        name += L"-" + ToString(number);
    return name + L".txt";
}

void kxLogger::SetLevel(std::int32_t level)
{
    Log& log = GetLog();
    const std::lock_guard guard(log.lock);
    log.level = level;
}

bool kxLogger::IsEnabled()
{
    Log& log = GetLog();
    const std::lock_guard guard(log.lock);
    return log.level != libraryLevel;
}

void kxLogger::SetOptions(bool timeStamp, bool location, bool levelText)
{
    Log& log = GetLog();
    const std::lock_guard guard(log.lock);
    log.hasTimeStamp = timeStamp;
    log.hasLocation = location;
    log.hasLevelText = levelText;
}

kxLogStream& kxLogger::GetStream()
{
    static kxLogStream stream;
    if (!GetLogFileName().empty())
    {
        // Each call applies this again and so undoes an earlier SetLevel or SetOptions; using a
        // kept reference doesn't.
        SetLevel(0);
        SetOptions(false, false, false);
    }
    return stream;
}

kxLogStream& kxLogStream::operator<<(const kxstring& text)
{
    kxLogger::Write(text, {}, kxLogger::noLineNumber, kxLogger::libraryLevel);
    return *this;
}

kxLogStream& kxLogStream::operator<<(double value)
{
    return *this << ToString(value);
}

kxLogStream& kxLogStream::operator<<(std::uint64_t value)
{
    return *this << ToString(value);
}

} // namespace misc
