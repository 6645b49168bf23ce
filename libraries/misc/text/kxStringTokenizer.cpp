#include "misc/text/kxStringTokenizer.h"

#include <utility>

namespace misc
{

kxStringTokenizer::kxStringTokenizer(const kxstring& delimiters, const kxstring& quotes, bool characterSets)
    : m_delimiters(delimiters), m_quotes(quotes), m_characterSets(characterSets)
{
}

void kxStringTokenizer::SetDelimiterSet(const kxstring& delimiters)
{
    m_delimiters = delimiters;
    m_characterSets = true;
}

void kxStringTokenizer::SetDelimiterString(const kxstring& delimiter)
{
    m_delimiters = delimiter;
    m_characterSets = false;
}

std::size_t kxStringTokenizer::Match(const kxstring& marks, const kxstring& text, std::size_t position) const
{
    if (m_characterSets)
        return marks.find(text[position]) != kxstring::npos ? 1 : 0;
    return text.compare(position, marks.size(), marks) == 0 ? marks.size() : 0;
}

void kxStringTokenizer::Tokenize(const kxstring& text)
{
    // The text may be one of the old tokens.
    std::vector<kxstring> tokens;
    kxstring token;
    const auto endToken = [&]
    {
        if (!token.empty())
            tokens.push_back(std::exchange(token, {}));
    };

    bool quoted = false;
    for (std::size_t i = 0; i < text.size();)
    {
        if (const std::size_t length = quoted ? 0 : Match(m_delimiters, text, i))
        {
            endToken();
            i += length;
        }
        else if (const std::size_t length = Match(m_quotes, text, i))
        {
            quoted = !quoted;
            i += length;
        }
        else
            token += text[i++];
    }
    endToken();
    m_tokens.swap(tokens);
}

} // namespace misc
