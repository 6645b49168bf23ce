/*
 * Checks what the drawing functions leave in the viewer. A test sets the pen (colour, width,
 * transparency, decorations), draws some geometry and reads the groups back: points, lines and
 * polylines sit in containers, surfaces and tools among the objects, captions among the labels.
 * The pen is shared by the calls, so their order matters: an object takes the values that hold
 * when it is added.
 */
#include "Collected.h"

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/geometry/space/kx3dHelix.h"
#include "mmedia/scene/objects/kxMeshGraphic.h"
#include "support/Exceptions.h"
#include "support/Meshes.h"
#include "support/Tools.h"

using namespace cadcam;
using testing::ElementsAre;
using P = kxTPoint3d<double>;
using Drawing = Collected;

namespace
{

constexpr RgbColor red{1, 0, 0}, yellow{1, 1, 0}, blue{0, 0, 1}, magenta{1, 0, 1}, white{1, 1, 1};

void ExpectBox(const mmedia::kx3dGraphicObject& object, const Point3d& min, const Point3d& max, float tolerance)
{
    const auto& box = object.GetBoundingBox();
    EXPECT_TRUE(box.min.IsTolerantEqual(min, tolerance) && box.max.IsTolerantEqual(max, tolerance))
        << misc::ToStdString(box.min.ToString() + box.max.ToString());
}

} // namespace

TEST_F(Drawing, PicksColoursAlongTheGradient)
{
    const auto at = [](double fraction)
    {
        view::SetColorByFraction(fraction);
        return GetViewer().GetColor();
    };
    // Negative, tiny, infinite and undefined fractions all end at the first colour, while a finite
    // one above 1 takes the last.
    for (const double start : {-0.5, 0.0, 1e-310, double(INFINITY), double(NAN)})
        EXPECT_EQ(at(start), red);
    EXPECT_EQ(at(1.5), magenta);
    EXPECT_EQ(at(0.5), (RgbColor{0, 1, 0.5f}));
    view::ClearGradient();
    EXPECT_EQ(at(0.3), white);
    view::AddGradientColor(0, 0, 1);
    EXPECT_EQ(at(0.3), blue);
    view::AddGradientColor(1, 1, 1);
    // A quarter of the way from blue to white: red and green rise from 0 to 0.25, and blue stays
    // at 1.
    EXPECT_EQ(at(0.25), (RgbColor{0.25f, 0.25f, 1}));

    view::SetGroup(L"mine", true);
    // The labels go to the group at index 1, and the group set before must still be the current
    // one afterwards.
    view::ShowGradient();
    EXPECT_EQ(view::GetGroup(), L"mine");
    EXPECT_EQ(GetGroup(1).screenLabels.size(), 603u);
}

TEST_F(Drawing, StampsObjectsWithThePenOfTheirMoment)
{
    view::SetColor(1, 0, 0);
    view::SetLineWidth(5);
    // A negative width is ignored, so the line below still gets 5. The transparency of 1.5 throws
    // and leaves 0.4 in force.
    view::SetLineWidth(-2);
    view::SetTransparency(0.4);
    EXPECT_THROW(view::SetTransparency(1.5), misc::kxException);
    view::Add(kx3dLine<double>({}, {0.1, 0, 0}));
    view::Add(kxSphere<double>({}, 2));
    view::SetColor(0, 0, 1);
    view::Add(P(1, 2, 3), 0);
    view::Add(kx2dPoint<float>(4, 5), 3);

    EXPECT_THAT(GetCurves(), ElementsAre(Points{{}, {0.1f, 0, 0}}, Points{{1, 2, 3}}, Points{{4, 5, 0}}));
    // The change from red to blue opens no container, because colour is kept by each member.
    ASSERT_EQ(GetGroup().containers.size(), 2u) << "one for each point size";
    const auto& line = GetGroup().containers[0].GetMembers().front()->GetProperties();
    EXPECT_EQ(line.GetColor(), red);
    EXPECT_EQ(line.GetLineWidth(), 5);
    const auto& sphere = GetGroup().objects.at(0)->GetProperties();
    EXPECT_EQ(sphere.GetMaterial().DiffuseColor, red);
    EXPECT_EQ(sphere.GetMaterial().Transparency.Value, 0.4f);
    // A surface takes colour and transparency from the pen, but not the width of 5.
    EXPECT_EQ(sphere.GetLineWidth(), 1);

    view::SetLineWidth(2);
    view::Add(kx3dLine<float>());
    EXPECT_EQ(GetGroup().containers.back().GetProperties().GetLineWidth(), 2);
    view::SetTransparency(0);
    view::Add(kx3dLine<float>());
    EXPECT_EQ(GetGroup().containers.back().GetProperties().GetMaterial().Transparency.Value, 0);
}

