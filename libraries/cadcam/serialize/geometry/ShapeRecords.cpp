/*
 * Turns solid shapes into binary records and back, each record a tag followed by the numbers that
 * describe the shape. To write, operator<< hands the shape a visitor, and the Visit that the shape
 * calls puts out tag and fields together. To read, the tag picks a shape class, ReadBody makes an
 * object of it, and the matching operator>> fills it. Readers and writers share no description of
 * the layout, so the field lists of each pair must agree in order and type.
 */
#include "cadcam/geometry/shapes/kxBox.h"
#include "cadcam/geometry/shapes/kxClosedTorus.h"
#include "cadcam/geometry/shapes/kxCone.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/serialize/BasicValues.h"
#include "cadcam/serialize/geometry/kxBI3dShape.h"
#include "cadcam/serialize/geometry/kxBO3dShape.h"

namespace cadcam
{

using misc::kxBinInputStream;

namespace
{

// The numbers are stored in the records, so a value once used must keep its meaning. A new kind
// needs a number here, a case in the pointer's operator>> and a Visit that writes it.
enum class ShapeType : int
{
    Box = 0,
    Sphere = 1,
    Cylinder = 2,
    Cone = 3,
    TruncatedCone = 4,
    ClosedTorus = 5
};

} // namespace

// Consumes the tag without checking it; the caller then has to pick the body operator that fits.
template <class T>
kxBinInputStream& kxBI3dShape<T>::ReadShapeType(int& type)
{
    return m_basic >> type;
}

template <class T>
template <class Shape>
kxBinInputStream& kxBI3dShape<T>::ReadBody(misc::kxAutoPointer<kx3dShape<T>>& shape)
{
    // The pointer has the exact class, not kx3dShape, so that the next line finds the body
    // operator of that kind.
    const misc::kxAutoPointer<Shape> body(new Shape);
    *this >> *body;
    // Assigned last: if the read above throws, shape still holds what it had.
    shape = body;
    return m_stream;
}

template <class T>
kxBinInputStream& kxBI3dShape<T>::operator>>(misc::kxAutoPointer<kx3dShape<T>>& shape)
{
    // A tag outside 0 to 5, such as 6, matches no case and reaches the throw below the switch,
    // with shape untouched.
    switch (ReadValue<ShapeType>(m_basic))
    {
    case ShapeType::Box:
        return ReadBody<kxBox<T>>(shape);
    case ShapeType::Sphere:
        return ReadBody<kxSphere<T>>(shape);
    case ShapeType::Cylinder:
        return ReadBody<kxCylinder<T>>(shape);
    case ShapeType::Cone:
        return ReadBody<kxCone<T>>(shape);
    case ShapeType::TruncatedCone:
        return ReadBody<kxTruncatedCone<T>>(shape);
    case ShapeType::ClosedTorus:
        return ReadBody<kxClosedTorus<T>>(shape);
    }
    throw misc::kxException(0, L"Unknown geometric type");
}

template <class T>
misc::kxBinOutputStream& kxBO3dShape<T>::operator<<(const kx3dShape<T>& shape)
{
    kxBinShapeWriter visitor(*this);
    shape.AcceptVisitor(visitor);
    return m_stream;
}

template <class T>
kxBinInputStream& kxBI3dShape<T>::operator>>(kx3dPoint<T>& point)
{
    point.SetPoint(ReadValue<kxTPoint3d<T>>(m_basic));
    return m_stream;
}

template <class T>
kxBinInputStream& kxBI3dShape<T>::operator>>(kxBox<T>& box)
{
    kxTPoint3d<T> center, axis;
    T sizeX, sizeY, sizeZ, angle;
    ReadFields(m_basic, center, sizeX, sizeY, sizeZ, axis, angle);
    box = kxBox<T>(center, sizeX, sizeY, sizeZ, axis, angle);
    return m_stream;
}

template <class T>
void kxBO3dShape<T>::kxBinShapeWriter::Visit(const kxBox<T>& box)
{
    // The second point goes after the sizes, where the reader expects the axis.
    WriteFields(m_out, ShapeType::Box, box.GetPoint1(), box.GetSizeX(), box.GetSizeY(), box.GetSizeZ(), box.GetPoint2(),
                box.GetAngle());
}

template <class T>
kxBinInputStream& kxBI3dShape<T>::operator>>(kxSphere<T>& sphere)
{
    kxTPoint3d<T> center;
    T radius;
    ReadFields(m_basic, center, radius);
    sphere = kxSphere<T>(center, radius);
    return m_stream;
}

template <class T>
void kxBO3dShape<T>::kxBinShapeWriter::Visit(const kxSphere<T>& sphere)
{
    // A sphere of radius 2 becomes 1, its centre, 2. The pointer's operator>> takes the 1, so the
    // body operator starts at the centre.
    WriteFields(m_out, ShapeType::Sphere, sphere.GetCenter(), sphere.GetRadius());
}

template <class T>
kxBinInputStream& kxBI3dShape<T>::operator>>(kxCylinder<T>& cylinder)
{
    kxTPoint3d<T> center1, center2;
    T radius;
    std::uint32_t surfaces;
    ReadFields(m_basic, center1, center2, radius, surfaces);
    // The record keeps the two centres together, but the constructor wants the radius between
    // them.
    cylinder = kxCylinder<T>(center1, radius, center2, surfaces);
    return m_stream;
}

template <class T>
void kxBO3dShape<T>::kxBinShapeWriter::Visit(const kxCylinder<T>& cylinder)
{
    WriteFields(m_out, ShapeType::Cylinder, cylinder.GetCenter1(), cylinder.GetCenter2(), cylinder.GetRadius(),
                cylinder.GetSurfaceMask());
}

template <class T>
kxBinInputStream& kxBI3dShape<T>::operator>>(kxCone<T>& cone)
{
    kxTPoint3d<T> center1, center2;
    T radius;
    std::uint32_t surfaces;
    // Unlike in the cylinder's record, the radius stands between the centres. Changing the order
    // here without the Visit below would take a radius for a coordinate.
    ReadFields(m_basic, center1, radius, center2, surfaces);
    cone = kxCone<T>(center1, radius, center2, surfaces);
    return m_stream;
}

template <class T>
void kxBO3dShape<T>::kxBinShapeWriter::Visit(const kxCone<T>& cone)
{
    WriteFields(m_out, ShapeType::Cone, cone.GetCenter1(), cone.GetRadius1(), cone.GetCenter2(), cone.GetSurfaceMask());
}

template <class T>
kxBinInputStream& kxBI3dShape<T>::operator>>(kxTruncatedCone<T>& cone)
{
    kxTPoint3d<T> center1, center2;
    T radius1, radius2;
    std::uint32_t surfaces;
    ReadFields(m_basic, center1, center2, radius1, radius2, surfaces);
    // The constructor pairs each radius with its centre, while the record has both centres first.
    cone = kxTruncatedCone<T>(center1, radius1, center2, radius2, surfaces);
    return m_stream;
}

template <class T>
void kxBO3dShape<T>::kxBinShapeWriter::Visit(const kxTruncatedCone<T>& cone)
{
    WriteFields(m_out, ShapeType::TruncatedCone, cone.GetCenter1(), cone.GetCenter2(), cone.GetRadius1(),
                cone.GetRadius2(), cone.GetSurfaceMask());
}

template <class T>
kxBinInputStream& kxBI3dShape<T>::operator>>(kxClosedTorus<T>& torus)
{
    kxTPoint3d<T> center1, center2;
    T radius;
    ReadFields(m_basic, center1, center2, radius);
    torus = kxClosedTorus<T>(center1, center2, radius);
    return m_stream;
}

template <class T>
void kxBO3dShape<T>::kxBinShapeWriter::Visit(const kxClosedTorus<T>& torus)
{
    WriteFields(m_out, ShapeType::ClosedTorus, torus.GetCenter1(), torus.GetCenter2(), torus.GetRadius());
}

// The member definitions are in this source file, so another value type won't link until it is
// instantiated here too.
template class kxBI3dShape<float>;
template class kxBI3dShape<double>;
template class kxBO3dShape<float>;
template class kxBO3dShape<double>;

} // namespace cadcam
