#pragma once

#include <cstdint>

/// The binary formats share one version number. No record stores it: whoever frames a stream writes
/// it and hands it to the readers. Writers always write the newest layout. Session logs begin with
/// the same number, so raising it renumbers them, too.
namespace cadcam
{

constexpr std::uint32_t oldestBinaryVersion = 3;
constexpr std::uint32_t newestBinaryVersion = 2003;
/// Branched off early: it lacks some of what lower numbers brought.
constexpr std::uint32_t branchedBinaryVersion = 921;

/// misc::kxException 2335, which names both versions, for one that can't be read.
void CheckBinaryVersion(std::uint32_t version);

} // namespace cadcam
