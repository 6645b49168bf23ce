#pragma once

#include "mmedia/scene/SceneRecords.h"

#include <span>

namespace mmedia
{

/// Measures how far graphic objects reach along six directions, and builds the box between the six
/// planes through the farthest points: a box along the line of sight, tighter than the shown one, for orthographic
/// framing. One object serves one computation.
class kx3dSceneFrustumCalc : public kx3dGraphicObjectVisitor, public cadcam::kx3dGeometryConstVisitor<float>
{
public:
    /// Unit vectors: left, up, right, down, forwards, backwards. The base acts after each object's transformation.
    kx3dSceneFrustumCalc(const std::array<Point3d, 6>& directions, const Matrix& base);

    /// Of the objects that are shown. False when they have neither width nor height, or are none.
    bool Compute(std::span<const kxSceneDrawEntry> drawList);

    void AddPoint(const Point3d& point);
    /// Nothing for a box that is empty or a point.
    void AddTransformedBoxCorners(const BoundingBox& box, const Matrix& matrix);
    void AddBoxCorners(const BoundingBox& box) { AddTransformedBoxCorners(box, {}); }

    /// Each plane is a point and a normal; the normals are independent.
    static Point3d IntersectPlanes(const Point3d& p, const Point3d& a, const Point3d& q, const Point3d& b,
                                   const Point3d& r, const Point3d& c);

    /// The members, with their own transformations and whether they are shown or not.
    void Visit(kxContainerObject& container) override;
    void VisitAbsentKind(kx3dGraphicObjectBase& object) override;
    /// By its bounding box.
    void Visit(kx3dShapeGraphic<float>& shape) override;
    void Visit(kx3dGeometryGraphic& geometry) override;
    void Visit(kxMeshGraphic& mesh) override;
    void Visit(kxOrderedPntCloudGraphic& cloud) override;
    void Visit(kx3dArcGraphic<float>&) override {}

    void Visit(const cadcam::kx3dPolyLine<float>& polyLine) override;
    void Visit(const cadcam::kx3dContour<float>& contour) override;
    void Visit(const cadcam::kx3dHelix<float>&) override {}
    void Visit(const cadcam::kx3dArc<float>& arc) override;
    void Visit(const cadcam::kx3dLine<float>& line) override;
    void Visit(const cadcam::kx3dPoint<float>& point) override;

    std::array<float, 6> MaxProjections{};
    std::array<Point3d, 6> ExtremePoints;
    /// Left before right, within that top before bottom, within that near before far.
    std::array<Point3d, 8> Corners;
    Point3d BoxCenter;
    /// Of the face that looks backwards, at the viewer.
    Point3d FaceCenter;

private:
    void Enter(const kx3dGraphicObject& object) { m_current = m_base * object.GetTransformation(); }
    void AddPoints(std::span<const Point3d> points);

    std::array<Point3d, 6> m_directions;
    Matrix m_base;
    Matrix m_current;
};

} // namespace mmedia
