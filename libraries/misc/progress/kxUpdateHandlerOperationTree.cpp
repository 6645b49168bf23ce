/*
 * Keeps the named operations of a thread as a stack of linked nodes and passes progress on to the
 * handler. BeginOperation hangs a node below the top of the stack, and EndOperation lets go of it.
 * A node holds its parent, while the parent knows its children only by plain pointers, which a
 * node's destructor takes out again. Each report first asks for a cancel, which ends it with an
 * exception.
 */
#include "misc/progress/kxUpdateHandlerOperationTree.h"

#include "misc/errors/kxmiscException.h"

#include <cmath>

namespace interact
{

using Node = kxUpdateHandlerOperationTree::Node;

Node::Node(kxUpdateHandlerOperationTree& tree, const Pointer& parent, const misc::kxstring& name)
    : m_tree(tree), m_parent(parent), m_name(name)
{
}

Node::Pointer Node::Create(kxUpdateHandlerOperationTree& tree, const Pointer& parent, const misc::kxstring& name)
{
    Pointer node(new Node(tree, parent, name));
    if (parent)
    {
        const std::lock_guard guard(parent->m_lock);
        parent->m_children.push_back(node.Get());
    }
    return node;
}

Node::~Node()
{
    if (!m_parent)
        return;
    // GetChildNames reads the children under the same lock, so a node that is going away waits
    // here with its name still intact.
    const std::lock_guard guard(m_parent->m_lock);
    std::erase(m_parent->m_children, this);
}

std::vector<misc::kxstring> Node::GetChildNames() const
{
    const std::lock_guard guard(m_lock);
    std::vector<misc::kxstring> names;
    for (const Node* child : m_children)
        names.push_back(child->m_name);
    return names;
}

kxUpdateHandlerOperationTree::kxUpdateHandlerOperationTree(const misc::kxAutoPointer<kxUpdateHandlerInterface>& handler)
    : m_handler(handler), m_root(Node::Create(*this, nullptr, L"ROOT")), m_stack{m_root}
{
}

void kxUpdateHandlerOperationTree::ReportProgress(const OperationInfo& info, const ProgressValues& values, bool flag)
{
    const std::lock_guard guard(m_lock);
    CheckCancel();
    if (!info.IsPlainProgress())
    {
        // Cut, not rounded, further down: 0.256 gives 25. NaN fails the comparison and becomes 0,
        // as do huge values, whose conversion to an integer would be undefined.
        const double percent = values.progress * 100;
        const bool isSensible = std::abs(percent) < 1e9;
        m_handler->OnOperation({.objectType = info.objectType,
                                .objectCount = info.objectCount,
                                .currentObject = values.currentObject,
                                .operation = info.operation,
                                .percent = isSensible ? static_cast<std::int32_t>(percent) : 0},
                               flag);
    }
    m_handler->OnProgress(values.overall * 100);
}

bool kxUpdateHandlerOperationTree::CheckCancel() const
{
    if (m_handler->IsCancel())
        throw kxmiscException(6000);
    return false;
}

void kxUpdateHandlerOperationTree::BeginOperation(const misc::kxstring& name)
{
    const std::lock_guard guard(m_lock);
    m_stack.push_back(Node::Create(*this, m_stack.back(), name));
}

void kxUpdateHandlerOperationTree::EndOperation()
{
    const std::lock_guard guard(m_lock);
    // The root stays on the stack, so BeginOperation can rely on back().
    if (m_stack.size() > 1)
        m_stack.pop_back();
}

} // namespace interact
