/*
 * Converts between model points and window pixels through GLU, computing in double precision even
 * for float points. Functions that convert several points take one snapshot of the matrices and
 * pass it on, so that all points share the same view and the context is queried once.
 */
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

/// Where within a pixel its depth is taken.
std::array<float, 2> GetSamplePosition()
{
    std::array position{0.5f, 0.5f};
    // Sample positions can be queried only from OpenGL 3.2 on; otherwise the pixel's centre
    // stands.
    if (GetInteger(GL_SAMPLES) > 0 && HasGLVersion(3, 2) && glIsEnabled(GL_MULTISAMPLE))
        glGetMultisamplefv(GL_SAMPLE_POSITION, 0, position.data());
    return position;
}

/// Of the depths of three pixels in a row; 0 where they aren't those of one smooth surface.
double GetSlope(double before, double here, double after)
{
    const double first = here - before, second = after - here;
    // Depths 0.50, 0.52, 0.55 differ by 0.02 and 0.03, which is close enough, and give 0.025. With
    // 0.90 as the last, the steps 0.02 and 0.38 mean an edge, and the slope is 0.
    return std::abs(first - second) <= std::min(std::abs(first), std::abs(second)) ? (first + second) / 2 : 0;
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

Point3d UnprojectSurface(int x, int y)
{
    // What lies outside the window isn't read.
    std::array<std::array<float, 3>, 3> rows;
    // Pixels outside the window thus keep the far plane's depth.
    rows.fill({1, 1, 1});
    glReadPixels(x - 1, y - 1, 3, 3, GL_DEPTH_COMPONENT, GL_FLOAT, rows.data());
    const auto [right, up] = GetSamplePosition();
    const double depth = rows[1][1];
    // Rows count upwards, so rows[0] lies below the pixel. The rise is the depth gained from the
    // pixel's corner to the sample: slopes of 0.002 both ways, sampled at the centre, give 0.002
    // to subtract.
    const double rise = right * GetSlope(rows[1][0], depth, rows[1][2]) + up * GetSlope(rows[0][1], depth, rows[2][1]);
    return Point3d(UnprojectPoint(x, y, depth - rise));
}

ProjectedFace ProjectBoxFace(const std::array<DoublePoint, 4>& corners, const kxSceneGLMatrices& matrices)
{
    ProjectedFace::Points points;
    for (const DoublePoint& corner : corners)
        if (const auto point = ProjectPointDouble(corner, matrices);
            points.empty() || !DoPointsCoincide(point, points.back()))
            points.push_back(point);
    // Either way the last point equals the first exactly. A face that shrinks to one spot keeps a
    // single point.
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
        // Faces go in pairs by axis, the minimum side first: face 5 has axis 2, u = 0, v = 1 and
        // lies at the maximum z.
        const std::size_t axis = face / 2, u = (axis + 1) % 3, v = (axis + 2) % 3;
        std::array<DoublePoint, 4> corners;
        corners.fill(DoublePoint(box.min));
        for (DoublePoint& corner : corners)
            corner[axis] = face % 2 ? box.max[axis] : box.min[axis];
        // In (u, v) the corners run min-min, max-min, max-max, min-max, around the face without
        // crossing.
        corners[1][u] = corners[2][u] = box.max[u];
        corners[2][v] = corners[3][v] = box.max[v];
        faces[face] = ProjectBoxFace(corners, matrices);
    }
    return faces;
}

float GetPixelSize()
{
    const kxSceneGLMatrices matrices = GetGLMatrices();
    // Depth 0 is the near plane; in a perspective view, a pixel spans more of the model farther
    // away.
    return static_cast<float>((UnprojectPoint(1, 0, 0, matrices) - UnprojectPoint(0, 0, 0, matrices)).Length());
}

void LoadBillboardMatrix()
{
    std::array<float, 16> modelView{};
    glGetFloatv(GL_MODELVIEW_MATRIX, modelView.data());
    // Push, identity and translation act on the current matrix mode, which must therefore be
    // model-view.
    glPushMatrix();
    glLoadIdentity();
    // Elements 12 to 14 are the translation in column order, so the local origin stays where it
    // was.
    glTranslatef(modelView[12], modelView[13], modelView[14]);
}

} // namespace mmedia
