/*
 * Stands in front of kxCollisionCheck: calls that change the scene or run a check are written to
 * an optional session log and then handed to m_check, which does the work. Calls that must not
 * come during a check pass through RecordOutsideCheck, the others through Record, which leaves
 * that decision to m_check. Worked out here are the route for empty tools, the test of depth
 * thresholds, the change from distances to zones and the stepping through a motion. One
 * constructor sets up both members, and the others delegate to it.
 */
#include "kxOrvexCollisionChecker/kxOrvexCollisionChecker.h"

#include "cadcam/toolops/kxToolPartDefinitionOptimizer.h"
#include "kxOrvexCollisionChecker/kxCollisionCheckHelper.h"
#include "kxOrvexCollisionChecker/scene/kxCollisionCheck.h"
#include "kxOrvexCollisionChecker/session/LogFiles.h"
#include "kxOrvexCollisionChecker/session/SessionRecorder.h"

using cadcam::kxTool;
using misc::kxAutoPointer;
using misc::kxstring;

namespace
{

/// Whatever pointer is empty, the object has no body. The log has a record for an empty mesh.
using NoBody = kxAutoPointer<cadcam::kxTMesh<float>>;

void CheckDepthThresholds(const std::set<double>& thresholds, double tolerance)
{
    // A set is sorted, so testing its smallest element covers them all. With a tolerance of 0.1,
    // {0.05, 0.5} throws because of 0.05; an empty set passes.
    if (!thresholds.empty() && tolerance > *thresholds.begin())
        throw misc::kxException(
            0, L"Additional depth thresholds need to be larger than the collision detection tolerance");
}

} // namespace

/// Before the call does anything, so that the log also holds those that fail.
template <class Layout, class... Argument>
void kxOrvexCollisionChecker::Record(const Argument&... arguments)
{
    const misc::kxFloatExceptionGuard silence(false);
    // Without a log file there is no recorder, and the call goes on unrecorded.
    if (m_recorder)
        m_recorder->Write<Layout>(arguments...);
}

/// For calls that are refused while a check is on. The player would make them after it, where nothing refuses them.
template <class Layout, class... Argument>
void kxOrvexCollisionChecker::RecordOutsideCheck(const Argument&... arguments)
{
    // Has to come before the record: when it throws, the refused call leaves no trace in the log.
    m_check->RefuseDuringCheck();
    Record<Layout>(arguments...);
}

kxOrvexCollisionChecker::kxOrvexCollisionChecker(const session::LogFile& logFile, double tolerance,
                                                 const std::set<double>& additionalDepthThresholds,
                                                 bool supportDynamicCollision, bool dynamicCollisionEnabled,
                                                 double safetyDistance, bool enableComponentsChecking)
{
    const misc::kxFloatExceptionGuard silence(false);
    // The recorder comes before the check and receives the same settings, so they have reached it
    // even if building the check throws. An empty path leaves m_recorder null.
    if (!logFile.path.empty())
        m_recorder = std::make_unique<SessionRecorder>(logFile, tolerance, additionalDepthThresholds, safetyDistance,
                                                       enableComponentsChecking, supportDynamicCollision,
                                                       dynamicCollisionEnabled);
    // The order of the arguments differs from that of the recorder above and of this constructor.
    // Bools and doubles convert into one another silently, so a mix-up would still compile.
    m_check = std::make_unique<kxCollisionCheck>(tolerance, additionalDepthThresholds, supportDynamicCollision,
                                                 enableComponentsChecking, safetyDistance, dynamicCollisionEnabled);
}

kxOrvexCollisionChecker::kxOrvexCollisionChecker(double tolerance, const std::set<double>& additionalDepthThresholds,
                                                 bool supportDynamicCollision, bool dynamicCollisionEnabled,
                                                 double safetyDistance, bool enableComponentsChecking,
                                                 const kxstring& defaultLogFile)
    : kxOrvexCollisionChecker(session::ChooseLogFile(defaultLogFile), tolerance, additionalDepthThresholds,
                              supportDynamicCollision, dynamicCollisionEnabled, safetyDistance,
                              enableComponentsChecking)
{
}

// The two literals switch off support for dynamic collision and dynamic collision itself.
kxOrvexCollisionChecker::kxOrvexCollisionChecker(double tolerance, const std::set<double>& additionalDepthThresholds,
                                                 double safetyDistance, bool enableComponentsChecking,
                                                 const kxstring& defaultLogFile)
    : kxOrvexCollisionChecker(tolerance, additionalDepthThresholds, false, false, safetyDistance,
                              enableComponentsChecking, defaultLogFile)
{
}

