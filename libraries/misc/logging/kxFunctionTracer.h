#pragma once

#include "misc/text/kxstring.h"

#include <cstdint>

namespace misc
{

/// How often each traced function was entered.
class kxFunctionCallCounter
{
public:
    static std::uint64_t GetCount(const kxstring& function);
    /// Returns the count before.
    static std::uint64_t Increment(const kxstring& function);
};

/// Logs when a function is entered and left. The first call has the number 0.
class kxFunctionTracer
{
public:
    explicit kxFunctionTracer(const kxstring& function);
    ~kxFunctionTracer();
    kxFunctionTracer(const kxFunctionTracer&) = delete;
    kxFunctionTracer& operator=(const kxFunctionTracer&) = delete;

private:
    void Write(const wchar_t* arrow, const wchar_t* ending) const;

    kxstring m_function;
    std::uint64_t m_call;
    int m_exceptionsBefore;
};

} // namespace misc
