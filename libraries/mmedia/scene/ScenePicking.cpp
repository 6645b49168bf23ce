/*
 * Finds what lies under a pixel of the window. PickSurfacePoint and GetPickRay read the depth of
 * what is already drawn and turn it back into a point. A pick request works during a drawing
 * instead: IsPickCandidate leaves out objects that can't be hit, and RecordPickDepth notes the one
 * that brings the nearest depth. Positions come with y from the top, while OpenGL counts rows from
 * the bottom.
 */
#include "mmedia/scene/kxOpenGLScene.h"

#include "cadcam/intersect/regions/PointLocation.h"
#include "misc/errors/kxException.h"
#include "mmedia/scene/OpenGL.h"
#include "mmedia/scene/view/SceneMath.h"

#include <algorithm>

namespace mmedia
{

bool kxOpenGLScene::PickSurfacePoint(int x, int y, Point3d& point) const
{
    const ContextScope scope(*this);
    CheckSurface();
    const int row = GetGLViewport()[3] - y;
    const float depth = ReadDepth(x, row);
    // Neither the background nor what is drawn at the foreground depth is a surface, and the point
    // stays unchanged for them.
    if (depth <= foregroundDepth || depth >= 1)
        return false;
    point = UnprojectSurface(x, row);
    return true;
}

kxScenePickRay kxOpenGLScene::GetPickRay(int x, int y) const
{
    const ContextScope scope(*this);
    CheckSurface();
    const int row = GetGLViewport()[3] - y;
    return {{Point3d(UnprojectPoint(x, row, 0)), UnprojectSurface(x, row)}, ReadDepth(x, row) < 1 ? L"Surface" : L""};
}

bool kxOpenGLScene::IsPickCandidate(const kx3dGraphicObject& object) const
{
    constexpr float relativeMargin = 0.03f;
    if (!m_pickRequest.Enabled)
        return true;
    if ((!m_pickRequest.Filter.empty() && GetGroupName(&object) != m_pickRequest.Filter) ||
        !object.GetBoundingBox().IsInitialized())
        return false;
    BoundingBox box = TransformBox(object.GetBoundingBox(), object.GetTransformation());
    // A box of 1 x 2 x 3 is inflated by 0.03 * 6 = 0.18, so a flat one gets some thickness as
    // well.
    const float margin = relativeMargin * (box.GetSizeX() + box.GetSizeY() + box.GetSizeZ());
    return IsPickPointInFaces(ProjectBoxFaces(box.Inflate(margin, margin, margin)));
}

bool kxOpenGLScene::IsPickPointInFaces(const ProjectedBox& faces) const
{
    const cadcam::kxTPoint2d<double> point(m_pickRequest.X, m_windowHeight - m_pickRequest.Y);
    try
    {
        // A point on the edge of a face counts as a hit.
        return std::ranges::any_of(faces, [&](const ProjectedFace& face)
                                   { return GetPointLocation(point, face, 1e-12) != cadcam::PointLocation::Outside; });
    }
    catch (const misc::kxException&)
    {
        // A face has collapsed, so the depths must decide.
        return true;
    }
}

void kxOpenGLScene::RecordPickDepth(const kxDrawnObject& drawn)
{
    kxScenePickRequest& request = m_pickRequest;
    if (!request.Enabled || request.Size <= 0)
        return;
    std::vector<float> depths(std::size_t(request.Size) * request.Size, 1);
    // The lower left corner of the square: a size of 5 starts 2 pixels before the centre and ends
    // 2 after it.
    glReadPixels(request.X - request.Size / 2, m_windowHeight - request.Y - request.Size / 2, request.Size,
                 request.Size, GL_DEPTH_COMPONENT, GL_FLOAT, depths.data());
    // The buffer holds the depths of all objects so far, so only a smaller value than before can
    // come from this one. At equal depth, the object drawn earlier keeps the hit.
    if (const float nearest = std::ranges::min(depths); nearest < request.BestDepth)
    {
        request.BestDepth = nearest;
        request.HitIndex = static_cast<std::int32_t>(drawn.Index);
    }
}

} // namespace mmedia
