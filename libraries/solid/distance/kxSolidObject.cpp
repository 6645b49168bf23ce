/*
 * Builds the convex library's shape and object for a geometry on first demand, and searches for
 * the closest points of two such objects. Asking for the object also asks for the shape, and
 * building that stores the placement which the first placing and every later move pass on.
 */
#include "solid/distance/kxSolidObject.h"

#include "solid/adapters/SolidShape.h"

#include <algorithm>
#include <limits>
#include <memory>

namespace solid
{

kxSolidObject::~kxSolidObject()
{
    // The object goes before the shape it was made from.
    DT_DestroyObject(m_object);
    DT_DeleteShape(m_shape);
}

DT_Object* kxSolidObject::GetObjectHandle()
{
    if (m_object == nullptr)
        CreateObject();
    return m_object;
}

DT_Shape* kxSolidObject::GetShapeHandle()
{
    if (m_shape == nullptr)
        CreateShape();
    return m_shape;
}

void kxSolidObject::SetTransformation(const Matrix& matrix)
{
    // Must come first: it may build the shape, and only that fills m_shapePlacement.
    DT_Object* const object = GetObjectHandle();
    PlaceConvexObject(object, matrix, m_shapePlacement);
}

void kxSolidObject::CreateObject()
{
    // Held by a guard until it is placed, so that an exception from the placing doesn't leak it.
    std::unique_ptr<DT_Object, decltype(&DT_DestroyObject)> object(CreateConvexObject(this, GetShapeHandle()),
                                                                   DT_DestroyObject);
    PlaceConvexObject(object.get(), m_shapePlacement);
    SetObjectHandle(object.release());
}

void kxSolidObject::Take(const SolidShape& shape)
{
    // A Minkowski sum of the convex library has what it needs of its components.
    m_shapePlacement = shape.placement;
    // From here on the destructor has the shape to delete.
    SetShapeHandle(shape.shape->Release());
}

template <class Geometry>
void kxSolidObjectT<Geometry>::CreateShape()
{
    Take(BuildShape(*m_geometry));
}

template class kxSolidObjectT<cadcam::kxTMesh<double>>;
template class kxSolidObjectT<cadcam::kx3dPoint<double>>;
template class kxSolidObjectT<cadcam::kx3dLine<double>>;
template class kxSolidObjectT<cadcam::kxSphere<double>>;
template class kxSolidObjectT<cadcam::kxTruncatedCone<double>>;
template class kxSolidObjectT<cadcam::kxCone<double>>;
template class kxSolidObjectT<cadcam::kxCylinder<double>>;
template class kxSolidObjectT<cadcam::kxBox<double>>;
template class kxSolidObjectT<cadcam::kxClosedTorus<double>>;

double FindClosestPair(kxSolidObject& first, kxSolidObject& second, double bound, Point& onFirst, Point& onSecond)
{
    // No two objects are this far apart, and the convex library's "nothing found" is farther.
    constexpr double beyondAll = 1e100;
    // With a bound of 10 and objects 25 apart, the first round finds nothing and the second, with
    // 1e100, finds 25. An infinite bound is cut to 1e100 at once.
    for (const double limit : {std::min(bound, beyondAll), beyondAll})
    {
        const double distance = DT_GetClosestPair(first.GetObjectHandle(), second.GetObjectHandle(), limit,
                                                  onFirst.GetCoordinates(), onSecond.GetCoordinates());
        if (distance <= beyondAll)
            return distance;
    }
    return std::numeric_limits<double>::infinity();
}

} // namespace solid
