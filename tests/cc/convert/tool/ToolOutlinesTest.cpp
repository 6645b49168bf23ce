/*
 * Compares converted tools with the outlines their drawings give, for each tool type in a typed
 * suite. A random tool is drawn as a section and also converted to primitives, and points are then
 * tested against both. The section supplies signed distances, negative inside, so one check covers
 * unchanged, grown and shrunk tools. Seams between primitives get points of their own, because
 * random points would hardly ever hit them.
 */
#include "cadcam/approximations/kxToolProfileContourExtractor.h"
#include "cc/convert/ConvertFixtures.h"
#include "support/ConvertibleTools.h"

using namespace cc;

namespace
{

/// As the drawing of tools has it, which knows nothing of primitives.
Section GetSection(const cadcam::kxTool& tool)
{
    misc::kxAutoPointer<cadcam::kx2dContour<double>> profile;
    cadcam::kxToolProfileContourExtractor(tool).GetContour(profile, {true, true, true, true}, false);
    return Section(*profile);
}

template <class Tool>
class ToolOutlines : public testing::Test
{
protected:
    /// The offset is drawn for each tool; a grown one may reach so many times as far.
    void ExpectOffsets(unsigned seed, double smallest, double largest, double growth)
    {
        Random random(seed);
        for (int i = 0; i < GetCaseCount(8); ++i)
        {
            const Tool tool = MakeConvertibleTool<Tool>(random);
            // The exponent runs from 0 to 1 and favours large values. Between 0.001 and 10, a draw
            // of 0.25 gives 0.001 * 10000^0.5 = 0.1. Negative limits work too, since their ratio
            // is positive. Zero is handled apart because the ratio would be 0 / 0.
            const double offset =
                smallest == 0.0 ? 0.0 : smallest * std::pow(largest / smallest, std::sqrt(random.Number(0.0, 1.0)));
            const Section section = GetSection(tool);
            // Where the floor of a bore shrinks away, the arbor is stretched up into the bore, or the shank of a hollow
            // cutter down.
            const auto& holder = CastToRevolvedSolidDefinition(*tool.GetHolder().GetSolidDefinition()).GetProfile();
            // The profile ends lower than its highest point when the holder has a bore from above.
            const bool hasBore = holder.GetEndPoint().y < holder.GetBoundingBox().max.y ||
                                 std::is_same_v<Tool, cadcam::kxGenericRevolvedTool>;
            // How far outside the section the tool may still reach: a multiple of the offset when
            // it grows, the depth of the offset when a shrunk tool has a bore to fill, and
            // otherwise nothing.
            const double excess = offset > 0.0 ? growth * offset : hasBore ? -offset : 0.0;
            const kxCollTool primitives(tool, MakeSettings(offset));
            const auto contains = [&](const Section::Point& point) { return Contains(primitives, point); };
            // A failed ASSERT leaves just this helper, so the message has to carry the round and
            // the section.
            ASSERT_TRUE(section.IsOffset(contains, offset, excess, 0.003, random, 400)) << i << section.Describe();
            ExpectSoundSeams(primitives, section, offset, excess);
        }
    }

    /// A level plate is free where it lies in the very plane of a face, at rest or sliding along it. And a seam that is
    /// closed may not stick out, however thin.
    static void ExpectSoundSeams(const kxCollTool& tool, const Section& section, double offset, double excess)
    {
        constexpr double slack = 0.003;
        kxCollTool sliding = tool;
        // A tiny sideways motion takes the check for moving tools, which has to agree with the one
        // at rest.
        sliding.SetMotion(kxFrameMove({}, {0.0, 1e-3, 0.0}, {0.0, 0.0, 1.0}));
        for (const Section::Point& onFace : GetPointsOnFaces(tool))
            for (const double step : {-5e-7, 0.0, 5e-7})
            {
                const Section::Point point(onFace.x, onFace.y + step);
                const double distance = section.GetDistance(point);
                // A grown tool has to be solid up to its offset, a shrunk one only from twice the
                // depth on: an offset of 1 gives a limit of 0.997, one of -1 gives -2.003.
                if (distance < std::min(offset, 2.0 * offset) - slack)
                {
                    ASSERT_TRUE(Contains(tool, point) && Contains(sliding, point))
                        << point.x << ", " << point.y << " by " << offset << section.Describe();
                }
                ASSERT_FALSE(distance > excess + slack && Contains(tool, point))
                    << point.x << ", " << point.y << " by " << offset << section.Describe();
            }
    }

