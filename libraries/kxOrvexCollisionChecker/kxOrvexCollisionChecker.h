#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/geometry/shapes/kx3dShape.h"
#include "cadcam/mesh/kxTMesh.h"
#include "cadcam/tools/kxTool.h"
#include "kxOrvexCollisionChecker/kxOrvexCollisionCheckException.h"
#include "kxOrvexCollisionChecker/kxOrvexCollisionCheckerNotificationHandler.h"
#include "misc/math/kxFloatExceptionGuard.h"

#include <list>
#include <memory>
#include <set>
#include <utility>
#include <vector>

class kxCollisionCheck;
class SessionRecorder;
namespace session
{
struct LogFile;
}

/// The collision checker of one machine. The host adds its tools, meshes and shapes under ids of its choice, says
/// which pairs to watch, moves the objects and asks for checks. What a check finds goes to the host's handlers.
///
/// All lengths are in one unit, the host's: nothing is converted, so rescale an inch tool for a scene in millimetres by
/// its SetUnits. A call that fails throws misc::kxException, which is no std::exception, or std::bad_alloc or
/// std::system_error when memory or threads run out, and leaves the scene as it was. Calls come from one thread at a
/// time; several checkers may share tools, meshes and shapes.
class kxOrvexCollisionChecker
{
public:
    using Matrix = cadcam::kxMatrix<float, 4, 4>;
    using Point = cadcam::kxTPoint3d<double>;

    /// Where one object stands at one step of a motion.
    struct DecoratedMatrix
    {
        misc::kxstring objectId;
        Matrix matrix;
    };
    /// Steps, each with the objects that move.
    using Motion = std::vector<std::vector<DecoratedMatrix>>;

    struct SimulationTraits
    {
        bool stopAtFirstCollision = false;
    };

    struct SpatialInformation
    {
        double distance = 0;
        Point firstPoint;
        Point secondPoint;
    };

    /// The cutting part has none: it is meant to touch.
    struct ToolPartSafetyDistances
    {
        double holder = 0;
        double arbor = 0;
        double nonCuttingPart = 0;
    };

    /// - tolerance: how deep a tool may reach into something without colliding. Pairs without a tool have none.
    /// - additionalDepthThresholds: greater depths, which grade a tool's collisions.
    /// - supportDynamicCollision: whether moves can be swept at all; dynamicCollisionEnabled is the first state of
    ///   SetDynamicCollisionEnabled.
    /// - safetyDistance: for pairs that get none of their own; 0 for none.
    /// - enableComponentsChecking: every tool is checked, and reported, part by part.
    /// - defaultLogFile: where all calls are recorded, unless the line "logFile = ..." of kxOrvexCollisionChecker.ini
    ///   beside the host's executable names another file, of which each checker at a time takes a numbered variant.
    ///   Nothing is recorded unless the path names a folder that exists. A log that can't be written fails this and
    ///   every recorded call with kxmiscException 2149.
    kxOrvexCollisionChecker(double tolerance, const std::set<double>& additionalDepthThresholds,
                            bool supportDynamicCollision, bool dynamicCollisionEnabled, double safetyDistance,
                            bool enableComponentsChecking, const misc::kxstring& defaultLogFile = {});
    /// Checks at rest only.
    kxOrvexCollisionChecker(double tolerance, const std::set<double>& additionalDepthThresholds, double safetyDistance,
                            bool enableComponentsChecking, const misc::kxstring& defaultLogFile = {});
    /// Checks at rest only, with depth thresholds of 2, 3 and 10 times the tolerance.
    kxOrvexCollisionChecker(double tolerance, double safetyDistance, bool enableComponentsChecking,
                            const misc::kxstring& defaultLogFile = {});
    kxOrvexCollisionChecker(const kxOrvexCollisionChecker&) = delete;
    kxOrvexCollisionChecker& operator=(const kxOrvexCollisionChecker&) = delete;
    ~kxOrvexCollisionChecker();

    // Objects. A new one is enabled and stands at the identity. That also goes for one that replaces another of the
    // same id: it keeps the pairs, but they are switched on and lose their own distances and ignored parts. An empty
    // pointer takes the body out of an object, or adds one without. Its pairs live on, and what they are given
    // meanwhile holds for the next body.

