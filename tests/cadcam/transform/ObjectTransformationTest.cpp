/*
 * Checks that moving geometric objects by a matrix gives the right object, and that revolving a
 * profile gives the right lines and shapes. The transformation tests compare the moved object with
 * separately transformed points or with a shifted bounding box, and also check that the source
 * stays as it was. The revolution tests cover the number of steps, the choice of axis and the
 * split of a profile into cylinders and cones.
 */
#include "cadcam/geometry/shapes/kxBox.h"
#include "cadcam/geometry/shapes/kxClosedTorus.h"
#include "cadcam/geometry/shapes/kxCone.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/geometry/space/kx3dHelix.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "cadcam/geometry/space/kxTOrderedPntCloud.h"
#include "cadcam/mesh/kxTMesh.h"
#include "cadcam/transform/kx3dObjectTransformation.h"
#include "cadcam/transform/kx3dTransformationFactory.h"
#include "cadcam/transform/kxRevolveProfileSrv.h"
#include "support/Exceptions.h"
#include "support/Placements.h"

#include <algorithm>

using namespace cadcam;
using kx3dObjectTransformation::Transform;
using kx3dTransformationFactory::TransformPoint;

template <class T>
class ObjectTransformationTest : public testing::Test
{
protected:
    // A float holds only about seven digits, so coordinates around 10 cannot be compared as
    // tightly as with double.
    static constexpr double tolerance = std::is_same_v<T, float> ? 1e-4 : 1e-11;
    Random m_random{81};

    kxTPoint3d<T> RandomPoint() { return m_random.Point3d<T>(10); }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ObjectTransformationTest, Precisions);

TYPED_TEST(ObjectTransformationTest, BoxMovesWithItsCorners)
{
    using T = TypeParam;
    for (int i = 0; i < 1000; ++i)
    {
        // A half turn is drawn on purpose, as random angles would hardly ever hit it. The sine is
        // zero there, so the rotation axis cannot be read from the antisymmetric part of the
        // matrix.
        const T angle = T(this->m_random.Flip() ? 180 : this->m_random.Number(-360, 360));
        const kxBox<T> box(this->RandomPoint(), 2, 4, 6, this->RandomPoint(), angle);
        const auto matrix = MakeRandomPlacement<T>(this->m_random, 10, this->m_random.Flip());
        const auto moved = Transform(box, matrix);
        const auto& movedBox = dynamic_cast<const kxBox<T>&>(*moved);
        // A mirrored box has the same corners, only counted otherwise.
        for (int corner = 0; corner < 8; ++corner)
        {
            // The three bits of the number choose the side in each direction: corner 5 is binary
            // 101, the far side in the first and third.
            const auto expected = TransformPoint(box.GetCorner(corner & 1, corner >> 1 & 1, corner >> 2), matrix);
            double nearest = 1e9;
            for (int other = 0; other < 8; ++other)
                nearest = std::min<double>(
                    nearest, (movedBox.GetCorner(other & 1, other >> 1 & 1, other >> 2) - expected).Length());
            EXPECT_LE(nearest, this->tolerance);
        }
        // The comparison is exact, so the side lengths must be carried over and not measured again
        // from moved corners.
        EXPECT_EQ(movedBox.GetVolume(), box.GetVolume());
    }
}

TYPED_TEST(ObjectTransformationTest, RoundShapesMoveWithTheirCentres)
{
    using T = TypeParam;
    const auto matrix = MakeRandomPlacement<T>(this->m_random, 10);
    const auto a = this->RandomPoint(), b = this->RandomPoint();
    const kxCone<T> cone(a, 3, b, kxLateralSurface);
    // Taken before the move, to prove at the end that the source cone has not changed.
    const auto box = cone.GetBoundingBox();

    const auto moved = Transform<T>(cone, matrix);
    // The cone comes back as a truncated one whose second radius is 0, with its centres in the
    // same order and its surface mask kept.
    const auto& movedCone = dynamic_cast<const kxTruncatedCone<T>&>(*moved);
    EXPECT_EQ(movedCone.GetCenter1(), TransformPoint(a, matrix));
    EXPECT_EQ(movedCone.GetCenter2(), TransformPoint(b, matrix));
    EXPECT_EQ(movedCone.GetRadius2(), 0);
    EXPECT_EQ(movedCone.GetSurfaceMask(), kxLateralSurface);
    EXPECT_EQ(cone.GetBoundingBox(), box);

    // This matrix drops z and cannot be inverted. A cylinder or torus has no valid image under it,
    // so an error is expected.
    const kxMatrix<T, 4, 4> flatten({1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1});
    EXPECT_CODE((Transform<T>(kxCylinder<T>(), flatten)), 0);
    EXPECT_CODE((Transform<T>(kxClosedTorus<T>(), flatten)), 0);
}

