/*
 * Compares primitives of random size with independently built outlines, and makes sure that
 * placing and checking them needs no memory. A Sizes object, seeded per case, draws the dimensions
 * and writes them down. A maker from the table of kinds turns these into a Sample that holds the
 * primitive and its expected outline, which PrimitiveOracle then compares. The hollow primitive is
 * not in that table and gets only the memory check.
 */
#include "cc/primitives/shapes/CollisionHollowGeometry.h"
#include "cc/primitives/shapes/TrandelPrimitives.h"
#include "cc/primitives/shapes/kxCollBarrel.h"
#include "cc/primitives/shapes/kxCollLens.h"
#include "cc/primitives/shapes/kxCollPrimitiveTruncatedGeo.h"
#include "cc/primitives/shapes/kxCollSphere.h"
#include "cc/primitives/shapes/kxCollTorus.h"
#include "support/FailingAllocation.h"
#include "support/PrimitiveOracle.h"

#include <gtest/gtest.h>

using namespace cc;
using namespace support;

namespace
{

const kxTolerance tolerance(measures::Units::METRIC, 0.01);

/// Sizes from a micro drill to a saw blade, at the tip of the tool and far up its holder.
struct Sizes
{
    explicit Sizes(unsigned seed) : random(seed)
    {
        // With 17 digits a double can be read back exactly, so a failing size can be reproduced
        // from the trace.
        text.precision(17);
        const double bottoms[] = {0.0, random.Number(-5.0, 5.0), random.Number(0.0, 500.0)};
        bottom = Note(bottoms[random.Integer(0, 2)]);
    }

    // Passes the size through, so that a value can be written down in the expression that uses it.
    double Note(double size)
    {
        text << size << " ";
        return size;
    }
    // Spread evenly over the orders of magnitude, from 0.01 to about 316.
    double Length() { return Note(std::pow(10.0, random.Number(-2.0, 2.5))); }
    /// From 0 to 1, often next to an end.
    double Share()
    {
        // From 0.0001 to 0.1. A quarter of the shares are this small, another quarter are as close
        // to 1, and the rest lie in between.
        const double small = std::pow(10.0, random.Number(-4.0, -1.0));
        const double shares[] = {small, 1.0 - small, random.Number(0.01, 0.99), random.Number(0.01, 0.99)};
        return Note(shares[random.Integer(0, 3)]);
    }
    TruncationCuts Cuts(double height)
    {
        // The lower cut leaves at least a tenth of the height. With height 10 and a share of 0.5
        // it is at 4.5.
        const double lower = random.Flip() ? 0.0 : 0.9 * Share() * height;
        // The upper cut takes a share of what is left, here 4.5 + 0.5 * 5.5 = 7.25. The minimum of
        // 1e-8 keeps the piece from having no height.
        return {lower, random.Flip() ? height : lower + std::max(Share() * (height - lower), 1e-8), 0};
    }
    /// Widest between its ends or beyond one of them.
    ArcProfile Barrel()
    {
        const double height = Length();
        const double centerHeight = Note(random.Number(-2.0, 3.0)) * height;
        // The end further from the arc's centre is where the barrel is narrowest.
        const double farthest = std::max(std::abs(centerHeight), std::abs(height - centerHeight));
        // A share is below 1, so the arc's radius exceeds this distance and the arc reaches both
        // ends.
        const double arcRadius = farthest / Share();
        // How far the arc stands out from its centre at the narrow end. The product is more exact
        // than a difference of squares when both are nearly equal.
        const double atNarrowEnd = std::sqrt((arcRadius - farthest) * (arcRadius + farthest));
        // Chooses the centre's radius so that the narrow end gets the drawn length, which is
        // positive. With an arc radius of 5 and a distance of 4 the arc stands out by 3, so a
        // length of 2 puts the centre at radius -1.
        return {height, arcRadius, Length() - atNarrowEnd, centerHeight};
    }

