/*
 * Checks two contour operations: putting sharp corners in place of fillets, and cutting a contour
 * into single arcs and runs of lines. The fillet tests chain typed elements with Make, run
 * ReplaceFilletsByCorners in place and judge the result by its arcs, length and deviation. The
 * splitting test runs for 2D and 3D contours in float and double, and spells both its input and
 * the expected piece sizes as short strings.
 */
#include "cadcam/contours/pieces/HomogeneousContours.h"
#include "cadcam/contours/repair/FilletRemoval.h"
#include "support/Deviation.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

using namespace cadcam;
using namespace cadcam::kx2dContourUtils;

namespace
{

using Line = kx2dLine<double>;
using Arc = kx2dArc<double>;

template <class... Geometries>
kx2dContour<double> Make(const Geometries&... geometries)
{
    kx2dContour<double> contour;
    (contour.AddGeometry(RandomGeometry<double>::Share2d(geometries)), ...);
    return contour;
}

/// Four by two, with corners of a radius of 0.1. It starts with a rounded one.
kx2dContour<double> MakeRoundedRectangle()
{
    return Make(Arc({3.9, 0.1}, 0.1, 270, 90, {3.9, 0}, {4, 0.1}), Line({4, 0.1}, {4, 1.9}),
                Arc({3.9, 1.9}, 0.1, 0, 90, {4, 1.9}, {3.9, 2}), Line({3.9, 2}, {0.1, 2}),
                Arc({0.1, 1.9}, 0.1, 90, 90, {0.1, 2}, {0, 1.9}), Line({0, 1.9}, {0, 0.1}),
                Arc({0.1, 0.1}, 0.1, 180, 90, {0, 0.1}, {0.1, 0}), Line({0.1, 0}, {3.9, 0}));
}

template <class Contour>
class HomogeneousContoursTest : public testing::Test
{
};
using Contours = testing::Types<kx2dContour<float>, kx2dContour<double>, kx3dContour<float>, kx3dContour<double>>;
TYPED_TEST_SUITE(HomogeneousContoursTest, Contours);

} // namespace

TEST(FilletRemoval, MakesRoundedCornersSharp)
{
    kx2dContour<double> rectangle = MakeRoundedRectangle();
    // The corner lies 0.1 * (sqrt(2) - 1) = 0.0414 away from the middle of the arc, so 0.04 must
    // leave all four arcs alone and 0.05 is enough to replace them.
    ReplaceFilletsByCorners(rectangle, 0.04);
    EXPECT_EQ(CountArcs(rectangle), 4);
    ReplaceFilletsByCorners(rectangle, 0.05);
    // Each arc gives way to two lines that meet in the corner and stay separate from the sides: 4
    // + 4 * 2 = 12 elements.
    EXPECT_EQ(rectangle.GetElements().size(), 12u);
    EXPECT_TRUE(rectangle.IsClosed());
    EXPECT_NEAR(rectangle.GetLength(), 12, 1e-12);
    EXPECT_LE(GetMutualDeviation(rectangle, MakeRoundedRectangle()), 0.05);
}

TEST(FilletRemoval, KeepsArcsThatAreNoRoundedCorners)
{
    const Line in({-1, 0}, {0, 0});
    // A radius of 1 puts the corner 0.414 from the arc, well within the tolerance of 1, so the
    // arcs that stay do so for their shape: the half circle's end tangents are parallel and never
    // meet, the kinked line doesn't run along the arc's tangent, and the last two cases lack a
    // line on one side of an arc.
    const struct
    {
        const char* name;
        kx2dContour<double> contour;
        int arcs;
    } cases[] = {
        {"a rounded corner", Make(in, Arc({0, 1}, 1, 270, 90, {0, 0}, {1, 1}), Line({1, 1}, {1, 3})), 0},
        {"a half circle", Make(in, Arc({0, 1}, 1, 270, 180, {0, 0}, {0, 2}), Line({0, 2}, {-1, 2})), 1},
        {"a kink", Make(Line({-1, 0.02}, {0, 0}), Arc({0, 1}, 1, 270, 90, {0, 0}, {1, 1}), Line({1, 1}, {1, 3})), 1},
        {"arcs at open ends", Make(Arc({0, 1}, 1, 270, 90), Line({1, 1}, {1, 3}), Arc({0, 3}, 1, 0, 90)), 2},
        {"two elements", Make(in, Arc({0, 1}, 1, 270, 90)), 1},
    };
    for (const auto& [name, contour, arcs] : cases)
    {
        kx2dContour<double> result;
        result = contour;
        ReplaceFilletsByCorners(result, 1);
        EXPECT_EQ(CountArcs(result), arcs) << name;
    }
}

TYPED_TEST(HomogeneousContoursTest, SeparatesArcsAndRunsOfLines)
{
    using Space = SpaceOf<TypeParam>;
    using T = typename Space::Scalar;
    using Point = typename Space::Point;
    using Element = typename TypeParam::Element;
    RandomGeometry<T> make(1, false);
    // Builds a contour from one character per element and returns the piece sizes as digits. The
    // lines all start at the origin and don't join up, so the cases rest on type and length.
    const auto split = [&](const std::string& kinds)
    {
        TypeParam contour;
        for (const char kind : kinds)
            if (kind == 'a')
            {
                if constexpr (std::is_same_v<typename Space::Arc, kx2dArc<T>>)
                    contour.AddGeometry(Element(new kx2dArc<T>(make.Arc2d())));
                else
                    contour.AddGeometry(Element(new kx3dArc<T>(make.Arc3dFrom({}))));
            }
            else if (kind == 'p')
                contour.AddGeometry(Element(new typename Space::PointGeometry));
            else
            {
                Point end;
                end.x = kind == '0' ? 0 : 1; // A zero is a line without length.
                contour.AddGeometry(Element(new typename Space::Line({}, end)));
            }
        std::string sizes;
        for (const TypeParam& piece : SplitOnHomogeneousContours(contour))
            sizes += std::to_string(piece.GetElements().size());
        return sizes;
    };
    // A line without length is dropped at the start of a run but counts inside one: 0ll gives 2,
    // l0l gives 3.
    const std::pair<const char*, const char*> cases[] = {
        {"", ""},     {"lll", "3"}, {"aa", "11"},   {"llal", "211"},
        {"0ll", "2"}, {"l0l", "3"}, {"a0ll", "12"}, {"a0a", "11"},
    };
    for (const auto& [kinds, sizes] : cases)
        EXPECT_EQ(split(kinds), sizes) << kinds;
    EXPECT_MESSAGE(split("lp"), L"cadcam::kx2dContourUtils::SplitOnHomogeneousContours: Unexpected geometry type.");
}
