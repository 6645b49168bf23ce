#pragma once

#include "misc/errors/kxException.h"

namespace kxVideo
{

/// Every error of recording. Rethrown or cloned, it becomes a plain kxException.
class kxVideoException : public misc::kxException
{
public:
    using kxException::kxException;
    explicit kxVideoException(const kxException& error) : kxException(error) {}
};

/// The exception that is being handled, whatever its type.
kxVideoException DescribeCurrentException();

/// For a failure that can't be thrown to anybody: into the log and the debug output.
void LogFailure(const misc::kxstring& what, const misc::kxException& error);

} // namespace kxVideo
