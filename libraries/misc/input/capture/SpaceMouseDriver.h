#pragma once

#include "platform/view/Window.h"

#include <array>
#include <cstdint>
#include <tuple>
#include <type_traits>

/// The driver of the 3D mouse, a library "siappdll" that most machines lack. Each of its functions
/// has a stub here, which is called like the function: it loads and initialises the driver if need
/// be, checks the arguments and passes them on. While the library or any of its entry points is
/// missing, every call tries again and returns a fixed result. Nothing throws.
namespace misc::spaceMouse
{

/// Results.
inline constexpr int badArgument = 4;
inline constexpr int isEvent = 5;
inline constexpr int unavailable = 16;
inline constexpr int noButton = -1;

inline constexpr int anyDevice = -1;
inline constexpr int eventMode = 1;
inline constexpr std::uint32_t allControls = 0xFFFFFFFF;

using Device = void*;
using Axes = std::array<std::int32_t, 3>;

/// The driver fills these two for its own use.
struct alignas(8) OpenData
{
    std::array<unsigned char, 1024> bytes{};
};
struct alignas(8) EventData
{
    std::array<unsigned char, 64> bytes{};
};

struct alignas(8) Event
{
    enum class Type : std::int32_t
    {
        Button = 1,
        Motion = 2,
        Zero = 4 ///< the cap is back at rest
    };

