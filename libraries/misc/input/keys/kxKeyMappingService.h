#pragma once

#include "misc/input/keys/kxKeyMappingParser.h"

namespace misc
{

/// Tells which action a key combination stands for. Input is looked up in the current mapping; the
/// default mapping is what InitDefaultMapping returns to.
class kxKeyMappingService
{
public:
    /// Code of kxmiscException.
    static constexpr std::uint32_t actionNotInSheet = 8002;

    explicit kxKeyMappingService(kxAutoPointer<kxKeyMappingActionStringSheet> sheet) : m_sheet(std::move(sheet)) {}
    virtual ~kxKeyMappingService() = default;

    /// Adds the built-in bindings to the default mapping, and makes that the current one.
    virtual void InitDefaultMapping() = 0;
    /// An action that the mapping has already keeps its combination.
    void AddBinding(ActionKeyMap& mapping, const ActionKeyMap::value_type& binding) const;

    /// Of several the one that sorts first; unknownAction for none.
    kxstring GetAction(const kxKeyCombination& combination) const;

    /// Both lay the file's bindings over those that are there. False, and no change, for a file
    /// that can't be opened or parsed.
    bool LoadMapping(const kxstring& fileName);
    /// Also fills the current mapping while that is empty and no user's file was loaded.
    bool LoadDefaultMapping(const kxstring& fileName);
    /// False when the file couldn't be written.
    bool SaveMapping(const kxstring& fileName) const;

    ActionKeyMap& GetMapping() { return m_mapping; }
    ActionKeyMap& GetDefaultMapping() { return m_defaultMapping; }
    const kxstring& GetMappingFileName() const { return m_mappingFileName; }
    const kxstring& GetDefaultMappingFileName() const { return m_defaultMappingFileName; }

private:
    bool MergeMapping(ActionKeyMap& target, const kxstring& fileName) const;

    ActionKeyMap m_mapping;
    ActionKeyMap m_defaultMapping;
    kxAutoPointer<kxKeyMappingActionStringSheet> m_sheet;
    /// Empty until a user's file was loaded.
    kxstring m_mappingFileName;
    kxstring m_defaultMappingFileName;
};

} // namespace misc
