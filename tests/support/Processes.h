#pragma once

#include <gtest/gtest.h>

#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>

namespace support
{

/// A process that runs the action and ends with 0 when no expectation failed in it.
template <class Action>
pid_t Fork(Action action)
{
    std::fflush(nullptr);
    const pid_t child = fork();
    if (child != 0)
        return child;
    try
    {
        action();
    }
    catch (...)
    {
        ADD_FAILURE() << "exception in a child process";
    }
    std::fflush(nullptr);
    _exit(testing::Test::HasFailure() ? 1 : 0);
}

inline int WaitFor(pid_t child)
{
    int status = 0;
    waitpid(child, &status, 0);
    return status;
}

/// An empty home of its own for the settings of a test.
class SettingsFolder
{
public:
    SettingsFolder()
    {
        char path[] = "/tmp/settings-XXXXXX";
        m_path = mkdtemp(path);
        setenv("XDG_CONFIG_HOME", path, 1);
    }
    ~SettingsFolder() { std::filesystem::remove_all(m_path); }

    std::filesystem::path GetFile() const { return m_path / "kx" / "settings"; }

private:
    std::filesystem::path m_path;
};

} // namespace support
