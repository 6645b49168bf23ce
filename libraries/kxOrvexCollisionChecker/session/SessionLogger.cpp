/*
 * Mirrors the replayed scene in a simpler form, for display and statistics. Replayed calls arrive
 * with the host's ids, which are turned into aliases; objects and pairs are stored under aliases
 * alone. A pair joins only objects that are present, a rule that adding, renaming and removing
 * each uphold. After each check or motion that isn't empty, TakeSample adds the scene's counts to
 * running sums and may show the scene. CreateReport divides those sums by the number of samples.
 */
#include "kxOrvexCollisionChecker/session/SessionLogger.h"

#include "cadcam/geometry/shapes/kxCone.h"
#include "cadcam/mesh/kxMeshFactory.h"
#include "cadcam/toolmesh/kxToolMeshCreator.h"

#include <algorithm>
#include <atomic>
#include <cmath>

using misc::kxAutoPointer;
using misc::kxstring;
using SessionLogger = kxOrvexCollCheckingSessionDeserializer::SessionLogger;

namespace
{

constexpr float toolMeshTolerance = 0.1f;
constexpr double shapeMeshTolerance = 0.5;
/// Of its diagonal: a shape of more than 50 m gets a coarser mesh, not a larger one.
constexpr double leastRelativeTolerance = 1e-5;

// Makes control characters visible in caret notation: a tab, 9, becomes "^" and '@' + 9 = 'I'. The
// delete character lies above the blank and needs its own case.
kxstring SubstChar(wchar_t unit)
{
    constexpr wchar_t rubOut = 127;
    if (unit == rubOut)
        return L"^<";
    return unit < L' ' ? L"^" + kxstring(wchar_t(L'@' + unit)) : kxstring(unit);
}

// Finds the class name for an object's remark by double dispatch. The initial name remains when
// there is no shape to visit.
struct ShapeClass : cadcam::kx3dShapeVisitor<double>
{
    void Visit(const cadcam::kxBox<double>&) override { name = L"kxBox"; }
    void Visit(const cadcam::kxCylinder<double>&) override { name = L"kxCylinder"; }
    void Visit(const cadcam::kxCone<double>&) override { name = L"kxCone"; }
    void Visit(const cadcam::kxClosedTorus<double>&) override { name = L"kxClosedTorus"; }
    void Visit(const cadcam::kxSphere<double>&) override { name = L"kxSphere"; }
    /// Cones come this way, too.
    void Visit(const cadcam::kxTruncatedCone<double>& cone) override
    {
        name = dynamic_cast<const cadcam::kxCone<double>*>(&cone) ? L"kxCone" : L"kxTruncatedCone";
    }

    kxstring name = L"NULL shape";
};

/// Empty where none can be made. The checker needs none for a cylinder without a radius or a ball mill of 1000 km.
template <class Make>
SessionLogger::Mesh TryMakeMesh(Make make)
try
{
    return make();
}
catch (const misc::kxException&)
{
    // Only the library's own exceptions mean "no mesh". Others, such as a lack of memory, go on to
    // the caller.
    return nullptr;
}

} // namespace

// The prefix keeps a tool and a part with the same id apart. An empty id is treated as one null
// character and shows as part-geo '^@', so its label isn't blank.
kxstring SessionLogger::CreateAlias(const kxstring& id, bool isTool)
{
    kxstring alias = isTool ? L"tool-geo '" : L"part-geo '";
    for (const wchar_t unit : id.empty() ? kxstring(L'\0') : id)
        alias += SubstChar(unit);
    return alias + L"'";
}

const kxstring& SessionLogger::GetAlias(const kxstring& id) const
{
    // Static, since a reference to it is returned. An unknown id can't hit an object by mistake,
    // because each stored alias begins with a prefix and none is empty.
    static const kxstring none;
    const auto found = m_aliases.find(id);
    return found == m_aliases.end() ? none : found->second;
}

