/*
 * Writes values to bytes and reads them back through any member operation of Reader, so that a
 * format test can name the operation it checks. Read works on its own copy of the target and
 * returns it, even when bytes are left over and the expectation fails.
 */
#pragma once

#include "cadcam/serialize/types/kxBICadcamTypes.h"
#include "cadcam/serialize/types/kxBOCadcamTypes.h"
#include "support/Bytes.h"
#include "support/Exceptions.h"

using Reader = cadcam::kxBICadcamTypes2;

template <class Value>
Bytes Write(const Value& value, bool shortLayout = false)
{
    misc::kxMemoryIOStream stream;
    cadcam::kxBOCadcamTypes(stream, shortLayout) << value;
    return Bytes::In(stream);
}

/// The target after this operation has read into it, which must take all the bytes.
template <class Operation, class Target>
Target Read(Operation read, Target target, const Bytes& bytes, std::uint32_t version = 2003, bool shortLayout = false)
{
    misc::kxMemoryIOStream stream = bytes.ToStream();
    Reader reader(stream, version, shortLayout, nullptr, true, true);
    (reader.*read)(target);
    EXPECT_TRUE(IsAtEnd(stream)) << version;
    return target;
}

/// What an operation creates.
template <class Object, class Base>
misc::kxAutoPointer<Object> Create(misc::kxBinInputStream& (Base::*read)(Object*&), const Bytes& bytes,
                                   std::uint32_t version = 2003, bool shortLayout = false)
{
    // The cast gives the target the exact pointer type, which a bare nullptr would not. The
    // returned pointer owns the object.
    return misc::kxAutoPointer<Object>(Read(read, static_cast<Object*>(nullptr), bytes, version, shortLayout));
}
