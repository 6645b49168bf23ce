/*
 * Answers closest-pair, ray cast and shape cast questions for one object or a whole scene. Each
 * entry point checks its handles and input first and returns an empty result, with the caller's
 * outputs untouched, when they fail. A cast is a motion from source to target, and its parameters
 * count along that way, 0 at the source and 1 at the target. Scene casts take members from the
 * broad phase and put each through the search that the single-object cast uses: rays keep one hit,
 * shapes report passages to a callback.
 */
#include "solid/convex/Arguments.h"
#include "solid/convex/queries/Casts.h"
#include "solid/convex/queries/ComplexQueries.h"
#include "solid/convex/scene/DT_Object.h"
#include "solid/convex/scene/DT_Scene.h"

#include <limits>

using namespace convex;

namespace
{

/// The convex that a cast moves, or none for a shape that is no convex.
bool ReadMovingShape(const DT_Shape* shape, const float* matrix, DT_Convex& convex)
{
    // The state may be read only after the shape is known to be alive, so the order of the two
    // tests matters.
    if (!DT_Shapes::IsAlive(shape) || shape->state != DT_Shape::State::Convex)
        return false;
    convex = shape->convex.convex;
    if (matrix == nullptr)
        return true;
    const DT_Placement placement = ReadMatrix(matrix);
    convex = Placed(convex, placement, UniformScale(placement.basis));
    // A matrix that leaves no usable box is refused. The convex has been overwritten by then, so
    // it means nothing to the caller after false.
    return BoxOf(convex).IsUsable();
}

/// Passes what a shape cast finds on to the caller.
class CastReporter final : public PassageReceiver
{
public:
    CastReporter(DT_CastCallback callback, void* clientData) : m_callback(callback), m_clientData(clientData) {}

    // The client is stored before the search starts because OnPassage is told the element and the
    // parameters, but not the object.
    void Cast(const DT_Object& object, const Motion& motion)
    {
        m_client = object.GetClient();
        FindPassages(object.GetBare(), motion, *this);
    }
    std::uint32_t GetCount() const { return m_count; }

    SearchControl OnPassage(std::uint32_t element, double entry, double exit) override
    {
        // Counted before the callback runs, so the passage that makes it answer Stop is included.
        ++m_count;
        const auto answer =
            Guarded<std::int32_t>(1, [&] { return m_callback(m_clientData, m_client, element, entry, exit); });
        return answer != 0 ? SearchControl::Stop : SearchControl::Continue;
    }

private:
    DT_CastCallback m_callback;
    void* m_clientData;
    void* m_client = nullptr;
    std::uint32_t m_count = 0;
};

} // namespace

double DT_GetClosestPair(DT_Object* object1, DT_Object* object2, double max_distance, double point1[3],
                         double point2[3])
{
    const misc::kxFloatExceptionGuard silence(false);
    // About 1.3e154, the largest value whose square is still finite. It stands for "no pair"
    // towards the caller in place of the internal infinity.
    const double none = std::sqrt(std::numeric_limits<double>::max());
    // Written as a negation so that a NaN bound is refused along with negative ones.
    if (!DT_Objects::IsAlive(object1) || !DT_Objects::IsAlive(object2) || !(max_distance >= 0))
        return none;
    Witnesses witnesses;
    const double distance = FindClosestPoints(object1->GetPlaced(), object2->GetPlaced(), max_distance, witnesses);
    if (distance == noDistance)
        return none;
    Write(witnesses.a, point1);
    Write(witnesses.b, point2);
    return distance;
}

bool DT_ObjectRayCast(DT_Object* object, const double source[3], const double target[3], double max_parameter,
                      double* parameter, double normal[3])
{
    const misc::kxFloatExceptionGuard silence(false);
    const DT_Convex point;
    Motion ray{point, {}, {}};
    if (!DT_Objects::IsAlive(object) || !Read(source, ray.source) || !Read(target, ray.target))
        return false;
    Vector direction;
    // max_parameter goes in as the bound and comes out as the parameter of the hit, which is what
    // the caller gets below.
    if (!FindFirstHit(object->GetBare(), ray, max_parameter, direction))
        return false;
    if (parameter != nullptr)
        *parameter = max_parameter;
    Write(direction, normal);
    return true;
}

