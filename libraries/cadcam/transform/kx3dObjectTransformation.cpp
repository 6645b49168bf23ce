/*
 * Moves a 3D object whose concrete type is unknown to the caller. Each Transform builds a visitor
 * on the stack, lets the object call back the Visit for its type, and returns the pointer that
 * this Visit stored. The visitor for general objects doesn't move shapes and curves itself but
 * passes them to the Transform of their family, which dispatches a second time. Curves are
 * computed by kx3dTransformationFactory, while shapes are rebuilt here from moved centres or
 * corners.
 */
#include "cadcam/transform/kx3dObjectTransformation.h"

#include "cadcam/geometry/shapes/kxBox.h"
#include "cadcam/geometry/shapes/kxClosedTorus.h"
#include "cadcam/geometry/shapes/kxCone.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "cadcam/mesh/kxTMesh.h"
#include "cadcam/transform/MatrixProperties.h"
#include "cadcam/transform/kx3dTransformationFactory.h"
#include "misc/errors/kxException.h"
#include "misc/units/Angles.h"

#include <cmath>
#include <type_traits>

namespace cadcam::kx3dObjectTransformation
{

namespace
{

using kx3dTransformationFactory::TransformPoint;

// T can't be deduced from the arguments, so callers must name it; it only selects the precision
// shown in the message.
template <class T>
[[noreturn]] void ThrowNotYetImplemented(const wchar_t* visitor, const wchar_t* kind)
{
    throw misc::kxException(0, misc::kxstring(L"cadcam::kx3dObjectTransformation::") + visitor +
                                   (std::is_same_v<T, float> ? L"<float>" : L"<double>") +
                                   L"::Visit: Transformation of '" + kind + L"' NOT yet implemented");
}

/// Visitors of all families keep the matrix and the result alike.
template <class T, class Family>
class kxTransformer
{
public:
    explicit kxTransformer(const kxMatrix<T, 4, 4>& matrix) : m_matrix(matrix) {}

    const misc::kxAutoPointer<Family>& GetResult() const { return m_result; }

protected:
    template <class G>
    void SetResult(const G& transformed)
    {
        // The object is copied to the heap under its concrete type G, so callers may pass a
        // temporary or a local. A second call replaces the first result.
        m_result = misc::kxAutoPointer<Family>(new G(transformed));
    }

    // A reference, not a copy: the matrix has to outlive the transformer. The Transform functions
    // below satisfy this, because their transformer is gone before they return.
    const kxMatrix<T, 4, 4>& m_matrix;
    misc::kxAutoPointer<Family> m_result;
};

// The using declaration takes over the base's constructor. Members of the base need this-> because
// the base depends on T, and unqualified names wouldn't be looked up there.
template <class T>
class kx3dGeometryTransformer : public kxTransformer<T, kx3dGeometry<T>>, public kx3dGeometryConstVisitor<T>
{
public:
    using kxTransformer<T, kx3dGeometry<T>>::kxTransformer;

    void Visit(const kx3dPolyLine<T>& polyLine) override
    {
        this->SetResult(kx3dTransformationFactory::TransformPolyLine(polyLine, this->m_matrix));
    }
    void Visit(const kx3dContour<T>& contour) override
    {
        this->SetResult(kx3dTransformationFactory::TransformContour(contour, this->m_matrix));
    }
    void Visit(const kx3dHelix<T>&) override { ThrowNotYetImplemented<T>(L"kx3dGeometryTransformer", L"kx3dHelix"); }
    void Visit(const kx3dArc<T>& arc) override
    {
        this->SetResult(kx3dTransformationFactory::Transform(arc, this->m_matrix));
    }
    void Visit(const kx3dLine<T>& line) override
    {
        this->SetResult(kx3dTransformationFactory::TransformLine(line, this->m_matrix));
    }
    void Visit(const kx3dPoint<T>& point) override
    {
        this->SetResult(kx3dPoint<T>(TransformPoint(point.GetPoint(), this->m_matrix)));
    }
};

/// The quaternion's largest component is found first and the others from it, which holds for every
/// angle; the usual differences of elements vanish at a half turn.
template <class T>
void GetAxisAndAngle(const kxMatrix<T, 4, 4>& rotation, kxTPoint3d<T>& axis, T& angle)
{
    const auto r = [&](std::size_t row, std::size_t column) { return rotation(row, column); };
    // For a rotation by angle a about a unit axis, these differences are 2 sin(a) times the axis.
    // They give the direction well at medium angles but shrink to nothing near 0 and 180 degrees.
    const kxTPoint3d<T> differences(r(2, 1) - r(1, 2), r(0, 2) - r(2, 0), r(1, 0) - r(0, 1));
    const T trace = r(0, 0) + r(1, 1) + r(2, 2);
    // i becomes the index of the largest diagonal element, which belongs to the largest of the
    // three axis components. On a tie the lower index stays.
    std::size_t i = r(1, 1) > r(0, 0) ? 1 : 0;
    if (r(2, 2) > r(i, i))
        i = 2;

    T w;
    // Both branches yield w and axis multiplied by the same positive factor, four times the
    // largest component. That does no harm, as only their ratio enters the angle and the axis is
    // normalised at the end.
    if (trace > r(i, i))
    {
        w = 1 + trace;
        axis = differences;
    }
    else
    {
        // A half turn about z has the diagonal -1, -1, 1, so i = 2, w = 0 and axis = (0, 0, 4),
        // which gives 180 degrees. A quarter turn has trace 1, not greater than r(2, 2) = 1, and
        // comes here too: w = 2, axis = (0, 0, 2), 90 degrees.
        const std::size_t j = (i + 1) % 3, k = (i + 2) % 3;
        w = differences[i];
        axis[i] = 1 + r(i, i) - r(j, j) - r(k, k);
        axis[j] = r(i, j) + r(j, i);
        axis[k] = r(i, k) + r(k, i);
    }
    // Must come before Normalize, since the length of axis still carries the sine of the half
    // angle. The result lies between 0 and 360 degrees; a negative w gives more than 180, so a
    // quarter turn backwards about z comes out as 270 degrees about +z.
    angle = 2 * std::atan2(axis.Length(), w) * measures::degreesPerRadian<T>;
    // The identity has trace 3 and lands here with w = 4 and a zero axis. Any axis fits an angle
    // of 0, but a zero vector has no direction to normalise.
    if (axis.IsZero())
        axis = {0, 0, 1};
    axis.Normalize();
}

template <class T>
class kx3dShapeTransformer : public kxTransformer<T, kx3dShape<T>>, public kx3dShapeVisitor<T>
{
public:
    using kxTransformer<T, kx3dShape<T>>::kxTransformer;

