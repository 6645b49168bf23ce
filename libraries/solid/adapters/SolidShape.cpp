/*
 * Turns boxes, cones, meshes, polylines and other geometry into shapes of the convex library.
 * Primitives are built about the origin and paired with a placement, while meshes, polylines,
 * lines and points keep their coordinates and the default placement. The library hands out bare
 * pointers, which pass through OwnShape first, so that a refusal becomes an exception and an
 * accepted shape gets an owner. CreateConvexObject and PlaceConvexObject turn refusals for objects
 * into the same exception.
 */
#include "solid/adapters/SolidShape.h"

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/shapes/kxBox.h"
#include "cadcam/geometry/shapes/kxClosedTorus.h"
#include "cadcam/geometry/shapes/kxCone.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/geometry/space/kx3dLine.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "cadcam/mesh/kxTMesh.h"
#include "solid/adapters/ConvexValues.h"
#include "solid/adapters/kxSolidAdaptersException.h"
#include "solid/convex/scene/DT_Object.h"

namespace solid
{

namespace
{

[[noreturn]] void ThrowInvalid()
{
    throw kxSolidAdaptersException(kxSolidAdaptersException::invalidObject);
}

// For a shape that needs no other shape to exist, so the list of components stays empty.
SolidShape Plain(DT_Shape* shape, const Matrix& placement = {})
{
    return {OwnShape(shape), placement, {}};
}

/// All points that the shape reaches when its centre moves over a disk across y.
SolidShape SweptOverDisk(const ShapePointer& shape, double diskRadius, const Matrix& placement)
{
    // A cylinder without height is a flat disk, which widens the sum across y but not along it.
    const ShapePointer disk = OwnShape(DT_NewCylinder(diskRadius, 0));
    // The sum is made from bare pointers, so both operands travel along in the components.
    return {OwnShape(DT_NewMinkowski(disk->Get(), shape->Get())), placement, {disk, shape}};
}

/// Elements over points that keep their numbers, so that neighbours share them without a search.
class ComplexBuilder
{
public:
    // Takes points of float or double; each is widened to double and keeps its position, which is
    // the number that Add expects.
    template <class Points>
    ComplexBuilder(const Points& points, std::size_t elementCount, std::size_t cornersOfEach)
    {
        m_elements.Reserve(elementCount, elementCount * cornersOfEach);
        m_vertices.reserve(points.size());
        for (const auto& point : points)
            m_vertices.push_back(ToVector(Point(point)));
    }

    void Add(convex::DT_Complex::Polygon corners)
    {
        for (const std::uint32_t corner : corners)
        {
            // Has to come before the number is used as a subscript below.
            cadcam::CheckIndex(corner, m_vertices.size());
            // Only points that an element uses are tested here, when the element is added.
            if (!convex::IsCoordinate(m_vertices[corner]))
                ThrowInvalid();
        }
        m_elements.Add(corners);
    }