void SessionLogger::AddObject(const kxstring& id, const kxAutoPointer<const cadcam::kxTool>& tool, const double&)
{
    const auto makeMesh = [&]
    {
        cadcam::kxToolMeshCreator<float> creator(toolMeshTolerance, 0, cadcam::ALL_TOOL_PARTS, 0);
        tool->AcceptVisitor(creator);
        return creator.GetMesh();
    };
    // The mesh is made inside TryMakeMesh, so a tool that can't be meshed is registered all the
    // same, with an empty mesh.
    SetObject(id, tool ? TryMakeMesh(makeMesh) : nullptr, true, {});
}

void SessionLogger::AddObject(const kxstring& id, const kxAutoPointer<cadcam::kx3dShape<double>>& shape)
{
    const auto makeMesh = [&]
    {
        // A diagonal of 200,000 gives a tolerance of 2; up to 50,000 it stays at 0.5.
        const double tolerance =
            std::max(shapeMeshTolerance, leastRelativeTolerance * shape->GetBoundingBox().GetDiagonal());
        const Mesh mesh(new cadcam::kxTMesh<float>(measures::Units::METRIC));
        // The shape is meshed in double and the result copied, since the scene holds float meshes.
        CopyMeshData(*cadcam::kxMeshFactory<double>::CreateShapeMesh(*shape, mesh->GetUnits(), tolerance), *mesh);
        return mesh;
    };
    ShapeClass shapeClass;
    if (shape)
        shape->AcceptVisitor(shapeClass);
    SetObject(id, shape ? TryMakeMesh(makeMesh) : nullptr, false, L" [" + shapeClass.name + L"]");
}

void SessionLogger::AddObject(const kxstring& id, const Mesh& mesh)
{
    SetObject(id, mesh, false, {});
}

void SessionLogger::SetObject(const kxstring& id, const Mesh& mesh, bool isTool, const kxstring& remark)
{
    const kxstring alias = CreateAlias(id, isTool);
    // Empty for an id seen for the first time. It differs from the new alias also when an id
    // returns as the other kind, say from part-geo 'A' to tool-geo 'A'. The old object then goes,
    // and its pairs are renamed so that they survive and still name an object that exists.
    const kxstring former = std::exchange(m_aliases[id], alias);
    if (former != alias)
    {
        m_objects.erase(former);
        for (Pair& pair : m_pairs)
            for (kxstring* const end : {&pair.first, &pair.second})
                if (*end == former)
                    *end = alias;
    }
    // Registering again also discards the former placement. An empty mesh replaces a missing one,
    // because counting and drawing use the pointer without a test.
    m_objects[alias] = {mesh ? mesh : Mesh(new cadcam::kxTMesh<float>(measures::Units::METRIC)), isTool, remark, {}};
}

void SessionLogger::RemoveObject(const kxstring& id)
{
    const kxstring& alias = GetAlias(id);
    // The pairs go along with the object, or the drawing of pairs would look up an alias that no
    // longer exists. The id keeps its entry in m_aliases. For an unknown id the alias is empty and
    // nothing is erased.
    std::erase_if(m_pairs, [&](const Pair& pair) { return pair.first == alias || pair.second == alias; });
    m_objects.erase(alias);
}

// Clears the scene only. Sums and call counts go on, so a report covers the whole session across
// resets.
void SessionLogger::Reset()
{
    m_pairs.clear();
    m_objects.clear();
}

void SessionLogger::AddCollisionPair(const kxstring& id1, const kxstring& id2)
{
    UpdateCollisionPairs(GetAlias(id1), GetAlias(id2), false);
}

void SessionLogger::AddCollisionPair(const kxstring& id1, const kxstring& id2, double)
{
    UpdateCollisionPairs(GetAlias(id1), GetAlias(id2), true);
}

void SessionLogger::UpdateCollisionPairs(const kxstring& alias1, const kxstring& alias2, bool hasSafetyDistance)
{
    // Pairs with an unknown object are passed over, which keeps the rule that both ends exist. A
    // pair that is already there keeps the flag it was first added with.
    if (m_objects.contains(alias1) && m_objects.contains(alias2) &&
        std::ranges::none_of(m_pairs, [&](const Pair& pair) { return pair.Joins(alias1, alias2); }))
        m_pairs.push_back({alias1, alias2, hasSafetyDistance});
}