TEST(ObjectTransformation, FindsTheFamily)
{
    using Object = kx3dObject<double>;
    const auto shift = MakeTranslationMatrix<double>({10, 0, 0});
    // The object arrives as a reference to the base class, so Transform has to find out its kind
    // at run time.
    const auto getMovedBox = [&](const Object& object) { return Transform(object, shift)->GetBoundingBox(); };

    const kxSphere<double> sphere({1, 2, 3}, 1);
    EXPECT_EQ(getMovedBox(sphere), kx3dBoundingBox<double>({10, 1, 2}, {12, 3, 4}));
    const kx3dPolyLine<double> polyLine({{0, 0, 0}, {1, 2, 3}});
    EXPECT_EQ(getMovedBox(polyLine), kx3dBoundingBox<double>({10, 0, 0}, {11, 2, 3}));
    EXPECT_EQ(getMovedBox(kx3dPoint<double>(1, 2, 3)), kx3dBoundingBox<double>({11, 2, 3}, {11, 2, 3}));

    kxTMesh<double> mesh(measures::Units::METRIC);
    mesh.ChangePoints() = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
    mesh.ChangeTriangles().push_back({.points = {0, 1, 2}});
    EXPECT_EQ(getMovedBox(mesh), kx3dBoundingBox<double>({10, 0, 0}, {11, 1, 0}));
    EXPECT_EQ(mesh.GetBoundingBox().min.x, 0) << "the source stays";

    // Kinds that cannot be moved must raise an error that names them, instead of coming back
    // unmoved. The helix and the point cloud are turned down by two different visitors, as the
    // messages show.
    EXPECT_MESSAGE(getMovedBox(kx3dHelix<double>()),
                   L"cadcam::kx3dObjectTransformation::kx3dGeometryTransformer<double>::Visit: Transformation of "
                   L"'kx3dHelix' NOT yet implemented");
    EXPECT_MESSAGE(getMovedBox(kxTOrderedPntCloud<double>(0, 0, {}, {}, {})),
                   L"cadcam::kx3dObjectTransformation::kx3dObjectTransformer<double>::Visit: Transformation of "
                   L"'pointCloud' NOT yet implemented");
}

TEST(RevolveProfile, TakesAsManyStepsAsTheToleranceAsksFor)
{
    const auto count = [](double tolerance, double radius)
    {
        return kxRevolveProfileSrv<double>(tolerance).GetStepCount(kx3dPolyLine<double>({{radius, 0, 0}}),
                                                                   RevolutionAxis::Z);
    };
    // The count depends on the tolerance in relation to the largest radius of the profile. It ends
    // at 10 even if the tolerance exceeds the radius, and at 360 however fine the tolerance is. A
    // zero in either place is an error, since no step follows from it.
    EXPECT_EQ(count(0.01, 10), 350u);
    EXPECT_EQ(count(0.1, 10), 110u);
    EXPECT_EQ(count(1, 1.5), 10u);
    EXPECT_EQ(count(2, 1), 10u);
    EXPECT_EQ(count(1e-15, 1), 360u);
    EXPECT_MESSAGE(count(0.1, 0), L"Profile could not be revolved. ( maxRadius = 0)");
    EXPECT_MESSAGE(count(0, 1), L"Profile could not be revolved.(tolerance = 0)");
}

