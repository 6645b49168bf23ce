#include "kxOrvexCollisionChecker/scene/kxCollisionCheck.h"

#include "kxOrvexCollisionChecker/objects/kxSolidCollObjectCreator.h"
#include "kxOrvexCollisionChecker/pairs/CheckerUpdaters.h"
#include "kxOrvexCollisionChecker/scene/kxCollisionCheckerPersistentThread.h"

#include <algorithm>
#include <cmath>

using misc::kxAutoPointer;
using misc::kxstring;

namespace
{

using Matrix = kxCollisionCheck::Matrix;

void CheckDepths(double tolerance, const std::set<double>& thresholds)
{
    if (!std::isfinite(tolerance) ||
        !std::ranges::all_of(thresholds, [](double depth) { return std::isfinite(depth); }))
        throw misc::kxException(0, L"The tolerance and the depth thresholds must be finite");
}

/// An object placed by such a matrix would touch nothing, or lie beyond what the convex library takes.
void CheckPlacement(const kxstring& id, const Matrix& matrix)
{
    constexpr float largest = 1e12f;
    const auto row = [&](std::size_t i)
    { return cadcam::kxTPoint3d<double>(matrix(i, 0), matrix(i, 1), matrix(i, 2)); };
    if (!std::ranges::all_of(matrix.values, [](float value) { return std::abs(value) <= largest; }) ||
        DotProduct(row(0), CrossProduct(row(1), row(2))) == 0)
        throw misc::kxException(0, L"The matrix is singular or not finite for the object " + id);
}

/// Until an object is placed, a matrix of zeros stands for "nowhere yet".
bool IsNoPlacementYet(const ObjectState& object, const Matrix& matrix)
{
    return !object.isPlaced && matrix.values == decltype(matrix.values){};
}

} // namespace

kxCollisionCheck::kxCollisionCheck(const double& tolerance, const std::set<double>& additionalDepthThresholds,
                                   bool supportDynamicCollision, bool componentsChecking, double safetyDistance,
                                   bool dynamicCollisionEnabled)
    : m_safety{safetyDistance}, m_supportDynamicCollision(supportDynamicCollision),
      m_dynamicCollisionEnabled(dynamicCollisionEnabled), m_componentsChecking(componentsChecking)
{
    SetCollisionDetectionTolerance(tolerance, additionalDepthThresholds);
}

kxCollisionCheck::~kxCollisionCheck() = default;

void kxCollisionCheck::SetCollisionDetectionTolerance(const double& tolerance,
                                                      const std::set<double>& additionalDepthThresholds)
{
    CheckDepths(tolerance, additionalDepthThresholds);
    m_depthThresholds = additionalDepthThresholds;
    m_tolerance = tolerance;
}

void kxCollisionCheck::AddObject(const kxstring& id, const kxAutoPointer<const cadcam::kxTool>& tool,
                                 const double& approximationTolerance,
                                 const std::set<double>& additionalDepthThresholds, bool enableComponentsChecking)
{
    if (!tool)
        return AddWithoutBody(id);
    CheckDepths(approximationTolerance, additionalDepthThresholds);
    ToolCollObjects objects = kxSolidCollObjectCreator::CreateToolObjects(
        tool, id, approximationTolerance, m_tolerance, m_componentsChecking || enableComponentsChecking,
        m_reportComponentsWithoutCheck, additionalDepthThresholds);
    SetBody(id, {std::move(objects.leaves), tool, nullptr, approximationTolerance});
    for (const Handler& handler : m_handlers)
        handler->ObjectComponentsCheckingDisabled(objects.componentsWithoutObject, id);
}

void kxCollisionCheck::AddObject(const kxstring& id, const kxAutoPointer<cadcam::kx3dShape<double>>& shape)
{
    if (!shape)
        return AddWithoutBody(id);
    SetBody(id, {{ObjectLeaf(id, kxSolidCollObjectCreator::CreateShapeObject(shape, id))}, nullptr, nullptr});
}

void kxCollisionCheck::AddObject(const kxstring& id, const kxAutoPointer<cadcam::kxTMesh<float>>& mesh)
{
    if (!mesh)
        return AddWithoutBody(id);
    ObjectBody body{{ObjectLeaf(id, kxSolidCollObjectCreator::CreateMeshObject(mesh, id))}, nullptr, nullptr};
    if (m_supportDynamicCollision && m_dynamicCollisionEnabled)
        body.sweptMesh = kxAutoPointer(new SweptMesh(*mesh));
    SetBody(id, std::move(body));
}

