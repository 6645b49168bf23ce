/*
 * Tests how loose lines and arcs are put together to contours. Random elements show that
 * BuildContoursFromElements joins nearest ends and loses nothing, and rings taken apart and
 * shuffled show that ReconstructContours finds them again. Small fixed shapes then cover gaps,
 * leftovers and empty input for ConnectContours, the tolerance derived from the size of a shape,
 * and the moving of elements to other ends, on which closing small gaps relies.
 */
#include "cadcam/contours/repair/ReconstructContours.h"
#include "cadcam/contours/pieces/ContourElements.h"
#include "cadcam/contours/repair/EndPointGraph.h"
#include "cadcam/geometry/generic/kxIsEqual.h"
#include "support/Deviation.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

#include <set>

using namespace cadcam;

namespace
{

template <class T>
class ReconstructContoursTest : public testing::Test
{
protected:
    using Line = kx2dLine<T>;
    using Arc = kx2dArc<T>;

    template <class... Geometries>
    static kx2dContour<T> Make(const Geometries&... geometries)
    {
        kx2dContour<T> contour;
        (contour.AddGeometry(RandomGeometry<T>::Share2d(geometries)), ...);
        return contour;
    }

    /// A closed ring of lines and arcs about a point.
    static kx2dContour<T> MakeRing(RandomGeometry<T>& make, double x)
    {
        const int corners = make.random.Integer(3, 8);
        kx2dPolyLine<T> outline;
        for (int i = 0; i < corners; ++i)
        {
            // A corner stays in the first half of its sector, so the angles rise and neighbours
            // keep at least half a sector apart. With three corners they lie within 0 to 60, 120
            // to 180 and 240 to 300 degrees.
            const double angle = 2 * std::numbers::pi * (i + make.random.Number(0, 0.5)) / corners;
            outline.GetPoints().emplace_back(T(x + std::cos(angle)), T(std::sin(angle)));
        }
        outline.Close();
        kx2dContour<T> ring;
        // A side is either the chord or the arc about the centre between the same two corners, so
        // the ring stays closed whatever is chosen.
        for (auto line = outline.LinesBegin(); line != outline.LinesEnd(); ++line)
            ring.AddGeometry(make.random.Flip()
                                 ? make.Share2d(*line)
                                 : make.Share2d(Arc({T(x), 0}, line->GetStartPoint(), line->GetEndPoint(), false)));
        return ring;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ReconstructContoursTest, Precisions);

} // namespace

TYPED_TEST(ReconstructContoursTest, ChainsEveryElementOnceToTheNearestFreeEnd)
{
    using T = TypeParam;
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> make(1, isOnGrid);
        for (int i = 0; i < 500 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            // Ends on the grid often coincide, so a tolerance of 0 still allows joints there.
            const T tolerance = isOnGrid ? T(make.random.Integer(0, 1)) : T(make.random.Number(0, 3));
            kx2dContour<T> elements;
            // Lengths identify the elements, since they stay the same when an element is reversed.
            // Equal lengths may occur, hence the multiset.
            std::multiset<T> lengths;
            for (int element = make.random.Integer(0, 30); element > 0; --element)
            {
                elements.AddGeometry(make.random.Flip() ? make.Share2d(make.Line2d()) : make.Share2d(make.Arc2d()));
                lengths.insert(elements.GetElements().back()->GetLength());
            }
            const auto chains = BuildContoursFromElements(elements, tolerance);
            std::vector<kxTPoint2d<T>> freeEnds;
            // Going backwards, freeEnds holds the ends of the chains that come later in the
            // result. Those elements were still free when the current chain was built, so they are
            // what it could have taken instead.
            for (auto chain = chains.rbegin(); chain != chains.rend(); ++chain)
            {
                const auto getNearest = [&](const kxTPoint2d<T>& point)
                {
                    // Without free ends this value remains, and it must exceed the tolerance for
                    // the checks below to hold.
                    T nearest = GeometryConstants<T>::noDistance;
                    for (const kxTPoint2d<T>& end : freeEnds)
                        nearest = std::min(nearest, (end - point).Length());
                    return nearest;
                };
                const kx2dGeometry<T>* previous = nullptr;
                for (const auto& element : chain->GetElements())
                {
                    if (previous)
                    {
                        const kxTPoint2d<T>& end = previous->GetEndPoint();
                        const kxTPoint2d<T>& start = element->GetStartPoint();
                        EXPECT_LE((end - start).Length(), tolerance);
                        // A chain may have grown at either side of this joint, and the result
                        // doesn't tell which. The larger of the two distances therefore applies,
                        // with a little room for rounding.
                        EXPECT_LE((end - start).Length(), std::max(getNearest(end), getNearest(start)) + 1e-5);
                    }
                    previous = element.Get();
                }
                // A closed chain may stop although other ends are near. An open one may stop only
                // if no free end is within reach of either of its ends.
                if ((chain->GetEndPoint() - chain->GetStartPoint()).Length() > tolerance)
                {
                    EXPECT_GT(getNearest(chain->GetStartPoint()), tolerance);
                    EXPECT_GT(getNearest(chain->GetEndPoint()), tolerance);
                }
                // The chain's own ends are added after its checks, or they would count as free for
                // itself.
                for (const auto& element : chain->GetElements())
                {
                    freeEnds.push_back(element->GetStartPoint());
                    freeEnds.push_back(element->GetEndPoint());
                    const auto found = lengths.find(element->GetLength());
                    ASSERT_NE(found, lengths.end());
                    // Erasing by iterator removes one element; erasing by value would remove
                    // others of equal length too.
                    lengths.erase(found);
                }
            }
            EXPECT_TRUE(lengths.empty());
        }
    }
}

