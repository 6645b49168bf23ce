#pragma once

#include "misc/errors/kxException.h"

#include <type_traits>

/// An error of the collision core whose text follows from its code.
class kxcollCoreException : public misc::kxTypedException<kxcollCoreException>
{
public:
    enum Code : std::uint32_t
    {
        determinantsFailed = 2877,
        collisionCore = 7000,
        lineCylinderCollision = 7001,
        splitOverflow = 7002,
        toolDefinedWrong = 7003,
        profileTooShort = 7004,
        toolHasGaps = 7005
    };

    explicit kxcollCoreException(std::uint32_t code, const misc::kxException* previous = nullptr);
};

namespace cc
{

/// An error of the collision core with a text of its own.
class CollCoreException : public misc::kxTypedException<CollCoreException>
{
public:
    using kxTypedException::kxTypedException;
};

/// To be called while an exception is handled: throws the CollCoreException that stands for a failure of the exact
/// kernel, or the same exception again when it is another one.
[[noreturn]] void RethrowKernelFailure();

/// The kernel's failures carry no text and belong to no family of exceptions. None of them leaves a primitive.
template <class Callable>
std::invoke_result_t<Callable> TranslateKernelFailures(Callable&& callable)
{
    try
    {
        return callable();
    }
    catch (...)
    {
        RethrowKernelFailure();
    }
}

} // namespace cc
