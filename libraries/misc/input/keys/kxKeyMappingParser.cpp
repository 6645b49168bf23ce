/*
 * Turns each line of a mapping file into a map entry and back. Reading splits a line at the equals
 * sign, looks its keyword up in the sheet, then splits the rest at the comma into key and
 * modifiers. Writing must quote or place these two delimiters so that the same splitting restores
 * them.
 */
#include "misc/input/keys/kxKeyMappingParser.h"

#include "misc/errors/kxException.h"
#include "misc/files/kxIFStream.h"
#include "misc/files/kxOFStream.h"
#include "misc/text/NumberText.h"
#include "misc/text/kxStringTokenizer.h"

namespace misc
{

namespace
{

// Counts the terminator, so a line may have 2047 characters.
constexpr std::streamsize lineCapacity = 2048;

std::vector<kxstring> Split(const kxstring& text, const kxstring& delimiter)
{
    kxStringTokenizer tokenizer(delimiter, L"\"", true);
    tokenizer.Tokenize(text);
    return tokenizer.GetTokens();
}

kxKeyCombination ParseCombination(const kxstring& text)
{
    std::vector<kxstring> names = Split(text, L",");
    // The key of the comma stands before its delimiter, and both are split away.
    if (text.starts_with(L",,"))
        names.insert(names.begin(), L",");
    // For ",,SC" the names are now "," and "SC", which gives key 188 with mask 3.
    const kxKeyCode key = names.empty() ? kxKeyCode() : KeyCodeFromName(names[0]);
    // Without a valid key the modifiers are dropped, so the result equals the empty combination.
    return kxKeyCombination(key, key.IsValid() && names.size() > 1 ? ModifiersFromName(names[1]) : 0);
}

kxstring FormatCombination(const kxKeyCombination& combination)
{
    if (!combination.GetKey().IsValid())
        return {};
    const kxstring name = KeyNameFromCode(combination.GetKey());
    // A bare "=" would be taken for the delimiter between keyword and key. A comma needs no
    // quotes, as ParseCombination knows it by the two leading commas.
    return (name == L"=" ? kxstring(L"\"=\"") : name) + L"," + ModifierNameFromMask(combination.GetModifiers());
}

} // namespace

kxKeyMappingParser::kxKeyMappingParser(const kxstring& fileName, kxAutoPointer<kxKeyMappingActionStringSheet> sheet)
    : m_fileName(fileName), m_sheet(std::move(sheet))
{
}

bool kxKeyMappingParser::Parse(ActionKeyMap& mapping) const
{
    mapping.clear();
    kxIFStream file;
    try
    {
        file.open(m_fileName);
    }
    catch (const kxException&)
    {
        return false;
    }

    wchar_t line[lineCapacity];
    for (int number = 1; file.getline(line, lineCapacity); ++number)
    {
        if (line[0] == 0 || line[0] == L'(')
            continue;
        try
        {
            ParseLine(line, mapping);
        }
        catch (...)
        {
            // Whatever was thrown, such as the std::out_of_range of a line without fields, leaves
            // as a kxException, the type that the mapping service catches.
            throw kxException(0, L"Parse exception in file: " + m_fileName + L" at line " + ToString(number) + L" (" +
                                     line + L")");
        }
    }
    return true;
}

void kxKeyMappingParser::ParseLine(const kxstring& line, ActionKeyMap& mapping) const
{
    const std::vector<kxstring> fields = Split(line, L"=");
    const kxstring& keyword = fields.at(0);
    if (!m_sheet->HasKeyword(keyword))
        return;
    // "FIT=" has a single field and unbinds its action, as does a line with more than two.
    if (const kxstring action = m_sheet->GetActionString(keyword); action != unknownAction)
        mapping[action] = fields.size() == 2 ? ParseCombination(fields[1]) : kxKeyCombination();
}

bool kxKeyMappingParser::Write(const ActionKeyMap& mapping) const
{
    kxOFStream file(m_fileName, std::ios::out | std::ios::trunc, kxTextEncoding::UTF16LE);
    for (const auto& [action, combination] : mapping)
        file << m_sheet->GetKeyword(action) + L"=" + FormatCombination(combination) << std::endl;
    file.close();
    return !file.fail();
}

} // namespace misc
