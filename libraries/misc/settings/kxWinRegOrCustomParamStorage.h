#pragma once

#include "misc/settings/kxParamStorage.h"

#include <memory>

namespace misc
{

/// Hands everything to the custom storage that the host has set for the process, otherwise to a
/// kxWinRegParamStorage of its own. The names of company, product and section are its own copies.
class kxWinRegOrCustomParamStorage : public kxParamStorage
{
public:
    /// With a custom storage, its names take the place of these.
    kxWinRegOrCustomParamStorage(const kxstring& company, const kxstring& product, const kxstring& section);

    /// For storages made from now on. The caller keeps the custom storage alive as long as they
    /// live; null goes back to the user's settings.
    static void SetCustomParamStorage(kxParamStorage* storage);
    static kxParamStorage* GetCustomParamStorage();

    bool OwnsTarget() const { return m_own != nullptr; }

    void SetString(const kxstring& name, const kxstring& text) override { m_target->SetString(name, text); }
    kxstring GetString(const kxstring& name) override { return m_target->GetString(name); }
    void SetBinary(const kxstring& name, std::span<const std::byte> bytes) override
    {
        m_target->SetBinary(name, bytes);
    }
    std::vector<std::byte> GetBinary(const kxstring& name) override { return m_target->GetBinary(name); }
    std::vector<Entry> GetSectionNames() override { return m_target->GetSectionNames(); }
    std::vector<Entry> GetParameterNames() override { return m_target->GetParameterNames(); }
    void DeleteSection(const kxstring& name) override { m_target->DeleteSection(name); }
    void DeleteParameter(const kxstring& name) override { m_target->DeleteParameter(name); }
    bool GetStorageFlag() const override { return m_target->GetStorageFlag(); }
    void SetValue(const kxstring& name, std::span<const std::byte> value) override { m_target->SetValue(name, value); }
    void GetValue(const kxstring& name, std::span<std::byte> value) override { m_target->GetValue(name, value); }

private:
    std::unique_ptr<kxParamStorage> m_own;
    kxParamStorage* m_target;
};

} // namespace misc