    Random random;
    std::ostringstream text;
    double bottom;
};

struct Sample
{
    std::unique_ptr<kxCollPrimitiveGeo> primitive;
    ProfileOutline outline;
};

Sample MakeRound(const kxCollPrimitiveGeo& primitive, const ArcProfile& profile, double lowerCut = 0.0)
{
    // A truncated primitive begins at its lower cut, while the profile counts from the bottom of
    // the whole solid. A piece that starts at 12 with a lower cut of 2 therefore has its centre
    // measured from 10.
    const double bottom = primitive.GetBottomHeight();
    return {primitive.Clone(), ArcOutline(bottom, primitive.GetTopHeight(), bottom - lowerCut + profile.centerHeight,
                                          profile.centerRadius, profile.arcRadius)};
}

Sample MakeTruncated(const kxCollPrimitiveTruncatedGeo& piece)
{
    return MakeRound(piece, piece.GetProfile(), piece.GetLowerCutHeight());
}

template <class Cylinder>
Sample MakeCylinder(Sizes& sizes)
{
    // Drawn in separate statements, because the order in which function arguments are evaluated is
    // unspecified and would change which number becomes which size.
    const double radius = sizes.Length();
    const double height = sizes.Length();
    return {Cylinder(sizes.bottom, radius, height, 0, tolerance).Clone(),
            ConeOutline(sizes.bottom, radius, radius, height)};
}

template <class Cone>
Sample MakeCone(Sizes& sizes)
{
    double radii[2] = {sizes.Length()};
    // The second radius is the smaller one, so the swap decides whether the cone widens upwards or
    // downwards. The flip is written down as 0 or 1.
    radii[1] = sizes.Share() * radii[0];
    if (sizes.Note(sizes.random.Flip()))
        std::swap(radii[0], radii[1]);
    const double height = sizes.Length();
    return {Cone(sizes.bottom, radii[0], radii[1], height, 0, tolerance).Clone(),
            ConeOutline(sizes.bottom, radii[0], radii[1], height)};
}

Sample MakeSphere(Sizes& sizes)
{
    const double radius = sizes.Length();
    return MakeRound(kxCollSphere(sizes.bottom, radius, tolerance), ArcProfile::OfSphere(radius));
}

Sample MakeTorus(Sizes& sizes)
{
    const double outer = sizes.Length();
    const double corner = sizes.Share() * outer;
    return MakeRound(kxCollTorus(sizes.bottom, outer, corner, tolerance), ArcProfile::OfTorus(outer, corner));
}

Sample MakeBarrel(Sizes& sizes)
{
    const ArcProfile profile = sizes.Barrel();
    return MakeRound(kxCollBarrel(profile, sizes.bottom, tolerance), profile);
}

Sample MakeLens(Sizes& sizes)
{
    const double radius = sizes.Length();
    const double flat = sizes.random.Flip() ? 0.0 : 0.9 * sizes.Share() * radius;
    // At least as large as the width that the arc has to span beside the flat middle.
    const double profileRadius = (radius - flat) / sizes.Share();
    return {kxCollLens(profileRadius, 2.0 * radius, sizes.bottom, 0, tolerance, flat, 0.0, 0.0).Clone(),
            LensOutline(sizes.bottom, profileRadius, 2.0 * radius, flat)};
}

Sample MakeTruncatedSphere(Sizes& sizes)
{
    const double radius = sizes.Length();
    return MakeTruncated(kxCollTruncatedSphere(radius, sizes.bottom, sizes.Cuts(2.0 * radius), tolerance));
}

Sample MakeTruncatedTorus(Sizes& sizes)
{
    const double outer = sizes.Length();
    const double corner = sizes.Share() * outer;
    // The whole torus is two corner radii high, and the cuts are taken from that height.
    return MakeTruncated(kxCollTruncatedTorus(outer, corner, sizes.bottom, sizes.Cuts(2.0 * corner), tolerance));
}

Sample MakeTruncatedBarrel(Sizes& sizes)
{
    const ArcProfile profile = sizes.Barrel();
    return MakeTruncated(kxCollTruncatedBarrel(profile, sizes.bottom, sizes.Cuts(profile.height), tolerance));
}

struct Kind
{
    const char* name;
    Sample (*make)(Sizes&);

