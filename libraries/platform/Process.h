#pragma once

#include <memory>
#include <string>

/// The running program.
namespace platform
{

/// In the library's form.
std::wstring GetExecutablePath();
/// Quick enough to look for a fork before every use of what a fork spoils.
int GetProcessId();
unsigned int GetThreadId();

/// An object that a fork spoils, because it has threads, or locks that other threads hold. The child leaves what it
/// inherits alone and gets one of its own.
template <class T>
class OfThisProcess
{
public:
    OfThisProcess() = default;
    ~OfThisProcess() { Forget(); }
    OfThisProcess(const OfThisProcess&) = delete;
    OfThisProcess& operator=(const OfThisProcess&) = delete;

    /// Made at the first call.
    T& Get()
    {
        Forget();
        if (!m_object)
            m_object = std::make_unique<T>();
        m_process = GetProcessId();
        return *m_object;
    }

private:
    void Forget()
    {
        if (m_process != GetProcessId())
            static_cast<void>(m_object.release());
    }

    std::unique_ptr<T> m_object;
    int m_process = 0;
};

} // namespace platform