    Type type{};
    std::array<std::uint32_t, 4> driversHead{};
    Axes translation{};
    Axes rotation{};
    std::array<unsigned char, 8192> driversTail{};
};

/// The driver's error variable after the last call.
int GetLastDriverError();

/// Only loads and initialises the driver: 0, or unavailable.
int SiConnect(int first, ...);

/// Checks of the argument at a position, counted from 1.
template <int position>
struct Given
{
    static bool Holds(const auto& arguments) { return std::get<position - 1>(arguments); }
};
template <int position, std::int64_t least, std::int64_t most = INT32_MAX>
struct Within
{
    static bool Holds(const auto& arguments)
    {
        const std::int64_t value = std::get<position - 1>(arguments);
        return value >= least && value <= most;
    }
};
/// A buffer, and after it a pointer to its size.
template <int position>
struct Buffer
{
    static bool Holds(const auto& arguments)
    {
        const std::uint32_t* size = std::get<position>(arguments);
        return Given<position>::Holds(arguments) && size && *size != 0;
    }
};

// The entry points in the order of their resolution: name, result without a driver, type, checks.
// clang-format off
#define KX_SPACE_MOUSE_SCALE(F, axis) \
    F(SiSyncGetScale##axis, unavailable, int(Device, float*), Given<2>) \
    F(SiSyncSetScale##axis, unavailable, int(Device, float))
#define KX_SPACE_MOUSE_FUNCTIONS(F) \
    F(SiBeep, unavailable, int(Device, const char*)) \
    F(SiInitialize, unavailable, int()) \
    F(SiTerminate, 0, void()) \
    F(SiGetNumDevices, -1, int()) \
    F(SiGetDeviceID, -1, int(Device)) \
    F(SiDeviceIndex, -1, int(int)) \
    F(SiDispatch, 0, int(Device, EventData*, Event*, void*)) \
    F(SiOpenWinInit, 0, void(OpenData*, platform::Window*)) \
    F(SiOpen, 0, Device(const char*, int, const void*, int, const OpenData*)) \
    F(SiClose, unavailable, int(Device)) \
    F(SiGetEventWinInit, 0, void(EventData*, std::uint32_t, std::uint64_t, std::int64_t)) \
    F(SiIsSpaceWareEvent, 0, int(const EventData*, Device)) \
    F(SiGetEvent, unavailable, int(Device, int, const EventData*, Event*)) \
    F(SiPeekEvent, unavailable, int(Device, int, const EventData*, Event*)) \
    F(SiRezero, unavailable, int(Device)) \
    F(SiGrabDevice, unavailable, int(Device, int)) \
    F(SiReleaseDevice, unavailable, int(Device)) \
    F(SiButtonPressed, -1, int(Event*)) \
    F(SiButtonReleased, -1, int(Event*)) \
    F(SiSetUiMode, unavailable, int(Device, std::uint32_t)) \
    F(SiGetDevicePort, unavailable, int(Device, void*)) \
    F(SiGetDriverInfo, unavailable, int(void*)) \
    F(SiGetLibraryInfo, 0, void(void*)) \
    F(SiGetDeviceInfo, unavailable, int(Device, void*)) \
    F(SpwErrorString, 0, const char*(int)) \
    F(SiSyncSendQuery, unavailable, int(Device)) \
    F(SiSyncGetVersion, unavailable, int(Device, std::uint32_t*, std::uint32_t*), Given<2>, Given<3>) \
    F(SiSyncGetNumberOfFunctions, unavailable, int(Device, std::uint32_t*), Given<2>) \
    F(SiSyncGetFunction, unavailable, int(Device, std::uint32_t, int*, wchar_t*, std::uint32_t*), Buffer<4>) \
    F(SiSyncGetButtonAssignment, unavailable, int(Device, std::uint32_t, int*), Given<2>, Given<3>) \
    F(SiSyncSetButtonAssignment, unavailable, int(Device, std::uint32_t, int), Given<2>, Within<3, -2>) \
    F(SiSyncSetButtonAssignmentAbsolute, unavailable, int(Device, std::uint32_t, int), Given<2>) \
    F(SiSyncSetButtonName, unavailable, int(Device, std::uint32_t, const wchar_t*), Given<2>, Given<3>) \
    F(SiSyncGetAxisLabel, unavailable, int(Device, int, wchar_t*, std::uint32_t*), Within<2, 1, 6>, Buffer<3>) \
    F(SiSyncSetAxisLabel, unavailable, int(Device, int, const wchar_t*), Within<2, 1, 6>, Given<3>) \
    F(SiSyncGetFilter, unavailable, int(Device, int, std::uint32_t*), Within<2, 1, 3>, Given<3>) \
    F(SiSyncSetFilter, unavailable, int(Device, int, std::uint32_t), Within<2, 1, 3>, Within<3, 0, 2>) \
    F(SiSyncGetOrientation, unavailable, int(Device, int*), Given<2>) \
    F(SiSyncSetOrientation, unavailable, int(Device, const int*), Given<2>) \
    F(SiSyncGetAxesState, unavailable, int(Device, std::uint32_t*), Given<2>) \
    F(SiSyncSetAxesState, unavailable, int(Device, std::uint32_t)) \
    F(SiSyncSetInfoLine, unavailable, int(Device, int, const wchar_t*), Given<3>) \
    KX_SPACE_MOUSE_SCALE(F, Overall) \
    KX_SPACE_MOUSE_SCALE(F, Tx) KX_SPACE_MOUSE_SCALE(F, Ty) KX_SPACE_MOUSE_SCALE(F, Tz) \
    KX_SPACE_MOUSE_SCALE(F, Rx) KX_SPACE_MOUSE_SCALE(F, Ry) KX_SPACE_MOUSE_SCALE(F, Rz) \
    F(SiSyncInvokeAbsoluteFunction, unavailable, int(Device, int), Within<2, 0>) \
    F(SiSyncSetButtonState, unavailable, int(Device, std::uint32_t, int), Given<2>) \
    F(SiGetDeviceName, unavailable, int(Device, void*), Given<2>) \
    F(SiGetButtonName, unavailable, int(Device, std::uint32_t, void*), Given<2>, Given<3>) \
    F(SiGetDeviceImageFileName, unavailable, int(Device, char*, std::uint32_t*), Buffer<2>) \
    F(SiGetCompanyIcon, 0, void*()) \
    F(SiGetCompanyLogoFileName, unavailable, int(char*, std::uint32_t*), Buffer<1>)

#define KX_SPACE_MOUSE_ENUMERATOR(name, ...) name,
enum class Entry { KX_SPACE_MOUSE_FUNCTIONS(KX_SPACE_MOUSE_ENUMERATOR) };
// clang-format on

/// What every stub does before and after its call. Null without a driver.
void* PrepareCall(Entry entry);
void FinishCall(Entry entry);

template <Entry entry, int withoutDriver, class Function, class... Checks>
struct Stub;

template <Entry entry, int withoutDriver, class Result, class... Arguments, class... Checks>
struct Stub<entry, withoutDriver, Result(Arguments...), Checks...>
{
    Result operator()(Arguments... arguments) const
    {
        const auto function = reinterpret_cast<Result (*)(Arguments...)>(PrepareCall(entry));
        if constexpr (std::is_same_v<Result, int>)
        {
            if (!function)
                return withoutDriver;
            if (!(Checks::Holds(std::tie(arguments...)) && ...))
                return badArgument;
        }
        else if (!function)
            return Result();

        struct Finisher
        {
            ~Finisher() { FinishCall(entry); }
        } finisher;
        return function(arguments...);
    }
};

#define KX_SPACE_MOUSE_STUB(name, ...) inline constexpr Stub<Entry::name, __VA_ARGS__> name;
KX_SPACE_MOUSE_FUNCTIONS(KX_SPACE_MOUSE_STUB)

} // namespace misc::spaceMouse