    static std::vector<Section::Point> GetPointsOnFaces(const kxCollTool& tool)
    {
        std::vector<Section::Point> points;
        for (const kxCollToolPart* part : tool.GetParts())
            for (const kxPrimitiveVector& vector : part->vectors)
                for (const auto& primitive : vector)
                    for (const double height : {primitive->GetBottomHeight(), primitive->GetTopHeight()})
                        for (const double share : {0.5, 0.8, 0.98})
                            points.emplace_back(
                                share * std::max(primitive->GetBottomRadius(), primitive->GetTopRadius()), height);
        return points;
    }
};

} // namespace

TYPED_TEST_SUITE(ToolOutlines, ConvertibleTools);

TYPED_TEST(ToolOutlines, PrimitivesAreTheTool)
{
    // With no offset the excess is zero as well, so the primitives have to match the section from
    // both sides.
    this->ExpectOffsets(1, 0.0, 0.0, 0.0);
}

TYPED_TEST(ToolOutlines, GrownToolHoldsAllWithinTheDistance)
{
    this->ExpectOffsets(2, 0.001, 10.0, 2.5);
}

TYPED_TEST(ToolOutlines, ShrunkToolHasNoSlitAndStaysWithinTheTool)
{
    // The growth isn't used for negative offsets, so zero is merely a filler.
    this->ExpectOffsets(3, -0.001, -3.0, 0.0);
}

TYPED_TEST(ToolOutlines, RoughAndThreeAxisOffsetsHoldAllWithinTheDistance)
{
    // As the permitted excess this sets no outer bound, so coarse copies may be as large as they
    // like. As a clipping range it cuts nothing off.
    constexpr double anywhere = 1e300;
    Random random(4);
    for (int i = 0; i < GetCaseCount(8); ++i)
    {
        const TypeParam tool = MakeConvertibleTool<TypeParam>(random);
        const Section section = GetSection(tool);
        // Offsets from 0.01 to about 5, spread evenly over the powers of ten.
        const double offset = std::pow(10.0, random.Number(-2.0, 0.7));
        const bool threeAxis = i % 2 == 0;
        const kxCollTool grown(tool, MakeSettings(offset), threeAxis, !threeAxis, 0.0, 0.0, -anywhere, anywhere, {},
                               false);
        const auto contains = [&](const Section::Point& point) { return Contains(grown, point); };
        EXPECT_TRUE(section.IsOffset(contains, offset, anywhere, 0.003, random, 400))
            << i << (threeAxis ? " three axes " : " rough ") << section.Describe();
    }
}

TYPED_TEST(ToolOutlines, HoldsItselfPushedOutwardsAndDownwards)
{
    Random random(5);
    for (int i = 0; i < GetCaseCount(8); ++i)
    {
        const TypeParam tool = MakeConvertibleTool<TypeParam>(random);
        const Section section = GetSection(tool);
        const double common = random.Integer(0, 1) * random.Number(0.0, 1.0);
        // Odd rounds enlarge the radial offset and even rounds the axial one, so the common part
        // is the smaller of the two. With 0.4 in common and 2 more in an odd round, the radial
        // offset is 2.4 and the axial one 0.4.
        const double radial = common + (i % 2) * random.Number(0.0, 3.0);
        const double axial = common + (1 - i % 2) * random.Number(0.0, 3.0);
        if constexpr (std::is_same_v<TypeParam, cadcam::kxBarrelMill>)
        {
            // The two offsets differ, which a barrel mill refuses, so there is nothing further to
            // test for it.
            EXPECT_MESSAGE(kxCollTool(tool, MakeSettings({radial, radial, axial})), L"Not supported now");
            continue;
        }
        const kxCollTool grown(tool, MakeSettings({radial, radial, axial}));
        // An arbor may reach down below its seat, and from its lowest point on solids may be met.
        const double arborBottom = tool.GetToolHeight() + std::min(0.0, tool.GetArbor().GetBoundingBoxIn(metric).min.z);
        for (int k = 0; k < 800; ++k)
        {
            const Section::Point point = section.Sample(random, 0.5);
            // Parts that are made from solids grow by their radial offset all round.
            const bool isOfSolid = std::is_same_v<TypeParam, cadcam::kxGenericRevolvedTool> || point.y > arborBottom;
            // For a solid the radial offset counts downwards too. It is at least the common part,
            // so that much may be demanded whichever offset is larger.
            const Section::Point push =
                random.Flip() ? Section::Point(radial, 0.0) : Section::Point(0.0, isOfSolid ? -common : -axial);
            // About half of the draws are capped at 1 and so test the full push, where an error
            // shows first.
            const Section::Point pushed = point + std::min(random.Number(0.0, 2.0), 1.0) * push;
            ASSERT_TRUE(section.GetDistance(point) > -0.003 || Contains(grown, pushed))
                << i << ": " << point.x << ", " << point.y << " by " << push.x << ", " << push.y << section.Describe();
        }
    }
}
