/*
 * Checks CloseGaps, which returns a new contour whose elements meet exactly and leaves its input
 * alone. Random loose contours test the general rules: same start, closed when the ends were
 * within the tolerance, and no deviation much beyond it. A table then fixes which end moves or
 * where a line is inserted, and a last test counts the warnings for contours that vanish. Debug
 * output is a global hook, so the tests that replace it reset it before they end.
 */
#include "cadcam/contours/repair/kx2dContourGapCloser.h"
#include "cadcam/geometry/generic/kxIsEqual.h"
#include "platform/Messages.h"
#include "support/Deviation.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

using namespace cadcam;
using kx2dContourGapCloser::CloseGaps;

namespace
{

template <class T>
class ContourGapCloserTest : public testing::Test
{
protected:
    using Line = kx2dLine<T>;
    using Arc = kx2dArc<T>;
    using PolyLine = kx2dPolyLine<T>;

    // The fold over the comma operator adds the geometries from left to right, so they follow each
    // other in the order of the arguments.
    template <class... Geometries>
    static kx2dContour<T> Make(const Geometries&... geometries)
    {
        kx2dContour<T> contour;
        (contour.AddGeometry(RandomGeometry<T>::Share2d(geometries)), ...);
        return contour;
    }

    /// Elements of every kind and size that miss each other by less than the tolerance.
    static kx2dContour<T> MakeLooseContour(RandomGeometry<T>& make, double tolerance, int depth, kxTPoint2d<T> start)
    {
        Random& random = make.random;
        kx2dContour<T> contour;
        for (int i = random.Integer(1, 8); i > 0; --i)
        {
            // A factor of at most a fifth of the tolerance shrinks whole elements, so that runs of
            // tiny ones come up beside normal ones.
            const T size = random.Flip() ? 1 : T(random.Number(0, 0.2 * tolerance));
            const auto to = [&] { return start + size * make.Point2d(); };
            // Nested contours are drawn only while depth is above zero, and each level passes on
            // one less, which ends the recursion. Both 2 and 3 give lines.
            const int kind = random.Integer(0, depth > 0 ? 4 : 3);
            if (kind == 0)
                contour.AddGeometry(make.Share2d(PolyLine({start, to(), to(), to()})));
            else if (kind == 1)
            {
                // Scales the arc about its start: the centre moves towards start by the same
                // factor as the radius, and the angles stay, so the arc still begins at start.
                const Arc arc = make.Arc2dFrom(start);
                contour.AddGeometry(make.Share2d(Arc(start + size * (arc.GetCenter() - start), size * arc.GetRadius(),
                                                     arc.GetStartAngle(), arc.GetSweepAngle())));
            }
            else if (kind == 4)
                contour.AddGeometry(make.Share2d(MakeLooseContour(make, tolerance, depth - 1, start)));
            else
                contour.AddGeometry(make.Share2d(Line(start, to())));
            // Even if both coordinates are off by 0.7 of the tolerance, the gap is 0.7 * 1.414 =
            // 0.99 of it and can still be closed.
            start =
                contour.GetEndPoint() + (random.Flip() ? kxTPoint2d<T>() : random.template Point2d<T>(0.7 * tolerance));
        }
        // The line sets out from the shifted start, so there may be a gap before it although it
        // ends exactly at the beginning.
        if (depth > 0 && random.Flip())
            contour.AddGeometry(make.Share2d(Line(start, contour.GetStartPoint())));
        return contour;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ContourGapCloserTest, Precisions);

} // namespace

TYPED_TEST(ContourGapCloserTest, MeetsExactlyAndLosesNoPointBeyondTheTolerance)
{
    using T = TypeParam;
    // Contours made of tiny elements may degenerate and warn, which is no failure in this test.
    platform::SetDebugOutput([](const std::wstring&) {});
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> make(1, isOnGrid);
        for (int i = 0; i < 1500 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            // Spreads the tolerance evenly over the powers of ten from 0.001 to 1.
            const T tolerance = T(std::pow(10, make.random.Number(-3, 0)));
            const kx2dContour<T> loose = this->MakeLooseContour(make, tolerance, 1, make.Point2d());
            const kx2dContour<T> untouched(loose);
            const bool isClosed = (loose.GetStartPoint() - loose.GetEndPoint()).Length() <= tolerance;
            const kx2dContour<T> result = CloseGaps(loose, tolerance, make.random.Flip());
            EXPECT_TRUE(kxIsEqual::IsEqual<T>(loose, untouched, false));
            // Arcs are watched at some of their points only.
            const double allowed = 1.1 * tolerance + GetRounding<T>(40);
            // An empty result is right only if the whole contour lay around its start, so it is
            // measured against a line of no length there.
            if (result.GetElements().empty())
            {
                const kxTPoint2d<T> start = loose.GetStartPoint();
                EXPECT_LE(GetDeviation(loose, kx2dLine<T>(start, start)), allowed);
                continue;
            }
            // Zero tolerance: the ends have to be equal, not just near each other.
            EXPECT_TRUE(result.IsContinuous(0));
            EXPECT_EQ(result.GetStartPoint(), loose.GetStartPoint());
            EXPECT_EQ(result.IsClosed(), isClosed);
            EXPECT_LE(GetMutualDeviation(loose, result, 10), allowed);
        }
    }
    platform::SetDebugOutput({});
}

