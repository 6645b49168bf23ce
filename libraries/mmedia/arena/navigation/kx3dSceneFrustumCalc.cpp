/*
 * Finds the box around the shown objects along six given directions. Compute sends each shown
 * entry through the visitor, whose methods break the object down into points or box corners.
 * AddPoint then keeps the farthest point for each direction, and the planes through these points
 * are intersected into eight corners. The matrix of the object being visited is shared state:
 * Enter must set it before any points of that object are added.
 */
#include "mmedia/arena/navigation/kx3dSceneFrustumCalc.h"

#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/polylines/kx3dGeometryPolygonizer.h"
#include "mmedia/scene/objects/kx3dGeometryGraphic.h"
#include "mmedia/scene/objects/kx3dShapeGraphic.h"
#include "mmedia/scene/objects/kxContainerObject.h"
#include "mmedia/scene/objects/kxMeshGraphic.h"
#include "mmedia/scene/objects/kxOrderedPntCloudGraphic.h"
#include "mmedia/scene/view/SceneMath.h"

namespace mmedia
{

namespace
{

enum Direction
{
    Left,
    Up,
    Right,
    Down,
    Forwards,
    Backwards
};

} // namespace

kx3dSceneFrustumCalc::kx3dSceneFrustumCalc(const std::array<Point3d, 6>& directions, const Matrix& base)
    : m_directions(directions), m_base(base)
{
    // AddPoint takes larger projections only, so the start must lie below them. With a start of 0,
    // objects wholly on the negative side of a direction would go unnoticed.
    MaxProjections.fill(-cadcam::GeometryConstants<float>::emptyBox);
}

bool kx3dSceneFrustumCalc::Compute(std::span<const kxSceneDrawEntry> drawList)
{
    for (const kxSceneDrawEntry& entry : drawList)
        if (entry.Object->IsShown())
            entry.Object->AcceptVisitor(*this);
    // On equal projections the first point stays, so a single point or a line along the view has
    // the same point at both ends.
    if (ExtremePoints[Left] == ExtremePoints[Right] && ExtremePoints[Up] == ExtremePoints[Down])
        return false;

    // Bit order of the index: 4 for right, 2 for down, 1 for forwards. Corner 5 is thus right, up,
    // forwards.
    auto corner = Corners.begin();
    for (const Direction x : {Left, Right})
        for (const Direction y : {Up, Down})
            for (const Direction z : {Backwards, Forwards})
                *corner++ = IntersectPlanes(ExtremePoints[x], m_directions[x], ExtremePoints[y], m_directions[y],
                                            ExtremePoints[z], m_directions[z]);
    // The even corners lie in the backwards plane, the odd ones in the forwards plane.
    FaceCenter = (Corners[0] + Corners[4] + Corners[2] + Corners[6]) * 0.25f;
    BoxCenter = (FaceCenter + (Corners[1] + Corners[5] + Corners[3] + Corners[7]) * 0.25f) * 0.5f;
    return true;
}

Point3d kx3dSceneFrustumCalc::IntersectPlanes(const Point3d& p, const Point3d& a, const Point3d& q, const Point3d& b,
                                              const Point3d& r, const Point3d& c)
{
    // Solves the three plane equations by cross products. For the coordinate axes as normals and
    // planes at x = 2, y = 3 and z = 4 the sum is (2, 3, 4) and the divisor 1. Dependent normals
    // would make the divisor 0.
    return (CrossProduct(b, c) * DotProduct(a, p) + CrossProduct(c, a) * DotProduct(b, q) +
            CrossProduct(a, b) * DotProduct(c, r)) /
           DotProduct(a, CrossProduct(b, c));
}

void kx3dSceneFrustumCalc::AddPoint(const Point3d& point)
{
    // One point may be the farthest in several directions. An infinite projection would beat every
    // later point, so it is dropped.
    for (std::size_t i = 0; i < m_directions.size(); ++i)
        if (const float projection = DotProduct(point, m_directions[i]);
            projection > MaxProjections[i] && std::isfinite(projection))
        {
            MaxProjections[i] = projection;
            ExtremePoints[i] = point;
        }
}

void kx3dSceneFrustumCalc::AddPoints(std::span<const Point3d> points)
{
    for (const Point3d& point : points)
        AddPoint(Transformed(point, m_current));
}

void kx3dSceneFrustumCalc::AddTransformedBoxCorners(const BoundingBox& box, const Matrix& matrix)
{
    if (!box.IsInitialized() || box.min == box.max)
        return;
    for (const Point3d& corner : GetCorners(box))
        AddPoint(Transformed(corner, matrix));
}

void kx3dSceneFrustumCalc::Visit(kxContainerObject& container)
{
    for (const auto& member : container.GetMembers())
        member->AcceptVisitor(*this);
}

void kx3dSceneFrustumCalc::VisitAbsentKind(kx3dGraphicObjectBase& object)
{
    Enter(object);
    // A box already in world coordinates takes neither the object's transformation nor the base.
    AddTransformedBoxCorners(object.GetBoundingBox(), object.IsInWorldCoordinates() ? Matrix() : m_current);
}

void kx3dSceneFrustumCalc::Visit(kx3dShapeGraphic<float>& graphic)
{
    Enter(graphic);
    if (const auto shape = graphic.GetShape())
        AddTransformedBoxCorners(shape->GetBoundingBox(), m_current);
}

void kx3dSceneFrustumCalc::Visit(kx3dGeometryGraphic& graphic)
{
    // Comes before the geometry is visited, because the overloads for lines, arcs and contours
    // have no matrix of their own and use this one.
    Enter(graphic);
    if (const auto geometry = graphic.GetGeometry())
        geometry->AcceptConstVisitor(*this);
}

void kx3dSceneFrustumCalc::Visit(kxMeshGraphic& graphic)
{
    Enter(graphic);
    if (const auto mesh = graphic.GetMesh())
        AddPoints(mesh->GetPoints());
}

void kx3dSceneFrustumCalc::Visit(kxOrderedPntCloudGraphic& graphic)
{
    Enter(graphic);
    const auto grid = graphic.GetGrid();
    // The grid is tested in the loop condition, so a graphic without one adds nothing.
    for (std::size_t line = 0; grid && line < grid->GetLineCount(); ++line)
        for (std::size_t position = 0; position < grid->GetPointsPerLine(); ++position)
            AddPoints({&grid->GetPoint(line, position), 1});
}

void kx3dSceneFrustumCalc::Visit(const cadcam::kx3dPolyLine<float>& polyLine)
{
    AddPoints(polyLine.GetPoints());
}

void kx3dSceneFrustumCalc::Visit(const cadcam::kx3dContour<float>& contour)
{
    // Each element comes back through the overload for its kind, under the matrix of the graphic
    // that holds the contour.
    for (const auto& element : contour.GetElements())
        element->AcceptConstVisitor(*this);
}

void kx3dSceneFrustumCalc::Visit(const cadcam::kx3dArc<float>& arc)
{
    // The arc is measured by the points of its chords, so its reach is as exact as this tolerance
    // makes them.
    constexpr float tolerance = 0.01f;
    cadcam::kx3dPolyLine<float> chords;
    cadcam::kx3dGeometryPolygonizer<float>::Polygonize(arc, chords, tolerance);
    Visit(chords);
}

void kx3dSceneFrustumCalc::Visit(const cadcam::kx3dLine<float>& line)
{
    AddPoints(std::array{line.GetStartPoint(), line.GetEndPoint()});
}

void kx3dSceneFrustumCalc::Visit(const cadcam::kx3dPoint<float>& point)
{
    AddPoints({&point.GetPoint(), 1});
}

} // namespace mmedia
