#pragma once

#include "misc/memory/kxAutoPointer.h"
#include "misc/progress/kxUpdateHandlerInterface.h"
#include "misc/text/kxstring.h"

#include <mutex>
#include <vector>

namespace interact
{

/// The named operations that run on a thread, and the handler that hears of them.
class kxUpdateHandlerOperationTree
{
public:
    /// An operation, as long as somebody holds its node. It keeps the operation around it alive.
    class Node
    {
    public:
        using Pointer = misc::kxAutoPointer<Node>;

        /// The operation around it may be empty, for the root.
        static Pointer Create(kxUpdateHandlerOperationTree& tree, const Pointer& parent, const misc::kxstring& name);
        ~Node();

        const misc::kxstring& GetName() const { return m_name; }
        kxUpdateHandlerOperationTree& GetTree() const { return m_tree; }
        /// In the order in which they began.
        std::vector<misc::kxstring> GetChildNames() const;
        bool IsLeaf() const { return GetChildNames().empty(); }

    private:
        Node(kxUpdateHandlerOperationTree& tree, const Pointer& parent, const misc::kxstring& name);

        kxUpdateHandlerOperationTree& m_tree;
        Pointer m_parent;
        misc::kxstring m_name;
        mutable std::mutex m_lock;
        std::vector<const Node*> m_children;
    };

    explicit kxUpdateHandlerOperationTree(const misc::kxAutoPointer<kxUpdateHandlerInterface>& handler);

    /// Asks for a cancel, then tells the handler the progress. Throws kxmiscException 6000 on a
    /// cancel.
    void ReportProgress(const OperationInfo& info, const ProgressValues& values, bool flag);
    /// Returns false or throws kxmiscException 6000.
    bool CheckCancel() const;
    void ForwardObjectType(int type) const { m_handler->OnObjectType(type); }
    void ForwardValue(std::uint64_t value) const { m_handler->OnValue(value); }

    /// An operation inside the one that began last.
    void BeginOperation(const misc::kxstring& name);
    /// The root doesn't end.
    void EndOperation();
    const Node::Pointer& GetRoot() const { return m_root; }

private:
    misc::kxAutoPointer<kxUpdateHandlerInterface> m_handler;
    const Node::Pointer m_root;
    std::vector<Node::Pointer> m_stack;
    std::recursive_mutex m_lock;
};

} // namespace interact
