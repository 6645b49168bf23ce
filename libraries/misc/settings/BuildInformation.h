#pragma once

#include "misc/text/kxstring.h"

/// Fixed facts of this build.
namespace misc
{

kxstring GetCompilerName();
/// The name that goes with a compiler version number, 1900 for example.
const char* GetCompilerName(int version);
kxstring GetBuildConfiguration();
kxstring GetLegalNotice();
kxstring GetPlatformName();
kxstring GetVersionText();       ///< "2017, 12, 11, 1"
kxstring GetDottedVersionText(); ///< "2017.12.11.1"
int GetRevisionNumber();
kxstring GetRevisionText();
kxstring GetSourceLocation();
kxstring GetOptionState();
int GetBuildYear();

} // namespace misc
