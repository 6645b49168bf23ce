#pragma once

#include "kxOrvexCollisionChecker/session/kxOrvexCollCheckingSessionDeserializer.h"

#include <map>

/// A mirror of the scene that is being replayed: its objects as meshes, where they stand, and its pairs. It gathers
/// the figures of the report, and with visualization parameters it shows the scene after checks and motions, until the
/// user has skipped that. It knows only what its operations tell it, and passes over ids that it doesn't know. An empty
/// pointer stands for an object without a body, and so does whatever no mesh can be made of.
class kxOrvexCollCheckingSessionDeserializer::SessionLogger : public kxOrvexCollisionCheckerNotificationHandler
{
public:
    using Matrix = kxOrvexCollisionChecker::Matrix;
    using Mesh = misc::kxAutoPointer<cadcam::kxTMesh<float>>;
    using Parameters = misc::kxAutoPointer<VisualizationParameters>;

    explicit SessionLogger(Parameters parameters = nullptr) : m_parameters(std::move(parameters)) {}

    void AddObject(const misc::kxstring& id, const misc::kxAutoPointer<const cadcam::kxTool>& tool,
                   const double& approximationTolerance);
    void AddObject(const misc::kxstring& id, const misc::kxAutoPointer<cadcam::kx3dShape<double>>& shape);
    void AddObject(const misc::kxstring& id, const Mesh& mesh);
    void RemoveObject(const misc::kxstring& id);
    /// The figures stay.
    void Reset();

    void AddCollisionPair(const misc::kxstring& id1, const misc::kxstring& id2);
    void AddCollisionPair(const misc::kxstring& id1, const misc::kxstring& id2, double safetyDistance);
    void RemoveCollisionPair(const misc::kxstring& id1, const misc::kxstring& id2);

    void ObjectChanged(const misc::kxstring& id, const Matrix& startMatrix, const Matrix& matrix);
    /// These take the checker's answer, and return whether the call counts: a motion without steps doesn't. A last
    /// step that the motion doesn't have stands for its end.
    bool CheckCollision(bool found);
    bool SimulateMotion(const kxOrvexCollisionChecker::Motion& motion,
                        const kxOrvexCollisionChecker::SimulationTraits& traits, const int& lastStep, bool found);
    void OnCollisionCheckFailed(const kxOrvexCollisionEvent& event, const unsigned int& depthLevel) override;

    SessionReport CreateReport() const;
    Parameters GetVisualizationParameters() const { return m_parameters; }
    void SetVisualizationParameters(Parameters parameters) { m_parameters = std::move(parameters); }

    /// The name under which an object is shown, such as tool-geo 'T1'. Control characters become ^A and the like.
    static misc::kxstring CreateAlias(const misc::kxstring& id, bool isTool);

private:
    friend class kxOrvexCollCheckingSessionDeserializer;

    struct Object
    {
        cadcam::kxTPoint3d<float> GetMiddle() const;

        Mesh mesh;
        bool isTool = false;
        misc::kxstring remark; ///< shown behind the alias
        Matrix placement;
    };
    struct Pair
    {
        bool Joins(const misc::kxstring& a, const misc::kxstring& b) const
        {
            return (first == a && second == b) || (first == b && second == a);
        }

        misc::kxstring first; ///< aliases
        misc::kxstring second;
        bool hasSafetyDistance = false;
    };
    struct Census
    {
        std::uint64_t pairs = 0;
        std::uint64_t pairsWithDistance = 0;
        std::uint64_t objects = 0;
        std::uint64_t tools = 0;
        std::uint64_t triangles = 0;
    };

    /// One that replaces another keeps its pairs, also under a new alias.
    void SetObject(const misc::kxstring& id, const Mesh& mesh, bool isTool, const misc::kxstring& remark);
    /// Empty for an unknown id.
    const misc::kxstring& GetAlias(const misc::kxstring& id) const;
    void UpdateCollisionPairs(const misc::kxstring& alias1, const misc::kxstring& alias2, bool hasSafetyDistance);
    void CountScene(Census& census) const;
    /// What follows a check or a motion.
    void TakeSample(bool found);

    // SceneView.cpp
    void ViewCurrentScene();
    /// With endless wires as long as the scene needs them.
    std::map<misc::kxstring, Object> GetShownObjects() const;
    void DrawStatistics() const;

    std::map<misc::kxstring, misc::kxstring> m_aliases; ///< by id
    std::map<misc::kxstring, Object> m_objects;         ///< by alias
    std::vector<Pair> m_pairs;
    Parameters m_parameters;
    bool m_hasShown = false;

    Census m_sums; ///< over all checks and motions
    std::uint64_t m_motions = 0;
    std::uint64_t m_checks = 0;
    std::uint64_t m_collisions = 0;
};
