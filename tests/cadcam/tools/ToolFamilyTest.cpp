/*
 * Checks what holds for the tool classes as a family: cloning, comparing, converting units,
 * visiting and casting. ForEachToolClass runs a generic lambda once per class, so a test can use
 * the static type, while MakeDefaultTools and MakeRandomTools supply objects that are handled
 * through the base class. Cloner, comparator and type query all rely on double dispatch, and a
 * class that they don't know must end in an exception. Several tests change one value at a time
 * and expect the comparator to notice it.
 */
#include "cadcam/tools/visitors/VisitTool.h"
#include "cadcam/tools/visitors/kxToolCaster.h"
#include "cadcam/tools/visitors/kxToolCloner.h"
#include "cadcam/tools/visitors/kxToolComparator.h"
#include "cadcam/tools/visitors/kxToolTypeQuery.h"
#include "support/Exceptions.h"
#include "support/Tools.h"

#include <map>
#include <typeindex>

using namespace cadcam;
using measures::Units;

namespace
{

// The cloner keeps a reference to the local pointer and fills it during the visit, so the pointer
// must exist before the cloner and be returned only after AcceptVisitor.
misc::kxAutoPointer<kxTool> Clone(const kxTool& tool)
{
    misc::kxAutoPointer<kxTool> clone;
    kxToolCloner cloner(clone);
    tool.AcceptVisitor(cloner);
    return clone;
}

bool AreEqual(const kxTool& first, const kxTool& second)
{
    return kxToolComparator(first, second).AreEqual();
}

/// What a host might derive.
struct ForeignTool : kxExtrudedTool
{
    ForeignTool() : kxExtrudedTool(Units::METRIC) {}
    Box& GetBoundingBox(Box& box, std::int32_t) const override { return box; }
};

/// By the names of the getters, which say what is a length and what isn't.
template <class Tool>
std::map<std::string, double> GetSizes(const Tool& tool, double unit)
{
    std::map<std::string, double> sizes;
// A getter that the class lacks is dropped at compile time, which works because tool depends on
// the template parameter. Lengths are multiplied by unit, so passing 25.4 for a tool in inches
// gives millimetres again; entries with a factor of 1 have to survive a conversion unchanged.
#define KX_READ(Name, factor)                                                                                          \
    if constexpr (requires { tool.Get##Name(); })                                                                      \
        sizes[#Name] = double(tool.Get##Name()) * factor;
    // clang-format off
    KX_READ(Diameter, unit) KX_READ(FluteLength, unit) KX_READ(ShoulderLength, unit) KX_READ(CornerRadius, unit)
    KX_READ(OutsideDiameter, unit) KX_READ(UpperDiameter, unit) KX_READ(PilotDiameter, unit) KX_READ(PilotLength, unit)
    KX_READ(ProfileRadius, unit) KX_READ(ReferenceDiameter, unit) KX_READ(UpperCornerRadius, unit)
    KX_READ(ProfileCenterAxialPosition, unit) KX_READ(ProfileCenterRadialPosition, unit) KX_READ(ConvexTipRadius, unit)
    KX_READ(FlatnessRadius, unit) KX_READ(Length, unit) KX_READ(Width, unit) KX_READ(Thickness, unit)
    KX_READ(Radius, unit) KX_READ(BladeThickness, unit) KX_READ(BladeWidth, unit) KX_READ(BladeLength, unit)
    KX_READ(StraightBladeLength, unit) KX_READ(BladeUpperWidth, unit) KX_READ(InscribedCircleDiameter, unit)
    KX_READ(HoldersHeight, unit) KX_READ(TaperAngle, 1) KX_READ(TipAngle, 1) KX_READ(ShoulderAngle, 1)
    KX_READ(ChamferDistance, 1) KX_READ(IncludedAngle, 1) KX_READ(ClearanceAngle, 1) KX_READ(RakeAngle, 1)
    KX_READ(Angle, 1) KX_READ(CornerRadiusType, 1)
        // clang-format on
        if (HasHolder(tool)) sizes["holder"] = tool.GetHolder().GetHeight() * unit;
    // Only typed revolved tools have a shoulder definition to read.
    if constexpr (std::is_base_of_v<kxTypedRevolvedTool, Tool>)
        sizes["shoulder"] = tool.GetShoulderDefinitionExtender().GetShoulderDiameter() * unit;
    if (tool.GetType() != ToolType::GenericSawing)
        sizes["height"] = tool.GetPartsHeight(ALL_TOOL_PARTS) * unit;
    return sizes;
}

/// Reaches the parameters, which no caller can change one by one.
template <class Tool>
struct Altered : Tool
{
    explicit Altered(const Tool& tool) : Tool(tool) {}
    using Tool::m_parameters;
};

} // namespace

TEST(ToolFamily, AToolEqualsItsCloneAndNoOtherTool)
{
    Random random(1);
    for (int round = 0; round < GetCaseCount(10); ++round)
    {
        // Default and random tools go into one list, so a random tool also has to differ from the
        // default one of its own class.
        std::vector<ToolPointer> tools = MakeDefaultTools();
        for (const ToolPointer& tool : MakeRandomTools(random))
            tools.push_back(tool);
        for (const ToolPointer& tool : tools)
        {
            const ToolPointer clone = Clone(*tool);
            // A clone may equal the one tool it was made from and no other, which tests the
            // comparator for false matches as well as misses. ASSERT stops at the first failure,
            // as each clone is compared with the whole list.
            for (const ToolPointer& other : tools)
                ASSERT_EQ(AreEqual(*clone, *other), other == tool)
                    << int(tool->GetType()) << ' ' << int(other->GetType());
        }
    }
}

TEST(ToolFamily, EveryParameterTellsToolsApart)
{
    ForEachToolClass(
        []<class Tool>(std::type_identity<Tool>)
        {
            using Parameters = typename Tool::Parameters;
            // Flipping raw bytes is only meaningful for trivially copyable parameters, and an
            // empty struct has no bytes of its own to flip.
            if constexpr (std::is_trivially_copyable_v<Parameters> && !std::is_empty_v<Parameters>)
            {
                // Word by word, so that a member that the list of fields forgets is found. Four bytes may be padding.
                const Tool tool;
                for (std::size_t offset = 0; offset < sizeof(Parameters); offset += sizeof(double))
                {
                    Altered<Tool> other(tool);
                    auto* const bytes = reinterpret_cast<unsigned char*>(&other.m_parameters) + offset;
                    // Two bits are flipped because a word may hold a double or smaller members. On
                    // a little-endian machine, byte 0 reaches an integer or enumeration at the
                    // start of the word, and byte 7 reaches one in the second half or the top
                    // exponent bit of a double. A double of 0 thus becomes slightly more than 2,
                    // far outside any tolerance.
                    bytes[0] ^= 1;
                    bytes[7] ^= 0x40;
                    EXPECT_FALSE(AreEqual(tool, other)) << int(Tool::type) << " at " << offset;
                }
            }
        });

    const kxEndMill mill;
    // Rebuilds the default mill from its own holder and arbor, so that the five numbers are the
    // only possible differences.
    const auto isSame = [&](double diameter, double shoulderLength, double flutes, double shoulder, double base)
    {
        return AreEqual(mill, kxEndMill(diameter, mill.GetHolder(), shoulderLength, flutes, mill.GetArbor(),
                                        {shoulder, base, Units::METRIC}, Units::METRIC));
    };
    // The shoulder's diameter and base are compared with a tolerance that lies between 1e-13 and
    // 1e-11. The tool's diameter isn't: the next line expects the same 1e-13 to count as a
    // difference.
    EXPECT_TRUE(isSame(10, 40, 20, 10 + 1e-13, 20 + 1e-13));
    EXPECT_FALSE(isSame(10 + 1e-13, 40, 20, 10, 20));
    EXPECT_FALSE(isSame(10, 41, 20, 10, 20));
    EXPECT_FALSE(isSame(10, 40, 19, 10, 20));
    EXPECT_FALSE(isSame(10, 40, 20, 10 + 1e-11, 20));
    EXPECT_FALSE(isSame(10, 40, 20, 10, 20 + 1e-11));
    EXPECT_FALSE(AreEqual(mill, kxEndMill(10, CreateStandardHolder(), 40, 20,
                                          CreateArborFromCylinder(9, 10, Units::METRIC), Units::METRIC)));

    const auto drill = [&](double angle)
    { return kxDrill(8, mill.GetHolder(), 40, 20, mill.GetArbor(), angle, Units::METRIC); };
    // The tip angle is compared with a tolerance, unlike the diameter above.
    EXPECT_TRUE(AreEqual(drill(118), drill(118 + 1e-13)));
    // The last argument of a wire tool doesn't take part in the comparison, but the units do.
    EXPECT_TRUE(AreEqual(kxWireTool(1, 9, Units::METRIC, true), kxWireTool(1, 9, Units::METRIC, false)));
    EXPECT_FALSE(AreEqual(kxWireTool(1, 9, Units::METRIC, true), kxWireTool(1, 9, Units::INCH, true)));
}

TEST(ToolFamily, ThicknessAndEveryValueOfTheHolderTellTurningToolsApart)
{
    using Data = kxTurningSolidDefinitionData<double>;
    const auto expectDistinct = []<class Tool>(std::type_identity<Tool>, const Data& data)
    {
        // The holder's data and the thickness vary, while the remaining parameters stay at the
        // defaults of the class.
        const auto build = [](const Data& holder, double thickness)
        { return Tool(kxTool::Holder(kxTurningSolidDefinition<double>(holder)), thickness, Tool().GetParameters()); };
        const Tool tool = build(data, 3);
        // The tolerance for the thickness lies between 1e-13 and 1e-9.
        EXPECT_TRUE(AreEqual(tool, build(data, 3 + 1e-13)));
        EXPECT_FALSE(AreEqual(tool, build(data, 3 + 1e-9)));

        // The first two copies are for the hand and the units; each value that isn't zero adds one
        // more copy. The index printed on failure is therefore 0 for the hand, 1 for the units and
        // 2 or more for a dimension.
        std::vector<Data> others(2, data);
        others[0].SetHand(TurningHand::Left);
        others[1].SetUnits(Units::INCH);
        // Pointers to members let one loop change each dimension in turn. Those that are zero for
        // the style at hand are passed over.
        for (double Data::*const value :
             std::initializer_list<double Data::*>{&Data::height, &Data::a, &Data::b, &Data::c, &Data::d, &Data::e,
                                                   &Data::f, &Data::g, &Data::h, &Data::i})
            if (data.*value != 0)
                others.emplace_back(data).*value += 1e-9;
        for (const Data& other : others)
            EXPECT_FALSE(AreEqual(tool, build(other, 3)))
                << int(Tool::type) << ", style " << data.definitionType << ", change " << &other - others.data();
    };
    ForEachToolClass(
        [&]<class Tool>(std::type_identity<Tool> kind)
        {
            // Only classes with an insert type get this test, and of the styles from 0 to 10 only
            // those valid for that insert are built.
            if constexpr (requires { Tool::insertType; })
                for (std::uint32_t style = 0; style <= 10; ++style)
                    if (IsValidDefinitionType(Tool::insertType, style))
                        expectDistinct(kind, Data(Units::METRIC, Tool::insertType, style));
        });

    // Borrows the outline of a prism as a closed contour, width by 9.
    const auto outline = [](double width) { return MakePrism({0, 0}, {width, 9}, 1).GetProfileData().profiles[0]; };
    const auto free = [&](double holderWidth, double height, TurningHand hand, double insertWidth, double thickness)
    {
        const kxContourTurningSolidDefinition<double> holder(outline(holderWidth), height, hand,
                                                             ShankKind::SK_RECTANGULAR, Units::METRIC);
        return kxContourTurningTool(kxTool::Holder(holder), outline(insertWidth), thickness);
    };
    using enum TurningHand;
    // Each of the five tools differs from the reference in exactly one argument, so each argument
    // must count on its own.
    for (const auto& other : {free(21, 10, Right, 5, 3), free(20, 11, Right, 5, 3), free(20, 10, Left, 5, 3),
                              free(20, 10, Right, 6, 3), free(20, 10, Right, 5, 4)})
        EXPECT_FALSE(AreEqual(free(20, 10, Right, 5, 3), other));
}

TEST(ToolFamily, InchesDivideTheLengthsOfACloneAndNothingElse)
{
    Random random(2);
    ForEachToolClass(
        [&]<class Tool>(std::type_identity<Tool>)
        {
            SCOPED_TRACE(int(Tool::type));
            const Tool source = MakeRandomTool<Tool>(random);
            // Taken before anything is converted, this is the reference for both copies and for
            // the source itself.
            const std::map<std::string, double> before = GetSizes(source, 1);

            Tool converted = source;
            // With false, the values are converted; with true, as below, only the unit label
            // changes and the numbers stay.
            converted.SetUnits(Units::INCH, false);
            // Lengths are scaled back by 25.4, whereas angles are compared as they are. An angle
            // that was divided along with the lengths would show up here under its name.
            for (const auto& [name, size] : GetSizes(converted, 25.4))
                EXPECT_NEAR(size, before.at(name), 1e-9) << name;

            Tool relabelled = source;
            relabelled.SetUnits(Units::INCH, true);
            // Exact equality is right here, since relabelling involves no arithmetic. The check
            // after it shows that neither copy shares its sizes with the source.
            EXPECT_EQ(GetSizes(relabelled, 1), before);
            EXPECT_EQ(GetSizes(source, 1), before);
        });
}

TEST(ToolFamily, AToolIsVisitedAsItselfAndInItsFamily)
{
    // Has one overload per family, and each records which one was reached. The family starts at
    // -1, so a visit that reaches none of them can't pass for a match.
    struct Branch : kxToolBranchVisitor
    {
        void Visit(const kxSpeedShapeTool&) override { family = ToolFamily::SpeedShape; }
        void Visit(const kxOpticDiamondTool&) override { family = ToolFamily::OpticDiamond; }
        void Visit(const kxGenericTool&) override { family = ToolFamily::Generic; }
        void Visit(const kxSawingTool&) override { family = ToolFamily::Sawing; }
        void Visit(const kxWireTool&) override { family = ToolFamily::Wire; }
        void Visit(const kxExtrudedTool&) override { family = ToolFamily::Extruded; }
        void Visit(const kxRevolvedTool&) override { family = ToolFamily::Revolved; }
        ToolFamily family{-1};
    };

    std::map<ToolType, bool> isTyped;
    const std::vector<ToolPointer> tools = MakeDefaultTools();
    for (const ToolPointer& pointer : tools)
    {
        const kxTool& tool = *pointer;
        // Compares the static type that the visitor hands to the lambda with the dynamic type of
        // the object. The lambda returns an address because a type_info can't be copied.
        EXPECT_TRUE(*VisitTool(tool, []<class Tool>(const Tool&) { return &typeid(Tool); }) == typeid(tool));

        Branch branch;
        tool.AcceptVisitor(branch);
        const kxToolTypeQuery query(tool);
        EXPECT_EQ(query.GetToolFamily(), branch.family);
        // Generic and wire tools are the two families without a holder.
        EXPECT_EQ(HasHolder(tool), branch.family != ToolFamily::Generic && branch.family != ToolFamily::Wire);
        isTyped[query.GetToolType()] = query.IsTypedTool();

        // A visitor that overrides nothing must refuse the tool instead of silently doing nothing.
        kxToolVisitor nothing;
        EXPECT_CODE(tool.AcceptVisitor(nothing), 2020);
    }
    // The map has one entry per type, so equal sizes mean that no two default tools share a type.
    EXPECT_EQ(isTyped.size(), tools.size());
    // Drops the typed tools, which leaves the four types that aren't typed.
    std::erase_if(isTyped, [](const auto& entry) { return entry.second; });
    EXPECT_EQ(isTyped.size(), 4u);
    EXPECT_MESSAGE(kxToolTypeQuery().GetToolType(), L"No tool provided yet.");
}

TEST(ToolFamily, AClassOfTheHostIsRefused)
{
    // The class derives from kxExtrudedTool, yet cloning, querying and comparing must all throw
    // instead of treating it as a plain extruded tool.
    EXPECT_CODE(Clone(ForeignTool()), 2339);
    EXPECT_MESSAGE(IsRevolvedTool(ForeignTool()), L"Unable to visit abstract class");
    EXPECT_MESSAGE(AreEqual(ForeignTool(), kxEndMill()), L"Can't compare abstract class kxTool");
}

TEST(ToolFamily, CastsRefuseOtherFamilies)
{
    // This tool is revolved but not typed, so the cast to its family succeeds and the cast to the
    // typed branch below fails.
    const kxGenericRevolvedTool free;
    // Equal addresses show that the cast gives back the same object and makes no copy.
    EXPECT_EQ(&kxToolCaster::CastToRevolved(free), &free);
    EXPECT_FALSE(kxToolCaster::IsRevolved(kxWireTool()));
    EXPECT_FALSE(kxToolCaster::IsTypedExtruded(kxGenericExtrudedTool()));
    EXPECT_MESSAGE(kxToolCaster::CastToTypedRevolved(free),
                   L"cadcam::kxToolCaster::kxCasting2TypedRevolvedChecker::Default: kxCasting2TypedRevolvedChecker: "
                   L"illegal casting");
    EXPECT_MESSAGE(kxToolCaster::CastToWire(free),
                   L"cadcam::kxToolCaster::kxCasting2WireChecker::Default: kxCasting2WireChecker: Illegal casting");
}

TEST(ToolFamily, AGenericToolTurnsWhenItsInsertsAreUprightPrisms)
{
    kxGenericToolParts parts;
    // The parts are captured by reference and a new tool is built on each call, so every check
    // sees the latest change to them.
    const auto isTurning = [&] { return IsTurningTool(kxGenericTool(parts, Units::METRIC)); };
    EXPECT_FALSE(isTurning());
    // An upright prism that is merely moved by 7 still counts as a turning insert.
    parts.cuttingParts = {PlacePart(kxCuttingPartDefinition<double>(MakePrism({0, 0}, {4, 4}, 1)), 7)};
    EXPECT_TRUE(isTurning());
    (*parts.cuttingParts[0].placement)(0, 0) = -1;
    // The placement now has -1 in its first element, so it is no longer a plain shift, and the
    // same prism stops counting.
    EXPECT_FALSE(isTurning());
    // A cutting part without a solid doesn't make a turning tool, and neither does the empty list
    // at the start.
    parts.cuttingParts = {PlacePart(kxCuttingPartDefinition<double>(Units::METRIC))};
    EXPECT_FALSE(isTurning());
}
