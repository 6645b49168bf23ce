#pragma once

#include "misc/progress/kxUpdateHandlerManager.h"

#include <set>

namespace interact
{

/// A running operation that reports its progress and hears of a cancel. An operation makes a child
/// for each of its steps; the child's progress fills an interval of its own. Several threads may
/// share an executant, which must outlive its children.
class kxUpdateHandlerExecutant
{
public:
    /// Throws kxException when start and end don't lie in order in [0, 1], give or take 1e-6.
    kxUpdateHandlerExecutant(const misc::kxstring& name, kxUpdateHandlerOperationTree& tree,
                             kxUpdateHandlerExecutant* parent, const kxUpdateHandlerOperationTree::Node::Pointer& node,
                             const kxUpdateHandlerManager::OperationRegistry& registry, std::uint64_t objectCount,
                             double start, double end);
    /// A root that reports to the calling thread's handler, and must not outlive the thread. The
    /// name gets the suffix "_ROOT_FAKE".
    explicit kxUpdateHandlerExecutant(const misc::kxstring& name);
    kxUpdateHandlerExecutant(const kxUpdateHandlerExecutant& other);
    kxUpdateHandlerExecutant& operator=(const kxUpdateHandlerExecutant&) = delete;

    /// The node may be empty; then the child's is, too.
    misc::kxAutoPointer<kxUpdateHandlerExecutant> CreateChild(const misc::kxstring& name, std::uint64_t objectCount,
                                                              double start, double end);

    /// Returns false; a cancel comes as kxmiscException 6000.
    bool IsCancel() const;
    /// Progress of this operation, 0 to 1. Asks for a cancel each time, but passes only steps of a
    /// hundredth on.
    void SetProgress(double progress);

    /// The first of the operation's objects is number 1.
    void NextObject();
    void SetCurrentObject(std::uint64_t number);
    /// Tells the handler of each type once.
    void AddObjectType(int type);
    void ForwardValue(std::uint64_t value) const;

    const misc::kxstring& GetName() const { return m_name; }
    std::uint64_t GetObjectCount() const { return m_objectCount; }
    std::uint64_t GetCurrentObject() const;
    double GetStart() const { return m_start; }
    double GetEnd() const { return m_end; }

private:
    void PropagateProgress(const OperationInfo& info, const ProgressValues& values);
    /// Whether the progress is worth a report; then the next one counts from here.
    bool Advance(double progress);
    double MapToParent(double progress) const { return m_start + (m_end - m_start) * progress; }

    const misc::kxstring m_name;
    kxUpdateHandlerOperationTree& m_tree;
    kxUpdateHandlerExecutant* const m_parent;
    const kxUpdateHandlerOperationTree::Node::Pointer m_node;
    const kxUpdateHandlerManager::OperationRegistry& m_registry;
    const std::uint64_t m_objectCount;
    const double m_start;
    const double m_end;

    /// Taken from the child to the parent, the tree's last.
    mutable std::recursive_mutex m_lock;
    std::set<int> m_objectTypes;
    std::uint64_t m_currentObject;
    double m_lastProgress = 0;
};

/// For operations that may run without a handler: an empty one gives an empty child.
misc::kxAutoPointer<kxUpdateHandlerExecutant>
CreateChildHandler(const misc::kxAutoPointer<kxUpdateHandlerExecutant>& handler, const misc::kxstring& name,
                   std::uint64_t objectCount, double start, double end);
void SetHandlerProgress(const misc::kxAutoPointer<kxUpdateHandlerExecutant>& handler, double progress);

} // namespace interact
