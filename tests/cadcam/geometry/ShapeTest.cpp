/*
 * Tests the solid shapes, the list that holds them and the ordered point cloud. Expected bounding
 * boxes come from points sampled on the surface with independent formulas in double, while the
 * shapes themselves are built in float and double. Volumes and areas are compared with sums over
 * thin slices, and placements with the properties of a rigid frame. The remaining tests cover
 * changes to a cylinder, the visitor that tells the kinds apart, shared shapes in lists, grid
 * access, and construction from pointers to points.
 */
#include "cadcam/geometry/shapes/kx3dShapeList.h"
#include "cadcam/geometry/shapes/kxBox.h"
#include "cadcam/geometry/shapes/kxClosedTorus.h"
#include "cadcam/geometry/shapes/kxCone.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/geometry/space/kxTOrderedPntCloud.h"
#include "misc/errors/kxRangeException.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <numbers>
#include <string>

using namespace cadcam;

namespace
{

constexpr double pi = std::numbers::pi;

// Compares the corners by distance in double, so a box that is too large fails just like one that
// is too small.
template <class T>
void ExpectBox(const kx3dShape<T>& shape, const kx3dBoundingBox<double>& samples, double tolerance)
{
    const kx3dBoundingBox<T>& box = shape.GetBoundingBox();
    EXPECT_LE((kxTPoint3d<double>(box.min) - samples.min).Length(), tolerance);
    EXPECT_LE((kxTPoint3d<double>(box.max) - samples.max).Length(), tolerance);
}

/// A point of the circle about the centre, perpendicular to the axis.
kxTPoint3d<double> GetRimPoint(const kxTPoint3d<double>& center, const kxTPoint3d<double>& axis, double radius,
                               double angle)
{
    // The two directions are perpendicular unit vectors in the plane of the circle, so the result
    // lies at the given radius whatever the length of the axis. The angle is in radians.
    const auto u = axis.GetOrthogonal();
    return center + radius * (std::cos(angle) * u + std::sin(angle) * CrossProduct(axis.GetNormalized(), u));
}

} // namespace

template <class T>
class ShapeTest : public testing::Test
{
protected:
    static constexpr double tolerance = std::is_same_v<T, float> ? 1e-4 : 1e-10;
    Random m_random{31};
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ShapeTest, Precisions);

TYPED_TEST(ShapeTest, BodiesOfRevolutionReachTheirSamples)
{
    using T = TypeParam;
    for (int i = 0; i < 200; ++i)
    {
        const auto center1 = this->m_random.template Point3d<double>(10);
        // Half of the axes run along z, the others point anywhere.
        const auto axis = this->m_random.Flip() ? kxTPoint3d<double>(0, 0, this->m_random.Number(0.5, 10))
                                                : this->m_random.template Point3d<double>(10);
        const double radius1 = this->m_random.Number(0.1, 10);
        // A second radius of zero makes the truncated cone end in a tip.
        const double radius2 = this->m_random.Flip() ? 0 : this->m_random.Number(0.1, 10);
        const kxTPoint3d<T> start(center1), end(center1 + axis);
        const kxTruncatedCone<T> cone(start, T(radius1), end, T(radius2));
        const kxCylinder<T> cylinder(start, T(radius1), end);

        kx3dBoundingBox<double> coneSamples, cylinderSamples;
        const int steps = 3600;
        // The extremes of both bodies lie on their end circles, so sampling these is enough. With
        // steps of 0.1 degrees the samples miss an extreme by at most radius * (1 - cos(0.05°)),
        // about 4e-6 for radius 10, well within the added 1e-4.
        for (int k = 0; k < steps; ++k)
        {
            const double angle = 2 * pi * k / steps;
            coneSamples.Extend(GetRimPoint(center1, axis, radius1, angle));
            coneSamples.Extend(GetRimPoint(center1 + axis, axis, radius2, angle));
            cylinderSamples.Extend(GetRimPoint(center1, axis, radius1, angle));
            cylinderSamples.Extend(GetRimPoint(center1 + axis, axis, radius1, angle));
        }
        ExpectBox(cone, coneSamples, this->tolerance + 1e-4);
        ExpectBox(cylinder, cylinderSamples, this->tolerance + 1e-4);

        // Thin slices and thin rings.
        double volume = 0, lateral = 0;
        // Length of the side line from one rim to the other. Each ring of the lateral surface is a
        // share of this length wide, not of the height.
        const double slant = std::hypot(axis.Length(), radius2 - radius1);
        for (int k = 0; k < steps; ++k)
        {
            // The radius halfway up the slice, which cancels most of the error a radius at its
            // edge would bring.
            const double radius = radius1 + (radius2 - radius1) * (k + 0.5) / steps;
            volume += pi * radius * radius * axis.Length() / steps;
            lateral += 2 * pi * radius * slant / steps;
        }
        EXPECT_NEAR(cone.GetVolume(), volume, 1e-5 * volume);
        // The flag leaves out the two end discs, which the plain cone adds in the check below.
        const kxTruncatedCone<T> lateralOnly(start, T(radius1), end, T(radius2), kxLateralSurface);
        EXPECT_NEAR(lateralOnly.GetSurfaceArea(), lateral, 1e-5 * lateral);
        EXPECT_NEAR(cone.GetSurfaceArea(), lateral + pi * (radius1 * radius1 + radius2 * radius2), 1e-5 * volume + 0.1);
    }
}

