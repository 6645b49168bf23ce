/*
 * Pins the binary form of plane geometry and solid shapes by comparing written bytes with records
 * put together by hand, then reading those records back. Write and Read handle plane geometry
 * through the stream operators, while WriteShape and ReadShape go through the helpers for optional
 * shapes. Both readers also check that the whole stream was used, so a record that is too long
 * fails as well. Further tests cover random arcs, older versions, damaged input and the layout
 * with short numbers. Most tests run for float and double, because the element type sets the width
 * of the stored coordinates.
 */
#include "cadcam/geometry/generic/kxIsEqual.h"
#include "cadcam/geometry/plane/FitArcToEnds.h"
#include "cadcam/geometry/shapes/kxBox.h"
#include "cadcam/geometry/shapes/kxClosedTorus.h"
#include "cadcam/geometry/shapes/kxCone.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/serialize/geometry/kxBIHelper.h"
#include "cadcam/serialize/geometry/kxBOHelper.h"
#include "misc/errors/kxRangeException.h"
#include "support/Bytes.h"
#include "support/Deviation.h"
#include "support/Exceptions.h"
#include "support/RandomGeometry.h"

using namespace cadcam;
using misc::kxAutoPointer;
using misc::kxMemoryIOStream;

namespace
{

template <class T>
class GeometryFormat : public testing::Test
{
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(GeometryFormat, Precisions);

// A point carries its own type code 0, also where it is nested in a line, an arc or a polyline.
template <class T>
Bytes PointRecord(T x, T y)
{
    return Bytes::Of(0, x, y);
}

template <class T>
Bytes Write(const kx2dGeometry<T>& geometry)
{
    kxMemoryIOStream stream;
    kxBO2dGeometry<T>(stream) << geometry;
    return Bytes::In(stream);
}

template <class T = double>
kxAutoPointer<kx2dGeometry<T>> Read(const Bytes& bytes, std::uint32_t version = newestBinaryVersion)
{
    kxMemoryIOStream stream = bytes.ToStream();
    kxAutoPointer<kx2dGeometry<T>> geometry;
    kxBI2dGeometry<T>(stream, version, true) >> geometry;
    EXPECT_TRUE(IsAtEnd(stream));
    return geometry;
}

TYPED_TEST(GeometryFormat, StoresEveryKindByteForByte)
{
    using T = TypeParam;
    using Make = RandomGeometry<T>;
    kx2dContour<T> inner, outer;
    inner.AddGeometry(Make::Share2d(kx2dPoint<T>(1, 2)));
    outer.AddGeometry(Make::Share2d(inner));
    outer.AddGeometry(Make::Share2d(kx2dLine<T>({3, 4}, {5, 6})));
    outer.AddGeometry(Make::Share2d(kx2dArc<T>({1, 2}, 3, 90, -90)));
    outer.AddGeometry(Make::Share2d(kx2dPolyLine<T>({{7, 8}, {9, 10}})));
    const auto p = PointRecord<T>;
    // A contour is code 4, a count and its elements, each with a code of its own: 1 for a line, 2
    // for an arc, 5 for a polyline. The arc also stores both its ends. Around (1, 2) with radius
    // 3, the angle 90 gives (1, 5), and a sweep of -90 leads to angle 0 at (4, 2).
    const Bytes record = Bytes::Of(4, Count(4), Bytes::Of(4, Count(1), p(1, 2)), Bytes::Of(1, p(3, 4), p(5, 6)),
                                   Bytes::Of(2, p(1, 2), T(3), T(90), T(-90), p(1, 5), p(4, 2)),
                                   Bytes::Of(5, Count(2), p(7, 8), p(9, 10)));

    EXPECT_EQ(Write(outer), record);
    EXPECT_TRUE(kxIsEqual::IsEqual<T>(*Read<T>(record), outer, false));
    // Each cut of the record must fail, and the target must keep the one element it had. A reader
    // that filled the target as it went would leave part of the new contour in it.
    for (std::size_t length = 0; length < record.size(); ++length)
    {
        kxMemoryIOStream stream = record.ToStream(length);
        kxBIHelper frame(stream, newestBinaryVersion, false, true, true);
        EXPECT_CODE(frame >> inner, 2018);
        EXPECT_EQ(inner.GetElements().size(), 1u);
    }
}

TYPED_TEST(GeometryFormat, ArcsKeepTheirWayInEitherDirection)
{
    using T = TypeParam;
    RandomGeometry<T> make(1, false);
    for (int i = 0; i < GetCaseCount(5000); ++i)
    {
        const kx2dArc<T> arc = make.Arc2d();
        const auto geometry = Read<T>(Write(arc));
        const auto& back = dynamic_cast<const kx2dArc<T>&>(*geometry);
        ASSERT_EQ(back.GetStartPoint(), arc.GetStartPoint());
        ASSERT_EQ(back.GetEndPoint(), arc.GetEndPoint());
        ASSERT_EQ(back.GetSweepAngle(), arc.GetSweepAngle());
        // Two arcs with the same ends can take opposite ways round, and the middle point tells
        // them apart. It is computed, so it gets a tolerance, while the stored values must match
        // exactly.
        ASSERT_LT((back.GetMiddlePoint() - arc.GetMiddlePoint()).Length(), 1e-4);
    }
}

TYPED_TEST(GeometryFormat, ArcsWhoseEndsWereRoundedKeepThem)
{
    using T = TypeParam;
    RandomGeometry<T> make(2, false);
    for (int i = 0; i < GetCaseCount(5000); ++i)
    {
        const kx2dArc<T> exact = make.Arc2d();
        // Between a billionth and a hundredth of the radius.
        const T noise = exact.GetRadius() * T(std::pow(10, make.random.Number(-9, -2)));
        const auto move = [&](const kxTPoint2d<T>& point) { return point + make.random.template Point2d<T>(noise); };
        // Nearly closed arcs become full circles with one shared end. If both ends were moved on
        // their own, a circle would no longer close.
        const bool isFull = std::abs(exact.GetSweepAngle()) > 355;
        const kxTPoint2d<T> start = move(exact.GetStartPoint());
        // The last argument has to grow with the noise, as the constructor refuses ends that lie
        // too far off the circle.
        const kx2dArc<T> arc(exact.GetCenter(), exact.GetRadius(), exact.GetStartAngle(),
                             isFull ? 360 : exact.GetSweepAngle(), start, isFull ? start : move(exact.GetEndPoint()),
                             2 * noise + T(1e-4));

        // What runs almost full circle takes two arcs.
        kx2dContour<T> outline;
        outline.AddGeometry(make.Share2d(arc));
        // This changes the outline in place, so the loaded contour is compared with the fitted
        // outline and only its ends and its deviation with the arc itself.
        FitArcsToEnds(outline);
        const auto loaded = Read<T>(Write(outline));
        ASSERT_TRUE(kxIsEqual::IsEqual<T>(*loaded, outline, false));
        ASSERT_TRUE(loaded->IsContinuous(0));
        ASSERT_EQ(loaded->GetStartPoint(), arc.GetStartPoint());
        ASSERT_EQ(loaded->GetEndPoint(), arc.GetEndPoint());
        ASSERT_LT(GetMutualDeviation(*loaded, arc), 20 * noise + 1e-4);
        // Sweeps between 330 degrees and a full circle are checked through the contour alone. Full
        // circles go on to be stored as a single arc.
        if (!isFull && std::abs(arc.GetSweepAngle()) > 330)
            continue;

        const auto geometry = Read<T>(Write(arc));
        const auto& back = dynamic_cast<const kx2dArc<T>&>(*geometry);
        ASSERT_EQ(back.GetStartPoint(), arc.GetStartPoint());
        ASSERT_EQ(back.GetEndPoint(), arc.GetEndPoint());
        ASSERT_LT((back.GetMiddlePoint() - arc.GetMiddlePoint()).Length(), 20 * noise + 1e-4);
    }
}

TEST(GeometryFormat, ReadsOldVersions)
{
    const auto p = PointRecord<double>;
    for (const std::uint32_t version : {913, 914, 920, 921, 922})
    {
        // Versions 914, 920 and 922 store the ends, but 913 and 921 don't, so a plain comparison
        // of version numbers can't pick the layout. Without them the end follows from radius 2 and
        // angle 90, which gives (0, 2).
        const Bytes ends = Bytes::If(version != 913 && version != 921, p(2, 0), p(0, 2));
        EXPECT_EQ(Read(Bytes::Of(2, p(0, 0), 2., 0., 90., ends), version)->GetEndPoint(), kxTPoint2d<double>(0, 2));
    }

    const auto readPolyLine = [](const Bytes& bytes, std::uint32_t version)
    {
        kxMemoryIOStream stream = bytes.ToStream();
        // The points already in the target show whether a version replaces them or adds to them.
        kx2dPolyLine<double> polyLine({{9, 9}, {1, 1}});
        kxBIHelper(stream, version, false, true, true) >> polyLine;
        EXPECT_TRUE(IsAtEnd(stream));
        return polyLine.GetPoints();
    };
    using Points = kx2dPolyLine<double>::Points;
    // The second point lies 1e-13 from the first and is dropped on reading. The last one equals
    // the first but isn't next to it, so it stays.
    const Bytes points = Bytes::Of(p(1, 1), p(1, 1 + 1e-13), p(2, 2), p(1, 1));
    EXPECT_EQ(readPolyLine(Bytes::Of(5, Count(4), points), 392), (Points{{1, 1}, {2, 2}, {1, 1}}));
    // Up to version 391 the count is that of the segments, so 3 stands for the same four points.
    EXPECT_EQ(readPolyLine(Bytes::Of(5, Count(3), points), 391), (Points{{1, 1}, {2, 2}, {1, 1}}));
    EXPECT_EQ(readPolyLine(Bytes::Of(5, Count(0)), 49), Points());
    // Version 48 has no type codes and a 32-bit count, and it appends. The stored (1, 1) repeats
    // the last point of the target and drops out, so only (2, 3) is new.
    EXPECT_EQ(readPolyLine(Bytes::Of(2u, 1., 1., 2., 3.), 48), (Points{{9, 9}, {1, 1}, {2, 3}}));
}

TEST(GeometryFormat, RefusesWhatHasNoRecord)
{
    const auto p = PointRecord<double>;
    // Contours nested 100000 deep must end in an error. Recursion without a limit could use up the
    // stack.
    Bytes endless;
    for (int i = 0; i < 100000; ++i)
        endless.Add(Bytes::Of(4, Count(1)));
    // The polyline with the largest possible count has data for one point, so it must run into the
    // end of the stream. In the last arc the end (0, 3) is off a circle of radius 2.
    const std::pair<Bytes, const wchar_t*> cases[] = {
        {Bytes::Of(3), L"Please define >> operator for spline."},
        {Bytes::Of(6), L"Please define >> operator for closed contour."},
        {Bytes::Of(8), L"Please define >> operator for ellipse."},
        {Bytes::Of(9), L"Please setup a valid Bezier object."},
        {Bytes::Of(7), L"Unknown geometric type"},
        {Bytes::Of(-1), L"Unknown geometric type"},
        {endless, L"Unknown geometric type"},
        {Bytes::Of(1, 1, 1, 1), L"Geometry type is differs from expected geometry type"},
        {Bytes::Of(5, ~Count(0), p(0, 0)), L"Unexpected end of binary log stream!"},
        {Bytes::Of(2, p(0, 0), 2., 0., 90., p(2, 0), p(0, 3)),
         L"cadcam::kx2dArc<double>::kx2dArc: Arc end points are in conflict with other data."}};
    for (const auto& [bytes, message] : cases)
        EXPECT_MESSAGE(Read(bytes), message);
    // Version 900 stores no ends that could contradict the radius, so the radius itself must be
    // checked for NaN.
    EXPECT_THROW(Read(Bytes::Of(2, p(0, 0), std::nan(""), 0., 90.), 900), misc::kxRangeException<double>);
}

TEST(GeometryFormat, AnExpectedKindHoldsForOneRecord)
{
    kxMemoryIOStream stream = Bytes::Of(5, PointRecord(1., 2.), 5., 1., 3., 4.).ToStream();
    kxBI2dGeometry<double> reader(stream, newestBinaryVersion, true);
    kxAutoPointer<kx2dGeometry<double>> geometry;
    reader.SetExpectedType(kxBIO2dGeometry::contour);
    // The failed read has used up the code 5, so the next one starts at the code of the point. It
    // succeeds without another call, which shows that the expectation is gone even after a
    // failure.
    EXPECT_MESSAGE(reader >> geometry, L"Geometry type is differs from expected geometry type");
    reader >> geometry;
    EXPECT_EQ(geometry->GetStartPoint(), kxTPoint2d<double>(1, 2));

    kx2dBoundingBox<double> box;
    reader >> box;
    // The corners are stored as (5, 1) and (3, 4) and are put in order on reading.
    EXPECT_EQ(box.min, kxTPoint2d<double>(3, 1));
    EXPECT_EQ(box.max, kxTPoint2d<double>(5, 4));
}

TEST(GeometryFormat, OnlyTheFramesOwnValuesFollowTheShortLayout)
{
    kx2dContour<double> contour;
    contour.AddGeometry(RandomGeometry<double>::Share2d(kx2dPoint<double>(1, 2)));
    kxMemoryIOStream stream;
    kxBOHelper writer(stream, true);
    writer.WriteInteger(-2);
    writer.WritePoint3d(kxTPoint3d<double>(1, 2, 3));
    writer.WriteContour(contour);
    // The frame shortens its own integer to 16 bits and its own numbers to floats. The contour
    // inside keeps 32-bit codes and doubles, so a reader must switch in the same places.
    EXPECT_EQ(Bytes::In(stream), Bytes::Of(short(-2), 1.f, 2.f, 3.f, 4, Count(1), 0, 1., 2.));

    stream.SetPosition(0);
    kxBIHelper reader(stream, newestBinaryVersion, true, true, true);
    int integer = 0;
    kxTPoint3d<double> point;
    kx2dContour<double> back;
    reader >> integer;
    reader >> point;
    reader >> back;
    EXPECT_EQ(integer, -2);
    EXPECT_EQ(point, kxTPoint3d<double>(1, 2, 3));
    EXPECT_TRUE(kxIsEqual::IsEqual<double>(back, contour, false));
}

template <class T>
Bytes WriteShape(const kxAutoPointer<kx3dShape<T>>& shape)
{
    kxMemoryIOStream stream;
    kxBOHelper(stream, true).WriteOptionalShape(shape);
    return Bytes::In(stream);
}

template <class T>
kxAutoPointer<kx3dShape<T>> ReadShape(const Bytes& bytes)
{
    kxMemoryIOStream stream = bytes.ToStream();
    // It starts with a sphere so that a stored count of 0 has something to clear.
    kxAutoPointer<kx3dShape<T>> shape(new kxSphere<T>);
    kxBIHelper(stream, newestBinaryVersion, true, true, true).ReadOptionalShape(shape);
    EXPECT_TRUE(IsAtEnd(stream));
    return shape;
}

TYPED_TEST(GeometryFormat, StoresEveryShapeByteForByte)
{
    using T = TypeParam;
    const kxTPoint3d<T> p(1, 2, 3), q(4, 5, 6);
    const Bytes a = Bytes::Of(T(1), T(2), T(3)), b = Bytes::Of(T(4), T(5), T(6));
    // A cone is stored as a truncated cone whose second radius is 0, and so it shares code 4.
    const Bytes cone = Bytes::Of(4, a, b, T(7), T(0), 3);
    const std::pair<kx3dShape<T>*, Bytes> cases[] = {
        {new kxBox<T>(p, 7, 8, 9, q, 10), Bytes::Of(0, a, T(7), T(8), T(9), b, T(10))},
        {new kxSphere<T>(p, -7), Bytes::Of(1, a, T(-7))},
        {new kxCylinder<T>(p, 7, q, 5), Bytes::Of(2, a, b, T(7), 5)},
        {new kxCone<T>(p, 7, q, 3), cone},
        {new kxTruncatedCone<T>(p, 7, q, 8, 6), Bytes::Of(4, a, b, T(7), T(8), 6)},
        {new kxClosedTorus<T>(p, q, 7), Bytes::Of(5, a, b, T(7))}};
    for (const auto& [shape, record] : cases)
    {
        EXPECT_EQ(WriteShape(kxAutoPointer<kx3dShape<T>>(shape)), Bytes::Of(Count(1), record));
        // Any count but 0 means that a shape follows. This one has only bit 40 set and would look
        // like 0 if cut to 32 bits. Writing it again gives a plain 1.
        EXPECT_EQ(WriteShape(ReadShape<T>(Bytes::Of(Count(1) << 40, record))), Bytes::Of(Count(1), record));
    }
    // Code 3 is still read. It has one radius, placed between the two centers, and is written back
    // in the form of code 4.
    EXPECT_EQ(WriteShape(ReadShape<T>(Bytes::Of(Count(1), 3, a, T(7), b, 3))), Bytes::Of(Count(1), cone));
    EXPECT_EQ(WriteShape(ReadShape<T>(Bytes::Of(Count(0)))), Bytes::Of(Count(0)));

    EXPECT_MESSAGE(ReadShape<T>(Bytes::Of(Count(1), 6)), L"Unknown geometric type");
    EXPECT_MESSAGE(ReadShape<T>(Bytes::Of(Count(1), 2, a, a, T(1), 7)), L"center1 and center2 should be not equal");
}

} // namespace
