/*
 * Casts moving objects through single objects or a whole scene and collects the intervals in which
 * they touch. Both kinds of cast make a Cast, which checks its input, sends each moving leaf
 * through the obstacles and hands over the results at the end. The convex library reports contacts
 * through a C callback, so exceptions are kept there and thrown again once it has returned. The
 * scene keeps its objects twice, in the library's scene and in a list of pointers, and both must
 * change together.
 */
#include "solid/adapters/kxCollSolidScene.h"

#include "solid/adapters/ConvexValues.h"
#include "solid/adapters/kxCollSolidObject.h"
#include "solid/adapters/kxSolidAdaptersException.h"
#include "solid/convex/scene/DT_Scene.h"

#include <exception>

namespace solid
{

using collision::kxCollCastResults;
using collision::ObjectPointer;

namespace
{

/// Casts the leaves of a moving object until the results are complete.
class Cast
{
public:
    // All checks are made before the first cast. The results are gathered in a member of their
    // own, so the caller's stay as they were when something throws before Finish.
    Cast(const ObjectPointer& moving, const Point& source, const Point& target, std::uint32_t type)
        : m_leaves(collision::CollectLeaves(moving)), m_source(source), m_target(target), m_results(type)
    {
        // The convex library would answer both with "nothing is touched".
        if (!convex::IsCoordinate(ToVector(source)) || !convex::IsCoordinate(ToVector(target)))
            throw misc::kxException(0, L"The way of a cast must be finite");
        for (const ObjectPointer& leaf : m_leaves)
        {
            if (AsSolidObject(leaf).GetConvexObject()->IsComplex())
                throw kxSolidAdaptersException(kxSolidAdaptersException::notConvex);
        }
    }

    /// The function is DT_ObjectShapeCast or DT_ShapeCast.
    template <class Function, class Obstacle>
    void Through(const Function& function, Obstacle* obstacle)
    {
        for (const ObjectPointer& pointer : m_leaves)
        {
            // Also ends later calls at once, when the results became complete at an earlier
            // obstacle.
            if (m_results.IsComplete())
                return;
            const kxCollSolidObject& leaf = AsSolidObject(pointer);
            float matrix[16];
            // The matrix says where the leaf stands now; source and target are added to that. An
            // unrotated leaf at x = 10 with source 1 and target 5 sweeps from 11 to 15.
            DT_GetMatrixf(leaf.GetConvexObject(), matrix);
            m_count += function(obstacle, leaf.GetShape()->Get(), matrix, m_source.GetCoordinates(),
                                m_target.GetCoordinates(), OnPassage, this);
            if (m_failure)
                std::rethrow_exception(m_failure);
        }
    }

    std::uint32_t Finish(kxCollCastResults& results)
    {
        results = std::move(m_results);
        return m_count;
    }

private:
    // The library takes an exception from a callback as "stop" and would lose it, so it is stored
    // for Through to rethrow. Any result but 0 ends the search: after a failure, or after one
    // interval when only the first is wanted.
    static std::int32_t OnPassage(void* self, void*, std::uint32_t, double entry, double exit)
    {
        Cast& cast = *static_cast<Cast*>(self);
        try
        {
            cast.m_results.AddInterval(entry, exit);
        }
        catch (...)
        {
            cast.m_failure = std::current_exception();
        }
        return cast.m_failure || cast.m_results.GetCollisionType() == kxCollCastResults::firstInterval;
    }

    std::list<ObjectPointer> m_leaves;
    Point m_source;
    Point m_target;
    kxCollCastResults m_results;
    std::uint32_t m_count = 0;
    std::exception_ptr m_failure;
};

} // namespace

kxCollSolidScene::kxCollSolidScene() : m_scene(DT_Scenes::Create()) {}

// The body runs before the members are destroyed, so the list still holds the objects while the
// library's scene goes.
kxCollSolidScene::~kxCollSolidScene()
{
    DT_DestroyScene(m_scene);
}

void kxCollSolidScene::AddObject(const Pointer& object)
{
    // The list node is allocated before the scene changes, and splice needs no memory. If either
    // of the first two steps throws, the scene and the list still agree.
    std::list<Pointer> entry{object};
    m_scene->Add(*AsSolidObject(object).GetConvexObject());
    m_objects.splice(m_objects.end(), entry);
}

void kxCollSolidScene::RemoveObject(const Pointer& object)
{
    // Takes out every entry of the object. One added three times is then removed three times from
    // the library's scene, too.
    const std::size_t count = m_objects.remove(object);
    if (count == 0)
        throw misc::kxException(0, L"The object is not in the scene");
    for (std::size_t i = 0; i < count; ++i)
        DT_RemoveObject(m_scene, AsSolidObject(object).GetConvexObject());
}

std::uint32_t kxCollSolidScene::ObjectShapeCast(const Pointer& moving, const Pointer& standing, const Point& source,
                                                const Point& target, kxCollCastResults& results)
{
    // One Cast serves all standing leaves, so that intervals and counts add up: two moving and
    // three standing leaves take up to six casts.
    Cast cast(moving, source, target, results.GetCollisionType());
    for (const Pointer& leaf : collision::CollectLeaves(standing))
        cast.Through(DT_ObjectShapeCast, AsSolidObject(leaf).GetConvexObject());
    return cast.Finish(results);
}

std::uint32_t kxCollSolidScene::ShapeCast(const Pointer& moving, const Point& source, const Point& target,
                                          kxCollCastResults& results)
{
    Cast cast(moving, source, target, results.GetCollisionType());
    cast.Through(DT_ShapeCast, m_scene);
    return cast.Finish(results);
}

void CreateCollSolidScene(misc::kxAutoPointer<collision::kxCollScene<double>>& scene)
{
    scene = misc::kxAutoPointer(new kxCollSolidScene);
}

} // namespace solid
