#pragma once

#include "platform/view/Window.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <future>
#include <stdexcept>
#include <string>

/// Mesa's driver keeps memory that nothing points to.
extern "C" [[gnu::used, gnu::visibility("default")]] inline const char* __lsan_default_suppressions()
{
    return "leak:swrast_dri.so\nleak:libGLX_mesa.so\nleak:libfontconfig.so\n";
}

/// An X server in memory, to which DISPLAY leads from now on. It ends with the thread that has started it.
class VirtualDisplay
{
public:
    explicit VirtualDisplay(int depth = 24)
    {
        int number[2];
        if (pipe(number) != 0)
            throw std::runtime_error("No pipe to Xvfb");
        const std::string descriptor = std::to_string(number[1]), screen = "1920x1080x" + std::to_string(depth);
        m_server = fork();
        if (m_server == 0)
        {
            prctl(PR_SET_PDEATHSIG, SIGTERM);
            const int nowhere = open("/dev/null", O_WRONLY);
            dup2(nowhere, STDOUT_FILENO);
            dup2(nowhere, STDERR_FILENO);
            // Keys don't repeat (-r), however long a busy machine takes to release them.
            execlp("Xvfb", "Xvfb", "-displayfd", descriptor.c_str(), "-screen", "0", screen.c_str(), "-dpi", "96",
                   "-noreset", "-r", "-nolisten", "tcp", nullptr);
            _exit(EXIT_FAILURE);
        }
        close(number[1]);
        std::string name = ":";
        for (char digit = 0; read(number[0], &digit, 1) == 1 && digit != '\n';)
            name += digit;
        close(number[0]);
        if (name == ":")
            throw std::runtime_error("Xvfb doesn't start");
        setenv("DISPLAY", name.c_str(), 1);
        // Tests run side by side.
        setenv("LP_NUM_THREADS", "2", 0);
    }

    /// Under the feet of its clients.
    void Stop()
    {
        // The server of another test may get its number.
        unsetenv("DISPLAY");
        kill(m_server, SIGTERM);
        waitpid(m_server, nullptr, 0);
    }

private:
    pid_t m_server;
};

/// The one display of a test program. Call it on the main thread, before the first window.
inline void UseVirtualDisplay()
{
    static const VirtualDisplay display;
}

/// Serves the windows while a command such as xdotool runs, and then what it has caused. Tells
/// whether it has succeeded.
inline bool RunWhileServingWindows(const std::string& command)
{
    // The command must find the windows shown and named, and then the focus that they have taken on that.
    platform::ProcessEvents();
    platform::ProcessEvents();
    auto status = std::async(std::launch::async, [&] { return std::system(command.c_str()); });
    while (status.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
        platform::ProcessEvents(std::chrono::milliseconds(2));
    platform::ProcessEvents();
    return status.get() == 0;
}