TEST_F(Drawing, KeepsGroupsByTheirLowerCaseNames)
{
    EXPECT_FALSE(view::RemoveGroup(L"default"));
    for (const wchar_t* name : {L"First", L"A", L"B", L"a", L"b"})
    {
        // Only "B" asks for a hidden group. The later "b" finds the same group and asks for a
        // visible one, yet the group stays hidden.
        view::SetGroup(name, name[0] != L'B');
        view::Add(P(name[0], 0, 0), 0);
    }
    EXPECT_FALSE(GetGroup(2).visible);
    EXPECT_TRUE(view::RemoveGroup(L"A"));
    EXPECT_FALSE(view::RemoveGroup(L"a"));
    // This group is at index 0 and stays there, as the check of its name at the end confirms.
    EXPECT_FALSE(view::RemoveGroup(L"first"));
    view::Add(P(), 0);
    // With "A" gone, "b" has moved from index 2 to 1. It holds the points of "B" and "b" and the
    // one just added.
    EXPECT_EQ(GetCurves(1).size(), 3u) << "b is still current";
    EXPECT_TRUE(view::RemoveGroup(L"b"));
    EXPECT_EQ(view::GetGroup(), L"default");
    EXPECT_TRUE(view::RemoveGroup(L"Default"));

    view::SetEnabled(true, false);
    view::AddVector(P(), P(1, 0, 0));
    view::AddText(L"dropped", P());
    EXPECT_EQ(GetGroup().name, L"first");
    EXPECT_TRUE(GetCurves().empty() && GetGroup().objects.empty() && GetGroup().labels.empty());
}

TEST_F(Drawing, NumbersLinesAndArcsInTurnAndSegmentsFromOne)
{
    // Fraction 1 is the end of the gradient, hence the magenta labels.
    view::SetDecorationOptions({.showIndices = true, .colorFraction = 1});
    view::Add(kx3dBoundingBox<double>({0, 0, 0}, {2, 4, 6}));
    view::Add(kx2dPolyLine<double>({{0, 0}, {2, 0}, {2, 2}}), 5);
    view::Add(kx3dPolyLine<float>());
    view::Add(kx2dArc<double>({0, 0}, 10, 0, 180), 0.4, 5);

    const auto& labels = GetGroup().labels;
    const Points middles{{0, 2, 6}, {1, 4, 6}, {2, 2, 6}, {1, 0, 6}, {2, 2, 0}, {1, 0, 0},
                         {0, 2, 0}, {1, 4, 0}, {2, 4, 3}, {0, 0, 3}, {0, 4, 3}, {2, 0, 3}};
    ASSERT_EQ(labels.size(), 15u);
    // The running number is read from the first label, so the test does not depend on where
    // counting starts. Segments of a polyline don't advance it: the arc gets first + 12, right
    // after the 12 lines of the box.
    const unsigned long first = std::stoul(labels[0].Text);
    for (std::size_t i = 0; i < middles.size(); ++i)
        EXPECT_EQ(labels[i], (mmedia::kxOverlayLabelItem{middles[i], magenta, std::to_wstring(first + i)}));
    EXPECT_EQ(labels[13], (mmedia::kxOverlayLabelItem{{2, 1, 0}, magenta, L"2"}));
    EXPECT_EQ(labels[14].Text, std::to_wstring(first + 12));
    // The empty polyline adds nothing. The half circle becomes six chords of 30 degrees, which
    // stay within 0.34 of a radius of 10; five chords would be off by 0.49, more than the 0.4
    // allowed.
    ASSERT_EQ(GetCurves().size(), 12u + 2 + 6);
    // Labels of flat curves lie at z = 0 although the curves are drawn at height 5, so the height
    // is added before comparing.
    EXPECT_EQ(labels[14].Position + Point3d(0, 0, 5), GetCurves()[12 + 2 + 4][0]);
    EXPECT_EQ(GetViewer().GetColor(), white);
}

