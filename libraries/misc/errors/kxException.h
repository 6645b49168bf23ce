#pragma once

#include "misc/memory/kxAutoPointer.h"
#include "misc/text/kxstring.h"

#include <cstdint>
#include <span>
#include <utility>
#include <vector>

namespace misc
{

/// The base of every error of the library. Code 0 marks an error that has only a text.
class kxException
{
public:
    /// Code and message of an earlier exception.
    using MessageBit = std::pair<std::uint32_t, kxstring>;

    kxException(std::uint32_t code, const kxstring& message, const kxException* previous = nullptr);
    kxException(const kxException&) = default;
    kxException& operator=(const kxException&) = default;
    virtual ~kxException() = default;

    /// Throws a copy of its own most derived type.
    [[noreturn]] virtual void Rethrow() const;
    /// A copy of its own most derived type.
    virtual kxAutoPointer<kxException> Clone() const;

    bool operator==(const kxException& other) const;

    std::uint32_t GetErrorCode() const { return m_code; }
    void SetErrorCode(std::uint32_t code) { m_code = code; }
    const kxstring& GetMessage() const { return m_message; }
    void SetMessage(const kxstring& message) { m_message = message; }

    /// What this exception was raised from, the direct cause first.
    const std::vector<MessageBit>& GetMessageBits() const { return m_bits; }
    std::vector<MessageBit>& GetMessageBits() { return m_bits; }

    /// Looks at the causes, too.
    bool HasErrorCode(std::uint32_t code) const;
    /// The message and its causes, a line each.
    kxstring GetFullMessage() const;

private:
    kxstring m_message;
    std::uint32_t m_code;
    std::vector<MessageBit> m_bits;
};

/// Base of the exceptions that keep their type when they are rethrown or cloned.
template <class Derived, class Base = kxException>
class kxTypedException : public Base
{
public:
    using Base::Base;

    [[noreturn]] void Rethrow() const override { throw Derived(static_cast<const Derived&>(*this)); }
    kxAutoPointer<kxException> Clone() const override
    {
        return kxAutoPointer<kxException>(new Derived(static_cast<const Derived&>(*this)));
    }
};

/// An entry of an area's message table, which is sorted by code.
struct kxCodedMessage
{
    std::uint32_t code;
    const wchar_t* text;
};

/// The text of the code, or the given one for a code without an entry.
kxstring FindCodedMessage(std::span<const kxCodedMessage> table, std::uint32_t code, const kxstring& otherwise);

} // namespace misc
