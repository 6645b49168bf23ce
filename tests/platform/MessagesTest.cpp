/*
 * Checks that messages and debug lines go to standard error until a host sets its own handlers.
 */
#include "platform/Messages.h"

#include <gtest/gtest.h>

using namespace platform;

TEST(Messages, GoToTheHostOrToStandardError)
{
    testing::internal::CaptureStderr();
    EXPECT_EQ(ShowMessage({.title = "Title", .text = "Text", .canCancel = true}), MessageAnswer::Ok);
    WriteDebugOutput(L"caf\u00E9\n");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Title\nText\ncaf\xC3\xA9\n");

    std::wstring captured;
    SetMessageHandler([](const Message&) { return MessageAnswer::Cancel; });
    SetDebugOutput([&](const std::wstring& line) { captured += line; });
    EXPECT_EQ(ShowMessage({}), MessageAnswer::Cancel);
    WriteDebugOutput(L"a line\n");
    // One handler refers to a local string, so it must be gone before the test ends.
    SetMessageHandler({});
    SetDebugOutput({});
    EXPECT_EQ(captured, L"a line\n");
}
