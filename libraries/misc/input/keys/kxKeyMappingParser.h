#pragma once

#include "misc/input/keys/kxKeyCombination.h"
#include "misc/input/keys/kxKeyMappingActionStringSheet.h"
#include "misc/memory/kxAutoPointer.h"

namespace misc
{

/// Combinations by action string. An action with an empty combination is listed, but unbound.
using ActionKeyMap = std::map<kxstring, kxKeyCombination>;

/// Stands for no action.
inline constexpr wchar_t unknownAction[] = L"Action_Unknown";

/// Reads and writes a mapping file: a text with one binding a line, and no blanks.
///
///     (A comment
///     ZOOMIN=Z
///     MOVEUP=UpArrw,SC
///     ZOOMOUT="=",NONE
///     FIT=
///
/// A line with an unknown keyword is skipped, an unknown key leaves its action unbound, unknown
/// modifiers count as none, and the last line for an action holds.
class kxKeyMappingParser
{
public:
    kxKeyMappingParser(const kxstring& fileName, kxAutoPointer<kxKeyMappingActionStringSheet> sheet);
    virtual ~kxKeyMappingParser() = default;

    /// False when the file can't be opened. Reading ends at a line of 2048 characters. A line that
    /// has no keyword throws a kxException which quotes it; the map then holds the lines before.
    bool Parse(ActionKeyMap& mapping) const;
    /// In UTF-16. False when the file couldn't be written.
    bool Write(const ActionKeyMap& mapping) const;

private:
    void ParseLine(const kxstring& line, ActionKeyMap& mapping) const;

    kxstring m_fileName;
    kxAutoPointer<kxKeyMappingActionStringSheet> m_sheet;
};

} // namespace misc