void SessionLogger::RemoveCollisionPair(const kxstring& id1, const kxstring& id2)
{
    std::erase_if(m_pairs, [&](const Pair& pair) { return pair.Joins(GetAlias(id1), GetAlias(id2)); });
}

void SessionLogger::ObjectChanged(const kxstring& id, const Matrix&, const Matrix& matrix)
{
    // A matrix of zeros is how hosts say "nowhere yet". The checker leaves the object where it is. Others that can't be
    // shown reach a callback, which may pass over them.
    const auto found = m_objects.find(GetAlias(id));
    // isnormal rejects zero, infinity and NaN alike, so a matrix that flattens the object or can't
    // be computed with leaves the last placement in force.
    if (found != m_objects.end() && std::isnormal(matrix.GetDeterminant()))
        found->second.placement = matrix;
}

bool SessionLogger::CheckCollision(bool found)
{
    ++m_checks;
    TakeSample(found);
    return true;
}

bool SessionLogger::SimulateMotion(const kxOrvexCollisionChecker::Motion& motion,
                                   const kxOrvexCollisionChecker::SimulationTraits&, const int& lastStep, bool found)
{
    if (motion.empty())
        return false;
    // A step names only the objects that move in it, so the earlier ones count, too.
    const std::size_t steps = lastStep < 0 ? motion.size() : std::min(std::size_t(lastStep) + 1, motion.size());
    for (std::size_t step = 0; step < steps; ++step)
        for (const auto& [id, matrix] : motion[step])
            ObjectChanged(id, matrix, matrix);
    ++m_motions;
    TakeSample(found);
    return true;
}

void SessionLogger::OnCollisionCheckFailed(const kxOrvexCollisionEvent&, const unsigned int&)
{
    // Atomic, so that no event is lost when parallel checks report at the same time.
    ++std::atomic_ref(m_collisions);
}

void SessionLogger::TakeSample(bool found)
{
    // Counted before the decision to show, so the averages don't depend on whether there is a
    // viewer or what it is set to display.
    CountScene(m_sums);
    if (m_parameters && (found || !m_parameters->DisplayOnlyCollisions()))
        ViewCurrentScene();
}

// Adds to the census instead of replacing it, which lets it serve both the running sums and a
// count of a single scene.
void SessionLogger::CountScene(Census& census) const
{
    census.objects += m_objects.size();
    for (const auto& [alias, object] : m_objects)
    {
        census.tools += object.isTool;
        census.triangles += object.mesh->GetTriangles().size();
    }
    census.pairs += m_pairs.size();
    for (const Pair& pair : m_pairs)
        census.pairsWithDistance += pair.hasSafetyDistance;
}

session::SessionReport SessionLogger::CreateReport() const
{
    // Each sample goes with exactly one check or motion, so their sum is the number of samples. At
    // least 1 avoids a division by zero in a session without either. The averages are rounded
    // down: 7 pairs over 2 samples give 3.
    const std::uint64_t samples = std::max<std::uint64_t>(m_checks + m_motions, 1);
    SessionReport report;
    report.SetAverageNumberOfActivePairs(m_sums.pairs / samples);
    report.SetAverageNumberOfSafetyDistanceEnabledActivePairs(m_sums.pairsWithDistance / samples);
    report.SetAverageNumberOfActiveObjects(m_sums.objects / samples);
    report.SetAverageNumberOfActiveTools(m_sums.tools / samples);
    report.SetAverageNumberOfActiveTriangles(m_sums.triangles / samples);
    report.SetTotalNumberOfSimulateMotionCalls(m_motions);
    report.SetTotalNumberOfCollCheckCalls(m_checks);
    report.SetCollisionCount(m_collisions);
    return report;
}
