/*
 * Checks the leaf pairs of all active pairs and tells the handlers what it finds. CheckCollision
 * runs CheckPairs on the worker thread if there is one, else on the calling thread; CheckPairs
 * spreads the list from ListLeafPairs over the helpers, and Check handles one leaf pair. Events
 * either reach the handlers at once, one at a time under a lock, or are gathered by index in the
 * findings, and CheckCollision delivers them on its caller's thread. The list and its thread count
 * are built on demand and kept for later checks.
 */
#include "kxOrvexCollisionChecker/scene/kxCollisionCheck.h"

#include "kxOrvexCollisionChecker/pairs/CheckerUpdaters.h"
#include "kxOrvexCollisionChecker/scene/kxCollisionCheckerPersistentThread.h"
#include "platform/Threads.h"

#include <algorithm>

using misc::kxstring;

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
    // A depth that isn't positive, NaN included, counts as beyond every threshold. The small
    // addend keeps rounding from lifting a depth over a threshold it merely equals.
    const auto isExceeded = [&](double threshold) { return !(depth > 0) || depth > threshold + 1e-12; };
    return 1 + static_cast<unsigned int>(std::ranges::count_if(thresholds, isExceeded));
}

/// Tells the handlers what a check has found.
class Notifier final : public kxOrvexObjectInterferenceEventVisitor
{
public:
    Notifier(const std::list<kxCollisionCheck::Handler>& handlers, const std::set<double>& depthThresholds)
        : m_handlers(handlers), m_depthThresholds(depthThresholds)
    {
    }

    void Visit(const kxOrvexProximityEvent& event) override
    {
        for (const auto& handler : m_handlers)
            handler->OnProximityEvent(event);
    }
    void Visit(const kxOrvexCollisionEvent& event) override
    {
        const unsigned int level = GetDepthLevel(event, m_depthThresholds);
        for (const auto& handler : m_handlers)
            handler->OnCollisionCheckFailed(event, level);
    }
    void Visit(const kxOrvexObjectInterferenceEvent&) override
    {
        throw kxOrvexCollisionCheckException(kxOrvexCollisionCheckException::visitingAbstractClass);
    }

private:
    const std::list<kxCollisionCheck::Handler>& m_handlers;
    const std::set<double>& m_depthThresholds;
};

} // namespace

bool kxCollisionCheck::CheckCollision(bool staticCheckOnly)
{
    Findings findings{m_gradingThresholds};
    const auto check = [&] { CheckPairs(staticCheckOnly, findings); };
    // This copy keeps the worker alive until the call ends, even if a handler switches the
    // separate thread off.
    const auto worker = m_worker;
    try
    {
        // The flag covers the check but not the delivery below, so RefuseDuringCheck throws for a
        // handler called from CheckPairs and lets one called from here pass.
        m_isChecking = true;
        worker ? worker->Execute(check) : check();
        m_isChecking = false;
    }
    catch (...)
    {
        m_isChecking = false;
        throw;
    }

    Notifier notifier(m_handlers, *findings.thresholds);
    auto next = findings.undelivered.begin();
    try
    {
        for (; next != findings.undelivered.end(); ++next)
            next->second.event->AcceptVisitor(notifier);
    }
    catch (...)
    {
        // Starts with the event whose handler threw, since its delivery didn't finish either.
        // Events delivered before it keep their checkers' answers.
        for (; next != findings.undelivered.end() && !staticCheckOnly; ++next)
            next->second.checker->ForgetAnswer();
        throw;
    }
    // One failed leaf pair doesn't hold back what the others found: the gathered events go out
    // first, then the failure is thrown.
    if (findings.failure)
        std::rethrow_exception(findings.failure);
    return findings.any;
}

void kxCollisionCheck::RefuseDuringCheck() const
{
    if (m_isChecking)
        throw misc::kxException(0, L"Task not completed");
}

void kxCollisionCheck::AddDetail(misc::kxException& error, const kxstring& detail)
{
    // Inserted at the front, so the detail added last is read first.
    error.GetMessageBits().emplace(error.GetMessageBits().begin(), 0, detail);
}

