/*
 * Feeds tool constructors with values on either side of their limits and compares the error codes
 * that come back. GetCodes turns a thrown exception into a list, Try fills in the dimensions that
 * a case doesn't care about, and ExpectCases compares the lists in pairs of found and expected. In
 * a list of two or more, the first code belongs to the exception itself and the rest to its
 * causes, so their order is part of the check. The last test goes through the fields of each typed
 * revolved class instead of a table.
 */
#include "support/Exceptions.h"
#include "support/Tools.h"

using namespace cadcam;
using measures::Units;

namespace
{

using enum CornerRadiusType;
using Codes = std::vector<std::uint32_t>;
using Shoulder = kxTypedRevolvedTool::Shoulder;
constexpr Units metric = Units::METRIC;
constexpr double notANumber = std::numeric_limits<double>::quiet_NaN();

// Shared by the cases below, so that a refusal comes from the value under test and not from the
// holder or the arbor.
const kxTool::Holder holder = CreateStandardHolder();
const kxTool::Arbor arbor = CreateArborFromCylinder(8, 10, metric);

/// The code and those of its causes; none for a valid tool.
template <class Build>
Codes GetCodes(Build build)
{
    try
    {
        build();
        return {};
    }
    catch (const misc::kxException& error)
    {
        // The exception's own code goes first and the codes of its message bits follow in their
        // order. An exception of another type isn't caught here and fails the test.
        Codes codes{error.GetErrorCode()};
        for (const auto& [code, message] : error.GetMessageBits())
            codes.push_back(code);
        return codes;
    }
}

// The parameters can't deduce Tool, so callers name the class and pass the parameters as a braced
// list. The flute length comes before the shoulder length here, while the constructor below takes
// them the other way round.
template <class Tool>
Codes Try(const typename Tool::Parameters& parameters, double diameter = 10, double flutes = 20, double shoulder = 25)
{
    return GetCodes(
        [&]
        {
            // The shoulder begins 1e-13 above the flutes, so the valid cases also show that such a
            // tiny offset is tolerated. For a NaN flute length it begins at 1, so the NaN isn't
            // carried into the shoulder as well.
            Tool({diameter, holder, shoulder, flutes, arbor,
                  Shoulder(9, std::isnan(flutes) ? 1 : flutes + 1e-13, metric), metric},
                 parameters);
        });
}

using Case = std::pair<Codes, Codes>;

void ExpectCases(std::initializer_list<Case> cases)
{
    // The cases of one table share a source line, so a number, counted from zero, tells which one
    // failed.
    int number = 0;
    for (const auto& [found, expected] : cases)
    {
        EXPECT_EQ(found, expected) << "case " << number;
        ++number;
    }
}

} // namespace

TEST(ToolChecks, TheBaseRefusesFirstAndUnwrapped)
{
    // Uses the constructor that takes no shoulder and no parameter struct, and its failures come
    // out without the code of a surrounding step.
    const auto mill = [](double diameter, double shoulder, double flutes, const kxTool::Holder& part = holder)
    { return GetCodes([&] { kxEndMill(diameter, part, shoulder, flutes, arbor, metric); }); };
    // Two edges of this outline cross at (8.25, 5.5), which makes the holder itself unfit.
    const kxTool::Holder crossing =
        CreateHolderFromPoints({{0, 0}, {9, 0}, {9, 5}, {3, 9}, {3, 2}, {12, 8}, {12, 20}, {0, 20}}, metric);

    // With two faults at once, the holder is reported before the diameter: the first case has
    // both, the second only the diameter. A shoulder length that falls short of the flutes by 5
    // gives another code than one that falls short by 5e-7, and equal lengths pass. The last case
    // passes a zero diameter through the dimensions struct, which wraps the refusal in 2158 and
    // gives 2105 instead of 2185.
    ExpectCases({{mill(-1, 40, 20, crossing), {2106, 2318, 2324}},
                 {mill(-1, 40, 20), {2105}},
                 {mill(notANumber, 40, 20), {2105}},
                 {mill(10, 25, 30), {2103}},
                 {mill(10, 25, notANumber), {2103}},
                 {mill(10, notANumber, 20), {2107}},
                 {mill(0, 40, 20), {2185}},
                 {mill(10, 19.9999995, 20), {2187}},
                 {mill(10, 20, 20), {}},
                 {Try<kxEndMill>({}, 0), {2158, 2105}}});
}