    // Call it last and once: it moves the points out of the builder, and later calls of Add would
    // find none.
    SolidShape Finish(int threads = 1)
    {
        const auto vertices = std::make_shared<convex::VertexArray>();
        vertices->Own(std::move(m_vertices));
        return Plain(DT_Shapes::Create(DT_Shape{
            DT_Shape::State::Complex, {}, std::make_shared<convex::DT_Complex>(vertices, m_elements, threads)}));
    }

private:
    platform::LargeVector<convex::Vector> m_vertices;
    convex::DT_Complex::Input m_elements;
};

template <class PolyLine>
SolidShape BuildSegments(const PolyLine& polyLine)
{
    // Has to come first: without points, the size minus one below would wrap around to a huge
    // element count.
    RefuseEmpty(polyLine);
    const auto& points = polyLine.GetPoints();
    ComplexBuilder builder(points, points.size() - 1, 2);
    // Four points give the segments 0-1, 1-2 and 2-3, so a segment has the number of its start
    // point. A single point gives none.
    for (std::uint32_t end = 1; end < points.size(); ++end)
        builder.Add(std::array{end - 1, end});
    return builder.Finish();
}

template <class T>
SolidShape BuildSurface(const cadcam::kxTMesh<T>& mesh, int threads = 1)
{
    ComplexBuilder builder(mesh.GetPoints(), mesh.GetTriangleCount(), 3);
    // Triangles are added in the order of the mesh, which is what keeps an element's number equal
    // to its triangle's.
    for (const auto& triangle : mesh.GetTriangles())
        builder.Add(triangle.points);
    return builder.Finish(threads);
}

} // namespace

SolidShape BuildShape(const cadcam::kxBox<double>& box)
{
    const Matrix placement = box.GetPlacement();
    return Plain(DT_NewBox(box.GetSizeX(), box.GetSizeY(), box.GetSizeZ()), placement);
}

SolidShape BuildShape(const cadcam::kxCylinder<double>& cylinder)
{
    const Matrix placement = cylinder.GetPlacement();
    return Plain(DT_NewCylinder(cylinder.GetRadius(), cylinder.GetLength()), placement);
}

SolidShape BuildShape(const cadcam::kxCone<double>& cone)
{
    const Matrix placement = cone.GetPlacement();
    return Plain(DT_NewCone(cone.GetRadius1(), cone.GetLength()), placement);
}

SolidShape BuildShape(const cadcam::kxTruncatedCone<double>& cone)
{
    // The convex library's cone narrows towards the second centre.
    if (cone.GetRadius1() < cone.GetRadius2())
    {
        // Swapping the ends describes the same solid. The first radius is then the larger one, so
        // the call doesn't recur again.
        return BuildShape(cadcam::kxTruncatedCone<double>(cone.GetCenter2(), cone.GetRadius2(), cone.GetCenter1(),
                                                          cone.GetRadius1()));
    }
    // The sweep adds the second radius everywhere, so the cone gets only the difference. Radii 5
    // and 2 give a cone of radius 3 at the base and 0 at the tip; swept over a disk of 2 it has 5
    // and 2 again. Equal radii leave a cone of radius 0, and the sum is a cylinder.
    const ShapePointer pointed = OwnShape(DT_NewCone(cone.GetRadius1() - cone.GetRadius2(), cone.GetLength()));
    return SweptOverDisk(pointed, cone.GetRadius2(), cone.GetPlacement());
}

SolidShape BuildShape(const cadcam::kxClosedTorus<double>& torus)
{
    // The ball is the tube and the disk fills the hole. A ball of radius 1 over a disk of radius 4
    // reaches 5 from the axis and 1 to either side along y.
    const ShapePointer ball = OwnShape(DT_NewSphere(torus.GetHalfCenterDistance()));
    return SweptOverDisk(ball, torus.GetRadius(), torus.GetPlacement());
}

SolidShape BuildShape(const cadcam::kxSphere<double>& sphere)
{
    // A ball looks the same however it is turned, so moving it to its centre is enough.
    return Plain(DT_NewSphere(sphere.GetRadius()), cadcam::MakeTranslationMatrix(sphere.GetCenter()));
}

SolidShape BuildShape(const cadcam::kxTMesh<double>& mesh)
{
    return BuildSurface(mesh);
}

SolidShape BuildShape(const cadcam::kxTMesh<float>& mesh, int threads)
{
    return BuildSurface(mesh, threads);
}

// BuildShape for a mesh doesn't call this, whereas BuildSegments does call RefuseEmpty for a
// polyline.
void RefuseEmptyMesh(std::size_t triangleCount)
{
    if (triangleCount == 0)
        throw misc::kxException(emptyMesh, L"An empty mesh was passed for cadcam to solid conversion");
}

void RefuseEmpty(const cadcam::kx3dPolyLine<double>& polyLine)
{
    if (polyLine.GetPoints().empty())
        throw misc::kxException(empty3dPolyLine, L"An empty 3d polyline was passed for cadcam to solid conversion");
}

void RefuseEmpty(const cadcam::kx2dPolyLine<double>& polyLine)
{
    if (polyLine.GetPoints().empty())
        throw misc::kxException(empty2dPolyLine, L"An empty 2d polyline was passed for cadcam to solid conversion");
}

SolidShape BuildShape(const cadcam::kx3dPolyLine<double>& polyLine)
{
    return BuildSegments(polyLine);
}

SolidShape BuildShape(const cadcam::kx2dPolyLine<double>& polyLine)
{
    return BuildSegments(polyLine);
}

SolidShape BuildShape(const cadcam::kx3dLine<double>& line)
{
    // The end points already say where the line stands, so it needs no placement of its own.
    return Plain(DT_NewLineSegment(line.GetStartPoint().GetCoordinates(), line.GetEndPoint().GetCoordinates()));
}

SolidShape BuildShape(const cadcam::kx2dLine<double>& line)
{
    return BuildShape(cadcam::kx3dLine<double>(Point(line.GetStartPoint()), Point(line.GetEndPoint())));
}

SolidShape BuildShape(const cadcam::kx3dPoint<double>& point)
{
    return Plain(DT_NewPoint(point.GetPoint().GetCoordinates()));
}

SolidShape BuildShape(const cadcam::kx2dPoint<double>& point)
{
    return BuildShape(cadcam::kx3dPoint<double>(Point(point.GetPoint())));
}

ShapePointer OwnShape(DT_Shape* shape)
{
    if (shape == nullptr)
        ThrowInvalid();
    // Holds the shape while the cell is allocated. If that throws, the guard deletes the shape;
    // Release runs only once the memory is there, so there are never two owners.
    ShapeCell guard(shape);
    return ShapePointer(new ShapeCell(guard.Release()));
}

// The result is a bare pointer that nothing here deletes.
DT_Object* CreateConvexObject(void* client, DT_Shape* shape)
{
    DT_Object* object = DT_CreateObject(client, shape);
    if (object == nullptr)
        ThrowInvalid();
    return object;
}

void PlaceConvexObject(DT_Object* object, const Matrix& placement, const Matrix& local)
{
    // The local placement acts first. If it shifts by 10 along x and the outer one turns by 90
    // degrees about z, the origin lands at (0, 10, 0).
    if (object == nullptr || !object->SetPlacement(ToPlacement(placement) * ToPlacement(local)))
        ThrowInvalid();
}

} // namespace solid
