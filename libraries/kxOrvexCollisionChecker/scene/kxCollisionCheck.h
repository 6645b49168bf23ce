#pragma once

#include "kxOrvexCollisionChecker/kxOrvexCollisionChecker.h"
#include "kxOrvexCollisionChecker/scene/SceneRecords.h"
#include "platform/ParallelFor.h"

#include <functional>
#include <map>
#include <optional>
#include <unordered_map>

class kxCollisionCheckerPersistentThread;

/// The scene behind kxOrvexCollisionChecker, whose header says what the operations do: objects, pairs, handlers and
/// the threads that check. Whatever can fail is built beside the scene and then swapped in.
class kxCollisionCheck
{
public:
    using Matrix = kxOrvexCollisionChecker::Matrix;
    using Handler = misc::kxAutoPointer<kxOrvexCollisionCheckerNotificationHandler>;
    using Threshold = misc::kxAutoPointer<ProximityThreshold>;

    kxCollisionCheck(const double& tolerance, const std::set<double>& additionalDepthThresholds,
                     bool supportDynamicCollision, bool componentsChecking, double safetyDistance,
                     bool dynamicCollisionEnabled);
    ~kxCollisionCheck();

    // Objects and settings: kxCollisionCheck.cpp
    void AddObject(const misc::kxstring& id, const misc::kxAutoPointer<const cadcam::kxTool>& tool,
                   const double& approximationTolerance, const std::set<double>& additionalDepthThresholds,
                   bool enableComponentsChecking);
    void AddObject(const misc::kxstring& id, const misc::kxAutoPointer<cadcam::kx3dShape<double>>& shape);
    void AddObject(const misc::kxstring& id, const misc::kxAutoPointer<cadcam::kxTMesh<float>>& mesh);
    void RemoveObject(const misc::kxstring& id);
    void EnableObject(const misc::kxstring& id, bool enable);
    bool IsObjectEnabled(const misc::kxstring& id) const;
    bool IsObjectAdded(const misc::kxstring& id) const;
    bool IsTool(const misc::kxstring& id) const { return m_toolIds.contains(id); }
    bool IsMesh(const misc::kxstring& id) const { return m_objects.contains(id) && !IsTool(id); }
    void Reset();
    void ObjectChanged(const misc::kxstring& id, const Matrix& matrix);
    void ObjectChanged(const misc::kxstring& id, const Matrix& startMatrix, const Matrix& matrix);
    /// One step of a motion: all its objects move, or none.
    void MoveObjects(const std::vector<kxOrvexCollisionChecker::DecoratedMatrix>& step);
    void SetCollisionDetectionTolerance(const double& tolerance, const std::set<double>& additionalDepthThresholds);
    const double& GetCollisionDetectionTolerance() const { return m_tolerance; }
    const std::set<double>& GetAdditionalDepthThresholds() const { return m_depthThresholds; }
    void SetDynamicCollisionEnabled(bool enable) { m_dynamicCollisionEnabled = enable; }
    bool IsDynamicCollisionEnabled() const { return m_dynamicCollisionEnabled; }

    // Pairs: kxCollisionCheckPairs.cpp. An empty threshold stands for the checker's own distances.
    void AddCollisionPair(const misc::kxstring& id1, const misc::kxstring& id2, const Threshold& threshold);
    void EnableCollisionPair(const misc::kxstring& id1, const misc::kxstring& id2, bool enable);
    void RemoveCollisionPair(const misc::kxstring& id1, const misc::kxstring& id2);
    std::list<std::pair<misc::kxstring, misc::kxstring>>
    RemoveCollisionPairsInvolvingGivenObject(const misc::kxstring& id);
    void SetSafetyDistances(const misc::kxstring& id1, const misc::kxstring& id2, const Threshold& threshold);
    void SetIgnoreObjectParts(const misc::kxstring& id1, const misc::kxstring& id2, unsigned int partsOfFirst,
                              unsigned int partsOfSecond);
    void SetToolPartSafetyDistances(const SafetyDistanceSettings& settings);
    double GetSafetyDistance() const { return m_safety.safetyDistance; }
    kxOrvexCollisionChecker::SpatialInformation GetSpatialInformation(const misc::kxstring& id1,
                                                                      const misc::kxstring& id2);