TYPED_TEST(ShapeTest, TorusStaysInItsBox)
{
    using T = TypeParam;
    for (int i = 0; i < 100; ++i)
    {
        const bool upright = this->m_random.Flip();
        const auto axis = upright ? kxTPoint3d<double>(0, 0, 3) : this->m_random.template Point3d<double>(4);
        const double radius = this->m_random.Number(0.1, 10);
        const kxClosedTorus<T> torus({1, 2, 3}, kxTPoint3d<T>(kxTPoint3d<double>(1, 2, 3) + axis), T(radius));
        // The tube has half the distance of the two centres as its radius, so it touches the
        // planes through both centres.
        const double tube = torus.GetHalfCenterDistance();
        kx3dBoundingBox<double> samples;
        for (int k = 0; k < 3600; ++k)
            for (const double height : {-1.0, 0.0, 1.0})
            {
                // Heights -1, 0 and 1 are the first centre, the middle and the second centre. The
                // torus is widest in the middle, at radius + tube.
                const auto middle = kxTPoint3d<double>(1, 2, 3) + axis / 2.0 * (1 + height);
                samples.Extend(GetRimPoint(middle, axis, height == 0 ? radius + tube : radius, 2 * pi * k / 3600));
            }
        // For an upright axis the three circles contain the extremes of the torus. For a tilted
        // one the extremes may lie between them, so the box is then only required to enclose the
        // samples.
        if (upright)
            ExpectBox(torus, samples, this->tolerance + 1e-4);
        const auto& box = torus.GetBoundingBox();
        for (const auto coordinate : {&kxTPoint3d<T>::x, &kxTPoint3d<T>::y, &kxTPoint3d<T>::z})
        {
            EXPECT_LE(box.min.*coordinate, kxTPoint3d<T>(samples.min).*coordinate + this->tolerance);
            EXPECT_GE(box.max.*coordinate, kxTPoint3d<T>(samples.max).*coordinate - this->tolerance);
        }
    }
    EXPECT_MESSAGE(kxClosedTorus<T>().GetVolume(), L"This function is not implemented yet.");
}

TYPED_TEST(ShapeTest, BoxTurnsWithItsCorners)
{
    using T = TypeParam;
    for (int i = 0; i < 300; ++i)
    {
        // Rotated by the closed formula; half turns are where a shortcut would show.
        const auto center = this->m_random.template Point3d<double>(10);
        const auto axis = this->m_random.template Direction3d<double>();
        const double angle = this->m_random.Flip() ? 180 : this->m_random.Number(-400, 400);
        const double size[] = {this->m_random.Number(0, 5), this->m_random.Number(0, 5), this->m_random.Number(0, 5)};
        // The direction has length 3, so the box must normalize it before it turns.
        const kxTPoint3d<T> start(center), direction(axis * 3.0);
        const kxBox<T> box(start, T(size[0]), T(size[1]), T(size[2]), direction, T(angle));
        kx3dBoundingBox<double> corners;
        for (int corner = 0; corner < 8; ++corner)
        {
            // The bits of the number choose the side along each axis: corner 5 is binary 101 and
            // gives x = 1, y = 0, z = 1.
            const int x = corner & 1, y = corner >> 1 & 1, z = corner >> 2;
            const kxTPoint3d<double> v((x - 0.5) * size[0], (y - 0.5) * size[1], (z - 0.5) * size[2]);
            // The part of the corner along the axis stays as it is, and the rest turns around it.
            const auto along = DotProduct(v, axis) * axis;
            const auto turned = center + along + (v - along) * std::cos(angle * pi / 180) +
                                CrossProduct(axis, v) * std::sin(angle * pi / 180);
            EXPECT_LE((kxTPoint3d<double>(box.GetCorner(x, y, z)) - turned).Length(), this->tolerance);
            corners.Extend(turned);
        }
        ExpectBox(box, corners, this->tolerance);
    }
    // Sides 2, 4 and 6 give 2 * (8 + 12 + 24) = 88.
    EXPECT_EQ(kxBox<T>({}, 2, 4, 6).GetSurfaceArea(), 88);
    const kxBox<T> withoutAxis({}, 1, 1, 1, {0, 0, 0});
    // A null axis passes the constructor, and the error comes when the bounding box is asked for.
    EXPECT_CODE(withoutAxis.GetBoundingBox(), 2189);
}

