#include "mmedia/scene/view/Projection.h"

#include "mmedia/scene/OpenGL.h"

namespace mmedia
{

namespace
{

using DoublePoint = cadcam::kxTPoint3d<double>;

DoublePoint Project(const DoublePoint& point, const kxSceneGLMatrices& matrices)
{
    DoublePoint result;
    gluProject(point.x, point.y, point.z, matrices.ModelView.data(), matrices.Projection.data(),
               matrices.Viewport.data(), &result.x, &result.y, &result.z);
    return result;
}

} // namespace

kxSceneGLMatrices GetGLMatrices()
{
    kxSceneGLMatrices matrices;
    glGetDoublev(GL_MODELVIEW_MATRIX, matrices.ModelView.data());
    glGetDoublev(GL_PROJECTION_MATRIX, matrices.Projection.data());
    matrices.Viewport = GetGLViewport();
    return matrices;
}

Point3d ProjectPoint(const Point3d& point, const kxSceneGLMatrices& matrices)
{
    return Point3d(Project(DoublePoint(point), matrices));
}

Point2d ProjectPointXY(const Point3d& point, const kxSceneGLMatrices& matrices)
{
    const Point3d projected = ProjectPoint(point, matrices);
    return {projected.x, projected.y};
}

cadcam::kxTPoint2d<double> ProjectPointDouble(const DoublePoint& point, const kxSceneGLMatrices& matrices)
{
    const DoublePoint projected = Project(point, matrices);
    return {projected.x, projected.y};
}

DoublePoint UnprojectPoint(double x, double y, double depth, const kxSceneGLMatrices& matrices)
{
    DoublePoint result;
    gluUnProject(x, y, depth, matrices.ModelView.data(), matrices.Projection.data(), matrices.Viewport.data(),
                 &result.x, &result.y, &result.z);
    return result;
}

ProjectedFace ProjectBoxFace(const std::array<DoublePoint, 4>& corners, const kxSceneGLMatrices& matrices)
{
    ProjectedFace::Points points;
    for (const DoublePoint& corner : corners)
        if (const auto point = ProjectPointDouble(corner, matrices);
            points.empty() || !DoPointsCoincide(point, points.back()))
            points.push_back(point);
    if (DoPointsCoincide(points.front(), points.back()))
        points.back() = points.front();
    else
        points.push_back(points.front());
    return ProjectedFace(std::move(points));
}

ProjectedBox ProjectBoxFaces(const BoundingBox& box)
{
    const kxSceneGLMatrices matrices = GetGLMatrices();
    ProjectedBox faces;
    for (std::size_t face = 0; face < faces.size(); ++face)
    {
        const std::size_t axis = face / 2, u = (axis + 1) % 3, v = (axis + 2) % 3;
        std::array<DoublePoint, 4> corners;
        corners.fill(DoublePoint(box.min));
        for (DoublePoint& corner : corners)
            corner[axis] = face % 2 ? box.max[axis] : box.min[axis];
        corners[1][u] = corners[2][u] = box.max[u];
        corners[2][v] = corners[3][v] = box.max[v];
        faces[face] = ProjectBoxFace(corners, matrices);
    }
    return faces;
}

float GetPixelSize()
{
    const kxSceneGLMatrices matrices = GetGLMatrices();
    return static_cast<float>((UnprojectPoint(1, 0, 0, matrices) - UnprojectPoint(0, 0, 0, matrices)).Length());
}

void LoadBillboardMatrix()
{
    std::array<float, 16> modelView{};
    glGetFloatv(GL_MODELVIEW_MATRIX, modelView.data());
    glPushMatrix();
    glLoadIdentity();
    glTranslatef(modelView[12], modelView[13], modelView[14]);
}

} // namespace mmedia
