/*
 * Keeps an error together with those that led to it, as a flat list of codes and texts. The
 * constructor copies them, so the earlier exception needn't outlive the new one. Separately,
 * FindCodedMessage looks up the text of a code.
 */
#include "misc/errors/kxException.h"

#include <algorithm>

namespace misc
{

kxException::kxException(std::uint32_t code, const kxstring& message, const kxException* previous)
    : m_message(message), m_code(code)
{
    if (!previous)
        return;
    m_bits.reserve(previous->m_bits.size() + 1);
    // The direct cause goes before its own causes: error 3 raised from 2, which came from 1, holds
    // 2 and then 1.
    m_bits.emplace_back(previous->m_code, previous->m_message);
    m_bits.insert(m_bits.end(), previous->m_bits.begin(), previous->m_bits.end());
}

void kxException::Rethrow() const
{
    throw kxException(*this);
}

kxAutoPointer<kxException> kxException::Clone() const
{
    return kxAutoPointer<kxException>(new kxException(*this));
}

bool kxException::operator==(const kxException& other) const
{
    return m_code == other.m_code && m_message == other.m_message && m_bits == other.m_bits;
}

bool kxException::HasErrorCode(std::uint32_t code) const
{
    return m_code == code || std::ranges::any_of(m_bits, [code](const MessageBit& bit) { return bit.first == code; });
}

kxstring kxException::GetFullMessage() const
{
    kxstring text = m_message;
    // Each cause is indented one space more than the one before it.
    std::size_t indentation = 1;
    for (const auto& [code, message] : m_bits)
        text.append(L":\n").append(indentation++, L' ').append(message);
    return text;
}

kxstring FindCodedMessage(std::span<const kxCodedMessage> table, std::uint32_t code, const kxstring& otherwise)
{
    // A binary search, so the table must ascend by code. A code without an entry lands on the next
    // higher one or on the end, hence both tests below.
    const auto entry = std::ranges::lower_bound(table, code, {}, &kxCodedMessage::code);
    return entry != table.end() && entry->code == code ? kxstring(entry->text) : otherwise;
}

} // namespace misc