uint32_t DT_ObjectShapeCast(DT_Object* object, DT_Shape* shape, const float* matrix, const double source[3],
                            const double target[3], DT_CastCallback callback, void* client_data)
{
    const misc::kxFloatExceptionGuard silence(false);
    DT_Convex convex;
    // The motion is set up before ReadMovingShape fills in the convex, so it has to refer to the
    // convex, not copy it, and the convex must outlive it.
    Motion motion{convex, {}, {}};
    if (!DT_Objects::IsAlive(object) || callback == nullptr || !ReadMovingShape(shape, matrix, convex) ||
        !Read(source, motion.source) || !Read(target, motion.target))
        return 0;
    CastReporter reporter(callback, client_data);
    reporter.Cast(*object, motion);
    return reporter.GetCount();
}

void* DT_RayCast(DT_Scene* scene, void* ignored_client, const double source[3], const double target[3],
                 double max_parameter, double* parameter, double normal[3])
{
    const misc::kxFloatExceptionGuard silence(false);
    const DT_Convex point;
    Motion ray{point, {}, {}};
    if (!DT_Scenes::IsAlive(scene) || !Read(source, ray.source) || !Read(target, ray.target))
        return nullptr;
    void* hit = nullptr;
    Vector direction;
    // A ray has no extent, so both corners of the box that is swept lie at the source.
    const AxisBox box{ray.source, ray.source};
    Guarded(
        [&]
        {
            scene->GetBroadPhase().Cast(box, ray.target - ray.source, max_parameter,
                                        [&](void* member, double entry)
                                        {
                                            const DT_Object* object = DT_Scene::ObjectOf(member);
                                            // Each hit lowers max_parameter. After a hit at 0.6, a
                                            // member entered at 0.7 ends the cast, while one
                                            // entered at 0.5 is still searched. This relies on
                                            // members arriving in order of entry.
                                            if (entry > max_parameter)
                                                return SearchControl::Stop;
                                            // The ignored client is ruled out before the costlier
                                            // search. A later hit replaces the client and the
                                            // direction together, so the two belong to the same
                                            // object.
                                            if (object->GetClient() != ignored_client &&
                                                FindFirstHit(object->GetBare(), ray, max_parameter, direction))
                                                hit = object->GetClient();
                                            return SearchControl::Continue;
                                        });
        });
    if (hit == nullptr)
        return nullptr;
    if (parameter != nullptr)
        *parameter = max_parameter;
    Write(direction, normal);
    return hit;
}

uint32_t DT_ShapeCast(DT_Scene* scene, DT_Shape* shape, const float* matrix, const double source[3],
                      const double target[3], DT_CastCallback callback, void* client_data)
{
    const misc::kxFloatExceptionGuard silence(false);
    DT_Convex convex;
    Motion motion{convex, {}, {}};
    if (!DT_Scenes::IsAlive(scene) || callback == nullptr || !ReadMovingShape(shape, matrix, convex) ||
        !Read(source, motion.source) || !Read(target, motion.target))
        return 0;
    CastReporter reporter(callback, client_data);
    // Taken after ReadMovingShape, since the box must be that of the placed convex. Moving both
    // corners by the source gives the box at the start: -1 to 1 with the source at 5 becomes 4 to
    // 6.
    AxisBox box = BoxOf(convex);
    box.low += motion.source;
    box.high += motion.source;
    Guarded(
        [&]
        {
            // The bound stays 1, the whole way to the target, because passages are wanted from all
            // members met and not just the first.
            scene->GetBroadPhase().Cast(box, motion.target - motion.source, 1,
                                        [&](void* member, double)
                                        {
                                            reporter.Cast(*DT_Scene::ObjectOf(member), motion);
                                            // The callback's Stop goes to the search within one
                                            // object; the broad phase goes on to the next member
                                            // regardless.
                                            return SearchControl::Continue;
                                        });
        });
    return reporter.GetCount();
}
