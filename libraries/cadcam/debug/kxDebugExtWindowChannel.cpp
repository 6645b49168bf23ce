/*
 * Hands records one at a time from a sender to a window through two named blocks of shared memory,
 * one for the record and one for a flag. The window calls Create, which sets the flag to free;
 * Send waits for that, copies its record and sets the flag to waiting. Receive copies the record
 * out but leaves the flag alone, so free has to be written before the next record can come.
 */
#include "cadcam/debug/kxDebugExtWindowChannel.h"

#include "misc/errors/kxException.h"
#include "platform/SharedMemory.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstring>
#include <memory>
#include <thread>

namespace debugTools
{

namespace
{

using platform::SharedMemory;

struct Block
{
    const char* name;
    std::size_t size;
    const wchar_t* cannotCreate;
    const wchar_t* cannotOpen;
};

// 0x20000 is 131072 bytes, enough for the 120000 of a record.
constexpr Block dataBlock = {
    "kxDebugExtWindow", 0x20000,
    L"Could not create file mapping object. Be sure that you launch executable file as administrator.",
    L"Could not open file mapping object"};
constexpr Block flagBlock = {
    "kxDebugExtWindowFlag", 8,
    L"Could not create flag mapping object. Be sure that you launch executable file as administrator.",
    L"Could not open status mapping object"};

SharedMemory Checked(std::optional<SharedMemory> memory, const wchar_t* failure)
{
    if (!memory)
        throw misc::kxException(0, failure);
    return std::move(*memory);
}

SharedMemory Create(const Block& block)
{
    return Checked(SharedMemory::Create(block.name, block.size), block.cannotCreate);
}

SharedMemory Open(const Block& block)
{
    return Checked(SharedMemory::Open(block.name, block.size), block.cannotOpen);
}

// The mapping has to outlive the reference. Callers pass a temporary, which lasts until their full
// expression ends.
std::atomic_ref<std::uint32_t> GetFlag(const SharedMemory& memory)
{
    return std::atomic_ref<std::uint32_t>(*static_cast<std::uint32_t*>(memory.GetData()));
}

} // namespace

kxDebugExtWindowChannel::kxDebugExtWindowChannel() = default;
// Defined here, where SharedMemory is complete, as unique_ptr needs that to delete it. Close is
// not called.
kxDebugExtWindowChannel::~kxDebugExtWindowChannel() = default;

void kxDebugExtWindowChannel::Create()
{
    // The flag block comes second because senders look at it first: once it can be opened, the
    // data block exists.
    m_data = std::make_unique<SharedMemory>(debugTools::Create(dataBlock));
    m_flag = std::make_unique<SharedMemory>(debugTools::Create(flagBlock));
    WriteFlag(free);
}

void kxDebugExtWindowChannel::Close()
{
    if (!m_data && !m_flag)
        return;
    SharedMemory::Remove(flagBlock.name);
    SharedMemory::Remove(dataBlock.name);
    m_flag.reset();
    m_data.reset();
}

std::uint32_t kxDebugExtWindowChannel::ReadFlag()
{
    return GetFlag(Open(flagBlock)).load(std::memory_order_acquire);
}

void kxDebugExtWindowChannel::WriteFlag(std::uint32_t value)
{
    // Release pairs with the acquire in ReadFlag: whoever sees the new value also sees the record
    // written before it.
    GetFlag(Open(flagBlock)).store(value, std::memory_order_release);
}

void kxDebugExtWindowChannel::Read(kxDebugExtWindowRecord& record)
{
    std::memcpy(static_cast<void*>(&record), Open(dataBlock).GetData(), sizeof record);
}

void kxDebugExtWindowChannel::Write(const kxDebugExtWindowRecord& record)
{
    std::memcpy(Open(dataBlock).GetData(), static_cast<const void*>(&record), sizeof record);
    WriteFlag(waiting);
}

void Send(const kxDebugExtWindowRecord& record)
{
    // Each round opens the flag block again, so the wait ends with an exception once the window
    // has closed.
    while (kxDebugExtWindowChannel::ReadFlag() != kxDebugExtWindowChannel::free)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    kxDebugExtWindowChannel::Write(record);
}

void SendPoint(const cadcam::kxTPoint3d<float>& point)
{
    const auto record = std::make_unique<kxDebugExtWindowRecord>();
    record->entries[0] = point;
    record->count = 1;
    Send(*record);
}

void SendCommand(std::uint32_t command, std::uint32_t value)
{
    const auto record = std::make_unique<kxDebugExtWindowRecord>();
    record->kind = command;
    record->phase = kxDebugExtWindowRecord::Command;
    record->count = value;
    Send(*record);
}

void SendSeries(const std::vector<cadcam::kxTPoint3d<float>>& points, std::uint32_t kind)
{
    if (kind != 1 && kind != 2 && kind != 5 && kind != 6 && kind != 10)
        return;
    const auto record = std::make_unique<kxDebugExtWindowRecord>();
    record->kind = kind;
    record->phase = kxDebugExtWindowRecord::FirstChunk;
    // 25000 points go out as chunks of 9999, 9999 and 5002, followed by the closing record with
    // count 0. An empty series sends the closing record alone.
    for (std::size_t sent = 0; sent < points.size(); sent += record->count)
    {
        record->count = static_cast<std::uint32_t>(std::min(points.size() - sent, record->maximumCount));
        std::copy_n(points.begin() + static_cast<std::ptrdiff_t>(sent), record->count, record->entries.begin());
        Send(*record);
        record->phase = kxDebugExtWindowRecord::FurtherChunk;
    }
    record->phase = kxDebugExtWindowRecord::EndOfSeries;
    record->count = 0;
    Send(*record);
}

void Receive(kxDebugExtWindowRecord& record)
{
    kxDebugExtWindowChannel::Read(record);
    // A command carries its value in count, which may be greater than the number of entries.
    if (record.phase != kxDebugExtWindowRecord::Command)
        record.count = std::min<std::uint32_t>(record.count, record.maximumCount);
}

} // namespace debugTools