    /// The tool has its tip at the origin and its axis along z. Where it has no exact shapes, chords leave its outline
    /// by the approximation tolerance at most.
    void AddObject(const misc::kxstring& id, const misc::kxAutoPointer<const cadcam::kxTool>& tool,
                   const double& approximationTolerance);
    /// With depth thresholds of its own for checks at rest; none may be below the tolerance.
    void AddObject(const misc::kxstring& id, const misc::kxAutoPointer<const cadcam::kxTool>& tool,
                   const double& approximationTolerance, const std::set<double>& additionalDepthThresholds);
    void AddObject(const misc::kxstring& id, const misc::kxAutoPointer<const cadcam::kxTool>& tool,
                   const double& approximationTolerance, const std::set<double>& additionalDepthThresholds,
                   bool enableComponentsChecking);
    /// A shape is solid.
    void AddObject(const misc::kxstring& id, const misc::kxAutoPointer<cadcam::kx3dShape<double>>& shape);
    /// A mesh is a surface: what lies wholly inside it doesn't touch it. Later changes of the mesh aren't seen.
    void AddObject(const misc::kxstring& id, const misc::kxAutoPointer<cadcam::kxTMesh<float>>& mesh);
    /// With its pairs. This and the other calls on one object pass over an unknown id.
    void RemoveObject(const misc::kxstring& id);
    /// Enabling an object that was disabled switches on all its pairs with enabled objects, also those that were
    /// switched off one by one.
    void EnableObject(const misc::kxstring& id, bool enable);
    bool IsObjectEnabled(const misc::kxstring& id) const;
    bool IsObjectAdded(const misc::kxstring& id) const;
    bool IsTool(const misc::kxstring& id) const;
    /// Shapes count as meshes.
    bool IsMesh(const misc::kxstring& id) const;
    /// Removes all objects and pairs. Settings and handlers stay, and IsTool still knows the former tools.
    void Reset();

    // Pairs. The order of the two ids matters only for the order in events.

    /// Adding a pair that exists switches it on and changes nothing else. kxCollisionCheckFormatException 52 for an
    /// unknown id, or the same one twice. A pair that would be swept throws when its tool can't be.
    void AddCollisionPair(const misc::kxstring& id1, const misc::kxstring& id2);
    void AddCollisionPair(const misc::kxstring& id1, const misc::kxstring& id2, double safetyDistance);
    /// Each distance is a zone, and an event names the innermost that is violated.
    void AddCollisionPair(const misc::kxstring& id1, const misc::kxstring& id2,
                          const std::vector<double>& safetyDistances);
    /// A zone is an ellipsoid with these semi-axes, along the axes of the pair's mesh, else of the object that was
    /// added first. A swept pair keeps the outermost zone's longest in all directions.
    void AddCollisionPair(const misc::kxstring& id1, const misc::kxstring& id2,
                          const std::vector<Point>& safetyDistances);
    void EnableCollisionPair(const misc::kxstring& id1, const misc::kxstring& id2, bool enable);
    void RemoveCollisionPair(const misc::kxstring& id1, const misc::kxstring& id2);
    /// Returns the pairs that it removed.
    std::list<std::pair<misc::kxstring, misc::kxstring>>
    RemoveCollisionPairsInvolvingGivenObject(const misc::kxstring& id);
    /// Without a distance above 0 the pair gets the checker's. Throws when there is no such pair.
    void SetSafetyDistances(const misc::kxstring& id1, const misc::kxstring& id2, const std::vector<double>& distances);
    void SetSafetyDistances(const misc::kxstring& id1, const misc::kxstring& id2, const std::vector<Point>& distances);
    /// For pairs added afterwards that get no distances of their own; tools added afterwards are checked part by
    /// part. An empty pointer takes away these distances and the checker's safety distance, too.
    void SetToolPartSafetyDistances(const misc::kxAutoPointer<ToolPartSafetyDistances>& distances);
    const misc::kxAutoPointer<ToolPartSafetyDistances>& GetToolPartSafetyDistances() const;
    double GetSafetyDistance() const;
    /// Flags of tool parts (cadcam::ToolPartFlag) that give no event in this pair. Throws when there is no such pair.
    void SetIgnoreObjectParts(const misc::kxstring& id1, const misc::kxstring& id2, unsigned int partsOfFirst,
                              unsigned int partsOfSecond);
    void SetIgnoreToolCuttingParts(const misc::kxstring& id1, const misc::kxstring& id2, bool ignore);

    // Moves and checks.