TYPED_TEST(ShapeTest, PlacementPutsTheAxisInPlace)
{
    using T = TypeParam;
    using Point = kxTPoint3d<T>;
    for (int i = 0; i < 300; ++i)
    {
        const auto center1 = this->m_random.template Point3d<T>(10);
        // Half of them next to the x axis, where the frame is hard to tell.
        const auto axis = this->m_random.Flip() ? this->m_random.template Point3d<T>(10)
                                                : Point(1, T(std::pow(10, this->m_random.Number(-40, 0))), 0);
        const kxCylinder<T> cylinder(center1, 1, center1 + axis);
        const kxMatrix<T, 4, 4> placement = cylinder.GetPlacement();
        // Orthonormal columns, checked below, would also allow a mirrored frame with determinant
        // -1.
        EXPECT_NEAR(placement.GetDeterminant(), 1, this->tolerance);
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 3; ++column)
            {
                // Dot product of two columns: 1 for a column with itself, 0 for two different
                // ones.
                T sum = 0;
                for (int k = 0; k < 3; ++k)
                    sum += placement(k, row) * placement(k, column);
                EXPECT_NEAR(sum, row == column, this->tolerance);
            }
        // The local frame has its origin in the middle of the cylinder and its y axis along the
        // cylinder axis, so half the length along y must land on the second centre.
        Point end(0, cylinder.GetLength() / 2, 0);
        end.Transform(placement);
        EXPECT_LE((end - cylinder.GetCenter2()).Length(), this->tolerance);
    }
    const auto upright = kxCylinder<T>({0, 0, 0}, 1, {0, 0, 10}).GetPlacement();
    // The second column (0, 0, 1) sends the local y axis to z, and the last column puts the origin
    // at half height, z = 5.
    EXPECT_EQ(upright, (kxMatrix<T, 4, 4>({0, 0, -1, 0, -1, 0, 0, 0, 0, 1, 0, 5, 0, 0, 0, 1})));
    const auto lying = kxClosedTorus<T>({0, 0, 0}, {1, 0, 0}, 1).GetPlacement();
    EXPECT_EQ(lying, (kxMatrix<T, 4, 4>({0, 1, 0, T(0.5), 0, 0, -1, 0, -1, 0, 0, 0, 0, 0, 0, 1})));
}

TEST(Shape, KeepsItsCentresApart)
{
    const kxTPoint3d<double> origin, top(0, 0, 10);
    kxCylinder<double> cylinder(origin, 2, top);
    EXPECT_EQ(cylinder.GetBoundingBox(), kx3dBoundingBox<double>({-2, -2, 0}, {2, 2, 10}));
    EXPECT_MESSAGE(cylinder.SetCenter1(top), L"center1 and center2 should be not equal");
    EXPECT_CODE(cylinder.SetCenter1({NAN, 0, 0}), 0);
    // The refused centres have changed nothing.
    EXPECT_EQ(cylinder.GetLength(), 10);

    const kxCylinder<double> copy = cylinder;
    // After the swap the first centre is the top, so the next call stretches the cylinder from 0
    // to 20. The box was already read once above, and the old one must not come back.
    cylinder.SetCenters(cylinder.GetCenter2(), cylinder.GetCenter1());
    cylinder.SetCenter1({0, 0, 20});
    EXPECT_EQ(cylinder.GetBoundingBox().max.z, 20);
    EXPECT_EQ(copy.GetBoundingBox().max.z, 10);

    // How close the centres of a torus may be depends on the precision: 1e-7 is refused in float
    // and accepted in double. The cylinder accepts the same distance in float.
    EXPECT_CODE(kxClosedTorus<float>({0, 0, 0}, {0, 0, 1e-7f}, 1), 0);
    EXPECT_NO_THROW(kxClosedTorus<double>({0, 0, 0}, {0, 0, 1e-7}, 1));
    EXPECT_NO_THROW(kxCylinder<float>({0, 0, 0}, 1, {0, 0, 1e-7f}));
}

