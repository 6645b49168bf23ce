// How the logger shows its scene in the debug viewer.

#include "cadcam/approximations/MillForWire.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/space/kx3dLine.h"
#include "cadcam/mesh/kxMeshFactory.h"
#include "cadcam/transform/kx3dTransformationFactory.h"
#include "kxOrvexCollisionChecker/session/SessionLogger.h"
#include "mmedia/debug/kxDebugGLView.h"
#include "mmedia/debug/kxDebugViewer.h"
#include "mmedia/scene/view/SceneMath.h"

#include <algorithm>

using misc::kxstring;
using SessionLogger = kxOrvexCollCheckingSessionDeserializer::SessionLogger;
namespace view = debugTools::kxDebugGLView;
using Box = cadcam::kx3dBoundingBox<float>;
using Point = cadcam::kxTPoint3d<float>;

namespace
{

using Colour = cadcam::kxTPoint3d<double>;
constexpr Colour white{1, 1, 1};
constexpr Colour yellow{1, 1, 0};
constexpr Colour red{1, 0, 0};
constexpr Colour lightBlue{0, 0.6, 1};

/// Underscores lead from an object's middle to its name.
constexpr std::size_t leaderLength = 59;
/// In pixels.
constexpr cadcam::kxTPoint2d<float> firstStatisticsLine{10, 310};
constexpr float lineSpacing = 20;

// Group and colour hold for whatever is added afterwards, so this must come before the shapes it
// is meant for.
void BeginGroup(const kxstring& name, bool isVisible, const Colour& colour)
{
    view::SetGroup(name, isVisible);
    view::SetColor(colour);
}

// Cast to float because IsEndlessWire compares it by equality with float bounds. A double could
// differ in the last digits and match no mesh.
constexpr auto wireReach = static_cast<float>(cadcam::endlessWireReach);

/// No tool with ends reaches as far both ways.
bool IsEndlessWire(const cadcam::kxTMesh<float>& mesh)
{
    return mesh.GetBoundingBox().min.z == -wireReach && mesh.GetBoundingBox().max.z == wireReach;
}

/// As much of an endless wire as passes the scene, and somewhat more. It is round, since a few flat sides would
/// disappear under their outlines.
SessionLogger::Mesh CutWire(const SessionLogger::Mesh& wire, const SessionLogger::Matrix& placement, const Box& scene)
{
    const Point origin = mmedia::Transformed({}, placement);
    const Point axis = mmedia::Transformed({0, 0, 1}, placement) - origin;
    Box along;
    // Gives each corner's position along the wire in the wire's own z. Dividing by the squared
    // length undoes a scaling: with an axis of (0, 0, 2), a corner 10 above the origin gives 20 /
    // 4 = 5, which the placement turns into 10 again. Without a scene, the wire's origin serves as
    // the only point.
    for (const Point& corner : mmedia::GetCorners(scene.IsInitialized() ? scene : Box(origin, origin)))
        along.Extend({0, 0, DotProduct(corner - origin, axis) / axis.SquaredLength()});
    const float radius = wire->GetBoundingBox().GetSizeX() / 2;
    // For a scene with a diagonal of 200 and a wire of radius 0.1, that is 20 + 2 = 22 at either
    // end.
    const float more = scene.GetDiagonal() / 10 + 20 * radius;
    const float bottom = std::max(along.min.z - more, -wireReach), top = std::min(along.max.z + more, wireReach);
    // Fails when the scene lies wholly beyond the wire's reach. Written as a negation, it also
    // turns away NaN. The wire then stays uncut.
    if (!(bottom < top))
        return wire;
    const cadcam::kxCylinder<float> rod({0, 0, bottom}, radius, {0, 0, top});
    return cadcam::kxMeshFactory<float>::CreateShapeMesh(rod, wire->GetUnits(), radius / 100);
}

/// Also after a showing that fails, the next one starts from nothing.
struct ViewerReset
{
    ~ViewerReset() { view::Reset(); }
};

} // namespace

// Takes the middle in the mesh's own coordinates and then places it. An object with an empty mesh
// yields the origin of its placement, so that labels and pair lines still have a point to go to.
cadcam::kxTPoint3d<float> SessionLogger::Object::GetMiddle() const
{
    const cadcam::kx3dBoundingBox<float>& box = mesh->GetBoundingBox();
    const auto middle = box.IsInitialized() ? (box.min + box.max) / 2 : cadcam::kxTPoint3d<float>();
    return cadcam::kx3dTransformationFactory::TransformPoint(middle, placement);
}

