#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "mmedia/scene/SceneTypes.h"

/// Between the model and the window, whose pixels here count from its lower left corner. Without a
/// snapshot, the matrices are those of the current context.
namespace mmedia
{

/// As OpenGL has them, column by column.
struct kxSceneGLMatrices
{
    std::array<double, 16> ModelView{};
    std::array<double, 16> Projection{};
    std::array<std::int32_t, 4> Viewport{};
};

using ProjectedFace = cadcam::kx2dPolyLine<double>;
using ProjectedBox = std::array<ProjectedFace, 6>;

kxSceneGLMatrices GetGLMatrices();

/// z is the depth, from 0 to 1.
Point3d ProjectPoint(const Point3d& point, const kxSceneGLMatrices& matrices = GetGLMatrices());
Point2d ProjectPointXY(const Point3d& point, const kxSceneGLMatrices& matrices = GetGLMatrices());
cadcam::kxTPoint2d<double> ProjectPointDouble(const cadcam::kxTPoint3d<double>& point,
                                              const kxSceneGLMatrices& matrices);
cadcam::kxTPoint3d<double> UnprojectPoint(double x, double y, double depth,
                                          const kxSceneGLMatrices& matrices = GetGLMatrices());
/// What the frame shows at the lower left corner of a pixel, whose own depth holds for a place within it.
Point3d UnprojectSurface(int x, int y);

/// Closed, without repeated points.
ProjectedFace ProjectBoxFace(const std::array<cadcam::kxTPoint3d<double>, 4>& corners,
                             const kxSceneGLMatrices& matrices);
ProjectedBox ProjectBoxFaces(const BoundingBox& box);

/// The length in the model of one pixel at the near plane.
float GetPixelSize();

/// Pushes the model-view matrix and takes rotation and scale out of it, so that what follows faces
/// the viewer. The caller pops it.
void LoadBillboardMatrix();

} // namespace mmedia