// DeriveDepthThresholds runs here before the object exists, so it must not use any member.
kxOrvexCollisionChecker::kxOrvexCollisionChecker(double tolerance, double safetyDistance, bool enableComponentsChecking,
                                                 const kxstring& defaultLogFile)
    : kxOrvexCollisionChecker(tolerance, DeriveDepthThresholds(tolerance), safetyDistance, enableComponentsChecking,
                              defaultLogFile)
{
}

/// A handler that ends the process never returns to its check. The check's threads go with the process.
kxOrvexCollisionChecker::~kxOrvexCollisionChecker()
{
    // Calling release() gives up the pointer without deleting it. Otherwise the member would be
    // destroyed here while one of its own calls is still on the stack.
    if (m_check->IsChecking())
        static_cast<void>(m_check.release());
}

std::set<double> kxOrvexCollisionChecker::DeriveDepthThresholds(double tolerance)
{
    // A tolerance of 0.1 gives thresholds of 0.2, 0.3 and 1. For a negative one the helper
    // divides, so the results still lie above the tolerance, as CheckDepthThresholds demands
    // elsewhere.
    return kxCollisionCheckHelper::GetAdditionalDepthThresholds(tolerance, {2, 3, 10});
}

void kxOrvexCollisionChecker::AddObject(const kxstring& id, const kxAutoPointer<const kxTool>& tool,
                                        const double& approximationTolerance)
{
    // An empty tool goes on to the mesh overload, which writes the record. Returning before the
    // record below keeps the call from being logged twice.
    if (!tool)
        return AddObject(id, NoBody());
    RecordOutsideCheck<session::AddObjectTool>(id, tool, approximationTolerance);
    // The thresholds are those of the checker at the time of this call. The closing false is the
    // flag that the longest overload lets the caller choose.
    m_check->AddObject(id, tool, approximationTolerance, m_check->GetAdditionalDepthThresholds(), false);
}

void kxOrvexCollisionChecker::AddObject(const kxstring& id, const kxAutoPointer<const kxTool>& tool,
                                        const double& approximationTolerance,
                                        const std::set<double>& additionalDepthThresholds)
{
    if (!tool)
    {
        // The mesh overload knows nothing of thresholds, so they are tested here; bad ones are an
        // error even when the tool is empty.
        CheckDepthThresholds(additionalDepthThresholds, GetCollisionDetectionTolerance());
        return AddObject(id, NoBody());
    }
    RecordOutsideCheck<session::AddObjectToolWithAdditionalDepthThresholds>(id, tool, approximationTolerance,
                                                                            additionalDepthThresholds);
    // Throws before m_check sees the tool, so a rejected call adds no object.
    CheckDepthThresholds(additionalDepthThresholds, GetCollisionDetectionTolerance());
    m_check->AddObject(id, tool, approximationTolerance, additionalDepthThresholds, false);
}

void kxOrvexCollisionChecker::AddObject(const kxstring& id, const kxAutoPointer<const kxTool>& tool,
                                        const double& approximationTolerance,
                                        const std::set<double>& additionalDepthThresholds,
                                        bool enableComponentsChecking)
{
    // The component flag has no meaning without a tool. The shorter overload still tests the
    // thresholds and then takes the route for empty meshes.
    if (!tool)
        return AddObject(id, tool, approximationTolerance, additionalDepthThresholds);
    RecordOutsideCheck<session::AddObjectToolWithAdditionalDepthThresholdsEnableComponentsChecking>(
        id, tool, approximationTolerance, additionalDepthThresholds, enableComponentsChecking);
    CheckDepthThresholds(additionalDepthThresholds, GetCollisionDetectionTolerance());
    m_check->AddObject(id, tool, approximationTolerance, additionalDepthThresholds, enableComponentsChecking);
}

void kxOrvexCollisionChecker::AddObject(const kxstring& id, const kxAutoPointer<cadcam::kx3dShape<double>>& shape)
{
    RecordOutsideCheck<session::AddObjectShape>(id, shape);
    m_check->AddObject(id, shape);
}

