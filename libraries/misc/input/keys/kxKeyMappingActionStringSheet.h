#pragma once

#include "misc/text/kxstring.h"

#include <map>

namespace misc
{

/// The actions that exist, each by its two names: the action string that the program uses
/// ("Action_Zoom_In") and the keyword of mapping files ("ZOOMIN"). Case counts.
class kxKeyMappingActionStringSheet
{
public:
    /// Codes of kxmiscException.
    static constexpr std::uint32_t unknownKeyword = 8003;
    static constexpr std::uint32_t unknownActionString = 8004;
    static constexpr std::uint32_t repeatedActionString = 8005;

    virtual ~kxKeyMappingActionStringSheet() = default;

    /// Of several with that keyword, the one that sorts first.
    virtual kxstring GetActionString(const kxstring& keyword) const;
    virtual kxstring GetKeyword(const kxstring& actionString) const;
    virtual bool HasActionString(const kxstring& actionString) const;
    virtual bool HasKeyword(const kxstring& keyword) const;

    /// The owner calls it once, before it shares the sheet.
    virtual void FillSheet() = 0;
    /// Action string and keyword.
    void AddPair(const std::pair<kxstring, kxstring>& pair);

private:
    using Pairs = std::map<kxstring, kxstring>;

    Pairs::const_iterator FindKeyword(const kxstring& keyword) const;

    Pairs m_pairs;
};

} // namespace misc
