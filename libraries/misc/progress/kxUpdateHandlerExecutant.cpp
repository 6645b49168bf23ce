/*
 * Carries progress and cancel checks from an operation to the operation tree. Handlers form a
 * chain from child to parent: SetProgress starts a report, PropagateProgress converts it at each
 * level to the parent's interval, and the handler without a parent gives it to the tree. On the
 * way, steps that are too small are dropped, and registered names add their operation and object
 * type. Each handler has its own lock, taken from child to parent, and a parent must outlive its
 * children's reports.
 */
#include "misc/progress/kxUpdateHandlerExecutant.h"

#include "misc/errors/kxException.h"
#include "misc/progress/RareCallStatistics.h"

namespace interact
{

namespace
{

constexpr double smallestStep = 0.01;
constexpr double intervalTolerance = 1e-6;

} // namespace

kxUpdateHandlerExecutant::kxUpdateHandlerExecutant(const misc::kxstring& name, kxUpdateHandlerOperationTree& tree,
                                                   kxUpdateHandlerExecutant* parent,
                                                   const kxUpdateHandlerOperationTree::Node::Pointer& node,
                                                   const kxUpdateHandlerManager::OperationRegistry& registry,
                                                   std::uint64_t objectCount, double start, double end)
    : m_name(name), m_tree(tree), m_parent(parent), m_node(node), m_registry(registry), m_objectCount(objectCount),
      m_start(start), m_end(end), m_currentObject(objectCount != 0 ? 1 : 0)
{
    // The tolerance lets a slightly rounded bound such as -1e-7 pass. A NaN fails the comparisons
    // and so throws as well.
    const auto isInside = [](double x) { return x >= -intervalTolerance && x <= 1.000001; };
    if (!(isInside(start) && isInside(end) && start <= end + intervalTolerance))
        throw misc::kxException(0, L"Invalid values for start and end of progress interval!");
}

// Has no parent and covers the whole interval from 0 to 1, so what reaches it goes to the tree
// unconverted.
kxUpdateHandlerExecutant::kxUpdateHandlerExecutant(const misc::kxstring& name)
    : kxUpdateHandlerExecutant(name + L"_ROOT_FAKE", *kxUpdateHandlerManager::GetStaticData().tree, nullptr,
                               kxUpdateHandlerManager::GetStaticData().tree->GetRoot(),
                               kxUpdateHandlerManager::GetStaticData().registry, 0, 0, 1)
{
}

kxUpdateHandlerExecutant::kxUpdateHandlerExecutant(const kxUpdateHandlerExecutant& other)
    : kxUpdateHandlerExecutant(other.m_name, other.m_tree, other.m_parent, other.m_node, other.m_registry,
                               other.m_objectCount, other.m_start, other.m_end)
{
    const std::lock_guard guard(other.m_lock);
    m_currentObject = other.m_currentObject;
    m_lastProgress = other.m_lastProgress;
}

misc::kxAutoPointer<kxUpdateHandlerExecutant>
kxUpdateHandlerExecutant::CreateChild(const misc::kxstring& name, std::uint64_t objectCount, double start, double end)
{
    using Node = kxUpdateHandlerOperationTree::Node;
    const Node::Pointer node = m_node ? Node::Create(m_tree, m_node, name) : Node::Pointer();
    return misc::kxAutoPointer(
        new kxUpdateHandlerExecutant(name, m_tree, this, node, m_registry, objectCount, start, end));
}

bool kxUpdateHandlerExecutant::IsCancel() const
{
    // As this method returns only false, a cancel can reach the caller only as an exception from
    // here.
    m_tree.CheckCancel();
    if (IsRareCallStatisticsEnabled())
        RecordRareCall(*this);
    return false;
}

void kxUpdateHandlerExecutant::SetProgress(double progress)
{
    // PropagateProgress and GetCurrentObject lock again on this thread, so the mutex has to be
    // recursive.
    const std::lock_guard guard(m_lock);
    // Comes before the test of the step, so that a progress too small to report still checks for a
    // cancel.
    IsCancel();
    if (progress - m_lastProgress < smallestStep && progress != 0)
        return;
    PropagateProgress({}, {m_currentObject, progress, progress});
}

void kxUpdateHandlerExecutant::PropagateProgress(const OperationInfo& info, const ProgressValues& values)
{
    const std::lock_guard guard(m_lock);
    if (!m_parent)
    {
        m_tree.ReportProgress(info, values, false);
        if (IsRareCallStatisticsEnabled())
            RecordRareCall(*this);
        return;
    }

    ProgressValues mapped = values;
    mapped.overall = MapToParent(values.overall);
    if (m_registry.Contains(m_name))
    {
        mapped.currentObject = m_currentObject;
        // Plain progress is already in this handler's scale. Otherwise values.progress belongs to
        // a registered operation further down, and values.overall, converted on the way here,
        // tells how far this one is.
        mapped.progress = info.IsPlainProgress() ? values.progress : values.overall;
        if (!Advance(mapped.progress))
            return;
        const auto [objectType, operation] = m_registry.Lookup(m_name);
        // Replaces what a registered operation below had filled in, so the tree gets the one
        // nearest to the root.
        m_parent->PropagateProgress({operation, objectType, m_objectCount, m_start, m_end}, mapped);
        return;
    }
    // An operation registered further down keeps its own progress on the way up.
    if (info.IsPlainProgress())
    {
        if (!Advance(values.progress))
            return;
        mapped.progress = MapToParent(values.progress);
    }
    m_parent->PropagateProgress(info, mapped);
}

bool kxUpdateHandlerExecutant::Advance(double progress)
{
    // After 0.5, a progress of 0.505 is dropped, while 0.52 passes and becomes the new mark. A
    // step backwards is dropped too.
    if (progress - m_lastProgress < smallestStep)
        return false;
    m_lastProgress = progress;
    return true;
}

void kxUpdateHandlerExecutant::NextObject()
{
    const std::lock_guard guard(m_lock);
    if (m_currentObject < m_objectCount)
        ++m_currentObject;
}

// A number beyond the object count is ignored, not clipped.
void kxUpdateHandlerExecutant::SetCurrentObject(std::uint64_t number)
{
    const std::lock_guard guard(m_lock);
    if (number <= m_objectCount)
        m_currentObject = number;
}

// Each type goes to the tree once per handler, however often it is added.
void kxUpdateHandlerExecutant::AddObjectType(int type)
{
    const std::lock_guard guard(m_lock);
    if (m_objectTypes.insert(type).second)
        m_tree.ForwardObjectType(type);
}

void kxUpdateHandlerExecutant::ForwardValue(std::uint64_t value) const
{
    const std::lock_guard guard(m_lock);
    m_tree.ForwardValue(value);
}

std::uint64_t kxUpdateHandlerExecutant::GetCurrentObject() const
{
    const std::lock_guard guard(m_lock);
    return m_currentObject;
}

misc::kxAutoPointer<kxUpdateHandlerExecutant>
CreateChildHandler(const misc::kxAutoPointer<kxUpdateHandlerExecutant>& handler, const misc::kxstring& name,
                   std::uint64_t objectCount, double start, double end)
{
    // The null is passed on, so nested operations run without a handler too.
    if (!handler)
        return nullptr;
    return handler->CreateChild(name, objectCount, start, end);
}

// Without a handler there is no cancel check either.
void SetHandlerProgress(const misc::kxAutoPointer<kxUpdateHandlerExecutant>& handler, double progress)
{
    if (handler)
        handler->SetProgress(progress);
}

} // namespace interact