TEST(RevolveProfile, TurnsAboutEveryAxis)
{
    const kxRevolveProfileSrv<double> service(0.1);
    // The repeated first point is dropped, which leaves four of the five.
    const auto flat = service.Make3dProfile(kx2dPolyLine<double>({{0, 0}, {0, 0}, {5, 0}, {5, 10}, {0, 10}}));
    EXPECT_EQ(flat.GetPoints().size(), 4u);
    // The member pointer picks the coordinate that runs along the axis. The last flag tells
    // whether a profile for the Z axis has its height in z; if not, its y is read as the height,
    // which is why the flat profile serves both Y and Z.
    const struct
    {
        RevolutionAxis axis;
        kx3dPolyLine<double> profile;
        bool axialFromZ;
        double kxTPoint3d<double>::*along;
    } cases[] = {{RevolutionAxis::X, kx3dPolyLine<double>({{0, 0, 0}, {0, 5, 0}, {10, 5, 0}, {10, 0, 0}}), false,
                  &kxTPoint3d<double>::x},
                 {RevolutionAxis::Y, flat, false, &kxTPoint3d<double>::y},
                 {RevolutionAxis::Z, flat, false, &kxTPoint3d<double>::z},
                 {RevolutionAxis::Z, kx3dPolyLine<double>({{0, 0, 0}, {5, 0, 0}, {5, 0, 10}, {0, 0, 10}}), true,
                  &kxTPoint3d<double>::z}};
    for (const auto& test : cases)
    {
        const auto meridians = service.RevolveToPolyLines(test.profile, true, test.axis, test.axialFromZ);
        ASSERT_EQ(meridians.size(), service.GetStepCount(test.profile, test.axis));
        for (const auto& meridian : meridians)
        {
            // Point 2 is the outer corner at radius 5 and height 10. Turning it must keep both its
            // height and its distance from the origin.
            const auto& rim = meridian.GetPoints()[2];
            EXPECT_EQ(rim.*test.along, 10);
            EXPECT_NEAR(rim.Length(), std::hypot(5, 10), 1e-12);
            // A point on the axis must not move at all, so the meridians have to meet there
            // exactly.
            EXPECT_EQ(meridian.GetEndPoint(), meridians.front().GetEndPoint()) << "on the axis";
        }
    }
    // Here a repeated point is not dropped: the result is empty, and no error is raised.
    const kx3dPolyLine<double> repeating({{5, 0, 0}, {5, 0, 0}, {5, 0, 1}});
    EXPECT_TRUE(service.RevolveToPolyLines(repeating, true, RevolutionAxis::Z, true).empty());
}

TEST(RevolveProfile, StacksShapes)
{
    using Service = kxRevolveProfileSrv<double>;
    kx3dShapeList<double> shapes;
    // Three segments give two shapes: the upright one becomes a cylinder and the slanted one a
    // truncated cone, while the level step from radius 5 to 4 adds nothing.
    Service::RevolveToShapes(kx3dPolyLine<double>({{5, 0, 0}, {5, 0, 10}, {4, 0, 10}, {3, 0, 15}}), shapes);
    ASSERT_EQ(shapes.GetSize(), 2u);
    const auto& cylinder = dynamic_cast<const kxCylinder<double>&>(**shapes.begin());
    const auto& cone = dynamic_cast<const kxTruncatedCone<double>&>(**std::next(shapes.begin()));
    EXPECT_EQ(cylinder.GetBoundingBox(), kx3dBoundingBox<double>({-5, -5, 0}, {5, 5, 10}));
    EXPECT_EQ(cone.GetRadius1(), 4);
    EXPECT_EQ(cone.GetCenter2(), kxTPoint3d<double>(0, 0, 15));

    // The profile turns back from height 10 to 3, which cannot be stacked. Its first segment alone
    // would be a valid cylinder, so the unchanged size shows that a failed call leaves nothing
    // behind in the list.
    EXPECT_CODE(Service::RevolveToShapes(kx3dPolyLine<double>({{5, 0, 0}, {5, 0, 10}, {5, 0, 3}}), shapes), 2236);
    EXPECT_EQ(shapes.GetSize(), 2u);
}