// Also the end of the route for empty tools, which arrive with an empty mesh pointer and are
// recorded as such.
void kxOrvexCollisionChecker::AddObject(const kxstring& id, const kxAutoPointer<cadcam::kxTMesh<float>>& mesh)
{
    RecordOutsideCheck<session::AddObjectMesh>(id, mesh);
    m_check->AddObject(id, mesh);
}

void kxOrvexCollisionChecker::RemoveObject(const kxstring& id)
{
    RecordOutsideCheck<session::RemoveObject>(id);
    m_check->RemoveObject(id);
}

void kxOrvexCollisionChecker::EnableObject(const kxstring& id, bool enable)
{
    // Record and not RecordOutsideCheck, so nothing here stops a notification handler from calling
    // this during a check; m_check has the last word.
    Record<session::EnableObject>(id, enable);
    m_check->EnableObject(id, enable);
}

bool kxOrvexCollisionChecker::IsObjectEnabled(const kxstring& id) const
{
    // Plain queries like this one and the getters below go straight to m_check and leave no
    // record, since they change nothing that a replay would need.
    return m_check->IsObjectEnabled(id);
}

bool kxOrvexCollisionChecker::IsObjectAdded(const kxstring& id) const
{
    return m_check->IsObjectAdded(id);
}

bool kxOrvexCollisionChecker::IsTool(const kxstring& id) const
{
    return m_check->IsTool(id);
}

bool kxOrvexCollisionChecker::IsMesh(const kxstring& id) const
{
    return m_check->IsMesh(id);
}

void kxOrvexCollisionChecker::Reset()
{
    RecordOutsideCheck<session::Reset>();
    m_check->Reset();
}

void kxOrvexCollisionChecker::AddCollisionPair(const kxstring& id1, const kxstring& id2)
{
    RecordOutsideCheck<session::AddCollisionPairNoSafetyDistances>(id1, id2);
    // The null pointer means that the pair brings no distance of its own. The overloads below pass
    // the same when their distances are all 0 or their list is empty.
    m_check->AddCollisionPair(id1, id2, nullptr);
}

void kxOrvexCollisionChecker::AddCollisionPair(const kxstring& id1, const kxstring& id2, double safetyDistance)
{
    RecordOutsideCheck<session::AddCollisionPairSafetyDistance>(id1, id2, safetyDistance);
    // Wrapped in a list on purpose of the index: the list overload numbers the zone 0, whereas the
    // overload for a plain number would leave -1, the mark of the checker's own distance.
    m_check->AddCollisionPair(id1, id2, ProximityThresholdFactory::Create(std::vector{safetyDistance}));
}

void kxOrvexCollisionChecker::AddCollisionPair(const kxstring& id1, const kxstring& id2,
                                               const std::vector<double>& safetyDistances)
{
    RecordOutsideCheck<session::AddCollisionPairSafetyDistances>(id1, id2, safetyDistances);
    // The zones are built before m_check is called, so a negative or infinite distance throws
    // without the pair being added. The call is in the log by then.
    m_check->AddCollisionPair(id1, id2, ProximityThresholdFactory::Create(safetyDistances));
}

void kxOrvexCollisionChecker::AddCollisionPair(const kxstring& id1, const kxstring& id2,
                                               const std::vector<Point>& safetyDistances)
{
    RecordOutsideCheck<session::AddCollisionPairNonUniformSafetyDistances>(id1, id2, safetyDistances);
    // Each point holds limits along x, y and z. Points of which neither encloses the other, such
    // as (1, 5, 1) and (5, 1, 1), are both kept, in the order given.
    m_check->AddCollisionPair(id1, id2, ProximityThresholdFactory::Create(safetyDistances));
}

void kxOrvexCollisionChecker::EnableCollisionPair(const kxstring& id1, const kxstring& id2, bool enable)
{
    Record<session::EnableCollisionPair>(id1, id2, enable);
    m_check->EnableCollisionPair(id1, id2, enable);
}

void kxOrvexCollisionChecker::RemoveCollisionPair(const kxstring& id1, const kxstring& id2)
{
    RecordOutsideCheck<session::RemoveCollisionPair>(id1, id2);
    m_check->RemoveCollisionPair(id1, id2);
}

std::list<std::pair<kxstring, kxstring>>
kxOrvexCollisionChecker::RemoveCollisionPairsInvolvingGivenObject(const kxstring& id)
{
    RecordOutsideCheck<session::RemoveCollisionPairsWithObject>(id);
    return m_check->RemoveCollisionPairsInvolvingGivenObject(id);
}

