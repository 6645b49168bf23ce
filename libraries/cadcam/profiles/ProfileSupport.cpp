#include "cadcam/profiles/ProfileSupport.h"

#include "platform/Messages.h"

namespace cadcam::profiles
{
namespace
{

constexpr int deepestRecursion = 6;
thread_local int recursionDepth = 0;

} // namespace

void Warn(const std::wstring& function, const std::wstring& warning)
{
    platform::WriteDebugOutput(L"cadcam::" + function + L":\tWarning: " + warning + L" !!\n");
}

RecursionGuard::RecursionGuard()
{
    ++recursionDepth;
}

RecursionGuard::~RecursionGuard()
{
    --recursionDepth;
}

bool RecursionGuard::IsTooDeep() const
{
    return recursionDepth > deepestRecursion;
}

} // namespace cadcam::profiles
