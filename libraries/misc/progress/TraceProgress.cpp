/*
 * Writes three lines on an operation's state to the log, through the logger's static settings,
 * which it changes and doesn't set back.
 */
#include "misc/progress/TraceProgress.h"

#include "misc/files/kxFileName.h"
#include "misc/logging/kxLogger.h"
#include "misc/text/NumberText.h"

namespace interact
{

void TraceProgress(const OperationInfo& info, const ProgressValues& values, const misc::kxstring& name,
                   const misc::kxstring& filePath)
{
    using misc::kxLogger;
    using misc::ToString;
    // Returning before the logger is touched leaves its file and level as they were.
    if (name.empty())
        return;
    kxLogger::SetLogFileName(misc::kxFileName(filePath).GetFullPath());
    kxLogger::SetLevel(0);
    const misc::kxstring lines[] = {
        L"Operation: " + ToString(info.operation),
        L"Object type " + ToString(info.objectType) + L": " + ToString(values.currentObject) + L" of " +
            ToString(info.objectCount),
        L"Progress value: " + ToString(values.progress) + L" Overall progress: " + ToString(values.overall),
    };
    for (const misc::kxstring& line : lines)
        kxLogger::Write(line, {}, kxLogger::noLineNumber, kxLogger::libraryLevel);
}

} // namespace interact
