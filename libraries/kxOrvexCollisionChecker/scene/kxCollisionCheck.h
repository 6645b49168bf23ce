#pragma once

#include "kxOrvexCollisionChecker/kxOrvexCollisionChecker.h"
#include "kxOrvexCollisionChecker/scene/SceneRecords.h"

#include <map>
#include <optional>
#include <unordered_map>
#include <unordered_set>

class kxCollisionCheckerPersistentThread;

/// The scene behind kxOrvexCollisionChecker, whose header says what the operations do: objects, pairs, handlers and
/// the threads that check. Whatever can fail is built beside the scene and then swapped in.
class kxCollisionCheck : public kxOrvexObjectInterferenceEventVisitor
{
public:
    using Matrix = kxOrvexCollisionChecker::Matrix;
    using Handler = misc::kxAutoPointer<kxOrvexCollisionCheckerNotificationHandler>;
    using Threshold = misc::kxAutoPointer<ProximityThreshold>;

    kxCollisionCheck(const double& tolerance, const std::set<double>& additionalDepthThresholds,
                     bool supportDynamicCollision, bool componentsChecking, double safetyDistance,
                     bool dynamicCollisionEnabled);
    virtual ~kxCollisionCheck();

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
    void RegisterNotificationHandler(Handler handler, bool reportComponentsWithoutCheck);
    void ThreadSafeNotification(bool enable) { m_threadSafeNotification = enable; }
    bool IsThreadSafeNotificationEnabled() const { return m_threadSafeNotification; }
    void RunCheckOnSeparateThread(bool enable);
    bool IsCheckRanOnSeparateThread() const { return m_worker != nullptr; }
    void SetMaxNumberOfParallelChecks(int count);
    int GetThreadCount();
    /// The threads that so many objects are worth, at least 1.
    int GetThreadCountForObjects(std::size_t count) const;
    void Visit(const kxOrvexProximityEvent& event) override;
    void Visit(const kxOrvexCollisionEvent& event) override;
    void Visit(const kxOrvexObjectInterferenceEvent& event) override;

private:
    /// What a pair is made from. While an object is being replaced, the body isn't yet that of the state.
    struct PairSide
    {
        ObjectState* object;
        const ObjectBody* body;
    };
    using PairRecords = std::vector<CollisionPairRecord>;
    using EventQueue = std::map<std::size_t, kxCollisionChecker::Event>;

    ObjectState* FindObject(const misc::kxstring& id);
    void AddWithoutBody(const misc::kxstring& id);
    void SetBody(const misc::kxstring& id, ObjectBody body);
    void Place(ObjectState& object, const Matrix* start, const Matrix& matrix);

    PairRecords MakePair(const PairSide& first, const PairSide& second, const Threshold& threshold);
    misc::kxAutoPointer<kxCollisionChecker> MakeToolChecker(const ObjectBody& tool, const ObjectLeaf& toolLeaf,
                                                            const ObjectBody& other, const ObjectLeaf& otherLeaf,
                                                            const Threshold& threshold);
    /// The object's pairs as they will be with another body.
    PairRecords RemakePairs(ObjectState& object, const ObjectBody& body);
    void AddRecords(PairRecords records);
    void RemoveRecords(std::vector<CollisionPairRecord*> records);
    std::vector<CollisionPairRecord*> GetRecordsBetween(const misc::kxstring& id1, const misc::kxstring& id2);

    /// A handler that is called at once must not pull the pairs from under the check, nor wait for its end.
    void RefuseDuringCheck() const;
    /// Without a queue, events are delivered at once.
    bool CheckPairs(bool staticCheckOnly, EventQueue* queue);

    double m_tolerance = 0;
    std::set<double> m_depthThresholds;
    SafetyDistanceSettings m_safety;
    bool m_supportDynamicCollision;
    bool m_dynamicCollisionEnabled;
    bool m_componentsChecking;

    std::unordered_map<misc::kxstring, ObjectState> m_objects;
    std::unordered_set<misc::kxstring> m_toolIds;
    std::vector<std::unique_ptr<CollisionPairRecord>> m_pairs; ///< in the order of their creation

    std::list<Handler> m_handlers;
    bool m_reportComponentsWithoutCheck = false;
    bool m_threadSafeNotification = true;
    bool m_isChecking = false;
    int m_maxParallelChecks = 1;
    std::optional<int> m_threadCount; ///< until a pair comes or goes
    std::shared_ptr<kxCollisionCheckerPersistentThread> m_worker;
};
