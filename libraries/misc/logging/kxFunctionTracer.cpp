/*
 * Logs a line on entry to a scope and another on exit, both with the same call number. The
 * constructor takes that number from a process-wide, locked map of counts by name and keeps it for
 * the destructor, so that nested or parallel calls can be paired.
 */
#include "misc/logging/kxFunctionTracer.h"

#include "misc/errors/kxException.h"
#include "misc/logging/kxLogger.h"
#include "misc/text/NumberText.h"

#include <exception>
#include <map>
#include <mutex>

namespace misc
{

namespace
{

struct Counts
{
    std::mutex lock;
    std::map<kxstring, std::uint64_t> calls;
};

/// Never destroyed, like the log.
Counts& GetCounts()
{
    static Counts& counts = *new Counts;
    return counts;
}

} // namespace

std::uint64_t kxFunctionCallCounter::GetCount(const kxstring& function)
{
    Counts& counts = GetCounts();
    const std::lock_guard guard(counts.lock);
    // Unlike operator[], find adds no entry for a name that was never counted.
    const auto found = counts.calls.find(function);
    return found == counts.calls.end() ? 0 : found->second;
}

std::uint64_t kxFunctionCallCounter::Increment(const kxstring& function)
{
    Counts& counts = GetCounts();
    const std::lock_guard guard(counts.lock);
    return counts.calls[function]++;
}

kxFunctionTracer::kxFunctionTracer(const kxstring& function)
    : m_function(function), m_call(kxFunctionCallCounter::Increment(function)),
      m_exceptionsBefore(std::uncaught_exceptions())
{
    Write(L"-> [", L"");
}

kxFunctionTracer::~kxFunctionTracer()
{
    try
    {
        // Compared with the count at entry, not with 0: a tracer made while another exception
        // unwinds the stack would otherwise report it as its own.
        Write(L"<- [", std::uncaught_exceptions() > m_exceptionsBefore ? L" [exception]" : L"");
    }
    catch (...)
    {
        // The line is lost, as when its file can't be written.
    }
}

void kxFunctionTracer::Write(const wchar_t* arrow, const wchar_t* ending) const
{
    kxLogger::Write(arrow + ToString(m_call) + L"] " + m_function + ending, {}, kxLogger::noLineNumber,
                    kxLogger::libraryLevel);
}

} // namespace misc