void kxCollisionCheck::AddWithoutBody(const kxstring& id)
{
    m_objects[id].id = id;
    EnableObject(id, true);
}

void kxCollisionCheck::SetBody(const kxstring& id, ObjectBody body)
{
    RefuseDuringCheck();
    PairRecords pairs;
    if (ObjectState* const known = FindObject(id))
        pairs = RemakePairs(*known, body);

    ObjectState& object = m_objects[id];
    RemoveRecords(object.pairs);
    if (body.tool)
        m_toolIds.insert(id);
    else
        m_toolIds.erase(id);
    object = {.id = id, .isAdded = true, .body = std::move(body), .placement = {}, .pairs = {}};
    AddRecords(std::move(pairs));
}

void kxCollisionCheck::RemoveObject(const kxstring& id)
{
    if (const ObjectState* const object = FindObject(id))
        RemoveRecords(object->pairs);
    m_toolIds.erase(id);
    m_objects.erase(id);
}

void kxCollisionCheck::Reset()
{
    RefuseDuringCheck();
    m_pairs.clear();
    m_objects.clear();
    m_threadCount.reset();
}

ObjectState* kxCollisionCheck::FindObject(const kxstring& id)
{
    const auto found = m_objects.find(id);
    return found == m_objects.end() ? nullptr : &found->second;
}

void kxCollisionCheck::EnableObject(const kxstring& id, bool enable)
{
    ObjectState* const object = FindObject(id);
    if (!object || object->enabled == enable)
        return;
    object->enabled = enable;
    for (CollisionPairRecord* const record : object->pairs)
        record->active = record->AreObjectsEnabled();
}

bool kxCollisionCheck::IsObjectEnabled(const kxstring& id) const
{
    const auto found = m_objects.find(id);
    return found != m_objects.end() && found->second.enabled;
}

bool kxCollisionCheck::IsObjectAdded(const kxstring& id) const
{
    const auto found = m_objects.find(id);
    return found != m_objects.end() && found->second.isAdded;
}

void kxCollisionCheck::ObjectChanged(const kxstring& id, const Matrix& matrix)
{
    ObjectState* const object = FindObject(id);
    if (!object || IsNoPlacementYet(*object, matrix))
        return;
    CheckPlacement(id, matrix);
    Place(*object, nullptr, matrix);
}

void kxCollisionCheck::ObjectChanged(const kxstring& id, const Matrix& startMatrix, const Matrix& matrix)
{
    ObjectState* const object = FindObject(id);
    if (!object || IsNoPlacementYet(*object, matrix))
        return;
    CheckPlacement(id, matrix);
    const bool hasStart = m_supportDynamicCollision && !IsNoPlacementYet(*object, startMatrix);
    if (hasStart)
        CheckPlacement(id, startMatrix);
    Place(*object, hasStart ? &startMatrix : nullptr, matrix);
}

// Placing an object takes a fraction of what starting a team of threads does, so one thread places them all.
void kxCollisionCheck::MoveObjects(const std::vector<kxOrvexCollisionChecker::DecoratedMatrix>& step)
{
    RefuseDuringCheck();
    const auto move = [&]
    {
        for (const auto& [id, matrix] : step)
            if (const ObjectState* const object = FindObject(id); object && !IsNoPlacementYet(*object, matrix))
                CheckPlacement(id, matrix);
        for (const auto& [id, matrix] : step)
            ObjectChanged(id, matrix);
    };
    if (m_worker)
        m_worker->Execute(move);
    else
        move();
}

void kxCollisionCheck::Place(ObjectState& object, const Matrix* start, const Matrix& matrix)
{
    object.isPlaced = true;
    if (matrix != object.placement)
    {
        object.placement = matrix;
        const ObjectLeaf::Placement placement(matrix);
        for (const ObjectLeaf& leaf : object.body.leaves)
            leaf.Place(placement);
    }
    // Staying where it is, is a move too: it ends the one before.
    if (object.body.tool || object.body.sweptMesh)
    {
        kxTransformCollisionCheckerUpdater updater(object.body.tool, start, matrix, false);
        for (const CollisionPairRecord* const record : object.pairs)
            record->checker->AcceptVisitor(updater);
    }
}
