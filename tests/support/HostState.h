#pragma once

#include <clocale>
#include <csignal>
#include <string>
#include <vector>

/// What belongs to the host's process, so that the library has to leave it as it is.
struct HostState
{
    HostState()
    {
        sigset_t mask;
        pthread_sigmask(SIG_BLOCK, nullptr, &mask);
        struct sigaction action = {};
        for (int signal = 1; signal <= SIGSYS && sigaction(signal, nullptr, &action) == 0; ++signal)
            signals.emplace_back(action.sa_handler, sigismember(&mask, signal) == 1);
    }

    bool operator==(const HostState&) const = default;

    std::string locale = std::setlocale(LC_ALL, nullptr);
    /// The handler of each, and whether it is blocked.
    std::vector<std::pair<void (*)(int), bool>> signals;
};
