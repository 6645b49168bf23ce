// What the player does with each record: the call that it stands for, and what the logger learns of it.

#include "kxOrvexCollisionChecker/session/SessionLogFormat.h"
#include "kxOrvexCollisionChecker/session/SessionLogger.h"

using Player = kxOrvexCollCheckingSessionDeserializer;

namespace
{

// Stands in for the logger's part where a record changes nothing that the logger keeps. It takes
// whatever arguments the record has, so one object serves all such layouts.
struct Unmirrored
{
    void operator()(const auto&...) const {}
};

} // namespace

// Reads the fields once, as a tuple, and spreads them over the arguments of each call. Because the
// reading comes first, a record that breaks off reaches neither checker nor logger.
template <class Layout, class Call, class Mirror>
void Player::Replay(Call call, Mirror mirror)
{
    const auto arguments = Layout::Read(*m_log);
    const auto callOn = [&](auto& target, auto operation)
    { std::apply([&](const auto&... values) { operation(target, values...); }, arguments); };

    // A callback takes the checker's place; the two are never both called for one record.
    if (m_callback)
        callOn(*m_callback, call);
    else
        callOn(*m_checker, call);
    // The logger comes last, so a call that throws leaves its scene as it was.
    if (m_logger)
        callOn(*m_logger, mirror);
}

/// An operation by its name, for checker, callback and logger alike. The values choose among the overloads.
#define KX_CALL(Operation) [](auto& target, const auto&... values) { target.Operation(values...); }
// Layout and operation are given apart, because several layouts lead to overloads of one
// operation. The case returns, so none falls through to the next.
#define KX_REPLAY(Layout, Operation, mirror)                                                                           \
    case session::Layout::id:                                                                                          \
        return Replay<session::Layout>(KX_CALL(Operation), mirror)

void Player::ReplayRecord(std::uint32_t id)
{
    const Unmirrored unmirrored;
    // The logger has a single overload for tools. The trailing pack swallows the depth thresholds
    // and the components flag that the longer layouts add.
    const auto addTool = [](SessionLogger& logger, const auto& tool, const auto& pointer, double tolerance,
                            const auto&...) { logger.AddObject(tool, pointer, tolerance); };
    // The logger keeps only whether a pair has a safety distance, not its values, so distances by
    // zone or axis shrink to true.
    const auto addPairWithZones = [](SessionLogger& logger, const auto& id1, const auto& id2, const auto&)
    { logger.UpdateCollisionPairs(logger.GetAlias(id1), logger.GetAlias(id2), true); };
    // This layout has one matrix where the logger's operation expects two. The logger places by
    // the second, so the same matrix serves as both.
    const auto place = [](SessionLogger& logger, const auto& object, const auto& matrix)
    { logger.ObjectChanged(object, matrix, matrix); };

    switch (id)
    {
        KX_REPLAY(AddObjectTool, AddObject, addTool);
        KX_REPLAY(AddObjectToolWithAdditionalDepthThresholds, AddObject, addTool);
        KX_REPLAY(AddObjectToolWithAdditionalDepthThresholdsEnableComponentsChecking, AddObject, addTool);
        KX_REPLAY(AddObjectMesh, AddObject, KX_CALL(AddObject));
        KX_REPLAY(AddObjectShape, AddObject, KX_CALL(AddObject));
        KX_REPLAY(RemoveObject, RemoveObject, KX_CALL(RemoveObject));
        KX_REPLAY(EnableObject, EnableObject, unmirrored);
        KX_REPLAY(Reset, Reset, KX_CALL(Reset));

        KX_REPLAY(AddCollisionPairNoSafetyDistances, AddCollisionPair, KX_CALL(AddCollisionPair));
        KX_REPLAY(AddCollisionPairSafetyDistance, AddCollisionPair, KX_CALL(AddCollisionPair));
        KX_REPLAY(AddCollisionPairSafetyDistances, AddCollisionPair, addPairWithZones);
        KX_REPLAY(AddCollisionPairNonUniformSafetyDistances, AddCollisionPair, addPairWithZones);
        KX_REPLAY(EnableCollisionPair, EnableCollisionPair, unmirrored);
        KX_REPLAY(RemoveCollisionPair, RemoveCollisionPair, KX_CALL(RemoveCollisionPair));
        KX_REPLAY(RemoveCollisionPairsWithObject, RemoveCollisionPairsInvolvingGivenObject, unmirrored);
        KX_REPLAY(SetSafetyDistances, SetSafetyDistances, unmirrored);
        KX_REPLAY(SetNonUniformSafetyDistances, SetSafetyDistances, unmirrored);
        KX_REPLAY(SetToolPartSafetyDistances, SetToolPartSafetyDistances, unmirrored);
        KX_REPLAY(SetIgnoreObjectParts, SetIgnoreObjectParts, unmirrored);

        KX_REPLAY(ObjectChanged, ObjectChanged, KX_CALL(ObjectChanged));
        KX_REPLAY(ObjectChangedSimple, ObjectChanged, place);
        KX_REPLAY(GetSpatialInformation, GetSpatialInformation, unmirrored);

        KX_REPLAY(ThreadSafeNotification, ThreadSafeNotification, unmirrored);
        KX_REPLAY(RunCheckOnSeparateThread, RunCheckOnSeparateThread, unmirrored);
        KX_REPLAY(SetMaxNumberOfParallelChecks, SetMaxNumberOfParallelChecks, unmirrored);
        KX_REPLAY(SetDynamicCollisionEnabled, SetDynamicCollisionEnabled, unmirrored);
        KX_REPLAY(SetCollisionDetectionTolerance, SetCollisionDetectionTolerance, unmirrored);
    // Checks and motions have their own methods, since the logger needs the result of the call and
    // Replay passes on only the fields.
    case session::CheckCollision::id:
        return ReplayCheck();
    case session::SimulateMotion::id:
        return ReplayMotion();
    default:
        return; // An unknown id is taken to have no fields.
    }
}

// Whatever answers, callback or checker, its result is what the logger counts and uses to decide
// on a showing.
void Player::ReplayCheck()
{
    const auto [staticCheckOnly] = session::CheckCollision::Read(*m_log);
    const bool found =
        m_callback ? m_callback->CheckCollision(staticCheckOnly) : m_checker->CheckCollision(staticCheckOnly);
    if (m_logger)
        m_logger->CheckCollision(found);
}

void Player::ReplayMotion()
{
    const auto [stopAtFirstCollision, motion] = session::SimulateMotion::Read(*m_log);
    const auto view = m_logger ? m_logger->GetVisualizationParameters() : nullptr;
    // A viewer that shows collisions only sets the stop flag even where the host recorded the
    // motion without it. The logger moves its objects up to lastStep, so the picture then belongs
    // to the step where the motion ended.
    const kxOrvexCollisionChecker::SimulationTraits traits{stopAtFirstCollision ||
                                                           (view && view->DisplayOnlyCollisions())};
    // If the call leaves this alone, the logger applies step 0 and no other.
    int lastStep = 0;
    const bool found = m_callback ? m_callback->SimulateMotion(motion, traits, lastStep)
                                  : m_checker->SimulateMotion(motion, traits, lastStep);
    if (m_logger)
        m_logger->SimulateMotion(motion, traits, lastStep, found);
}