    // Checks and events: kxCollisionCheckDispatch.cpp
    bool CheckCollision(bool staticCheckOnly);
    bool IsChecking() const { return m_isChecking; }
    void RegisterNotificationHandler(Handler handler, bool reportComponentsWithoutCheck);
    void ThreadSafeNotification(bool enable) { m_threadSafeNotification = enable; }
    bool IsThreadSafeNotificationEnabled() const { return m_threadSafeNotification; }
    void RunCheckOnSeparateThread(bool enable);
    bool IsCheckRanOnSeparateThread() const { return m_worker != nullptr; }
    void SetMaxNumberOfParallelChecks(int count);
    int GetThreadCount();
    /// The threads that so many objects are worth, at least 1.
    int GetThreadCountForObjects(std::size_t count) const;
    /// To be asked before whatever adds, removes, moves or checks: a handler that is called at once must not pull the
    /// pairs from under the check, nor wait for its end.
    void RefuseDuringCheck() const;

private:
    /// What was found for one pair, and who found it.
    struct Finding
    {
        kxCollisionChecker::Event event;
        misc::kxAutoPointer<kxCollisionChecker> checker;
    };
    struct Findings
    {
        std::shared_ptr<const std::set<double>> thresholds; ///< those that a handler sets are for later checks
        bool any = false;
        std::map<std::size_t, Finding> undelivered = {}; ///< by the place of the pair
        std::exception_ptr failure = {};                 ///< of the first pair that couldn't be checked
        std::size_t failed = 0;                          ///< its place
    };

    ObjectState* FindObject(const misc::kxstring& id);
    void SetBody(const misc::kxstring& id, ObjectBody body);
    /// As they are once the object has this body.
    std::vector<LeafPair> RemakeLeafPairs(const CollisionPair& pair, const ObjectState& object, const ObjectBody& body,
                                          const PairSettings& settings) const;
    void Place(ObjectState& object, const Matrix* start, const Matrix& matrix);

    CollisionPair* FindPair(const misc::kxstring& id1, const misc::kxstring& id2);
    /// As they are with these bodies, which needn't be those of the pair's objects yet.
    std::vector<LeafPair> MakeLeafPairs(const CollisionPair& pair, const ObjectBody& first, const ObjectBody& second,
                                        const PairSettings& settings, bool sweep) const;
    /// After the pair, or one of its bodies, is new.
    void UpdateSweepExpected(CollisionPair& pair, bool isPairOrToolNew) const;
    misc::kxAutoPointer<kxToolMotionCheck> MakeMotionCheck(const misc::kxstring& id, const ObjectBody& tool,
                                                           unsigned int parts, SweptMesh& mesh,
                                                           const Threshold& zones) const;
    /// Changes all checkers of the pair, or none.
    void ChangeCheckers(CollisionPair& pair, const std::function<void(kxCollisionChecker&)>& change);
    void RemovePair(CollisionPair& pair);
    void OnPairsChanged();
    /// Lists what a check walks through, and counts the threads that this is worth, unless the pairs are still the
    /// same.
    void ListLeafPairs();

    static void AddDetail(misc::kxException& error, const misc::kxstring& detail);
    void CheckPairs(bool staticCheckOnly, Findings& findings);
    kxCollisionChecker::Event Check(const LeafPair& leaves, bool staticCheckOnly, std::uint64_t sweptCheck) const;

    double m_tolerance = 0;
    std::set<double> m_depthThresholds;
    std::shared_ptr<const std::set<double>> m_gradingThresholds; ///< the same, for a check to hold on to
    SafetyDistanceSettings m_safety;
    bool m_supportDynamicCollision;
    bool m_dynamicCollisionEnabled;
    bool m_componentsChecking;

    std::unordered_map<misc::kxstring, ObjectState> m_objects;
    std::set<misc::kxstring> m_toolIds;
    std::uint64_t m_nextRank = 0;
    std::vector<std::unique_ptr<CollisionPair>> m_pairs; ///< in the order in which they were made or remade
    std::vector<const LeafPair*> m_leafPairs;            ///< of all pairs, once they are listed
    std::uint64_t m_nextSweptCheck = 1;

    std::list<Handler> m_handlers;
    bool m_reportComponentsWithoutCheck = false;
    bool m_threadSafeNotification = true;
    bool m_isChecking = false;
    int m_maxParallelChecks = 1;
    std::optional<int> m_threadCount; ///< until a pair comes or goes
    platform::LoopHelpers m_helpers;
    std::shared_ptr<kxCollisionCheckerPersistentThread> m_worker;
};
