#include "kxOrvexCollisionChecker/scene/kxCollisionCheck.h"

#include "cadcam/approximations/MillForWire.h"
#include "kxOrvexCollisionChecker/objects/ToolPartGeometry.h"
#include "kxOrvexCollisionChecker/objects/kxSolidCollObjectCreator.h"
#include "kxOrvexCollisionChecker/scene/kxCollisionCheckerPersistentThread.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <tuple>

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

/// An object placed by such a matrix would touch nothing, lie beyond what the convex library takes, or stand elsewhere.
void CheckPlacement(const kxstring& id, const Matrix& matrix)
{
    constexpr float largest = 1e12f, rounding = 1e-5f;
    const auto row = [&](std::size_t i)
    { return cadcam::kxTPoint3d<double>(matrix(i, 0), matrix(i, 1), matrix(i, 2)); };
    if (!std::ranges::all_of(matrix.values, [](float value) { return std::abs(value) <= largest; }) ||
        DotProduct(row(0), CrossProduct(row(1), row(2))) == 0)
        throw misc::kxException(0, L"The matrix is singular or not finite for the object " + id);
    if (!row(3).IsWithinDistance({0, 0, 0}, rounding) || !(std::abs(matrix(3, 3) - 1) <= rounding))
        throw misc::kxException(0, L"A matrix has the translation in its last column, and 0, 0, 0, 1 as its last row. "
                                   L"It isn't so for the object " +
                                       id);
}

/// Allocates nothing.
void MoveToEnd(auto& pairs, const CollisionPair* pair)
{
    const auto found = std::ranges::find(pairs, pair, [](const auto& entry) { return std::to_address(entry); });
    std::rotate(found, found + 1, pairs.end());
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
    auto gradingThresholds = std::make_shared<const std::set<double>>(additionalDepthThresholds);
    std::set<double> thresholds = additionalDepthThresholds;
    m_gradingThresholds.swap(gradingThresholds);
    m_depthThresholds.swap(thresholds);
    m_tolerance = tolerance;
}

void kxCollisionCheck::AddObject(const kxstring& id, const kxAutoPointer<const cadcam::kxTool>& tool,
                                 const double& approximationTolerance,
                                 const std::set<double>& additionalDepthThresholds, bool enableComponentsChecking)
{
    if (!tool)
        return SetBody(id, {});
    if (const auto* const wire = dynamic_cast<const cadcam::kxWireTool*>(tool.Get()))
    {
        const kxAutoPointer<const cadcam::kxTool> rod = cadcam::MakeRevolvedToolForWire(*wire);
        return AddObject(id, rod, approximationTolerance, additionalDepthThresholds, enableComponentsChecking);
    }
    CheckDepths(approximationTolerance, additionalDepthThresholds);
    ObjectBody body;
    body.tool = kxAutoPointer(new SweptTool{SimplifyProfiles(tool, approximationTolerance)});
    ToolCollObjects objects = kxSolidCollObjectCreator::CreateToolObjects(
        body.tool->tool, id, approximationTolerance, m_tolerance, m_componentsChecking || enableComponentsChecking,
        m_reportComponentsWithoutCheck, additionalDepthThresholds);
    body.leaves = std::move(objects.leaves);
    body.approximationTolerance = approximationTolerance;
    SetBody(id, std::move(body));
    for (const Handler& handler : m_handlers)
        handler->ObjectComponentsCheckingDisabled(objects.componentsWithoutObject, id);
}

void kxCollisionCheck::AddObject(const kxstring& id, const kxAutoPointer<cadcam::kx3dShape<double>>& shape)
{
    ObjectBody body;
    if (shape)
        body.leaves.emplace_back(id, kxSolidCollObjectCreator::CreateShapeObject(shape, id));
    SetBody(id, std::move(body));
}

void kxCollisionCheck::AddObject(const kxstring& id, const kxAutoPointer<cadcam::kxTMesh<float>>& mesh)
{
    ObjectBody body;
    if (mesh)
    {
        body.leaves.emplace_back(id, kxSolidCollObjectCreator::CreateMeshObject(mesh, id, m_maxParallelChecks));
        body.isMesh = true;
        if (m_supportDynamicCollision && m_dynamicCollisionEnabled)
            body.sweptMesh = kxAutoPointer(new SweptMesh(*mesh));
    }
    SetBody(id, std::move(body));
}

