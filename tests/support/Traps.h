#pragma once

#include <cfenv>

/// A host that wants to be stopped where it miscalculates: what gets through to it ends the process.
struct Traps
{
    Traps() { feenableexcept(FE_DIVBYZERO | FE_INVALID | FE_OVERFLOW); }
    Traps(const Traps&) = delete;
    Traps& operator=(const Traps&) = delete;
    ~Traps() { fedisableexcept(FE_ALL_EXCEPT); }
};
