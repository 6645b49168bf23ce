#pragma once

#include "cadcam/geometry/space/Visitors3d.h"
#include "misc/memory/kxAutoPointer.h"
#include "solid/adapters/MatrixAndPoint.h"
#include "solid/convex/ConvexCollision.h"

namespace solid
{

struct SolidShape;

/// A geometry as the convex library sees it: a shape, and an object that stands where the geometry stands. Both are
/// built when they are first asked for, and don't follow the geometry afterwards. For one thread at a time.
///
/// For distances alone. What is checked for collisions is a kxCollSolidObject.
class kxSolidObject
{
public:
    kxSolidObject(const kxSolidObject&) = delete;
    kxSolidObject& operator=(const kxSolidObject&) = delete;
    virtual ~kxSolidObject();

    virtual DT_Object* GetObjectHandle();
    virtual DT_Shape* GetShapeHandle();
    /// The handle is taken over; one that it replaces is the caller's again.
    virtual void SetObjectHandle(DT_Object* object) { m_object = object; }
    virtual void SetShapeHandle(DT_Shape* shape) { m_shape = shape; }

    /// Moves the object from where the geometry stands, in place of any earlier move.
    void SetTransformation(const Matrix& matrix);

protected:
    kxSolidObject() = default;

    virtual void CreateObject();
    virtual void CreateShape() = 0;
    /// For CreateShape.
    void Take(const SolidShape& shape);

private:
    DT_Object* m_object = nullptr;
    DT_Shape* m_shape = nullptr;
    Matrix m_shapePlacement;
};

/// Refers to the geometry, which must outlive it.
template <class Geometry>
class kxSolidObjectT : public kxSolidObject
{
public:
    explicit kxSolidObjectT(const Geometry& geometry) : m_geometry(&geometry) {}

    virtual const Geometry& GetGeometry() const { return *m_geometry; }

protected:
    void CreateShape() override;

private:
    const Geometry* m_geometry;
};

using kxSolidMesh = kxSolidObjectT<cadcam::kxTMesh<double>>;
using kxSolidPoint = kxSolidObjectT<cadcam::kx3dPoint<double>>;
using kxSolidLineSegment = kxSolidObjectT<cadcam::kx3dLine<double>>;
using kxSolidSphere = kxSolidObjectT<cadcam::kxSphere<double>>;
using kxSolidTruncatedCone = kxSolidObjectT<cadcam::kxTruncatedCone<double>>;
using kxSolidCone = kxSolidObjectT<cadcam::kxCone<double>>;
using kxSolidCylinder = kxSolidObjectT<cadcam::kxCylinder<double>>;
using kxSolidBox = kxSolidObjectT<cadcam::kxBox<double>>;
using kxSolidClosedTorus = kxSolidObjectT<cadcam::kxClosedTorus<double>>;

using SolidPointer = misc::kxAutoPointer<kxSolidObject>;

template <class Geometry>
SolidPointer MakeSolid(const Geometry& geometry)
{
    return SolidPointer(new kxSolidObjectT<Geometry>(geometry));
}

/// The distance and the closest points. The search is quick when the distance is within the bound, and finds it
/// anyway when it isn't. To a mesh without triangles it is infinite, and the points stay as they were.
double FindClosestPair(kxSolidObject& first, kxSolidObject& second, double bound, Point& onFirst, Point& onSecond);

} // namespace solid
