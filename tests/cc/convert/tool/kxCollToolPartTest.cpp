/*
 * Checks how parts of a tool are summed and how an amount is taken off their offsets. Summing
 * merges into one vector while both parts are active, and otherwise keeps the vectors apart.
 */
#include "cc/convert/ConvertFixtures.h"

using namespace cc;

TEST(kxCollToolPart, SumJoinsWhatIsActive)
{
    const kxPrimitiveVector kinds = MakeAllKinds();
    kxCollToolPart one = MakePart(Single(kinds[0]));
    kxCollToolPart two = MakePart(Single(kinds[1]));
    two.Append(Single(kinds[2]));

    const kxCollToolPart sum = GetActiveVectorsSum(one, two);
    ASSERT_EQ(sum.vectors.size(), 1u);
    EXPECT_EQ(sum.vectors[0].GetSize(), 3u);
    // Several vectors are allowed in the second part but not in the first, so the order of the
    // arguments matters.
    EXPECT_MESSAGE(GetActiveVectorsSum(two, one), L"GetActiveVectorsSum not implemented for multiple cutting parts");
    EXPECT_MESSAGE(GetActiveVectorsSum(one, {{metric, 0.5}, true}),
                   L"The two primitive vectors to be added have different tolerances");

    one.active = false;
    // One inactive part makes the sum inactive, yet the two vectors of the other part are still
    // handed over.
    EXPECT_FALSE(GetActiveVectorsSum(one, two).active);
    EXPECT_EQ(GetActiveVectorsSum(one, two).vectors.size(), 2u);
    EXPECT_EQ(&GetTopmostVector(two.vectors), &two.vectors[1]);
}

TEST(kxCollToolSettings, InactivePartsLoseOffsetToo)
{
    const auto part = [](double offset, bool active)
    { return kxCollToolPartSettings(fineTolerance, offset, offset, offset, active); };
    // The second, third and fourth arguments are read back below as arbor, non-cutting and cutting
    // part. The arbor is inactive and still drops from 2 to 1.5.
    kxCollToolSettings settings(part(1, true), part(2, false), part(3, true), part(4, true), part(5, true), 0.0, true);
    settings.SubtractFromOffsets(0.5);
    EXPECT_EQ(settings.parts[cadcam::ARBOR_PART].offsets.lowerRadial, 1.5);
    EXPECT_EQ(settings.parts[cadcam::NON_CUTTING_PART].offsets.upperRadial, 2.5);
    EXPECT_EQ(settings.parts[cadcam::CUTTING_PART].offsets.axial, 3.5);
}
