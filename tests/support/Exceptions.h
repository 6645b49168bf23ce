#pragma once

#include "misc/errors/kxException.h"

#include <gtest/gtest.h>

#include <ostream>

/// Expects the library's exception with this code, whatever its type.
#define EXPECT_CODE(statement, code)                                                                                   \
    try                                                                                                                \
    {                                                                                                                  \
        statement;                                                                                                     \
        ADD_FAILURE() << #statement << " throws nothing";                                                              \
    }                                                                                                                  \
    catch (const misc::kxException& error)                                                                             \
    {                                                                                                                  \
        EXPECT_EQ(error.GetErrorCode(), static_cast<unsigned>(code)) << #statement;                                    \
    }

/// Expects the library's exception with this message.
#define EXPECT_MESSAGE(statement, text)                                                                                \
    try                                                                                                                \
    {                                                                                                                  \
        statement;                                                                                                     \
        ADD_FAILURE() << #statement << " throws nothing";                                                              \
    }                                                                                                                  \
    catch (const misc::kxException& error)                                                                             \
    {                                                                                                                  \
        EXPECT_EQ(misc::ToStdString(error.GetMessage()), misc::ToStdString(misc::kxstring(text))) << #statement;       \
    }
