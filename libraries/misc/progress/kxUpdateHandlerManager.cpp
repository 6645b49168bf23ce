/*
 * Builds the root executant over an operation tree and keeps the names that are registered for
 * messages of their own. Each access to the names takes the registry's lock. The root works with
 * references to the tree and the registry, so it must not outlive the manager.
 */
#include "misc/progress/kxUpdateHandlerManager.h"

#include "misc/errors/kxException.h"
#include "misc/memory/ThreadData.h"
#include "misc/progress/kxUpdateHandlerExecutant.h"

namespace interact
{

using Registry = kxUpdateHandlerManager::OperationRegistry;

Registry::OperationRegistry(const OperationRegistry& other)
{
    const std::lock_guard guard(other.m_lock);
    // Assigned in the body, since an initializer would read the other map before its lock is held.
    m_operations = other.m_operations;
}

void Registry::Register(const misc::kxstring& name, std::uint32_t objectType, std::uint32_t operation)
{
    const std::lock_guard guard(m_lock);
    if (!m_operations.emplace(name, Codes(objectType, operation)).second)
        throw misc::kxException(0, L"Found duplicated operation in update handler tree");
}

bool Registry::Contains(const misc::kxstring& name) const
{
    const std::lock_guard guard(m_lock);
    return m_operations.contains(name);
}

Registry::Codes Registry::Lookup(const misc::kxstring& name) const
{
    const std::lock_guard guard(m_lock);
    return m_operations.at(name);
}

kxUpdateHandlerManager::UpdateHandlerStaticData& kxUpdateHandlerManager::GetStaticData()
{
    return misc::GetThreadData<UpdateHandlerStaticData>();
}

kxUpdateHandlerManager::kxUpdateHandlerManager(const misc::kxAutoPointer<kxUpdateHandlerOperationTree>& tree)
    : m_tree(tree)
{
}

// Defaulted here, where the executant's type is complete; the header only declares it, and
// deleting m_root needs more.
kxUpdateHandlerManager::~kxUpdateHandlerManager() = default;

kxUpdateHandlerExecutant& kxUpdateHandlerManager::GetRootExecutant()
{
    if (!m_root)
        m_root = misc::kxAutoPointer(
            new kxUpdateHandlerExecutant(L"ROOT", *m_tree, nullptr, m_tree->GetRoot(), m_registry, 0, 0, 1));
    return *m_root;
}

} // namespace interact
