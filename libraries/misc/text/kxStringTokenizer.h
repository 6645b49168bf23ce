#pragma once

#include "misc/text/kxstring.h"

#include <cstddef>
#include <vector>

namespace misc
{

/// Splits a text at its delimiters. Delimiters inside quotes belong to the token; the quotes don't.
/// No token is empty.
class kxStringTokenizer
{
public:
    /// In character-set mode every character of the delimiters ends a token and every one of the
    /// quotes opens or closes a passage; otherwise each is one string.
    kxStringTokenizer(const kxstring& delimiters, const kxstring& quotes, bool characterSets);

    /// These choose the mode, too.
    void SetDelimiterSet(const kxstring& delimiters);
    void SetDelimiterString(const kxstring& delimiter);
    void SetQuotes(const kxstring& quotes) { m_quotes = quotes; }

    /// Replaces the tokens of the text before.
    void Tokenize(const kxstring& text);
    void ClearTokens() { m_tokens.clear(); }

    std::size_t GetTokenCount() const { return m_tokens.size(); }
    const kxstring& GetToken(std::size_t index) const { return m_tokens[index]; }
    const std::vector<kxstring>& GetTokens() const { return m_tokens; }
    auto begin() const { return m_tokens.begin(); }
    auto end() const { return m_tokens.end(); }

private:
    /// How many characters of the text match there: 0 for none.
    std::size_t Match(const kxstring& marks, const kxstring& text, std::size_t position) const;

    kxstring m_delimiters;
    kxstring m_quotes;
    bool m_characterSets;
    std::vector<kxstring> m_tokens;
};

} // namespace misc