TEST(Shape, TellsItsKind)
{
    struct Kind : kx3dShapeVisitor<double>
    {
        void Visit(const kxBox<double>&) override { name = "box"; }
        void Visit(const kxCylinder<double>&) override { name = "cylinder"; }
        void Visit(const kxCone<double>&) override { name = "cone"; }
        void Visit(const kxClosedTorus<double>&) override { name = "torus"; }
        void Visit(const kxTruncatedCone<double>&) override { name = "truncated cone"; }
        void Visit(const kxSphere<double>&) override { name = "sphere"; }
        std::string name;
    };
    const auto getKind = [](const kx3dShape<double>& shape)
    {
        Kind kind;
        shape.AcceptVisitor(kind);
        return kind.name;
    };
    EXPECT_EQ(getKind(kxBox<double>()), "box");
    EXPECT_EQ(getKind(kxCylinder<double>()), "cylinder");
    // A cone reaches the visitor as a truncated cone, so code that overrides the visit for the
    // plain cone alone would miss it.
    EXPECT_EQ(getKind(kxCone<double>()), "truncated cone");
    EXPECT_EQ(getKind(kxClosedTorus<double>()), "torus");
    EXPECT_EQ(getKind(kxSphere<double>()), "sphere");
}

TEST(ShapeList, SharesItsShapes)
{
    using List = kx3dShapeList<double>;
    const List::Element sphere(new kxSphere<double>), box(new kxBox<double>), cone(new kxCone<double>);
    List list;
    list.Add(sphere);
    list.Insert(list.begin(), box);
    // Appending the list to itself must stop at the elements it had before: box, sphere becomes
    // box, sphere, box, sphere.
    list.Append(list);
    // Insert returns the position of the new element, so erasing it restores the four elements.
    list.Erase(list.Insert(list.end(), cone));
    const List copy = list;
    // The copy has its own sequence: it keeps four elements while the list grows to five.
    list.Insert(list.begin(), cone);
    EXPECT_EQ(std::vector(copy.begin(), copy.end()), std::vector({box, sphere, box, sphere}));
    EXPECT_EQ(list.GetSize(), 5u);
}

TEST(PointCloud, IsAGrid)
{
    using Cloud = kxTOrderedPntCloud<double>;
    // The points are given row by row: row 1, column 2 is number 1 * 3 + 2 = 5, the last one.
    const Cloud cloud(2, 3, {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {0, 1, 0}, {1, 1, 0}, {2, 1, 7}}, Cloud::Points(2),
                      Cloud::Points(3));
    EXPECT_EQ(cloud.GetPoint(1, 2), kxTPoint3d<double>(2, 1, 7));
    // Column 3 of row 0 would still be a valid position among the six points, so each index has to
    // be checked against its own range.
    EXPECT_THROW(cloud.GetPoint(0, 3), misc::kxIdxRangeException<std::uint64_t>);
    EXPECT_THROW(cloud.GetPoint(2, 0), misc::kxIdxRangeException<std::uint64_t>);
    EXPECT_EQ(cloud.GetBoundingBox(), kx3dBoundingBox<double>({0, 0, 0}, {2, 1, 7}));
    EXPECT_CODE(Cloud(2, 3, Cloud::Points(5), Cloud::Points(2), Cloud::Points(3)), 0);
}

TEST(Shape, TakesItsPointsFromPointers)
{
    const auto at = [](double z) { return misc::kxAutoPointer(new kx3dPoint<double>(kxTPoint3d<double>(0, 0, z))); };
    ExpectBox(kxSphere<double>(at(1), 2), {{-2, -2, -1}, {2, 2, 3}}, 1e-12);
    ExpectBox(kxBox<double>(at(1), 2, 4, 6), {{-1, -2, -2}, {1, 2, 4}}, 1e-12);
    // A quarter turn about z swaps the extents in x and y.
    ExpectBox(kxBox<double>(at(1), 2, 4, 6, at(1), 90), {{-2, -1, -2}, {2, 1, 4}}, 1e-12);
    // The centres are 2 apart, so the tube has radius 1 and the torus reaches 3 + 1 = 4 from its
    // axis.
    ExpectBox(kxClosedTorus<double>(at(0), at(2), 3), {{-4, -4, 0}, {4, 4, 2}}, 1e-12);
    const kx3dBoundingBox<double> column({-2, -2, 1}, {2, 2, 5});
    ExpectBox(kxCylinder<double>(at(1), 2, at(5)), column, 1e-12);
    // Neither the tip of the cone nor the narrow end of the truncated cone reaches beyond the wide
    // end, so both fill the same box as the cylinder.
    ExpectBox(kxCone<double>(at(1), 2, at(5)), column, 1e-12);
    ExpectBox(kxTruncatedCone<double>(at(1), 1, at(5), 2), column, 1e-12);
    EXPECT_MESSAGE(kxSphere<double>(misc::kxAutoPointer<kx3dPoint<double>>(), 1), L"Accessing KX_NULL pointer");
}
