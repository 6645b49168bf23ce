/*
 * Checks how the profiles of whole tools are put together and taken apart: parts stacked into one
 * revolved approximation, the contour of chosen parts extracted, and a contour cut into bands at
 * given heights. Expected heights and volumes follow from the sizes that the tools are built with.
 */
#include "cadcam/approximations/SplitContourAtHeights.h"
#include "cadcam/approximations/kxGenericRevolvedApproximation.h"
#include "cadcam/approximations/kxToolProfileContourExtractor.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/toolparts/DefaultToolParts.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/tools/AllTools.h"
#include "support/Exceptions.h"
#include "support/SolidMeshes.h"

using namespace cadcam;

namespace
{

using Box = kx2dBoundingBox<double>;
using PolyLine = kx2dPolyLine<double>;
constexpr auto metric = measures::Units::METRIC;

template <ToolPartFlag flag>
kxToolShaft::PartPointer MakePart(const PolyLine::Points& profile)
{
    return kxToolShaft::PartPointer(
        new kxToolPartKind<double, flag>(kxRevolvedSolidDefinition<double>(PolyLine(profile), metric)));
}

misc::kxAutoPointer<kx2dContour<double>> Extract(const kxTool& tool, std::int32_t partMask, bool perPart = false)
{
    // Starts out non-null, so a null result comes from the extractor and means that the tool has
    // no profile to give.
    misc::kxAutoPointer<kx2dContour<double>> contour(new kx2dContour<double>);
    kxToolProfileContourExtractor(tool).GetContour(contour, SelectToolParts(partMask), perPart);
    return contour;
}

TEST(GenericRevolvedApproximation, StacksPartsOfBothKindsInAnyOrder)
{
    // Stacked from the bottom, the shaft parts take 10 + 4 + 2 = 16, the arbor reaches 21 and the
    // holder, 1 inch high, 46.4.
    const kxGenericRevolvedTool tool(CreateHolderFromCylinder(1, 1, measures::Units::INCH),
                                     CreateArborFromCylinder(8, 5, metric),
                                     {MakePart<CUTTING_PART>({{0, 0}, {3, 0}, {3, 10}, {0, 10}}),
                                      MakePart<NON_CUTTING_PART>({{0, 0}, {1, 0}, {1, 4}, {0, 4}}),
                                      MakePart<CUTTING_PART>({{0, 0}, {5, 0}, {5, 2}, {0, 2}})},
                                     metric);
    const kxGenericRevolvedApproximation<double> approximation(&tool, 0.01, 0);
    const auto getVolume = [&](std::int32_t parts)
    {
        PolyLine profile;
        // Divided by pi, a cylinder's volume is its squared radius times its height: 9 * 10 = 90
        // and 25 * 2 = 50 for the cutting parts, 16 * 5 = 80 for the arbor of diameter 8.
        return GetRevolvedVolume(approximation.GetProfilePolyline(profile, SelectToolParts(parts), 0.01)) /
               std::numbers::pi;
    };
    EXPECT_NEAR(getVolume(CUTTING_PART), 90 + 50, 1e-6);
    EXPECT_NEAR(getVolume(NON_CUTTING_PART), 4, 1e-6);
    EXPECT_NEAR(getVolume(CUTTING_PART | NON_CUTTING_PART | ARBOR_PART), 90 + 4 + 50 + 80, 1e-3);
    EXPECT_EQ(approximation.GetHolderContour().GetBoundingBox(), Box({0, 21}, {12.7, 46.4}));
}

TEST(GenericRevolvedApproximation, NamesThePartThatCannotBeJoined)
{
    const kxGenericRevolvedTool tool(
        kxTool::Holder{metric}, kxTool::Arbor{metric},
        {MakePart<CUTTING_PART>({{0, 0}, {3, 0}, {3, 10}, {0, 10}}),
         // Its rim hangs by less than any offset that is tried.
         MakePart<CUTTING_PART>({{0, 0}, {20, 0}, {20, 5}, {15, 5}, {15, 1e-4}, {5, 1e-4}, {5, 5}, {0, 5}})},
        metric);
    // The message counts parts from 1, so it means the second one, whose web is only 1e-4 thick.
    EXPECT_MESSAGE(kxGenericRevolvedApproximation<double>(&tool, 0.01, 1),
                   L"Could not connect passed contours (Shaft: CuttingPart: 2)");
}

TEST(ToolProfileContourExtractor, GivesPartsInTheirPlaceOrOnTheirOwnBase)
{
    const kxEndMill mill(10, CreateHolderFromCylinder(20, 5, metric), 30, 20, CreateArborFromCylinder(8, 7, metric),
                         metric);
    // The mill is 30 long and the arbor 7, so the holder stands at 37; given per part, it starts
    // at 0.
    EXPECT_EQ(Extract(mill, HOLDER_PART)->GetBoundingBox(), Box({0, 37}, {10, 42}));
    EXPECT_EQ(Extract(mill, HOLDER_PART, true)->GetBoundingBox(), Box({0, 0}, {10, 5}));
    EXPECT_EQ(Extract(mill, NON_CUTTING_PART, true)->GetBoundingBox(), Box({0, 0}, {5, 10}));
    // Selecting no parts gives an empty contour, not a null one.
    EXPECT_TRUE(Extract(mill, 0)->GetElements().empty());
}

TEST(ToolProfileContourExtractor, KnowsWhichToolsHaveAProfile)
{
    EXPECT_EQ(Extract(kxWireTool(2, 50, metric, false), CUTTING_PART)->GetBoundingBox(), Box({0, 0}, {1, 50}));
    EXPECT_FALSE(Extract(kxWireTool(2, 50, metric, true), CUTTING_PART));
    EXPECT_FALSE(Extract(kxChainSawTool(), CUTTING_PART));
    EXPECT_MESSAGE(Extract(kxOpticDiamondTool(), CUTTING_PART), L"kxToolProfileContourExtractor: not implemented yet");
}

TEST(SplitContourAtHeights, GivesEveryBandItsPiece)
{
    kx2dContour<float> bands[4];
    // Cut at 2, 6 and 20. The second band has the wall from 2 to 5 and the slope up to 6, 3 +
    // sqrt(2) long; the third has the slope from 6 to 10, 4 * sqrt(2) long; nothing lies above 20.
    SplitContourAtHeights(PolyLineToContour(kx2dPolyLine<float>({{10, 0}, {10, 5}, {15, 10}})), 2, 6, 20, bands[0],
                          bands[1], bands[2], bands[3]);
    EXPECT_EQ(GetBoundingBoxSize(bands[0].GetBoundingBox()), kxTPoint2d<float>(0, 2));
    EXPECT_NEAR(bands[1].GetLength(), 3 + std::sqrt(2), 1e-5);
    EXPECT_NEAR(bands[2].GetLength(), 4 * std::sqrt(2), 1e-5);
    EXPECT_TRUE(bands[3].GetElements().empty());
}

} // namespace