TEST_F(Drawing, PutsArrowHeadsOnEnds)
{
    view::SetDecorationOptions({.showDirection = true});
    view::Add(kx2dPolyLine<double>({{0, 0}, {100, 0}, {100, 100}}), 5);
    ASSERT_EQ(GetGroup().objects.size(), 4u);
    // A head consists of two objects, here a short piece from 81.6 to 84 and the part from 84 to
    // the end of the segment at 100. Two segments therefore give four objects, and the two arcs
    // below four more.
    ExpectBox(*GetGroup().objects[0], {81.6f, -3, 2}, {84, 3, 8}, 1e-4f);
    ExpectBox(*GetGroup().objects[1], {84, -3, 2}, {100, 3, 8}, 1e-4f);
    EXPECT_EQ(GetGroup().objects[1]->GetProperties().GetMaterial().DiffuseColor, red);

    view::Add(kx2dArc<float>({0, 0}, 100, 0, 90), 0.01, 5);
    view::AddArc(kx3dArc<double>({}, {9, 0, 0}, {0, 9, 0}, {0, 0, 1}, {9, 0, 0}, {0, 9, 0}, 1e-9), 0.01);
    EXPECT_EQ(GetGroup().objects.size(), 8u) << "one head for each";
}

TEST_F(Drawing, LeavesThePenAsItWas)
{
    const debugTools::kxDecorationOptions options{true, true, 0.2};
    view::SetDecorationOptions(options);
    view::SetColor(1, 0, 1);
    // With directions shown, a segment of no length has nowhere to point and throws. Decorations
    // are drawn in their own colour, here at 0.2 of the gradient, so the pen has to be put back
    // even when drawing fails halfway.
    EXPECT_CODE(view::Add(kx2dPolyLine<double>({{0, 0}, {0, 0}, {1, 0}}), 0), 2189);
    EXPECT_CODE(view::AddVector(P(), P()), 2189);
    EXPECT_THROW(view::Add(kx3dHelix<double>(), 0.1), misc::kxException);
    view::AddCoordinateAxes(10., 20., 30.);
    EXPECT_EQ(GetViewer().GetColor(), magenta);
    EXPECT_EQ(view::GetDecorationOptions(), options);
}

TEST_F(Drawing, TakesContoursApartAndDropsRepeatedPoints)
{
    kx2dContour<double> inner, outer;
    view::Add(inner, 0.1, 7);
    inner.AddGeometry(misc::kxAutoPointer(new kx2dPoint<double>(3, 4)));
    view::Add(inner, 0.1, 7);
    inner.AddGeometry(misc::kxAutoPointer(new kx2dLine<double>({3, 4}, {5, 4})));
    // The outer contour gets a copy of the inner one with its point and its line, and these come
    // out as separate curves.
    outer.AddGeometry(misc::kxAutoPointer(new kx2dContour<double>(inner)));
    view::Add(outer, 0.1, 7);
    // Points only 1e-7 apart count as repeated too, so two of the four remain.
    view::Add(kx3dPolyLine<double>({{0, 0, 0}, {0, 0, 0}, {1, 0, 0}, {1, 0, 1e-7}}));
    EXPECT_THAT(GetCurves(), ElementsAre(Points{{3, 4, 7}, {3, 4, 7}}, Points{{3, 4, 0}}, Points{{3, 4, 7}, {5, 4, 7}},
                                         Points{{0, 0, 0}, {1, 0, 0}}));
}

