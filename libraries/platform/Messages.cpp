/*
 * Passes messages and diagnostic lines to functions the host may install, and to standard error
 * while none is installed. Each outlet is one slot that holds a shared pointer to its function.
 * Callers fetch that pointer under the slot's lock and call through it afterwards, so a
 * replacement doesn't pull the function away from a call that is still running.
 */
#include "platform/Messages.h"

#include "platform/Text.h"

#include <cstdio>
#include <memory>
#include <mutex>

namespace platform
{

namespace
{

/// A function that may be replaced while other threads call it.
template <class Function>
class Replaceable
{
public:
    void Set(Function function)
    {
        const std::lock_guard guard(m_lock);
        m_function = std::make_shared<Function>(std::move(function));
    }
    std::shared_ptr<const Function> Get()
    {
        const std::lock_guard guard(m_lock);
        // The caller's copy keeps the old function alive. The lock is released before the call, so
        // a handler may itself install another.
        return m_function;
    }

private:
    std::mutex m_lock;
    // An empty function, not a null pointer, so callers can dereference the result of Get without
    // a check.
    std::shared_ptr<const Function> m_function = std::make_shared<Function>();
};

// Never destroyed: other destructors may still have something to say when the process ends.
auto& MessageHandler()
{
    static auto& handler = *new Replaceable<std::function<MessageAnswer(const Message&)>>;
    return handler;
}

auto& DebugOutput()
{
    static auto& output = *new Replaceable<std::function<void(const std::wstring&)>>;
    return output;
}

} // namespace

MessageAnswer ShowMessage(const Message& message)
{
    if (const auto handler = MessageHandler().Get(); *handler)
        return (*handler)(message);
    std::fprintf(stderr, "%s\n%s\n", message.title.c_str(), message.text.c_str());
    return MessageAnswer::Ok;
}

void SetMessageHandler(std::function<MessageAnswer(const Message&)> handler)
{
    MessageHandler().Set(std::move(handler));
}

void WriteDebugOutput(const std::wstring& line)
{
    if (const auto output = DebugOutput().Get(); *output)
        return (*output)(line);
    std::fputs(ToUtf8(line).value_or("(text that is not valid UTF-16)\n").c_str(), stderr);
}

void SetDebugOutput(std::function<void(const std::wstring&)> output)
{
    DebugOutput().Set(std::move(output));
}

} // namespace platform
