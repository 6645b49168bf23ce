/*
 * Checks placements and the moves between them: how a frame turns its axis and reference into a
 * matrix, which directions it refuses, how a move blends two frames, and how it is cut into
 * pieces. A move interpolates axes in a straight line and normalises them, so directions that
 * cancel out on the way have to be refused. CountMovePieces says how many pieces a tolerance
 * takes, and kxDynamicPosVector then makes that many.
 */
#include "cc/primitives/kxcollCoreException.h"
#include "cc/primitives/placement/kxDynamicPosVector.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

using namespace cc;
using Point = kxFrame::Point;

namespace
{

const Point origin;
const Point x(1.0, 0.0, 0.0);
const Point y(0.0, 1.0, 0.0);
const Point z(0.0, 0.0, 1.0);
constexpr double notANumber = std::numeric_limits<double>::quiet_NaN();

void ExpectNear(const Point& actual, const Point& expected, double tolerance = 1e-14)
{
    EXPECT_LE((actual - expected).Length(), tolerance)
        << actual.x << ", " << actual.y << ", " << actual.z << " instead of " << expected.x << ", " << expected.y
        << ", " << expected.z;
}

} // namespace

TEST(Frame, GivesAMatrixOfItsDirections)
{
    // The lengths of the inputs don't matter, and the part of the reference along the axis is
    // removed: {0, 0.6, 0.8} beside z leaves y. The second direction is the axis crossed with the
    // first, here z × y = -x.
    const struct
    {
        Point axis;
        Point reference;
        Point x;
        Point y;
    } cases[] = {
        {z, x, x, y},   {{0.0, 0.0, 2.0}, {3.0, 0.0, 0.0}, x, y}, {z, {0.0, 0.6, 0.8}, y, -x},
        {x, x, -y, -z}, // parallel to x the frame is a fixed one
        {-x, x, -y, z},
    };
    for (const auto& [axis, reference, expectedX, expectedY] : cases)
    {
        const auto matrix = kxFrame({1.0, 2.0, 3.0}, axis, reference).ToMatrix();
        // The first three columns are the directions and the fourth is the origin.
        const Point columns[] = {expectedX, expectedY, axis.GetNormalized(), {1.0, 2.0, 3.0}};
        for (std::size_t column = 0; column < 4; ++column)
            ExpectNear({matrix(0, column), matrix(1, column), matrix(2, column)}, columns[column]);
        EXPECT_EQ(matrix(3, 3), 1.0);
    }
    EXPECT_CODE(kxFrame(origin, y, y).ToMatrix(), 2189);
}

TEST(Frame, RefusesWhatIsNoDirection)
{
    EXPECT_CODE(kxFrame(origin, origin, x), 2189);
    EXPECT_CODE(kxFrame(origin, z, origin), 2189);
    EXPECT_THROW(kxFrame({notANumber, 0.0, 0.0}, z, x), CollCoreException);
    EXPECT_THROW(kxFrame().SetOrigin({0.0, notANumber, 0.0}), CollCoreException);
    EXPECT_THROW(kxFrame().SetAxis({0.0, notANumber, 0.0}), CollCoreException);
    EXPECT_THROW(kxFrame(origin, {0.0, notANumber, 1.0}, x), CollCoreException);
    // A straight blend of these axes would pass within 1e-7 of zero, where it has no usable
    // direction.
    EXPECT_MESSAGE(kxFrameMove(origin, x, z, {1e-7, 0.0, -1.0}, x, x), L"Consecutive antiparallel orientations");
    kxFrame flat;
    // SetAxis accepts a zero vector, unlike the constructor, so the move has to catch it.
    flat.SetAxis(origin);
    EXPECT_MESSAGE(kxFrameMove(flat, kxFrame()), L"Degenerate axis");
}

TEST(FrameMove, InterpolatesDirectionsStraight)
{
    const kxFrameMove move(origin, {4.0, 0.0, 0.0}, x, y, z, z);
    ExpectNear(move.GetAxisAt(0.5), {std::sqrt(0.5), std::sqrt(0.5), 0.0});
    // The blend is not an even rotation: a quarter of the way from x to y it has turned by 18.4
    // degrees, not 22.5.
    ExpectNear(move.GetAxisAt(0.25), Point(3.0, 1.0, 0.0).GetNormalized());
    ExpectNear(move.GetAxisPointAt(10.0, 0.25), Point(1.0, 0.0, 0.0) + 10.0 * move.GetAxisAt(0.25));
    EXPECT_NEAR(move.GetAxisChord(), std::sqrt(2.0), 1e-14);
    ExpectNear(move.GetSubMove(0.25, 0.75).GetEnd().GetAxis(), Point(1.0, 3.0, 0.0).GetNormalized());
    // The axis stays fine, but halfway between x and -x the reference is zero.
    EXPECT_CODE(kxFrameMove(origin, x, z, z, x, -x).GetFrameAt(0.5), 2189);
}

/// Each piece ends where the move is, and turns no more than the tolerance allows.
TEST(FrameMove, IsCutIntoPiecesThatHardlyTurn)
{
    Random random(1);
    for (int i = 0; i < 300; ++i)
    {
        const kxFrameMove move(random.Point3d<double>(10.0), random.Point3d<double>(10.0), random.Direction3d<double>(),
                               random.Direction3d<double>(), x, x);
        const double distance = random.Number(-100.0, 100.0);
        const double tolerance = std::pow(10.0, random.Number(-3.0, 1.0));
        const int count = CountMovePieces(move, distance, tolerance);
        // Keeps the test short, as long distances with small tolerances take very many pieces.
        if (count > 2000)
            continue;
        const kxDynamicPosVector pieces(move, count);
        ASSERT_EQ(pieces.GetSize(), static_cast<std::size_t>(count));
        double widest = 0.0;
        for (int k = 0; k < count; ++k)
        {
            const kxFrameMove& piece = *pieces.GetAt(k);
            ExpectNear(piece.GetEnd().GetOrigin(), move.GetAxisPointAt(0.0, (k + 1.0) / count), 1e-12);
            ExpectNear(piece.GetEnd().GetAxis(), move.GetAxisAt((k + 1.0) / count), 1e-12);
            // A point at this distance along the axis moves on an arc. Its height over the chord
            // is the distance times 1 - cos of half the turn, and half the turn lies between the
            // start and the middle of a piece.
            widest =
                std::max(widest, std::abs(distance) * (1.0 - DotProduct(piece.GetAxisAt(0.5), piece.GetAxisAt(0.0))));
        }
        EXPECT_LE(widest, tolerance + 1e-9);
        if (count > 1) // and there are no more of them than it takes
        {
            // That height grows with the square of the turn, so one piece fewer would make it
            // about (count / (count - 1))² times larger, which is 4 times for two pieces. This has
            // to come to at least half the tolerance.
            EXPECT_GE(widest * std::pow(count / (count - 1.0), 2), 0.5 * tolerance);
        }
        EXPECT_EQ(pieces.GetAt(count), nullptr);
    }
    // Without a turn one piece will do even at zero tolerance, but with a turn no finite number
    // would.
    EXPECT_EQ(CountMovePieces(kxFrameMove(origin, x, z), 1000.0, 0.0), 1);
    EXPECT_CODE(CountMovePieces(kxFrameMove(origin, x, z, y, x, x), 1000.0, 0.0), 7002);
}