TEST(ToolChecks, Mills)
{
    // Try uses a diameter of 10 unless told otherwise, so a corner radius of 5 is the most a bull
    // mill can take. The limits have some slack: -1e-7 still passes, whereas -2e-6 and 5 + 6e-7
    // don't. The slot mill with radius 3 fails at a flute length of 4, where two such radii would
    // need 6. The last two cases call the longer constructors directly; there the code comes
    // alone, without the class's own code in front.
    ExpectCases({{Try<kxBullMill>({5}), {}},
                 {Try<kxBullMill>({-1e-7}), {}},
                 {Try<kxBullMill>({5 + 6e-7}), {2116, 2117}},
                 {Try<kxBullMill>({-2e-6}), {2116, 2163}},
                 {Try<kxChamferMill>({0, 45, 20, Full}), {}},
                 {Try<kxChamferMill>({0, 45, 20, None}, 0), {}},
                 {Try<kxChamferMill>({1, 45, 20, Given}, 0), {2121, 2251}},
                 {Try<kxChamferMill>({0, 45, 20, CornerRadiusType(3)}), {2121, 2109}},
                 {Try<kxChamferMill>({0, 89.01, 20, None}), {2121, 2122}},
                 {Try<kxChamferMill>({0, 45, 0, None}), {2121, 2147}},
                 {Try<kxChamferMill>({0, 45, 9, None}), {2121, 2155}},
                 {Try<kxChamferMill>({0, 5, 20, None}), {2121, 2123}},
                 {Try<kxChamferMill>({13, 45, 20, Given}), {2121, 2152}},
                 {Try<kxDoveMill>({0, 89.01, None}, 20, 6), {2127, 2141}},
                 {Try<kxDoveMill>({0, 0.09, None}, 20, 6), {2127, 2122}},
                 {Try<kxDoveMill>({0, 45, None}, 20, 10), {2127, 2164}},
                 {Try<kxDoveMill>({4, 45, Given}, 20, 6), {2127, 2141}},
                 {Try<kxFaceMill>({0, 12, 90, None}), {}},
                 {Try<kxFaceMill>({0, 12, 90.1, None}), {2133, 2122}},
                 {Try<kxFaceMill>({3, 12, 45, Given}), {2133, 2123}},
                 {Try<kxLolMill>({0}), {2316, 2155}},
                 {Try<kxLolMill>({10 + 2e-6}), {2316, 2191}},
                 {Try<kxLolMill>({9.5}), {2316, 2240}},
                 {Try<kxLolMill>({6}, 10, 4), {2316, 2241}},
                 {Try<kxLolMill>({9}, 10, 4), {}},
                 {Try<kxRadMill>({-1}), {}},
                 {Try<kxSlotMill>({0, Full}, 10, 4), {}},
                 {Try<kxSlotMill>({3, Given}, 10, 4), {2124, 2125}},
                 {Try<kxSlotMill>({0, Full}), {2124, 2336}},
                 {Try<kxTaperMill>({6, 8, Given}), {2126, 2117}},
                 {Try<kxTaperMill>({0, 0.09, None}), {2126, 2122}},
                 {GetCodes([] { kxTaperMill(6, holder, 30, 20, arbor, 0, 8, CornerRadiusType(3), metric); }), {2109}},
                 {GetCodes([] { kxLolMill(10, holder, 30, 20, kxTool::Arbor(metric), metric); }), {2138}}});
}