// Works on a copy of the map, so the logger keeps its wires whole and cuts them anew for each
// scene. The first pass measures everything except the wires, whose reach would swamp the box; the
// second cuts them to it.
std::map<kxstring, SessionLogger::Object> SessionLogger::GetShownObjects() const
{
    std::map<kxstring, Object> objects = m_objects;
    Box scene;
    for (const auto& [alias, object] : objects)
        if (const Box& box = object.mesh->GetBoundingBox(); box.IsInitialized() && !IsEndlessWire(*object.mesh))
            scene.Extend(mmedia::TransformBox(box, object.placement));
    for (auto& [alias, object] : objects)
        if (IsEndlessWire(*object.mesh))
            object.mesh = CutWire(object.mesh, object.placement, scene);
    return objects;
}

void SessionLogger::ViewCurrentScene()
{
    debugTools::kxDebugViewer& viewer = debugTools::kxDebugViewer::Instance();
    // The viewer is switched on for the first showing only. Doing so each time would override a
    // user who has turned it off since.
    if (!std::exchange(m_hasShown, true))
        viewer.SetEnabled(true, true);
    else if (!viewer.IsShowEnabled())
        return; // The user has skipped the rest.
    // Declared before anything is added, so that it clears the viewer on every way out from here.
    const ViewerReset reset;

    const std::map<kxstring, Object> objects = GetShownObjects();
    std::vector<Box> boxes;
    for (const auto& [alias, object] : objects)
    {
        BeginGroup(alias + object.remark, true, white);
        // Transform changes the mesh itself, so a copy is placed and the logger's mesh stays in
        // its own coordinates for the next showing.
        cadcam::kxTMesh<float> placed(*object.mesh);
        placed.Transform(object.placement);
        view::Add(placed, false, false);
        if (placed.GetBoundingBox().IsInitialized())
            boxes.push_back(placed.GetBoundingBox());
    }

    BeginGroup(L"--[ bounding boxes ]--", m_parameters->AreBoundingBoxesEnabled(), yellow);
    for (const auto& box : boxes)
        view::Add(box);

    BeginGroup(L"--[ coll.check pairs ]--", m_parameters->AreCollisionPairsMarkingsEnabled(), red);
    // at() finds both ends because the logger keeps no pair whose objects are gone.
    for (const Pair& pair : m_pairs)
        view::Add(cadcam::kx3dLine<float>(objects.at(pair.first).GetMiddle(), objects.at(pair.second).GetMiddle()));

    BeginGroup(L"--[ labels ]--", m_parameters->AreObjectIDsEnabled(), lightBlue);
    for (const auto& [alias, object] : objects)
        viewer.AddLabel(kxstring(std::wstring(leaderLength, L'_')) + alias + object.remark,
                        cadcam::kx3dPoint<float>(object.GetMiddle()), true);

    BeginGroup(L"--[ statistics ]--", m_parameters->AreStatisticsEnabled(), white);
    DrawStatistics();

    view::Show(true, false, {});
}

void SessionLogger::DrawStatistics() const
{
    Census scene;
    // CountScene adds to what it is given. A fresh census thus holds this scene alone, while the
    // last three lines are totals of the session so far.
    CountScene(scene);
    const std::pair<const wchar_t*, std::uint64_t> lines[] = {
        {L"Active collision pairs: ", scene.pairs},    {L"Safety distance coll pairs: ", scene.pairsWithDistance},
        {L"Active objects: ", scene.objects},          {L"Active tools: ", scene.tools},
        {L"Active triangles: ", scene.triangles},      {L"SimulateMotion() calls: ", m_motions},
        {L"Collision check method calls: ", m_checks}, {L"Collision count: ", m_collisions}};
    cadcam::kxTPoint2d<float> position = firstStatisticsLine;
    for (const auto& [label, number] : lines)
    {
        view::AddScreenText(label + std::to_wstring(number), position);
        // The first line is at 310 and the eighth at 310 - 7 * 20 = 170.
        position.y -= lineSpacing;
    }
}
