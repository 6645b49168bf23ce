#pragma once

#include "cadcam/geometry/plane/Visitors2d.h"
#include "cadcam/geometry/space/Visitors3d.h"
#include "misc/memory/kxAutoPointer.h"
#include "solid/adapters/MatrixAndPoint.h"
#include "solid/convex/ConvexCollision.h"

#include <list>

/// The geometry model in the terms of the convex library.
namespace solid
{

/// Owns a shape of the convex library, or none.
class ShapeCell
{
public:
    explicit ShapeCell(DT_Shape* shape) : m_shape(shape) {}
    ShapeCell(const ShapeCell&) = delete;
    ShapeCell& operator=(const ShapeCell&) = delete;
    ~ShapeCell() { DT_DeleteShape(m_shape); }

    DT_Shape* Get() const { return m_shape; }
    /// From now on the caller deletes the shape.
    DT_Shape* Release() { return std::exchange(m_shape, nullptr); }

private:
    DT_Shape* m_shape;
};

using ShapePointer = misc::kxAutoPointer<ShapeCell>;

/// The convex library builds shapes about the origin; the placement carries one to where its geometry stands.
struct SolidShape
{
    ShapePointer shape;
    Matrix placement;
    /// What a Minkowski sum is made of.
    std::list<ShapePointer> components;
};

/// The codes of the kxException for a geometry that has nothing to collide with.
enum EmptyGeometryCode : std::uint32_t
{
    emptyMesh = 10000,
    empty2dPolyLine = 10001,
    empty3dPolyLine = 10003
};

/// Throws that for a mesh without triangles.
void RefuseEmptyMesh(std::size_t triangleCount);
/// Throws that for a polyline without points.
void RefuseEmpty(const cadcam::kx3dPolyLine<double>& polyLine);
void RefuseEmpty(const cadcam::kx2dPolyLine<double>& polyLine);

/// A negative size, or a number that isn't finite, would give a shape that touches nothing: all of these throw
/// kxSolidAdaptersException::invalidObject for it.
SolidShape BuildShape(const cadcam::kxBox<double>& box);
SolidShape BuildShape(const cadcam::kxCylinder<double>& cylinder);
SolidShape BuildShape(const cadcam::kxCone<double>& cone);
SolidShape BuildShape(const cadcam::kxTruncatedCone<double>& cone);
SolidShape BuildShape(const cadcam::kxClosedTorus<double>& torus);
SolidShape BuildShape(const cadcam::kxSphere<double>& sphere);
/// The surface: a triangle is an element, under its own number. The shape keeps a copy of the points. Up to so many
/// threads work on a large mesh.
SolidShape BuildShape(const cadcam::kxTMesh<double>& mesh);
SolidShape BuildShape(const cadcam::kxTMesh<float>& mesh, int threads = 1);
/// A segment is an element. What belongs to the plane lies at z = 0.
SolidShape BuildShape(const cadcam::kx3dPolyLine<double>& polyLine);
SolidShape BuildShape(const cadcam::kx2dPolyLine<double>& polyLine);
SolidShape BuildShape(const cadcam::kx3dLine<double>& line);
SolidShape BuildShape(const cadcam::kx2dLine<double>& line);
SolidShape BuildShape(const cadcam::kx3dPoint<double>& point);
SolidShape BuildShape(const cadcam::kx2dPoint<double>& point);

/// Takes over what the convex library has made; kxSolidAdaptersException::invalidObject when it has refused.
ShapePointer OwnShape(DT_Shape* shape);
/// A new object of the convex library, refused likewise.
DT_Object* CreateConvexObject(void* client, DT_Shape* shape);

/// Places an object at placement * local. For a matrix that isn't finite it stays where it is, and
/// kxSolidAdaptersException::invalidObject is thrown.
void PlaceConvexObject(DT_Object* object, const Matrix& placement, const Matrix& local = {});

} // namespace solid