    /// Places the object. A swept pair goes there from the placement before, or from the start matrix. Only an object's
    /// last move before a check is swept, and none before a pair's first check. After AddObject the object has no move
    /// until the next check, and if it was switched off at every check until then, its first placement is none either.
    /// A new tool's pairs follow only moves with a start matrix. Throws for a matrix that is singular or not finite, as
    /// which all beyond 1e12 counts, or whose last row isn't 0, 0, 0, 1. But until an object is placed, a matrix of
    /// zeros says that it isn't yet, and changes nothing.
    void ObjectChanged(const misc::kxstring& id, const Matrix& matrix);
    void ObjectChanged(const misc::kxstring& id, const Matrix& startMatrix, const Matrix& matrix);
    /// Whether any pair gave an event, of collision or of proximity. Swept pairs check their last move, unless
    /// staticCheckOnly is set; asked again without a move, they repeat a collision, without its depth, but no warning.
    /// Where pairs can't be checked, the events of the others come first, and then the first exception, with the ids of
    /// its pair.
    bool CheckCollision(bool staticCheckOnly = false);
    /// Moves and checks step by step. Returns the answer of the last step that it made, whose index goes to lastStep.
    bool SimulateMotion(const Motion& motion, const SimulationTraits& traits, int& lastStep);
    /// The least distance of a pair, switched on or not, with the nearest point on each object. Ignored parts count. A
    /// tool counts as shrunk by the tolerance. 1e308 where one has no body. kxCollisionCheckFormatException 190 for an
    /// unknown id, 193 without a pair.
    SpatialInformation GetSpatialInformation(const misc::kxstring& id1, const misc::kxstring& id2);

    // Settings.

    /// Handlers are called in the order of registration and stay for the checker's life.
    void RegisterNotificationHandler(misc::kxAutoPointer<kxOrvexCollisionCheckerNotificationHandler> handler,
                                     bool reportComponentsWithoutCheck = false);
    /// On, as at first: events come after the check, on the caller's thread, in the order of the pairs. Off: at once,
    /// on the thread that found them, and a handler must not call the checker: checking, adding and removing throw.
    void ThreadSafeNotification(bool enable);
    bool IsThreadSafeNotificationEnabled() const;
    /// The caller still waits for the answer.
    void RunCheckOnSeparateThread(bool enable);
    bool IsCheckRanOnSeparateThread() const;
    /// 1 at first; negative for all processors. Counts from the next time that a pair is added or removed. A check
    /// takes at most one thread for 40 pairs, and one for 9 objects. Adding a large mesh takes up to so many as well.
    void SetMaxNumberOfParallelChecks(int count);
    /// The threads that the scene, or this motion in it, is worth. The motion may be null.
    int GetRequiredNumberOfParallelChecks(const Motion* motion) const;
    /// A pair of a tool and a mesh is swept when this was on as the mesh was added, and as the pair or one of its
    /// objects last was. A pair whose tool can't be swept, made while this was off, stays at rest when its mesh is
    /// added anew.
    void SetDynamicCollisionEnabled(bool enable);
    bool IsDynamicCollisionEnabled() const;
    /// For tools and pairs added afterwards.
    void SetCollisionDetectionTolerance(const double& tolerance, const std::set<double>& additionalDepthThresholds);
    const double& GetCollisionDetectionTolerance() const;
    const std::set<double>& GetAdditionalDepthThresholds() const;

    /// Points to a new tool of the same shape afterwards, whose parts have their profiles in normal form.
    static void OptimizeToolPartProfiles(misc::kxAutoPointer<const cadcam::kxTool>& tool);

private:
    friend class kxOrvexCollCheckingSessionDeserializer;

    /// With the settings file heard already.
    kxOrvexCollisionChecker(const session::LogFile& logFile, double tolerance,
                            const std::set<double>& additionalDepthThresholds, bool supportDynamicCollision,
                            bool dynamicCollisionEnabled, double safetyDistance, bool enableComponentsChecking);
    static std::set<double> DeriveDepthThresholds(double tolerance);
    template <class Layout, class... Argument>
    void Record(const Argument&... arguments);
    template <class Layout, class... Argument>
    void RecordOutsideCheck(const Argument&... arguments);

    /// Whatever floating-point traps the host has set, none springs during a call.
    struct Call
    {
        kxCollisionCheck* operator->() const { return check; }

        kxCollisionCheck* check;
        misc::kxFloatExceptionGuard silence{false};
    };
    struct CheckPointer : std::unique_ptr<kxCollisionCheck>
    {
        using std::unique_ptr<kxCollisionCheck>::operator=;
        Call operator->() const { return {get()}; }
    };
    CheckPointer m_check;
    std::unique_ptr<SessionRecorder> m_recorder; ///< may be empty
    misc::kxAutoPointer<ToolPartSafetyDistances> m_toolPartSafetyDistances;
};