TYPED_TEST(ReconstructContoursTest, FindsOutlinesWhoseElementsComeInAnyOrderAndDirection)
{
    using T = TypeParam;
    RandomGeometry<T> make(1, false);
    for (int i = 0; i < 1000 && !this->HasFailure(); ++i)
    {
        SCOPED_TRACE(i);
        const T tolerance = T(std::pow(10, make.random.Number(-4, -2)));
        std::vector<kx2dContour<T>> rings;
        std::vector<misc::kxAutoPointer<kx2dGeometry<T>>> loose;
        for (int ring = make.random.Integer(1, 4); ring > 0; --ring)
        {
            // Rings have radius 1 and centres 3 apart, so a gap of 1 remains between them, far
            // more than the tolerance of at most 0.01.
            rings.push_back(this->MakeRing(make, 3 * ring));
            for (auto& element : kx2dContourUtils::GetGeometries(rings.back()))
            {
                // Just the start is moved, so a joint gets at most one shifted end and its gap
                // stays small against the tolerance.
                const auto offset = make.random.template Point2d<T>(0.3 * tolerance);
                if (make.random.Flip())
                    element = ReconstructGeometry(*element, element->GetStartPoint() + offset, element->GetEndPoint());
                if (make.random.Flip())
                    element->Reverse();
                loose.push_back(element);
            }
        }
        // Shuffles from the back: the last open place gets one of the elements up to and including
        // itself.
        for (std::size_t last = loose.size(); last > 1; --last)
            std::swap(loose[last - 1], loose[std::size_t(make.random.Integer(0, int(last) - 1))]);
        kx2dContour<T> elements;
        for (const auto& element : loose)
            elements.AddGeometry(element);

        const auto result = ReconstructContours(elements, tolerance);
        ASSERT_EQ(result.size(), rings.size());
        for (const kx2dContour<T>& contour : result)
        {
            EXPECT_TRUE(contour.IsClosed());
            const auto isSame = [&](const kx2dContour<T>& ring)
            { return GetMutualDeviation(ring, contour) <= tolerance + GetRounding<T>(15); };
            // With as many results as rings, one match for each result rules out rings that are
            // mixed up or merged.
            EXPECT_EQ(std::ranges::count_if(rings, isSame), 1);
        }
    }
}

