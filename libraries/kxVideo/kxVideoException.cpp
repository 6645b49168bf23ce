/*
 * Turns the exception being handled into a kxVideoException, and puts failures that nobody can
 * catch into the log and the debug output.
 */
#include "kxVideo/kxVideoException.h"

#include "misc/logging/kxLogger.h"
#include "platform/Messages.h"

namespace kxVideo
{

kxVideoException DescribeCurrentException()
{
    try
    {
        // Needs an exception in handling: outside a catch block, a bare throw ends the program
        // through std::terminate.
        throw;
    }
    catch (const misc::kxException& error)
    {
        return kxVideoException(error);
    }
    catch (const std::exception& error)
    {
        return {0, error.what()};
    }
    catch (...)
    {
        return {0, L"Unknown exception"};
    }
}

void LogFailure(const misc::kxstring& what, const misc::kxException& error)
{
    const misc::kxstring line = what + L": " + error.GetFullMessage();
    misc::kxLogger::Write(line, L"kxVideo", misc::kxLogger::noLineNumber, misc::kxLogger::libraryLevel);
    platform::WriteDebugOutput(line + L"\n");
}

} // namespace kxVideo
