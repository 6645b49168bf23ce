#pragma once

#include <functional>
#include <string>

/// What the library tells the person in front of the machine or the screen.
namespace platform
{

enum class MessageAnswer
{
    None = 0, ///< nothing was shown
    Ok = 1,
    Cancel = 2
};

struct Message
{
    std::string title;
    std::string text;
    bool isError = false;
    bool canCancel = false;
};

/// Shows a message and waits for the answer. Without a handler it goes to standard error and is
/// taken as answered with Ok.
MessageAnswer ShowMessage(const Message& message);

/// A host that has windows shows messages itself. An empty function restores standard error.
void SetMessageHandler(std::function<MessageAnswer(const Message&)> handler);

/// A diagnostic line for developers, with its own line feed.
void WriteDebugOutput(const std::wstring& line);

/// Sends diagnostic lines elsewhere. An empty function restores standard error.
void SetDebugOutput(std::function<void(const std::wstring&)> output);

} // namespace platform
