#pragma once

#include "cadcam/geometry/algebra/kxTPoint3d.h"

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

namespace platform
{
class SharedMemory;
}

/// Carries points and commands from any process of the user to a debug window that listens. One
/// record lies in shared memory at a time; a flag tells whether the window has taken it. One sender
/// is meant to be active at a time.
namespace debugTools
{

/// Lies in the shared memory exactly as here.
struct kxDebugExtWindowRecord
{
    enum Phase : std::uint32_t
    {
        SinglePoint = 0,
        FirstChunk = 1,
        FurtherChunk = 2,
        EndOfSeries = 3,
        Command = 4
    };
    static constexpr std::size_t maximumCount = 9999;

    std::array<cadcam::kxTPoint3d<float>, maximumCount> entries;
    std::uint32_t kind = 0; ///< of the series; the number of a command
    std::uint32_t phase = SinglePoint;
    std::uint32_t count = 0; ///< of valid entries; the value of a command
};
static_assert(sizeof(kxDebugExtWindowRecord) == 120000);

/// Failures are kxExceptions that tell which block is missing.
class kxDebugExtWindowChannel
{
public:
    static constexpr std::uint32_t free = 1;    ///< the flag when the window has taken the last record
    static constexpr std::uint32_t waiting = 2; ///< the flag when a record waits for the window

    kxDebugExtWindowChannel();
    ~kxDebugExtWindowChannel();

    /// For the window. Opens the blocks of another window that listens already.
    void Create();
    /// Senders fail from now on instead of waiting for nobody.
    void Close();

    static std::uint32_t ReadFlag();
    static void WriteFlag(std::uint32_t value);
    static void Read(kxDebugExtWindowRecord& record);
    /// Also sets the flag.
    static void Write(const kxDebugExtWindowRecord& record);

private:
    std::unique_ptr<platform::SharedMemory> m_data;
    std::unique_ptr<platform::SharedMemory> m_flag;
};

/// All of these wait until the window has taken the record before. Without a window they throw
/// "Could not open status mapping object".
void Send(const kxDebugExtWindowRecord& record);
void SendPoint(const cadcam::kxTPoint3d<float>& point);
void SendCommand(std::uint32_t command, std::uint32_t value);
/// Sends nothing for a kind that the window doesn't know: 1, 2, 5 and 6 are lines, 10 is a mesh.
void SendSeries(const std::vector<cadcam::kxTPoint3d<float>>& points, std::uint32_t kind);
/// The record that waits. Its count never exceeds the entries, whatever the sender wrote.
void Receive(kxDebugExtWindowRecord& record);

} // namespace debugTools
