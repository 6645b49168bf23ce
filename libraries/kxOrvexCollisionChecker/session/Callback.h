/*
 * Declares the calls that a replay makes, as pure virtual functions without any state. An
 * implementation receives the checker through SetCollisionChecker and then the calls on objects,
 * pairs, movement and settings, and decides for each whether to forward it. Since nothing has a
 * default body, a new function here must be added to every concrete implementation.
 */
#pragma once

#include "kxOrvexCollisionChecker/kxOrvexCollisionChecker.h"

namespace session
{

/// Receives the calls of a replay in place of the checker, whose header says what they mean. It gets that checker
/// first, and may pass them on.
class Callback
{
public:
    using Checker = kxOrvexCollisionChecker;
    using Id = misc::kxstring;
    using Tool = misc::kxAutoPointer<const cadcam::kxTool>;

    virtual ~Callback() = default;

    virtual void SetCollisionChecker(misc::kxAutoPointer<Checker> checker) = 0;

    virtual void AddObject(const Id& id, const misc::kxAutoPointer<cadcam::kx3dShape<double>>& shape) = 0;
    // The mesh field of a log reads a repeated mesh as the same object, so several calls may share
    // one mesh, and changing it would change it for all of them.
    virtual void AddObject(const Id& id, const misc::kxAutoPointer<cadcam::kxTMesh<float>>& mesh) = 0;
    // The tool comes in three overloads instead of one with default arguments, so an
    // implementation can tell a call that left an argument out from one that gave it.
    virtual void AddObject(const Id& id, const Tool& tool, const double& approximationTolerance,
                           const std::set<double>& additionalDepthThresholds, bool enableComponentsChecking) = 0;
    virtual void AddObject(const Id& id, const Tool& tool, const double& approximationTolerance,
                           const std::set<double>& additionalDepthThresholds) = 0;
    virtual void AddObject(const Id& id, const Tool& tool, const double& approximationTolerance) = 0;
    virtual void RemoveObject(const Id& id) = 0;
    virtual void EnableObject(const Id& id, bool enable) = 0;
    virtual void Reset() = 0;

    virtual void AddCollisionPair(const Id& id1, const Id& id2, const std::vector<Checker::Point>& safetyDistances) = 0;
    virtual void AddCollisionPair(const Id& id1, const Id& id2, const std::vector<double>& safetyDistances) = 0;
    virtual void AddCollisionPair(const Id& id1, const Id& id2, double safetyDistance) = 0;
    virtual void AddCollisionPair(const Id& id1, const Id& id2) = 0;
    virtual void EnableCollisionPair(const Id& id1, const Id& id2, bool enable) = 0;
    virtual void RemoveCollisionPair(const Id& id1, const Id& id2) = 0;
    // Returns nothing, unlike the function of this name in kxCollisionCheck, which lists the pairs
    // removed.
    virtual void RemoveCollisionPairsInvolvingGivenObject(const Id& id) = 0;
    virtual void SetSafetyDistances(const Id& id1, const Id& id2, const std::vector<Checker::Point>& distances) = 0;
    virtual void SetSafetyDistances(const Id& id1, const Id& id2, const std::vector<double>& distances) = 0;
    // The pointer may be empty: the log has a flag for that case, and its reader then returns
    // null.
    virtual void SetToolPartSafetyDistances(const misc::kxAutoPointer<Checker::ToolPartSafetyDistances>& distances) = 0;
    // The parts go with the ids as given in this call; kxCollisionCheck swaps them if the pair was
    // added the other way round.
    virtual void SetIgnoreObjectParts(const Id& id1, const Id& id2, unsigned int partsOfFirst,
                                      unsigned int partsOfSecond) = 0;

    virtual void ObjectChanged(const Id& id, const Checker::Matrix& startMatrix, const Checker::Matrix& matrix) = 0;
    virtual void ObjectChanged(const Id& id, const Checker::Matrix& matrix) = 0;
    virtual bool CheckCollision(bool staticCheckOnly) = 0;
    // Has two results: the returned bool, and lastStep, which an implementation sets through the
    // reference.
    virtual bool SimulateMotion(const Checker::Motion& motion, const Checker::SimulationTraits& traits,
                                int& lastStep) = 0;
    // In kxCollisionCheck the first point belongs to id1, whatever the order of the pair, so
    // arguments must be forwarded unswapped.
    virtual Checker::SpatialInformation GetSpatialInformation(const Id& id1, const Id& id2) = 0;

    virtual void ThreadSafeNotification(bool enable) = 0;
    virtual void RunCheckOnSeparateThread(bool enable) = 0;
    // Negative counts are meaningful, as kxCollisionCheck takes them for the number of processors,
    // so they should be passed on unchanged.
    virtual void SetMaxNumberOfParallelChecks(int count) = 0;
    virtual void SetDynamicCollisionEnabled(bool enable) = 0;
    virtual void SetCollisionDetectionTolerance(const double& tolerance,
                                                const std::set<double>& additionalDepthThresholds) = 0;
};

} // namespace session