TYPED_TEST(ReconstructContoursTest, KeepsExactRunsAndTellsWhatCannotBeConnected)
{
    using T = TypeParam;
    using Line = kx2dLine<T>;
    const T gap = T(1e-3);
    const auto square =
        this->Make(Line({0, 0}, {1, 0}), Line({1, 0}, {1, 1}), Line({1, 1}, {0, 1}), Line({0, 1}, {0, 0}));
    // The same square, but the second and third sides have changed places and the top one runs
    // backwards.
    const auto shuffled =
        this->Make(Line({0, 0}, {1, 0}), Line({0, 1}, {1, 1}), Line({1, 0}, {1, 1}), Line({0, 1}, {0, 0}));
    // One side starts at (1, gap) instead of (1, 0), so the total length is 4 - gap.
    const auto open =
        this->Make(Line({0, 0}, {1, 0}), Line({0, 1}, {1, 1}), Line({1, gap}, {1, 1}), Line({0, 1}, {0, 0}));
    const auto small = this->Make(Line({0, 0}, {gap, 0}));
    // The two added lines form an open chain away from the square, which makes a second outline.
    kx2dContour<T> both;
    both = square;
    both.AppendContour(this->Make(Line({5, 5}, {6, 6}), Line({6, 6}, {5, 6})));
    const struct
    {
        const char* name;
        kx2dContour<T> elements;
        std::size_t outlines;
        T length;
    } cases[] = {{"a square", square, 1, 4},       {"shuffled", shuffled, 1, 4},
                 {"with a gap", open, 1, 4 - gap}, {"with something else", both, 2, 0},
                 {"next to nothing", small, 0, 0}, {"nothing", {}, 0, 0}};
    for (const auto& [name, elements, outlines, length] : cases)
    {
        // The single short element is longer than 1e-5, so it is still a contour here. The table
        // has 0 for it because ConnectContours below gets its full length as the limit.
        EXPECT_EQ(ReconstructContours(elements, T(1e-5)).size(), elements.GetElements().size() == 1 ? 1 : outlines)
            << name;
        // Connecting needs exactly one outline; none and several both end in the same error code.
        if (outlines == 1)
            EXPECT_NEAR(ConnectContours(elements, T(0.01), T(1e-5))->GetLength(), length, 1e-5) << name;
        else
            EXPECT_CODE(ConnectContours(elements, T(0.01), gap), 2179);
    }
    EXPECT_TRUE(kxIsEqual::IsEqual<T>(ReconstructContours(shuffled, T(1e-5)).front(), square, false));
    // At this tolerance the gap stays open, so the contour has to begin on one side of it.
    EXPECT_EQ(ReconstructContours(open, T(1e-5)).front().GetStartPoint(), kxTPoint2d<T>(1, gap));

    const T relative = GeometryConstants<T>::relativeTolerance * 10000;
    // The shapes reach from 0 to 6 in both directions, hence the factor 6, whichever overload is
    // asked.
    EXPECT_FLOAT_EQ(GetScaleTolerance(both), 6 * relative);
    EXPECT_FLOAT_EQ(GetScaleTolerance(std::vector{square, both}), 6 * relative);
    EXPECT_FLOAT_EQ(GetScaleTolerance(both.GetBoundingBox()), 6 * relative);
    EXPECT_EQ(GetScaleTolerance(kx2dBoundingBox<T>()), 0);
}

TYPED_TEST(ReconstructContoursTest, RebuildsElementsBetweenOtherEnds)
{
    using T = TypeParam;
    using Arc = kx2dArc<T>;
    const Arc quarter({0, 0}, 1, 0, 90);
    const auto same = ReconstructGeometry<T>(quarter, {1, 0}, {0, 1});
    EXPECT_LE(GetMutualDeviation(quarter, *same), GetRounding<T>(1));
    // With equal ends the arc becomes a full circle that keeps the middle of the old arc, (0.707,
    // 0.707), opposite the start. The centre is halfway between them, at x = (1 + 0.707) / 2 =
    // 0.854.
    const auto circle = ReconstructGeometry<T>(quarter, {1, 0}, {1, 0});
    EXPECT_NEAR(dynamic_cast<const Arc&>(*circle).GetCenter().x, 0.5 + std::sqrt(0.125), 1e-6);
    EXPECT_EQ(dynamic_cast<const Arc&>(*circle).GetSweepAngle(), 360);
    EXPECT_EQ(circle->GetStartPoint(), kxTPoint2d<T>(1, 0));
    EXPECT_MESSAGE(ReconstructGeometry<T>(kx2dPolyLine<T>({{0, 0}, {1, 1}}), {0, 0}, {1, 1}), L"Not implemented");

    // A circle that is nearly closed, beside a neighbour that starts further out: it can't follow.
    const auto chain = this->Make(Arc({0, 0}, 1, 0, 360), kx2dLine<T>({T(1.001), 0}, {3, 0}));
    const auto snapped = SnapContourJoints(chain, T(0.01));
    // The joint must be exact afterwards, while nothing may move by more than the original gap of
    // 0.001.
    EXPECT_TRUE(snapped.IsContinuous(0));
    EXPECT_LE(GetMutualDeviation(chain, snapped), 0.001);
}