TEST(ToolChecks, Drills)
{
    // The limits follow from the geometry at diameter 10. A 90 degree countersink is 5 high, so a
    // shoulder length of 5 passes and 4.99 doesn't. A boring bar at 10 degrees needs 5 / tan(10°)
    // = 28.36, so a flute length of 28.3 passes and 30 doesn't. With a radius of 10, an arc that
    // spans 5 sideways rises 10 - √75 = 1.34, which lies between the refused 1.3 and the accepted
    // 1.4.
    ExpectCases({{Try<kxDrill>({180}), {}},
                 {Try<kxDrill>({1e-13}), {2115, 2228}},
                 {Try<kxDrill>({10}), {2115, 2112}},
                 {Try<kxCSink>({0, None, 90}, 10, 4, 5), {}},
                 {Try<kxCSink>({0, None, 90}, 10, 4, 4.99), {2132, 2112}},
                 {Try<kxCSink>({6, Given, 90}), {2132, 2117}},
                 {Try<kxSpotDrill>({0.5}), {2118, 2113}},
                 {Try<kxTapLH>({0, None, 181, 0}), {2119, 2113}},
                 {Try<kxTapRH>({0, None, 181, 0}), {2120, 2113}},
                 {Try<kxCtrDrill>({118, 60, 10, 3}), {}},
                 {Try<kxCtrDrill>({118, 60, 10 + 2e-12, 3}), {2111, 2279}},
                 {Try<kxCtrDrill>({118, 0.5, 4, 3}), {2111, 2114}},
                 {Try<kxBoreBar>({0, 10, None}, 10, 28.3, 40), {}},
                 {Try<kxBoreBar>({0, 10, None}, 10, 30, 40), {2024}},
                 {Try<kxBoreBar>({10, 10, Given}, 10, 1.4, 40), {}},
                 {Try<kxBoreBar>({10, 10, Given}, 10, 1.3, 40), {2024}},
                 {Try<kxReamer>({5}), {}}});

    kxReamer reamer;
    reamer.SetChamferDistance(1);
    // A refused value must leave the previous one in place, which the next line confirms.
    EXPECT_MESSAGE(reamer.SetChamferDistance(1.01), L"Invalid chamfer distance");
    EXPECT_EQ(reamer.GetChamferDistance(), 1);
}

TEST(ToolChecks, Barrels)
{
    // Starts from the default parameters, which the case with the full corner radius shows to fit
    // the dimensions of Try, and changes a single one of them.
    const auto advanced = [](auto change)
    {
        kxBarrelAdvancedMill::Parameters parameters = kxBarrelAdvancedMill().GetParameters();
        change(parameters);
        return Try<kxBarrelAdvancedMill>(parameters);
    };
    // The plain barrel cases start from a valid set and change one number each, for instance a
    // first parameter of 21 at diameter 20. The position and height values of the advanced mill
    // are refused without 2167 in front, while its corner radius comes wrapped in it. Two of the
    // cases use a definition with no tool around it, so the setter itself must throw.
    ExpectCases(
        {{Try<kxBarrelMill>({10, 0.1, 12}, 20, 18), {}},
         {Try<kxBarrelMill>({0, 0.1, 12}, 20, 18), {2167, 2309}},
         {Try<kxBarrelMill>({21, 0.1, 12}, 20, 18), {2167, 2312}},
         {Try<kxBarrelMill>({10, 0.1, 12}, 20, 9), {2167, 2313}},
         {Try<kxBarrelMill>({10, 13, 12}, 20, 18), {2167, 2314}},
         {Try<kxBarrelMill>({10, 9, 12}, 20, 18), {2167, 2315}},
         {advanced([](auto& barrel) { barrel.radialPosition.SetValue(-12); }), {2282}},
         {advanced([](auto& barrel) { barrel.axialPosition.SetValue(13); }), {2284}},
         {advanced([](auto& barrel) { barrel.fluteHeight.SetValue(21); }), {2287}},
         {advanced([](auto& barrel) { barrel.cornerRadius = 10; }), {2167, 2293}},
         {advanced([](auto& barrel) { barrel.cornerRadiusType = Full; }), {}},
         {GetCodes([] { kxBarrelAdvancedMill::FluteHeightDefinition().SetValue(0); }), {2290}},
         {GetCodes([] { kxBarrelAdvancedMill::RadialPositionDefinition().SetType(BarrelRadialPositionType(2)); }),
          {2283}},
         {Try<kxBarrelLensMill>({5, 10}), {3430, 3431}},
         {Try<kxBarrelLensMill>({1, 4}), {3430, 3432}},
         {Try<kxBarrelTangentMill>({5, 1}), {2298}},
         {Try<kxBarrelTangentMill>({12, 6}), {2297}},
         {Try<kxBarrelTangentMill>({12, 0}), {2296}},
         {Try<kxBarrelTaperMill>({89, 2, 300, 3}), {3435}},
         {Try<kxBarrelTaperMill>({20, 2, 300, 0}), {3433}},
         {Try<kxBarrelTaperMill>({20, 2, 300, 6}), {2298}},
         {Try<kxConvexTipMill>({1, 10, -1}), {2421, 2235}},
         {Try<kxConvexTipMill>({1, 10, 4}), {2421, 2234}},
         {Try<kxConvexTipMill>({1, 3, 1}), {2421, 2422}}});
}

