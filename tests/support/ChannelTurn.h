#pragma once

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <string>

/// A user has one channel to the debug window, and tests run side by side: who holds this has it alone.
class ChannelTurn
{
public:
    ChannelTurn() { flock(m_file, LOCK_EX); }
    ~ChannelTurn() { close(m_file); }
    ChannelTurn(const ChannelTurn&) = delete;
    ChannelTurn& operator=(const ChannelTurn&) = delete;

private:
    int m_file =
        open(("/tmp/kx-channel-tests-" + std::to_string(getuid())).c_str(), O_RDONLY | O_CREAT | O_CLOEXEC, 0600);
};
