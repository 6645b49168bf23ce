#include "kxOrvexCollisionChecker/scene/kxCollisionCheck.h"

#include "kxOrvexCollisionChecker/scene/kxCollisionCheckerPersistentThread.h"
#include "platform/ParallelFor.h"
#include "platform/Threads.h"

#include <algorithm>

namespace
{

constexpr std::size_t pairsPerChunk = 20;
constexpr std::size_t pairsPerThread = 2 * pairsPerChunk;
constexpr double objectsPerChunk = 3;
constexpr double shareOfMovingObjects = 0.33;

unsigned int GetDepthLevel(const kxOrvexCollisionEvent& event, const std::set<double>& thresholds)
{
    if (event.GetLeftMargin() == event.GetRightMargin())
        return 0;
    const double depth = event.GetRightMargin();
    const auto isExceeded = [&](double threshold) { return !(depth > 0) || depth > threshold + 1e-12; };
    return 1 + static_cast<unsigned int>(std::ranges::count_if(thresholds, isExceeded));
}

} // namespace

bool kxCollisionCheck::CheckCollision(bool staticCheckOnly)
{
    RefuseDuringCheck();
    EventQueue queue;
    const auto check = [&] { return CheckPairs(staticCheckOnly, m_threadSafeNotification ? &queue : nullptr); };
    const auto worker = m_worker;
    bool found = false;
    try
    {
        m_isChecking = true;
        found = worker ? worker->Execute(check) : check();
        m_isChecking = false;
    }
    catch (...)
    {
        m_isChecking = false;
        throw;
    }
    for (const auto& [pair, event] : queue)
        event->AcceptVisitor(*this);
    return found;
}

void kxCollisionCheck::RefuseDuringCheck() const
{
    if (m_isChecking)
        throw misc::kxException(0, L"Task not completed");
}

bool kxCollisionCheck::CheckPairs(bool staticCheckOnly, EventQueue* queue)
{
    std::mutex reporting;
    bool found = false;
    const auto checkPair = [&](std::size_t index)
    {
        const CollisionPairRecord& record = *m_pairs.at(index);
        if (!record.active)
            return;
        kxCollisionChecker::Event event = record.checker->Check(staticCheckOnly);
        if (!event)
            return;
        event->SetFirstObjectId(record.firstObject->id);
        event->SetSecondObjectId(record.secondObject->id);
        event->SetFirstObjectCollidingComponentId(record.first);
        event->SetSecondObjectCollidingComponentId(record.second);

        const std::lock_guard lock(reporting);
        found = true;
        if (queue)
            queue->emplace(index, std::move(event));
        else
            event->AcceptVisitor(*this);
    };
    platform::ParallelFor(m_pairs.size(), GetThreadCount(), pairsPerChunk, std::cref(checkPair));
    return found;
}

void kxCollisionCheck::RegisterNotificationHandler(Handler handler, bool reportComponentsWithoutCheck)
{
    m_handlers.push_back(std::move(handler));
    m_reportComponentsWithoutCheck = reportComponentsWithoutCheck;
}

void kxCollisionCheck::Visit(const kxOrvexProximityEvent& event)
{
    for (const Handler& handler : m_handlers)
        handler->OnProximityEvent(event);
}

void kxCollisionCheck::Visit(const kxOrvexCollisionEvent& event)
{
    const unsigned int level = GetDepthLevel(event, m_depthThresholds);
    for (const Handler& handler : m_handlers)
        handler->OnCollisionCheckFailed(event, level);
}

void kxCollisionCheck::Visit(const kxOrvexObjectInterferenceEvent&)
{
    throw kxOrvexCollisionCheckException(kxOrvexCollisionCheckException::visitingAbstractClass);
}

void kxCollisionCheck::RunCheckOnSeparateThread(bool enable)
{
    if (!enable)
        m_worker.reset();
    else if (!m_worker)
        m_worker = std::make_shared<kxCollisionCheckerPersistentThread>();
}

void kxCollisionCheck::SetMaxNumberOfParallelChecks(int count)
{
    const auto processors = static_cast<int>(platform::GetProcessorCount());
    m_maxParallelChecks = count < 0 ? processors : std::clamp(count, 1, processors);
}

int kxCollisionCheck::GetThreadCountForObjects(std::size_t count) const
{
    const double chunks = static_cast<double>(count) * shareOfMovingObjects / objectsPerChunk;
    return static_cast<int>(std::clamp<double>(chunks, 1, m_maxParallelChecks));
}

int kxCollisionCheck::GetThreadCount()
{
    if (!m_threadCount)
        m_threadCount = std::clamp(static_cast<int>(m_pairs.size() / pairsPerThread), 1,
                                   GetThreadCountForObjects(m_objects.size()));
    return *m_threadCount;
}
