#pragma once

#include "cadcam/geometry/space/Visitors3d.h"
#include "mmedia/scene/objects/kx3dGraphicObjectVisitor.h"

namespace mmedia
{

/// Turns the graphic object that accepts it into OpenGL commands, which go into whatever display
/// list is open. Closed tori, contours, helices and arc graphics are "Not implemented yet"; inside
/// a geometry graphic that, like any error, just draws nothing.
class kxOpenGLCompiler : public kx3dGraphicObjectVisitor,
                         public cadcam::kx3dGeometryConstVisitor<float>,
                         public cadcam::kx3dShapeVisitor<float>
{
public:
    /// Curved things lie within this of their facets and chords.
    static constexpr float tessellationTolerance = 0.1f;

    /// Meshes are smoothed across edges that bend by no more than the angle, in degrees. Unless it
    /// lies between 0.0001 and 60 they are drawn flat, without outlines.
    explicit kxOpenGLCompiler(double smoothAngle) : m_smoothAngle(smoothAngle) {}

    void Visit(kxContainerObject& container) override;
    void VisitAbsentKind(kx3dGraphicObjectBase& object) override;
    void Visit(kx3dShapeGraphic<float>& shape) override;
    void Visit(kx3dGeometryGraphic& geometry) override;
    void Visit(kxMeshGraphic& mesh) override;
    void Visit(kxOrderedPntCloudGraphic& cloud) override;
    void Visit(kx3dArcGraphic<float>& arc) override;

    void Visit(const cadcam::kx3dPolyLine<float>& polyLine) override { DrawPolyLine(polyLine, false); }
    void Visit(const cadcam::kx3dContour<float>& contour) override;
    void Visit(const cadcam::kx3dHelix<float>& helix) override;
    void Visit(const cadcam::kx3dArc<float>& arc) override { DrawArc(arc); }
    void Visit(const cadcam::kx3dLine<float>& line) override { DrawLine(line); }
    void Visit(const cadcam::kx3dPoint<float>& point) override { DrawPoint(point); }

    void Visit(const cadcam::kxBox<float>& box) override { DrawBox(box); }
    void Visit(const cadcam::kxCylinder<float>& cylinder) override { DrawCylinder(cylinder); }
    void Visit(const cadcam::kxCone<float>& cone) override;
    void Visit(const cadcam::kxClosedTorus<float>& torus) override;
    void Visit(const cadcam::kxTruncatedCone<float>& cone) override { DrawTruncatedCone(cone); }
    void Visit(const cadcam::kxSphere<float>& sphere) override { DrawSphere(sphere); }

    virtual void DrawLine(const cadcam::kx3dLine<float>& line);
    virtual void DrawPoint(const cadcam::kx3dPoint<float>& point);
    virtual void DrawPolyLine(const cadcam::kx3dPolyLine<float>& polyLine, bool isClosed);
    virtual void DrawArc(const cadcam::kx3dArc<float>& arc);

    /// All with their normals outwards.
    static void DrawBox(const cadcam::kxBox<float>& box);
    static void DrawCylinder(const cadcam::kxCylinder<float>& cylinder);
    static void DrawTruncatedCone(const cadcam::kxTruncatedCone<float>& cone);
    static void DrawSphere(const cadcam::kxSphere<float>& sphere);

private:
    double m_smoothAngle;
};

} // namespace mmedia
