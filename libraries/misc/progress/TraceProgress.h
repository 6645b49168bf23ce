#pragma once

#include "misc/progress/kxUpdateHandlerInterface.h"
#include "misc/text/kxstring.h"

namespace interact
{

/// Logs how far an operation is, to this file, which all later lines go to as well. Does nothing
/// for an operation without a name.
void TraceProgress(const OperationInfo& info, const ProgressValues& values, const misc::kxstring& name,
                   const misc::kxstring& filePath);

} // namespace interact