TEST(ToolChecks, SawsAndDiamonds)
{
    const auto saw = [](kxChainSawParameters blade, double thickness = 5)
    { return GetCodes([&] { kxChainSawTool(holder, blade, thickness, metric); }); };
    // Cases name just the members they change; the others keep their defaults, which the case with
    // empty braces shows to be valid.
    const auto diamond = [](kxOpticDiamondParameters parameters)
    { return GetCodes([&] { kxOpticDiamondTool(holder, arbor, parameters, metric); }); };
    // A blade thickness of zero is the one saw fault here that arrives with a cause. The diamond
    // cases probe one member at a time, so each code can be traced to a single value; of the two
    // options, a 1 is accepted in the first and refused in the second.
    ExpectCases({{saw({20, 0, 1, 100, 200, 300, 80}), {}},
                 {saw({20, 0, 0, 100, 200, 300, 80}), {2306}},
                 {saw({0, 0, 1, 100, 500, 300, 80}), {2163}},
                 {saw({20, 0, 1, notANumber, 500, 300, 80}), {2303}},
                 {saw({20, 0, 1, 100, 500, 300, 80}, 0), {2300, 2302}},
                 {diamond({}), {}},
                 {diamond({.option1 = 1}), {}},
                 {diamond({.radius = notANumber}), {3400}},
                 {diamond({.includedAngle = 90}), {3401}},
                 {diamond({.rakeAngle = -90}), {3402}},
                 {diamond({.clearanceAngle = -0.001}), {3403}},
                 {diamond({.thickness = 0}), {3404}},
                 {diamond({.width = 0.5}), {3407}},
                 {diamond({.length = 0.5}), {3408}},
                 {diamond({.thickness = 2}), {3409}},
                 {diamond({.option2 = 1}), {3410}}});
}

TEST(ToolChecks, NoParameterOfARevolvedToolMayBeNaN)
{
    Random random(1);
    ForEachTypedRevolvedClass(
        [&]<class Tool>(std::type_identity<Tool>)
        {
            using Parameters = typename Tool::Parameters;
            const Tool tool = MakeRandomTool<Tool>(random);
            field::ForEach<Parameters>(
                [&](const auto& each)
                {
                    Parameters parameters = tool.GetParameters();
                    // The pointer to member is applied to an lvalue, so the type of a double field
                    // shows up as double& here. Fields of other types, such as the enumerations,
                    // can't hold a NaN and are skipped.
                    if constexpr (std::is_same_v<decltype(parameters.*each.member), double&>)
                    {
                        // What a tool derives from its other values, it doesn't read.
                        parameters.*each.member = notANumber;
                        // No codes means that the constructor accepted the NaN. The comparison
                        // inside then has to succeed as well, which proves that the value was
                        // replaced or not used, because a NaN that was kept wouldn't compare
                        // equal.
                        const bool isIgnored =
                            GetCodes([&] { EXPECT_TRUE(Tool(tool.GetDimensions(), parameters) == tool); }).empty();
                        // Accepting a NaN is allowed for a field that isn't stored, or in a class
                        // with a corner radius type, where the radius may follow from the type.
                        EXPECT_TRUE(!isIgnored || !each.isStored || requires { parameters.cornerRadiusType; })
                            << int(Tool::type);
                    }
                });
        });
}
