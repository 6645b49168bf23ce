/*
 * Binds the driver library when a stub is first called and keeps its entry points, its error
 * variable and the last error in one shared Binding. A stub calls PrepareCall, then the driver,
 * then FinishCall; the lock is held in the first and the last, but not during the driver's own
 * call. SiTerminate unloads the library, and the next call binds it again.
 */
#include "misc/input/capture/SpaceMouseDriver.h"

#include "platform/Modules.h"

#include <algorithm>
#include <mutex>

namespace misc::spaceMouse
{

namespace
{

#define KX_SPACE_MOUSE_NAME(name, ...) #name,
// The same list makes the enumerators of Entry, so an entry's value is its index here and in
// Binding::functions.
constexpr const char* entryNames[] = {KX_SPACE_MOUSE_FUNCTIONS(KX_SPACE_MOUSE_NAME)};

/// Their results can't say that the driver is missing, so the error variable does.
constexpr Entry reportingAbsence[] = {Entry::SiButtonPressed, Entry::SiButtonReleased, Entry::SiDeviceIndex,
                                      Entry::SiGetDeviceID,   Entry::SiGetNumDevices,  Entry::SiOpen,
                                      Entry::SiTerminate};

struct Binding
{
    std::mutex lock;
    bool isBound = false;
    platform::Module library = nullptr;
    const std::int32_t* errorVariable = nullptr;
    std::array<void*, std::size(entryNames)> functions{};
    int lastError = 0;

    void* GetFunction(Entry entry) const { return functions[static_cast<std::size_t>(entry)]; }
};

// Initialised at compile time, so a stub can be called even from the constructor of another static
// object.
constinit Binding binding;

/// All or nothing. An incomplete library stays loaded.
bool LoadDriver()
{
    binding.library = platform::LoadModule(L"siappdll.dll");
    if (!binding.library)
        return false;
    const auto find = [](const char* name) { return platform::FindSymbol(binding.library, name); };
    binding.errorVariable = static_cast<const std::int32_t*>(find("SpwErrorVal"));
    std::ranges::transform(entryNames, binding.functions.begin(), find);
    binding.isBound = binding.errorVariable && std::ranges::count(binding.functions, nullptr) == 0;
    return binding.isBound;
}

} // namespace

void* PrepareCall(Entry entry)
{
    const std::lock_guard guard(binding.lock);
    if (binding.isBound)
        return binding.GetFunction(entry);
    if (!LoadDriver())
    {
        if (std::ranges::count(reportingAbsence, entry) != 0)
            binding.lastError = unavailable;
        return nullptr;
    }
    // A caller of SiInitialize is about to make this call itself.
    if (entry != Entry::SiInitialize && entry != Entry::SiGetCompanyIcon)
    {
        reinterpret_cast<int (*)()>(binding.GetFunction(Entry::SiInitialize))();
        binding.lastError = *binding.errorVariable;
    }
    return binding.GetFunction(entry);
}

void FinishCall(Entry entry)
{
    const std::lock_guard guard(binding.lock);
    // Once the library is freed, errorVariable points into memory that is gone, so isBound is
    // asked first. The two entries named here leave lastError as it was.
    if (!binding.isBound || entry == Entry::SiGetCompanyIcon || entry == Entry::SpwErrorString)
        return;
    binding.lastError = *binding.errorVariable;
    if (entry == Entry::SiTerminate)
    {
        platform::FreeModule(binding.library);
        binding.isBound = false;
    }
}

int GetLastDriverError()
{
    const std::lock_guard guard(binding.lock);
    // A copy, which outlives the unloading of the driver.
    return binding.lastError;
}

int SiConnect(int, ...)
{
    // Any ordinary entry point has the driver loaded and initialised.
    return PrepareCall(Entry::SiBeep) ? 0 : unavailable;
}

} // namespace misc::spaceMouse
