/*
 * Converts profiles of revolved bodies to primitives, both from their lines and arcs and from
 * chords drawn along them. Simple profiles are compared primitive by primitive, while random and
 * awkward ones are checked by points that must be inside or outside. The helpers return the filled
 * vector, whose tolerance the caller of Convert can choose. A profile runs upwards along the outer
 * wall, and a line that falls again bounds a bore.
 */
#include "cc/convert/fromtool/kxContour2PrimitiveConversion.h"

#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cc/convert/ConvertFixtures.h"

using namespace cc;
using enum kxCollPrimitiveType;

namespace
{

kxPrimitiveVector Convert(const cadcam::kx2dGeometry<double>& profile, double height = 0.0, bool rejectWideArcs = true,
                          const kxTolerance& tolerance = fineTolerance)
{
    kxPrimitiveVector output(tolerance);
    kxContour2PrimitiveConversion::ConvertGeometry(profile, height, OffsetMode::FreeEnds, &output, 0.001,
                                                   rejectWideArcs);
    return output;
}

kxPrimitiveVector ConvertChords(const cadcam::kx2dContour<double>& profile)
{
    kxPrimitiveVector output(fineTolerance);
    // The chords get half of the 0.001 granted to the conversion, so both errors together stay
    // below the 0.003 that the filling test allows.
    kxContour2PrimitiveConversion::ConvertPolyline(cadcam::kx2dGeometryPolygonizer<double>::ToPolyLine(profile, 0.0005),
                                                   0.0, OffsetMode::FreeEnds, &output, 0.001, true);
    return output;
}

} // namespace

TEST(kxContour2PrimitiveConversion, EveryRisingElementBecomesThePrimitiveThatFitsIt)
{
    // The flat lines at the bottom and the top give no primitive of their own. The wall from 0 to
    // 20 is lifted by the height of 3.
    ExpectPieces(Convert(ProfilePen().Line(5, 0).Line(5, 20).Line(0, 20).Get(), 3.0), {{Cylinder, 3, 23, 5, 5}});
    ExpectPieces(Convert(ProfilePen().Line(2, 3).Get()), {{Cone, 0, 3, 0, 2}});
    // The arc ends at height 2, level with its centre, yet the whole ball up to 4 is expected.
    ExpectPieces(Convert(ProfilePen().Arc(2, 2, 90).Get()), {{Sphere, 0, 4, 2, 2}});
    // The torus may stay whole, since the cylinder of the same radius covers its upper half from 2
    // to 4.
    ExpectPieces(Convert(ProfilePen({3, 0}).Arc(5, 2, 90).Line(5, 9).Get()),
                 {{Torus, 0, 4, 5, 5}, {Cylinder, 2, 9, 5, 5}});
    ExpectPieces(Convert(ProfilePen({3, 0}).Line(5, 0).Line(5, 10).Line(3, 10).Line(3, 0).Get()),
                 {{Hollow, 0, 10, 5, 5}});
    // The upper half of a whole torus would stand out here.
    ExpectPieces(Convert(ProfilePen({3, 0}).Arc(5, 2, 90).Line(1, 2).Line(1, 9).Get()),
                 {{TruncatedTorus, 0, 2, 3, 5}, {Cylinder, 2, 9, 1, 1}});
    // The chords of the arc have to be fitted together again, as one primitive for each of them
    // would far exceed this count.
    EXPECT_LE(ConvertChords(ProfilePen().Arc(5, 5, 90).Line(5, 20).Line(0, 20).Get()).GetSize(), 3u);
}

TEST(kxContour2PrimitiveConversion, PrimitivesFillTheProfileAndNoMore)
{
    Random random(1);
    std::vector<cadcam::kx2dContour<double>> profiles = {
        ProfilePen({4, 0}).Arc(4, 6, -120).Get(), // nothing but a concave arc
        ProfilePen({4, 0}).Arc(4, 6, 250).Get(),  // one that falls at both ends
        ProfilePen().Line(9, 0).Line(9, 8).Line(7, 8).Line(6, 2).Line(2, 9).Line(0, 9).Get(), // a groove in the top
        ProfilePen({0, 4}).Line(3, 0).Line(9, 0).Line(9, 8).Line(3, 8).Line(0, 5).Get()};     // two pointed bores
    for (int i = 0; i < GetCaseCount(60); ++i)
        profiles.push_back(MakeRandomHolderProfile(random));
    for (const auto& profile : profiles)
        for (const kxPrimitiveVector& primitives : {Convert(profile, 0.0, false), ConvertChords(profile)})
        {
            // Wide arcs are let through here because of the arc of 250 degrees in the list. Both
            // bounds of the offset are 0, so the primitives may neither leave out nor add more
            // than 0.003.
            const Section section(profile);
            const auto contains = [&](const Section::Point& point) { return Contains(primitives, point); };
            ASSERT_TRUE(section.IsOffset(contains, 0.0, 0.0, 0.003, random, 150)) << section.Describe();
        }
}

/// As one that has shrunk to just nothing.
TEST(kxContour2PrimitiveConversion, FinWithoutWidthDoesntCloseTheBore)
{
    for (const double inner : {4.0 - 1e-12, 4.0, 4.0 + 1e-12})
    {
        // A ring with a bore of radius 3 carries a fin at radius 4 from height 10 to 12. The last
        // two values of inner make its width zero or turn it inside out by 1e-12. Were its outer
        // wall kept without the inner one, a full disc of radius 4 would cover the point at radius
        // 1 and height 11.
        const kxPrimitiveVector ring = Convert(ProfilePen({3, 0})
                                                   .Line(5, 0)
                                                   .Line(5, 10)
                                                   .Line(4, 10)
                                                   .Line(4, 12)
                                                   .Line(inner, 12)
                                                   .Line(inner, 10)
                                                   .Line(3, 10)
                                                   .Line(3, 0)
                                                   .Get());
        EXPECT_FALSE(Contains(ring, {1.0, 11.0})) << inner - 4.0;
        EXPECT_TRUE(Contains(ring, {3.5, 5.0})) << inner - 4.0;
    }
}

TEST(kxContour2PrimitiveConversion, RefusesWhatItCantFollow)
{
    EXPECT_MESSAGE(Convert(ProfilePen({4, 0}).Arc(4, 6, 200).Get()),
                   L"Sweep angle more than 180 degrees is not supported in conversion");
    // Concave arcs do convert with the fine tolerance, as the first profile of the filling test
    // shows, but a tolerance of 0 leaves no room for it.
    EXPECT_MESSAGE(Convert(ProfilePen({4, 0}).Arc(4, 6, -90).Get(), 0.0, true, {metric, 0.0}),
                   L"Contour to primitive conversion failed, but could not find point of failure");
    // A point is a geometry too, so it compiles, but it has no outline to follow.
    EXPECT_MESSAGE(Convert(cadcam::kx2dPoint<double>()), L"Not implemented");
}
