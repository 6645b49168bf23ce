/*
 * Loads the library, checks that its build matches, and has it make an object, which goes back to
 * the library's own release function in the end. The check comes before an object exists, since
 * calling virtual functions and passing C++ objects across the border relies on equal layouts.
 */
#include "cadcam/volumex/kxVolumexLibrary.h"

#include "misc/errors/kxException.h"
#include "misc/files/DynamicLibrary.h"
#include "misc/settings/kxCompatibilityChecker.h"

namespace cadcam
{

namespace
{

template <class Function>
Function* GetEntryPoint(misc::kxModule module, const char* name)
{
    return reinterpret_cast<Function*>(misc::GetDynamicLibrarySymbol(module, name));
}

/// The upper half of the word is the compiler's version, the lower one a code for its settings.
bool IsCompatible(std::uint32_t version)
{
    // A word of 0x076C0001 splits into 1900 and 1.
    constexpr int compiler = 1900;
    constexpr std::uint16_t settings = 1;
    return misc::CompilerVersionsMatch(static_cast<std::int16_t>(version >> 16), compiler) &&
           static_cast<std::uint16_t>(version) == settings;
}

} // namespace

kxVolumexLibrary::kxVolumexLibrary(const misc::kxstring& name, void* debugArgument)
{
    const misc::kxModule module = misc::LoadDynamicLibrary(name);
    if (!IsCompatible(GetEntryPoint<std::uint32_t()>(module, "GetVolumexVersion")()))
        throw misc::kxException(0, L"The volumex was built with a different compiler or settings!");
    const auto create = GetEntryPoint<kxVolumex*()>(module, "CreateVolumex");
    const auto createDebug = GetEntryPoint<kxVolumex*(void*)>(module, "CreateVolumexDebug");
    const auto release = GetEntryPoint<void(kxVolumex*)>(module, "FreeVolumex");

    // The library's function is stored as the deleter, because memory must be freed by the side
    // that allocated it. An empty object is not passed to it.
    m_object = {debugArgument ? createDebug(debugArgument) : create(), release};
    if (!m_object)
        throw misc::kxException(0, L"Creating the volumex-library returned an empty object!");
    m_object->SetStartOption(0);
}

} // namespace cadcam