void kxCollisionCheck::CheckPairs(bool staticCheckOnly, Findings& findings)
{
    ListLeafPairs();
    // Taken before the increment, so a pair added after this check is constructed with a higher
    // number. If this check is 7, the next pair gets 8. Static checks don't use up a number.
    const std::uint64_t sweptCheck = m_nextSweptCheck;
    if (!staticCheckOnly)
        ++m_nextSweptCheck;
    std::mutex reporting;
    Notifier notifier(m_handlers, *findings.thresholds);
    const auto checkPair = [&](std::size_t index)
    {
        const LeafPair& leaves = *m_leafPairs[index];
        if (!leaves.pair->active)
            return;
        try
        {
            kxCollisionChecker::Event event = Check(leaves, staticCheckOnly, sweptCheck);
            if (!event)
                return;
            const std::lock_guard lock(reporting);
            findings.any = true;
            if (m_threadSafeNotification)
                findings.undelivered.try_emplace(index, std::move(event), leaves.checker);
            else
                event->AcceptVisitor(notifier);
        }
        catch (...)
        {
            if (!staticCheckOnly)
                leaves.checker->ForgetAnswer();
            const std::lock_guard lock(reporting);
            // Of several failures the one with the lowest index is kept, whatever order the
            // threads reach them in: after failures at 12 and then 5, that of 5 is reported.
            // Nothing leaves the lambda, so the remaining pairs are still checked.
            if (!findings.failure || index < findings.failed)
            {
                findings.failure = std::current_exception();
                findings.failed = index;
            }
        }
    };
    m_helpers.ParallelFor(m_leafPairs.size(), *m_threadCount, pairsPerChunk, std::cref(checkPair));
}

kxCollisionChecker::Event kxCollisionCheck::Check(const LeafPair& leaves, bool staticCheckOnly,
                                                  std::uint64_t sweptCheck) const
{
    const CollisionPair& pair = *leaves.pair;
    // MakeLeafPairs gives the tool to the checker first, so the moves must be swapped in the same
    // way. The ids set on the event below keep the order of the pair.
    const ObjectState& first = pair.HasToolSecond() ? *pair.second : *pair.first;
    const ObjectState& second = pair.HasToolSecond() ? *pair.first : *pair.second;
    try
    {
        if (!staticCheckOnly)
        {
            // The pair is asked before the object, so a new pair gets None even if its object is
            // new too. In check 7, a pair from check 3 whose first object dates from 7 gets
            // WithGivenStart; with both older it gets All.
            const FollowedMoves followed = pair.firstCheck == sweptCheck    ? FollowedMoves::None
                                           : first.firstCheck == sweptCheck ? FollowedMoves::WithGivenStart
                                                                            : FollowedMoves::All;
            kxTransformCollisionCheckerUpdater updater(first.move, second.move, sweptCheck, followed);
            leaves.checker->AcceptVisitor(updater);
        }
        kxCollisionChecker::Event event = leaves.checker->Check(staticCheckOnly);
        if (event)
        {
            event->SetFirstObjectId(pair.first->id);
            event->SetSecondObjectId(pair.second->id);
            event->SetFirstObjectCollidingComponentId(leaves.first->id);
            event->SetSecondObjectCollidingComponentId(leaves.second->id);
        }
        return event;
    }
    catch (misc::kxException& error)
    {
        AddDetail(error, pair.first->id + L", " + pair.second->id);
        throw;
    }
}

void kxCollisionCheck::RegisterNotificationHandler(Handler handler, bool reportComponentsWithoutCheck)
{
    m_handlers.push_back(std::move(handler));
    // One handler that asks for the report is enough, and a later one that doesn't ask can't take
    // it back.
    m_reportComponentsWithoutCheck |= reportComponentsWithoutCheck;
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
    // A negative count means one per processor. With 8 processors, -1 gives 8, 0 gives 1 and 100
    // gives 8.
    m_maxParallelChecks = count < 0 ? processors : std::clamp(count, 1, processors);
}

int kxCollisionCheck::GetThreadCountForObjects(std::size_t count) const
{
    // Allows one thread for every three objects expected to move. 40 objects give 4.4, cut to 4; 5
    // objects give 0.55, raised to 1.
    const double chunks = static_cast<double>(count) * shareOfMovingObjects / objectsPerChunk;
    return static_cast<int>(std::clamp<double>(chunks, 1, m_maxParallelChecks));
}

int kxCollisionCheck::GetThreadCount()
{
    ListLeafPairs();
    return *m_threadCount;
}

void kxCollisionCheck::ListLeafPairs()
{
    // A set thread count also marks the list as current. The list points into the leaves of the
    // pairs, so whoever adds, removes or reallocates leaves must reset the count first.
    if (m_threadCount)
        return;
    m_leafPairs.clear();
    // Inactive pairs are listed too and skipped during the check, so switching a pair on or off
    // needs no new list.
    for (const auto& pair : m_pairs)
        for (const LeafPair& leaves : pair->leaves)
            m_leafPairs.push_back(&leaves);
    // 200 leaf pairs ask for 200 / 40 = 5 threads, but with 40 objects the other limit allows 4 at
    // most.
    m_threadCount = std::clamp(static_cast<int>(m_leafPairs.size() / pairsPerThread), 1,
                               GetThreadCountForObjects(m_objects.size()));
}