TEST_F(Drawing, CopiesMeshesWithNormalsOfTheirCorners)
{
    kxTMesh<double> cube(kxContainerMesh<double>(MakeCube<double>({-1, -1, -1}, 2), measures::Units::INCH));
    // Without stored normals the copy has to work them out from the corners. The cube surrounds
    // the origin, so a normal that points outwards has a positive product with any corner of its
    // triangle.
    for (auto& triangle : cube.ChangeTriangles())
        triangle.normal = {};
    view::Add(cube, false, true);
    view::Add(cube, true, false);
    // Emptying the source shows that the viewer holds its own copy.
    cube.Clear();

    auto& graphic = dynamic_cast<mmedia::kxMeshGraphic&>(*GetGroup().objects.at(0));
    const kxTMesh<float>& copy = *graphic.GetMesh();
    EXPECT_TRUE(graphic.GetProperties().IsFaceOrientationVisible());
    EXPECT_EQ(copy.GetUnits(), measures::Units::INCH);
    EXPECT_EQ(copy.GetPoints().size(), 8u);
    ASSERT_EQ(copy.GetTriangleCount(), 12u);
    for (std::size_t i = 0; i < 12; ++i)
        EXPECT_GT(DotProduct(copy.GetTriangleNormal(i), copy.GetTrianglePoint(i, 0)), 0);
    EXPECT_THAT(GetCurves(), testing::AllOf(testing::SizeIs(12), testing::Each(testing::SizeIs(4))));
}

TEST_F(Drawing, PlacesToolsAlongAnyAxis)
{
    Random random(1);
    const auto tool = MakeRandomTool<kxEndMill>(random);
    view::AddTool(tool, P(), P(0, 0, 1), 0.01, ALL_TOOL_PARTS);
    const auto [min, max] = static_cast<kxBoundingBox<Point3d>>(GetGroup().objects.back()->GetBoundingBox());
    const float r = max.x;
    // Each case gives the axis and the box expected around the origin. Along x the extent in z
    // moves to x, and along -z it is mirrored. An axis of no length counts as z, but a short one
    // such as 0, 1e-4, 0 still gives its direction.
    const std::tuple<Point3d, Point3d, Point3d> cases[] = {{{5, 0, 0}, {min.z, -r, -r}, {max.z, r, r}},
                                                           {{0, 0, -1}, {-r, -r, -max.z}, {r, r, -min.z}},
                                                           {{1e-4f, 0, 1}, min, max},
                                                           {{}, min, max},
                                                           {{0, 1e-4f, 0}, {-r, min.z, -r}, {r, max.z, r}}};
    for (const Point3d position(1, 2, 3); const auto& [axis, low, high] : cases)
    {
        view::AddTool(tool, position, axis, 0.01, ALL_TOOL_PARTS);
        ExpectBox(*GetGroup().objects.back(), low + position, high + position, 0.1f);
    }

    view::Reset();
    view::Add(tool, P(), P(0, 0, 1), 0.01, false);
    view::Add(tool, P(), P(0, 0, 1), 0.01, true);
    // The first call adds one object, the second draws the tool in four parts, the last of which
    // reaches as high as the whole tool.
    ASSERT_EQ(GetGroup().objects.size(), 5u);
    EXPECT_LT(GetGroup().objects[0]->GetBoundingBox().max.z, max.z) << "without the holder";
    EXPECT_EQ(GetGroup().objects[1]->GetProperties().GetMaterial().DiffuseColor, blue);
    EXPECT_EQ(GetGroup().objects[4]->GetBoundingBox().max.z, max.z);
    EXPECT_EQ(GetViewer().GetColor(), yellow);
}
