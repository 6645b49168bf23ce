/*
 * Finds what lies under a pixel, in three ways. The depth methods read the depth buffer and turn
 * the pixel back into a point. The line methods draw polylines or segments under names in OpenGL's
 * selection mode and keep the nearest hits. PickGroup arms m_pickRequest for one drawing pass and
 * gets a group's name. HitTest joins the first two: the depth at the pixel becomes the limit for
 * line hits, so lines behind a surface don't count. Depth and line methods take y from the top and
 * flip it for OpenGL.
 */
#include "mmedia/arena/kxOpenGLInteractiveArena.h"

#include "mmedia/scene/OpenGL.h"
#include "mmedia/scene/compiler/kxOpenGLCompiler.h"
#include "mmedia/scene/view/SceneMath.h"

#include <algorithm>
#include <functional>

namespace mmedia
{

namespace
{

// The largest depth a hit record can hold; as a limit it lets all hits through.
constexpr std::uint32_t backgroundDepth = 0xFFFFFFFF;

/// OpenGL's record of something that was drawn into the picked square.
struct Hit
{
    // The fields follow the layout of a selection record with exactly one name on the stack. A
    // drawing that pushed a second name would lengthen its records and shift those behind them.
    GLuint nameCount = 0;
    GLuint nearest = 0;
    GLuint farthest = 0;
    GLuint name = 0;
};

/// The names of all hits that share the smallest depth, in the order of their drawing.
std::vector<std::uint32_t> CollectNearestHits(const std::vector<Hit>& hits, std::uint32_t depthLimit)
{
    std::vector<std::uint32_t> names;
    for (const Hit& hit : hits)
    {
        // Name 0 is on the stack before a drawing loads its own names, so it stands for no piece.
        if (hit.name == 0 || hit.nearest > depthLimit)
            continue;
        // A nearer hit discards the names so far, an equally near one joins them. With limit 900
        // and depths 950, 700, 700 and 600, the first is skipped, the next two are collected, and
        // the last replaces both.
        if (hit.nearest < depthLimit)
            names.clear();
        depthLimit = hit.nearest;
        names.push_back(hit.name);
    }
    return names;
}

/// Runs a drawing that names its pieces in selection mode, within a square about a pixel.
std::vector<Hit> Select(const kxOpenGLScene& scene, const platform::Point& pixel, double size, const Matrix& matrix,
                        const std::function<void()>& draw)
{
    constexpr int mostHits = 2500;
    const kxOpenGLScene::ContextScope scope(scene);
    const SavedAttributes mode(GL_TRANSFORM_BIT);
    kxSceneGLMatrices matrices = GetGLMatrices();
    const SavedMatrix projection(GL_PROJECTION);
    glLoadIdentity();
    // Multiplied in front of the view's own projection, this enlarges the square to the whole
    // viewport, so only what touches the square survives clipping and is recorded.
    gluPickMatrix(pixel.x, pixel.y, size, size, matrices.Viewport.data());
    glMultMatrixd(matrices.Projection.data());
    const SavedMatrix modelView;
    MultiplyMatrix(scene.GetCombinedMatrix() * matrix);

    std::vector<Hit> hits(mostHits);
    // The buffer has to be set before selection mode starts. Its size counts numbers, not bytes:
    // 2500 records of 4 make 10000.
    glSelectBuffer(mostHits * sizeof(Hit) / sizeof(GLuint), &hits.front().nameCount);
    glRenderMode(GL_SELECT);
    glInitNames();
    glPushName(0);
    draw();
    // Negative when the buffer is full.
    if (const int count = glRenderMode(GL_RENDER); count >= 0)
        hits.resize(static_cast<std::size_t>(std::min(count, mostHits)));
    return hits;
}

/// By its name. The one after the last of a closed polyline has no length.
std::pair<Point3d, Point3d> GetSegment(const std::vector<Point3d>& points, std::uint32_t name)
{
    // Names count from 1. In a closed polyline of 4 points, name 2 joins points[1] and points[2],
    // and name 4 joins points[3] and points[0].
    return {points[name - 1], points[name % points.size()]};
}

/// The finer the view, the larger the squares that are tried.
std::pair<int, int> GetPickSizeStepAndLimit(double halfPixel)
{
    // HitTest turns this into tries: 0.05 gives 5, 10, 15 and 20, while 0.001 gives 16 to 80 in
    // steps of 16.
    return halfPixel > 0.03 ? std::pair(5, 20) : halfPixel > 0.003 ? std::pair(10, 50) : std::pair(16, 80);
}

} // namespace

void kxOpenGLInteractiveArena::SuspendTransparency(Transparencies& suspended)
{
    suspended.clear();
    for (const auto& [name, group] : m_groups)
        for (const auto& [id, object] : group.Members.Objects)
            if (kxMaterial& material = object->GetProperties().GetMaterial(); material.Transparency.Value > 0)
            {
                // Stored before it is set to 0, so the value can still be restored if the change
                // throws. An object met again in another group is already at 0 and doesn't
                // overwrite its stored value.
                suspended[object.Get()] = material.Transparency.Value;
                material.SetTransparency(0);
            }
}

void kxOpenGLInteractiveArena::RestoreTransparency(Transparencies& suspended)
{
    for (const auto& [object, transparency] : suspended)
        object->GetProperties().GetMaterial().SetTransparency(transparency);
    suspended.clear();
}

void kxOpenGLInteractiveArena::RenderForDepthPick()
{
    const ContextScope scope(*this);
    const SavedAttributes scissor(GL_SCISSOR_BIT);
    Transparencies suspended;
    try
    {
        SuspendTransparency(suspended);
        ConfineToViewport();
        // What a swap leaves in the buffer is up to the driver, and the camera may have moved since.
        glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
        kxOpenGLScene::Draw(true);
    }
    catch (...)
    {
        // The materials belong to the scene and not to this pass, so they get their transparency
        // back before the error travels on.
        RestoreTransparency(suspended);
        throw;
    }
    RestoreTransparency(suspended);
}

bool kxOpenGLInteractiveArena::PickDepthPoint(int x, int y, Point3d& point)
{
    const ContextScope scope(*this);
    CheckSurface();
    ApplyCamera();
    const float depth = ReadDepth(x, m_windowHeight - y);
    // Written as a negation, the first test also rejects NaN. Depth 1 is background and counts
    // only while the rotation center cross is shown.
    if (!(depth > foregroundDepth) || (depth >= 1 && !m_isRotationCenterCrossShown))
        return false;
    // The background has no surface to hit, so a point halfway through the depth range stands in
    // for it.
    point = depth < 1 ? UnprojectSurface(x, m_windowHeight - y) : Point3d(UnprojectPoint(x, m_windowHeight - y, 0.5));
    return true;
}

bool kxOpenGLInteractiveArena::FindDepthPointNear(int x, int y, Point3d& point, int radius)
{
    const ContextScope scope(*this);
    if (PickDepthPoint(x, y, point))
        return true;
    if (radius < 2)
        return false;

    std::optional<int> bestAside;
    // Tries pixels at the given radius to the left and right, then above and below. For (100, 100)
    // and radius 5 it starts with (95, 99) and (105, 99). The return ends only one direction; the
    // second can still replace the point, but just with a pixel less far aside, such as 0 instead
    // of 1.
    for (const bool isAboveAndBelow : {false, true})
        [&]
        {
            for (const int aside : {-1, 0, 1})
                for (const int away : {-radius, radius})
                    if ((!bestAside || std::abs(aside) < *bestAside) &&
                        PickDepthPoint(x + (isAboveAndBelow ? aside : away), y + (isAboveAndBelow ? away : aside),
                                       point))
                    {
                        bestAside = std::abs(aside);
                        return;
                    }
        }();
    return bestAside.has_value();
}

bool kxOpenGLInteractiveArena::ReadDepthPoint(int x, int y, Point3d& point, std::uint32_t& depth)
{
    const ContextScope scope(*this);
    CheckSurface();
    const float value = ReadDepth(x, m_windowHeight - y);
    // Maps the depth to the 32-bit scale of selection records: 0.5 becomes 2147483648. A depth of
    // 1 would give 2^32, which doesn't fit, so it becomes backgroundDepth.
    depth = value < 1 ? static_cast<std::uint32_t>(std::ldexp(value, 32)) : backgroundDepth;
    if (value < 1)
        point = UnprojectSurface(x, m_windowHeight - y);
    return value < 1;
}

bool kxOpenGLInteractiveArena::PickPolyline(int x, int y, const kx3dfGeometryAssembler::Polylines& polyLines,
                                            const Matrix& matrix, double pickSize, std::uint32_t depthLimit,
                                            PolyLine& result)
{
    const auto draw = [&]
    {
        GLuint name = 0;
        for (const PolyLine& polyLine : polyLines)
        {
            glLoadName(++name);
            kxOpenGLCompiler(0).DrawPolyLine(polyLine, false);
        }
    };
    CheckSurface();
    const auto names = CollectNearestHits(Select(*this, {x, m_windowHeight - y}, pickSize, matrix, draw), depthLimit);
    // Names were given in list order from 1, so name 3 lies two steps after the beginning. Of
    // equally near polylines, the one drawn first is taken.
    if (!names.empty())
        result = *std::next(polyLines.begin(), names.front() - 1);
    return !names.empty();
}

std::vector<std::uint32_t> kxOpenGLInteractiveArena::PickSegments(int x, int y, const PolyLine& polyLine,
                                                                  const Matrix& matrix, double pickSize,
                                                                  std::uint32_t depthLimit)
{
    const std::vector<Point3d>& points = polyLine.GetPoints();
    // Without this, the loop's limit for an open polyline with no points would be 0 - 1, which
    // wraps around to a huge number.
    if (points.size() < 2)
        return {};
    const auto draw = [&]
    {
        for (GLuint name = 1; name <= points.size() - (polyLine.IsClosed() ? 0 : 1); ++name)
        {
            // glLoadName isn't allowed between glBegin and glEnd, hence a separate Primitive for
            // each segment.
            glLoadName(name);
            const Primitive line(GL_LINES);
            const auto [start, end] = GetSegment(points, name);
            Vertex(start);
            Vertex(end);
        }
    };
    CheckSurface();
    return CollectNearestHits(Select(*this, {x, m_windowHeight - y}, pickSize, matrix, draw), depthLimit);
}

bool kxOpenGLInteractiveArena::PickNearestSegment(int x, int y, const PolyLine& polyLine, const Matrix& matrix,
                                                  double pickSize, std::uint32_t depthLimit, Point3d& start,
                                                  Point3d& end)
{
    const std::vector<std::uint32_t> names = PickSegments(x, y, polyLine, matrix, pickSize, depthLimit);
    if (names.empty())
        return false;
    const auto getSquaredLength = [&](std::uint32_t name)
    {
        const auto [from, to] = GetSegment(polyLine.GetPoints(), name);
        return (to - from).SquaredLength();
    };
    // Segments that meet at a corner under the pixel can be equally near; the shortest wins.
    std::tie(start, end) = GetSegment(polyLine.GetPoints(), std::ranges::min(names, {}, getSquaredLength));

    // Picks again on the segment split at its middle. If the second half is the one hit, the ends
    // are swapped, so start is the end closer to the pixel. With no hit, or with the first half in
    // front, the order stays.
    const auto halves = PickSegments(x, y, PolyLine({start, (start + end) * 0.5f, end}), matrix, pickSize, depthLimit);
    if (!halves.empty() && halves.front() != 1)
        std::swap(start, end);
    return true;
}

bool kxOpenGLInteractiveArena::HitTest(int x, int y, Point3d& start, Point3d& end)
try
{
    const ContextScope scope(*this);
    Draw(true);
    Point3d surface;
    std::uint32_t depthLimit = backgroundDepth;
    // Over the background the limit becomes the largest depth, so no line is excluded.
    ReadDepthPoint(x, y, surface, depthLimit);
    const auto [step, limit] = GetPickSizeStepAndLimit(double(m_camera.GetRight()) / m_viewport.width);
    for (const auto& [name, group] : m_groups)
    {
        kx3dfGeometryAssembler assembler;
        for (const auto& [id, object] : group.Members.Objects)
            object->AcceptVisitor(assembler);
        if (assembler.GetPolylines().empty())
            continue;
        const Matrix matrix = GetFirstMemberTransformation(group.Members);
        PolyLine hit;
        // The square grows until a polyline is hit. If none is, size ends beyond limit, 25 for a
        // limit of 20, and the test below fails.
        int size = step;
        while (size <= limit && !PickPolyline(x, y, assembler.GetPolylines(), matrix, size, depthLimit, hit))
            size += step;
        if (size <= limit && PickNearestSegment(x, y, hit, matrix, size, depthLimit, start, end))
        {
            // The assembled lines are in the group's own coordinates; its transformation brings
            // the ends into those of the scene.
            start.Transform(matrix);
            end.Transform(matrix);
            return true;
        }
    }
    return false;
}
catch (...)
{
    return false;
}

kxstring kxOpenGLInteractiveArena::RenderPickPass()
{
    const ContextScope scope(*this);
    const SavedAttributes attributes;
    ConfineToViewport();
    m_backdrop.Draw();
    kxOpenGLScene::Draw(false);
    // Read only after the drawing. It counts from 1, so 3 leads to graphic object 2, and 0 gives
    // an empty name.
    const std::int32_t index = m_pickRequest.HitIndex;
    return index > 0 ? GetGroupName(GetGraphicObject(static_cast<std::uint32_t>(index - 1))) : kxstring();
}

kxstring kxOpenGLInteractiveArena::PickGroup(const platform::Point& pixel, int size, const kxstring& filter)
{
    // Resets the request on return and on a throw alike, so the next ordinary frame doesn't pick.
    struct Disarm
    {
        kxScenePickRequest& request;
        ~Disarm() { request = {}; }
    } disarm{m_pickRequest};
    m_pickRequest = {.X = pixel.x, .Y = pixel.y, .Size = size, .Enabled = true, .Filter = filter};
    return RenderPickPass();
}

kxstring kxOpenGLInteractiveArena::PickGroupAtCursor()
{
    constexpr int size = 8;
    m_isRotationCenterPointShown = false;
    const auto cursor = GetCursorInWindow();
    return cursor ? PickGroup(*cursor, size, {}) : kxstring();
}

bool kxOpenGLInteractiveArena::IsGroupAtCursor(const kxstring& name)
{
    m_isRotationCenterPointShown = false;
    const auto cursor = GetCursorInWindow();
    return cursor && IsGroupAtPixel(cursor->x, cursor->y, name);
}

bool kxOpenGLInteractiveArena::IsGroupAtPixel(int x, int y, const kxstring& name)
{
    constexpr int size = 50;
    return PickGroup({x, y}, size, name) == name;
}

} // namespace mmedia