    // The box is built from a corner, sizes, an axis and an angle, so the combined placement has
    // to be split into the last two. In the product the box's own placement acts first and the
    // matrix after it.
    void Visit(const kxBox<T>& box) override
    {
        // A mirrored box is the same body as the one that is only turned.
        const kxMatrix<T, 4, 4> placement = GetRigidPart(this->m_matrix * box.GetPlacement());
        kxTPoint3d<T> axis;
        T angle;
        GetAxisAndAngle(placement, axis, angle);
        this->SetResult(kxBox<T>(Move(box.GetPoint1()), box.GetSizeX(), box.GetSizeY(), box.GetSizeZ(), axis, angle));
    }
    void Visit(const kxSphere<T>& sphere) override
    {
        this->SetResult(kxSphere<T>(Move(sphere.GetCenter()), sphere.GetRadius()));
    }
    void Visit(const kxClosedTorus<T>& torus) override
    {
        this->SetResult(kxClosedTorus<T>(Move(torus.GetCenter1()), Move(torus.GetCenter2()), torus.GetRadius()));
    }
    void Visit(const kxCylinder<T>& cylinder) override { MoveCenters(cylinder); }
    void Visit(const kxTruncatedCone<T>& cone) override { MoveCenters(cone); }
    void Visit(const kxCone<T>& cone) override { MoveCenters(cone); }

private:
    kxTPoint3d<T> Move(const kxTPoint3d<T>& point) const { return TransformPoint(point, this->m_matrix); }

    // The shape is taken by value, so SetCenters changes a copy and the visited object stays
    // untouched. Whatever else the shape holds, such as its radii, is carried over by that copy.
    template <class Shape>
    void MoveCenters(Shape shape)
    {
        shape.SetCenters(Move(shape.GetCenter1()), Move(shape.GetCenter2()));
        this->SetResult(shape);
    }
};

template <class T>
class kx3dObjectTransformer : public kxTransformer<T, kx3dObject<T>>, public kx3dObjectVisitor<T>
{
public:
    using kxTransformer<T, kx3dObject<T>>::kxTransformer;

    void Visit(const kx3dShape<T>& shape) override { this->m_result = Transform(shape, this->m_matrix); }
    void Visit(const kxTMesh<T>& mesh) override
    {
        // The mesh is transformed in place, which needs a copy of its own because the visited one
        // is const.
        kxTMesh<T> moved(mesh);
        moved.Transform(this->m_matrix);
        this->SetResult(moved);
    }
    void Visit(const kxTOrderedPntCloud<T>&) override
    {
        ThrowNotYetImplemented<T>(L"kx3dObjectTransformer", L"pointCloud");
    }
    void Visit(const kx3dGeometry<T>& geometry) override { this->m_result = Transform(geometry, this->m_matrix); }
};

} // namespace

// The result is returned by value, so the caller's pointer doesn't refer to the local transformer.
template <class T>
misc::kxAutoPointer<kx3dGeometry<T>> Transform(const kx3dGeometry<T>& geometry, const kxMatrix<T, 4, 4>& matrix)
{
    kx3dGeometryTransformer<T> transformer(matrix);
    geometry.AcceptConstVisitor(transformer);
    return transformer.GetResult();
}

template <class T>
misc::kxAutoPointer<kx3dShape<T>> Transform(const kx3dShape<T>& shape, const kxMatrix<T, 4, 4>& matrix)
{
    kx3dShapeTransformer<T> transformer(matrix);
    shape.AcceptVisitor(transformer);
    return transformer.GetResult();
}

template <class T>
misc::kxAutoPointer<kx3dObject<T>> Transform(const kx3dObject<T>& object, const kxMatrix<T, 4, 4>& matrix)
{
    kx3dObjectTransformer<T> transformer(matrix);
    object.AcceptVisitor(transformer);
    return transformer.GetResult();
}

// The templates are defined here and not in the header, so other files can link only against the
// types instantiated below. A further number type needs its own line.
#define KX_INSTANTIATE(T)                                                                                              \
    template misc::kxAutoPointer<kx3dGeometry<T>> Transform(const kx3dGeometry<T>&, const kxMatrix<T, 4, 4>&);         \
    template misc::kxAutoPointer<kx3dShape<T>> Transform(const kx3dShape<T>&, const kxMatrix<T, 4, 4>&);               \
    template misc::kxAutoPointer<kx3dObject<T>> Transform(const kx3dObject<T>&, const kxMatrix<T, 4, 4>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kx3dObjectTransformation
