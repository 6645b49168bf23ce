#pragma once

#include <string>

/// The running program.
namespace platform
{

/// In the library's form.
std::wstring GetExecutablePath();
int GetProcessId();
unsigned int GetThreadId();

} // namespace platform
