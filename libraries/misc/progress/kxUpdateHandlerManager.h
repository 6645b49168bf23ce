#pragma once

#include "misc/progress/kxUpdateHandlerOperationTree.h"

#include <map>
#include <utility>

namespace interact
{

class kxUpdateHandlerExecutant;

/// Owns what the executants of one piece of work share.
class kxUpdateHandlerManager
{
public:
    /// Operations whose progress reaches the handler as messages of their own.
    class OperationRegistry
    {
    public:
        /// Object type and operation.
        using Codes = std::pair<std::uint32_t, std::uint32_t>;

        OperationRegistry() = default;
        OperationRegistry(const OperationRegistry& other);
        OperationRegistry& operator=(const OperationRegistry&) = delete;

        /// Throws kxException for a name that is registered already.
        void Register(const misc::kxstring& name, std::uint32_t objectType, std::uint32_t operation);
        bool Contains(const misc::kxstring& name) const;
        /// Only for a name that is registered.
        Codes Lookup(const misc::kxstring& name) const;

    private:
        mutable std::mutex m_lock;
        std::map<misc::kxstring, Codes> m_operations;
    };

    /// What a thread's stand-alone roots work with.
    struct UpdateHandlerStaticData
    {
        misc::kxAutoPointer<kxUpdateHandlerInterface> handler{new kxUpdateHandlerGeneric};
        misc::kxAutoPointer<kxUpdateHandlerOperationTree> tree{new kxUpdateHandlerOperationTree(handler)};
        OperationRegistry registry;
    };

    /// The calling thread's own, until it ends.
    static UpdateHandlerStaticData& GetStaticData();

    explicit kxUpdateHandlerManager(const misc::kxAutoPointer<kxUpdateHandlerOperationTree>& tree);
    ~kxUpdateHandlerManager();
    kxUpdateHandlerManager(const kxUpdateHandlerManager&) = delete;
    kxUpdateHandlerManager& operator=(const kxUpdateHandlerManager&) = delete;

    OperationRegistry& GetRegistry() { return m_registry; }
    /// The executant that all others of this manager descend from. Made when first asked for.
    kxUpdateHandlerExecutant& GetRootExecutant();

private:
    misc::kxAutoPointer<kxUpdateHandlerOperationTree> m_tree;
    OperationRegistry m_registry;
    misc::kxAutoPointer<kxUpdateHandlerExecutant> m_root;
};

} // namespace interact
