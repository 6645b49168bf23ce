#include "standins/siappdll/StandInDriver.h"

#include <cstring>

using namespace misc;
using Report = StandInDriver::Report;

StandInDriver standInDriver;

extern "C"
{
    std::int32_t SpwErrorVal = 0;
}

int NoteCall(const char* name)
{
    ++SpwErrorVal;
    if (standInDriver.onCall)
        standInDriver.onCall(name);
    return StandInDriver::idleResult;
}

static const Report* Unpack(const void* bytes)
{
    const Report* report = nullptr;
    std::memcpy(&report, bytes, sizeof report);
    return report;
}

extern "C" void* SiOpen(const char*, int, const void*, int, const spaceMouse::OpenData*)
{
    NoteCall("SiOpen");
    return standInDriver.isPluggedIn ? &standInDriver : nullptr;
}

extern "C" void SiGetEventWinInit(spaceMouse::EventData* data, std::uint32_t message, std::uint64_t, std::int64_t l)
{
    const std::int64_t report = message == StandInDriver::reportMessage ? l : 0;
    std::memcpy(data->bytes.data(), &report, sizeof report);
}

/// Answers 1 to a message of another kind, to show that it was asked.
extern "C" int SiGetEvent(void*, int, const spaceMouse::EventData* data, void* event)
{
    NoteCall("SiGetEvent");
    const Report* report = Unpack(data->bytes.data());
    if (!report)
        return 1;
    // By the offsets of a real driver: the type, and from byte 20 on the six values.
    auto* bytes = static_cast<unsigned char*>(event);
    std::memcpy(bytes, &report->type, 4);
    std::memcpy(bytes + 4, &report, sizeof report);
    std::memcpy(bytes + 20, &report->translation, 12);
    std::memcpy(bytes + 32, &report->rotation, 12);
    return 5;
}

extern "C" int SiButtonPressed(unsigned char* event)
{
    return Unpack(event + 4)->pressed;
}

extern "C" int SiButtonReleased(unsigned char* event)
{
    return Unpack(event + 4)->released;
}