    // GoogleTest finds this by overload and shows the name of the kind instead of raw bytes.
    friend void PrintTo(const Kind& kind, std::ostream* stream) { *stream << kind.name; }
};

const Kind kinds[] = {
    {"Cylinder", MakeCylinder<kxCollCylinder>},
    {"CylinderTrandel", MakeCylinder<kxCollCylinderTrandel>},
    {"Cone", MakeCone<kxCollCone>},
    {"ConeTrandel", MakeCone<kxCollConeTrandel>},
    {"Sphere", MakeSphere},
    {"Torus", MakeTorus},
    {"Barrel", MakeBarrel},
    {"Lens", MakeLens},
    {"TruncatedSphere", MakeTruncatedSphere},
    {"TruncatedTorus", MakeTruncatedTorus},
    {"TruncatedBarrel", MakeTruncatedBarrel},
};

void ExpectChecksWithoutMemory(kxCollPrimitiveGeo& primitive)
{
    Random random(1);
    const kxFrame::Point x(1.0, 0.0, 0.0);
    const double size = primitive.GetEnclosingRadius();
    // Counted so that the test can't pass merely because the triangles all miss.
    int contacts = 0;
    const auto check = [&]
    {
        for (int i = 0; i < 2000; ++i)
        {
            const kxFrame::Point vertices[] = {random.Point3d<double>(2.0 * size), random.Point3d<double>(2.0 * size),
                                               random.Point3d<double>(2.0 * size)};
            const collTri triangle(&vertices[0], &vertices[1], &vertices[2]);
            const kxFrame start({}, random.Direction3d<double>(), x);
            // Both ways of placing are exercised, at rest and in motion, and each is followed by a
            // check.
            primitive.SetPosition(start);
            contacts += primitive.CheckTriangle(triangle).collides;
            primitive.SetMotion({start, kxFrame(random.Point3d<double>(size), random.Direction3d<double>(), x)});
            contacts += primitive.CheckTriangle(triangle).collides;
        }
    };
    EXPECT_EQ(ForEachFailingAllocation(check), 0);
    EXPECT_GT(contacts, 0);
}

class PrimitivesOfAnySize : public testing::TestWithParam<Kind>
{
};

} // namespace

/// Each size takes 25 triangles at rest and 10 moves.
TEST_P(PrimitivesOfAnySize, AgreeWithTheirOutline)
{
    for (int seed = 0; seed < GetCaseCount(40) && !HasFailure(); ++seed)
    {
        // The same seed drives the sizes and the oracle, so the number in the trace is enough to
        // repeat a failure.
        Sizes sizes(seed);
        const auto [primitive, outline] = GetParam().make(sizes);
        SCOPED_TRACE("seed " + std::to_string(seed) + ", sizes " + sizes.text.str());
        PrimitiveOracle(dynamic_cast<const kxCollAnalyticGeo&>(*primitive), outline, seed).SetCases(5).CheckAll();
    }
}

TEST_P(PrimitivesOfAnySize, NeedNoMemoryToBePlacedAndChecked)
{
    Sizes sizes(1);
    // The temporary sample owns the primitive and lives until the call returns.
    ExpectChecksWithoutMemory(*GetParam().make(sizes).primitive);
}

TEST(HollowPrimitives, NeedNoMemoryToBePlacedAndChecked)
{
    CollisionHollowGeometry tube(kxCollCylinder(0.0, 5.0, 30.0, 0, tolerance), {3.0, 4.0, 30.0});
    ExpectChecksWithoutMemory(tube);
}

INSTANTIATE_TEST_SUITE_P(Kinds, PrimitivesOfAnySize, testing::ValuesIn(kinds));