void kxOrvexCollisionChecker::SetSafetyDistances(const kxstring& id1, const kxstring& id2,
                                                 const std::vector<double>& distances)
{
    RecordOutsideCheck<session::SetSafetyDistances>(id1, id2, distances);
    // An empty list, or one of zeros, hands m_check an empty pointer, just as when a pair is added
    // without distances.
    m_check->SetSafetyDistances(id1, id2, ProximityThresholdFactory::Create(distances));
}

void kxOrvexCollisionChecker::SetSafetyDistances(const kxstring& id1, const kxstring& id2,
                                                 const std::vector<Point>& distances)
{
    RecordOutsideCheck<session::SetNonUniformSafetyDistances>(id1, id2, distances);
    m_check->SetSafetyDistances(id1, id2, ProximityThresholdFactory::Create(distances));
}

void kxOrvexCollisionChecker::SetToolPartSafetyDistances(const kxAutoPointer<ToolPartSafetyDistances>& distances)
{
    Record<session::SetToolPartSafetyDistances>(distances);
    // Stays at its defaults when the pointer is empty, which is how a caller withdraws the
    // distances per part.
    SafetyDistanceSettings settings;
    // Filled by position, so the order has to match the fields of SafetyDistanceSettings. The
    // checker's own distance is read at the time of this call.
    if (distances)
        settings = {GetSafetyDistance(), true, distances->holder, distances->arbor, distances->nonCuttingPart};
    m_check->SetToolPartSafetyDistances(settings);
    // Kept last, so that the getter still returns the previous distances if m_check throws.
    m_toolPartSafetyDistances = distances;
}

const kxAutoPointer<kxOrvexCollisionChecker::ToolPartSafetyDistances>&
kxOrvexCollisionChecker::GetToolPartSafetyDistances() const
{
    return m_toolPartSafetyDistances;
}

void kxOrvexCollisionChecker::SetIgnoreObjectParts(const kxstring& id1, const kxstring& id2, unsigned int partsOfFirst,
                                                   unsigned int partsOfSecond)
{
    RecordOutsideCheck<session::SetIgnoreObjectParts>(id1, id2, partsOfFirst, partsOfSecond);
    m_check->SetIgnoreObjectParts(id1, id2, partsOfFirst, partsOfSecond);
}

double kxOrvexCollisionChecker::GetSafetyDistance() const
{
    return m_check->GetSafetyDistance();
}

void kxOrvexCollisionChecker::SetIgnoreToolCuttingParts(const kxstring& id1, const kxstring& id2, bool ignore)
{
    // The cast gives both branches the same unsigned type. False yields 0, a mask that names no
    // part.
    const unsigned int parts = ignore ? unsigned(cadcam::CUTTING_PART) : 0;
    // Both objects get the mask, so the caller need not say which of them is the tool. The log
    // shows the general call, since that is where the record is written.
    SetIgnoreObjectParts(id1, id2, parts, parts);
}

void kxOrvexCollisionChecker::ObjectChanged(const kxstring& id, const Matrix& matrix)
{
    Record<session::ObjectChangedSimple>(id, matrix);
    m_check->ObjectChanged(id, matrix);
}

void kxOrvexCollisionChecker::ObjectChanged(const kxstring& id, const Matrix& startMatrix, const Matrix& matrix)
{
    Record<session::ObjectChanged>(id, startMatrix, matrix);
    m_check->ObjectChanged(id, startMatrix, matrix);
}

bool kxOrvexCollisionChecker::CheckCollision(bool staticCheckOnly)
{
    // Also turns down a check that a handler tries to start from within a running one.
    RecordOutsideCheck<session::CheckCollision>(staticCheckOnly);
    return m_check->CheckCollision(staticCheckOnly);
}

bool kxOrvexCollisionChecker::SimulateMotion(const Motion& motion, const SimulationTraits& traits, int& lastStep)
{
    // One record stands for the whole motion. The loop therefore talks to m_check directly; going
    // through the public CheckCollision would log every step again, and a replay would run them
    // twice.
    RecordOutsideCheck<session::SimulateMotion>(traits.stopAtFirstCollision, motion);
    for (std::size_t step = 0; step < motion.size(); ++step)
    {
        m_check->MoveObjects(motion[step]);
        const bool found = m_check->CheckCollision(false);
        // Ends at the first hit if asked to, otherwise at the last step. With three steps and a
        // hit in the second, stopping gives lastStep 1 and true; without stopping, lastStep is 2.
        // The result returned is that of the step named in lastStep.
        if ((found && traits.stopAtFirstCollision) || step + 1 == motion.size())
        {
            lastStep = static_cast<int>(step);
            return found;
        }
    }
    // Reached just for an empty motion, which leaves lastStep as the caller set it.
    return false;
}

