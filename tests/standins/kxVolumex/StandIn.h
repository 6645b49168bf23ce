#pragma once

#include "misc/files/DynamicLibrary.h"

#include <cstdint>

/// The sources of this folder make a small library that stands in for the sibling simulation library. A test program
/// that needs it is named in tests/CMakeLists.txt.

/// What tests can set and see of it.
struct StandInState
{
    std::uint32_t version = 0x076C0001;
    int objectCount = 0;
    float tolerance = 0; ///< the last one set
    float scaledTolerance = 0;
    bool failsToOffset = false;
};

extern "C" [[gnu::visibility("default")]] StandInState* GetStandInState();

#ifdef KX_VOLUMEX_STAND_IN
/// It lies off the search path. From this call on the process also finds it by its name, and for good.
inline StandInState& LoadVolumexStandIn()
{
    const misc::kxModule module = misc::LoadDynamicLibrary(L"" KX_VOLUMEX_STAND_IN);
    return *reinterpret_cast<StandInState* (*)()>(misc::GetDynamicLibrarySymbol(module, "GetStandInState"))();
}
#endif
