#pragma once

#include "misc/settings/kxParamStorage.h"

namespace misc
{

/// Keeps its group in the user's settings, under Software\company\product\section. The group is
/// created when the storage is made or moved to it.
class kxWinRegParamStorage : public kxParamStorage
{
public:
    kxWinRegParamStorage(const kxstring& company, const kxstring& product, const kxstring& section);

    void SetCompany(const kxstring& company) override;
    void SetProduct(const kxstring& product) override;
    void SetSection(const kxstring& section) override;

    /// Stores the length beside the text, as a value of its own.
    void SetString(const kxstring& name, const kxstring& text) override;
    kxstring GetString(const kxstring& name) override;
    void SetBinary(const kxstring& name, std::span<const std::byte> bytes) override;
    std::vector<std::byte> GetBinary(const kxstring& name) override;

    std::vector<Entry> GetSectionNames() override;
    std::vector<Entry> GetParameterNames() override;
    void DeleteSection(const kxstring& name) override;
    /// Leaves the length of a text behind.
    void DeleteParameter(const kxstring& name) override;

    void SetValue(const kxstring& name, std::span<const std::byte> value) override;
    void GetValue(const kxstring& name, std::span<std::byte> value) override;

private:
    void OpenKey();

    /// Empty after the key couldn't be opened.
    kxstring m_key;
};

} // namespace misc
