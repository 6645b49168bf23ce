/*
 * Picks the target of a storage once, in the constructor: the custom storage of the process if
 * there is one, otherwise a registry storage that the object owns. A later change of the custom
 * storage doesn't reach objects that exist already.
 */
#include "misc/settings/kxWinRegOrCustomParamStorage.h"

#include "misc/settings/kxWinRegParamStorage.h"

#include <atomic>

namespace misc
{

namespace
{

constinit std::atomic<kxParamStorage*> customStorage = nullptr;

} // namespace

kxWinRegOrCustomParamStorage::kxWinRegOrCustomParamStorage(const kxstring& company, const kxstring& product,
                                                           const kxstring& section)
    : kxParamStorage(company, product, section), m_target(customStorage)
{
    if (m_target)
    {
        // Not overridden here, so these change the object's own copies and not the target's names.
        SetCompany(m_target->GetCompany());
        SetProduct(m_target->GetProduct());
        SetSection(m_target->GetSection());
        return;
    }
    m_own = std::make_unique<kxWinRegParamStorage>(company, product, section);
    m_target = m_own.get();
}

void kxWinRegOrCustomParamStorage::SetCustomParamStorage(kxParamStorage* storage)
{
    customStorage = storage;
}

kxParamStorage* kxWinRegOrCustomParamStorage::GetCustomParamStorage()
{
    return customStorage;
}

} // namespace misc