void kxCollisionCheck::SetBody(const kxstring& id, ObjectBody body)
{
    std::set<kxstring> toolId;
    if (body.tool)
        toolId.insert(id);
    ObjectState* object = FindObject(id);
    if (!object)
    {
        ObjectState state;
        state.id = id;
        state.rank = m_nextRank;
        object = &m_objects.emplace(id, std::move(state)).first->second;
        ++m_nextRank;
    }
    // Settings that a pair was given while the object was empty are meant for its first body.
    const bool keepSettings = object->body.leaves.empty();
    std::vector<CollisionPair*> pairs = object->pairs;
    std::ranges::sort(pairs, {}, [](const CollisionPair* pair) { return std::tie(pair->first->id, pair->second->id); });
    std::vector<std::vector<LeafPair>> leafPairs;
    for (const CollisionPair* const pair : pairs)
        leafPairs.push_back(RemakeLeafPairs(*pair, *object, body, keepSettings ? pair->settings : PairSettings()));

    // From here on nothing fails.
    object->body = std::move(body);
    object->firstCheck = object->firstSight = m_nextSweptCheck;
    object->move = {{}, {}, m_nextSweptCheck};
    object->isPlaced = false;
    object->enabled = true;
    m_toolIds.erase(id);
    m_toolIds.merge(toolId);
    for (std::size_t i = 0; i < pairs.size(); ++i)
    {
        CollisionPair& pair = *pairs[i];
        pair.leaves = std::move(leafPairs[i]);
        UpdateSweepExpected(pair, bool(object->body.tool));
        pair.active = pair.AreObjectsEnabled();
        if (!keepSettings)
            pair.settings = {};
        MoveToEnd(pair.first->pairs, pairs[i]);
        MoveToEnd(pair.second->pairs, pairs[i]);
        MoveToEnd(m_pairs, pairs[i]);
        OnPairsChanged();
    }
}

std::vector<LeafPair> kxCollisionCheck::RemakeLeafPairs(const CollisionPair& pair, const ObjectState& object,
                                                        const ObjectBody& body, const PairSettings& settings) const
{
    const auto make = [&](bool sweep)
    {
        return MakeLeafPairs(pair, pair.first == &object ? body : pair.first->body,
                             pair.second == &object ? body : pair.second->body, settings, sweep);
    };
    try
    {
        return make(m_dynamicCollisionEnabled);
    }
    catch (const misc::kxException&)
    {
        // A tool that can't be swept, and is watched at rest, keeps no mesh out.
        if (body.tool || pair.isSweepExpected)
            throw;
        return make(false);
    }
}

void kxCollisionCheck::RemoveObject(const kxstring& id)
{
    if (const ObjectState* const object = FindObject(id))
        while (!object->pairs.empty())
            RemovePair(*object->pairs.back());
    m_toolIds.erase(id);
    m_objects.erase(id);
}

void kxCollisionCheck::Reset()
{
    m_pairs.clear();
    m_objects.clear();
    OnPairsChanged();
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
    if (!object->isPlaced && object->firstSight >= m_nextSweptCheck)
        object->firstSight = enable ? m_nextSweptCheck : std::numeric_limits<std::uint64_t>::max();
    for (CollisionPair* const pair : object->pairs)
        pair->active = pair->AreObjectsEnabled();
}

bool kxCollisionCheck::IsObjectEnabled(const kxstring& id) const
{
    const auto found = m_objects.find(id);
    return found != m_objects.end() && found->second.enabled;
}

bool kxCollisionCheck::IsObjectAdded(const kxstring& id) const
{
    const auto found = m_objects.find(id);
    return found != m_objects.end() && !found->second.body.leaves.empty();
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
    const Matrix before = object.move.end;
    // The way from where an object is registered to where it belongs is no move.
    const bool isNew =
        object.firstCheck == m_nextSweptCheck || (!object.isPlaced && object.firstSight >= m_nextSweptCheck);
    object.isPlaced = true;
    object.move = {start ? *start : isNew ? matrix : before, matrix, m_nextSweptCheck, start != nullptr};
    if (matrix == before)
        return;
    const ObjectLeaf::Placement placement(matrix);
    for (const ObjectLeaf& leaf : object.body.leaves)
        leaf.Place(placement);
}