int kxOrvexCollisionChecker::GetRequiredNumberOfParallelChecks(const Motion* motion) const
{
    // Tested first because front() below needs a step. A null pointer is a different case: it asks
    // for the thread count without regard to a motion.
    if (motion && motion->empty())
        return 1;
    const int threads = m_check->GetThreadCount();
    if (!motion || threads >= 2)
        return threads;
    // Comes into play with fewer than two threads and a motion at hand. The size of the first step
    // stands for the number of objects, so later steps are not looked at.
    return m_check->GetThreadCountForObjects(motion->front().size());
}

kxOrvexCollisionChecker::SpatialInformation kxOrvexCollisionChecker::GetSpatialInformation(const kxstring& id1,
                                                                                           const kxstring& id2)
{
    // Recorded although it returns a result, unlike the plain getters.
    Record<session::GetSpatialInformation>(id1, id2);
    return m_check->GetSpatialInformation(id1, id2);
}

void kxOrvexCollisionChecker::RegisterNotificationHandler(
    kxAutoPointer<kxOrvexCollisionCheckerNotificationHandler> handler, bool reportComponentsWithoutCheck)
{
    // Not recorded, so a log does not show that a handler was set. The handler is moved on, and
    // this class keeps no pointer to it.
    m_check->RegisterNotificationHandler(std::move(handler), reportComponentsWithoutCheck);
}

void kxOrvexCollisionChecker::ThreadSafeNotification(bool enable)
{
    Record<session::ThreadSafeNotification>(enable);
    m_check->ThreadSafeNotification(enable);
}

bool kxOrvexCollisionChecker::IsThreadSafeNotificationEnabled() const
{
    return m_check->IsThreadSafeNotificationEnabled();
}

void kxOrvexCollisionChecker::RunCheckOnSeparateThread(bool enable)
{
    Record<session::RunCheckOnSeparateThread>(enable);
    m_check->RunCheckOnSeparateThread(enable);
}

bool kxOrvexCollisionChecker::IsCheckRanOnSeparateThread() const
{
    return m_check->IsCheckRanOnSeparateThread();
}

void kxOrvexCollisionChecker::SetDynamicCollisionEnabled(bool enable)
{
    Record<session::SetDynamicCollisionEnabled>(enable);
    m_check->SetDynamicCollisionEnabled(enable);
}

bool kxOrvexCollisionChecker::IsDynamicCollisionEnabled() const
{
    return m_check->IsDynamicCollisionEnabled();
}

void kxOrvexCollisionChecker::SetMaxNumberOfParallelChecks(int count)
{
    Record<session::SetMaxNumberOfParallelChecks>(count);
    m_check->SetMaxNumberOfParallelChecks(count);
}

void kxOrvexCollisionChecker::SetCollisionDetectionTolerance(const double& tolerance,
                                                             const std::set<double>& additionalDepthThresholds)
{
    Record<session::SetCollisionDetectionTolerance>(tolerance, additionalDepthThresholds);
    m_check->SetCollisionDetectionTolerance(tolerance, additionalDepthThresholds);
}

const double& kxOrvexCollisionChecker::GetCollisionDetectionTolerance() const
{
    // The AddObject overloads that take their own thresholds test them against this value.
    return m_check->GetCollisionDetectionTolerance();
}

const std::set<double>& kxOrvexCollisionChecker::GetAdditionalDepthThresholds() const
{
    // These are also what a tool gets when it is added without thresholds of its own.
    return m_check->GetAdditionalDepthThresholds();
}

void kxOrvexCollisionChecker::OptimizeToolPartProfiles(kxAutoPointer<const kxTool>& tool)
{
    // Touches neither the log nor m_check. The pointer comes in by non-const reference, so the
    // optimizer can put another tool in its place; the outcome matters to the checker once the
    // caller passes it to AddObject.
    cadcam::kxToolPartDefinitionOptimizer::Optimize(tool);
}