TYPED_TEST(ContourGapCloserTest, ClosesSmallGapsByMovingEndsAndWideOnesByLines)
{
    using T = TypeParam;
    using Line = kx2dLine<T>;
    using Arc = kx2dArc<T>;
    const T tolerance = T(0.1);
    // Runs from {0, 0} to {1, 1}, so the line below misses its end by 0.05, half the tolerance.
    const Arc arc({0, 1}, 1, 270, 90);
    const Line near({1, T(1.05)}, {5, 5});
    const struct
    {
        const char* name;
        kx2dContour<T> contour;
        // If true, the end of an arc may move to its neighbour. If false, the arc stays: a line
        // next to it moves instead, and between two arcs a short line fills the gap.
        bool adjustArcs;
        // The start of the result and then the end of each element, so the number of joints also
        // fixes the number of elements. Two short lines of 0.09 and 0.06 become one of 0.15. The
        // open circle lacks 0.5 degrees, at radius 5 about 0.044, and is closed onto its own
        // start.
        std::vector<kxTPoint2d<T>> joints;
    } cases[] = {
        {"lines", this->Make(Line({0, 0}, {1, 0}), Line({1, T(0.05)}, {5, 5})), true, {{0, 0}, {1, T(0.05)}, {5, 5}}},
        {"far lines", this->Make(Line({0, 0}, {1, 0}), Line({1, 1}, {5, 5})), true, {{0, 0}, {1, 0}, {1, 1}, {5, 5}}},
        {"a bent arc", this->Make(arc, near), true, {{0, 0}, {1, T(1.05)}, {5, 5}}},
        {"a moved line", this->Make(arc, near), false, {{0, 0}, {1, 1}, {5, 5}}},
        {"arcs", this->Make(arc, Arc({3, T(1.05)}, 2, 180, 90)), false, {{0, 0}, {1, 1}, {1, T(1.05)}, {3, T(-0.95)}}},
        {"bent arcs", this->Make(arc, Arc({3, T(1.05)}, 2, 180, 90)), true, {{0, 0}, {1, T(1.05)}, {3, T(-0.95)}}},
        {"a short line between",
         this->Make(Line({0, 0}, {1, 0}), Line({1, 0}, {1, T(0.05)}), Line({1, T(0.05)}, {5, 5})),
         true,
         {{0, 0}, {1, T(0.05)}, {5, 5}}},
        {"short lines only",
         this->Make(Line({0, 0}, {T(0.09), 0}), Line({T(0.09), 0}, {T(0.15), 0})),
         true,
         {{0, 0}, {T(0.15), 0}}},
        {"nearly closed",
         this->Make(Line({0, 0}, {1, 0}), Line({1, 0}, {1, 1}), Line({1, 1}, {T(0.05), 0})),
         true,
         {{0, 0}, {1, 0}, {1, 1}, {0, 0}}},
        {"a circle but for a hair", this->Make(Arc({0, 0}, 5, 90, T(-359.5))), true, {{0, 5}, {0, 5}}},
        {"a short polyline",
         this->Make(Line({0, 0}, {1, 0}), kx2dPolyLine<T>({{1, 0}, {T(1.05), 0}})),
         true,
         {{0, 0}, {1, 0}, {1, 0}}},
    };
    for (const auto& [name, contour, adjustArcs, joints] : cases)
    {
        const kx2dContour<T> result = CloseGaps(contour, tolerance, adjustArcs);
        std::vector<kxTPoint2d<T>> found{result.GetStartPoint()};
        for (const auto& element : result.GetElements())
            found.push_back(element->GetEndPoint());
        ASSERT_EQ(found.size(), joints.size()) << name;
        for (std::size_t i = 0; i < joints.size(); ++i)
            EXPECT_LE((found[i] - joints[i]).Length(), GetRounding<T>(1)) << name;
    }
}

TEST(ContourGapCloser, WarnsWhenNothingIsLeft)
{
    using Contour = kx2dContour<double>;
    const auto share = [](auto geometry) { return RandomGeometry<double>::Share2d(std::move(geometry)); };
    // Has elements but no extent: a polyline without points, an empty contour, a copy of what was
    // gathered so far, and an element made from {}.
    Contour hollow;
    hollow.AddGeometry(share(kx2dPolyLine<double>()));
    hollow.AddGeometry(share(Contour()));
    hollow.AddGeometry(share(Contour(hollow)));
    hollow.AddGeometry({});
    Contour speck;
    // The circumference is about 0.063, below the tolerance of 0.1, so the whole circle vanishes.
    speck.AddGeometry(share(kx2dArc<double>({0, 0}, 0.01, 0, 360)));
    // A contour without elements has lost nothing and stays silent; the others warn exactly once.
    const std::pair<Contour, int> cases[] = {{{}, 0}, {std::move(hollow), 1}, {speck, 1}};
    int warnings = 0;
    platform::SetDebugOutput(
        [&](const std::wstring& line)
        {
            ++warnings;
            EXPECT_EQ(line,
                      L"cadcam::kx2dContourGapCloser::CloseGaps:\tWarning: contour degenerated to zero: all segments "
                      L"were smaller than specified tolerance, returning empty contour !!\n");
        });
    for (const auto& [contour, expected] : cases)
    {
        warnings = 0;
        EXPECT_TRUE(CloseGaps(contour, 0.1, true).GetElements().empty());
        EXPECT_EQ(warnings, expected);
    }
    // The handler refers to the local counter and must not outlive this test.
    platform::SetDebugOutput({});
}
