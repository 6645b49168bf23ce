/*
 * Checks the values attached to sections and moves, and the moves that carry them. Section
 * attributes are tested for their declared types, for independence between copies and for the text
 * of their differences. Move attributes are wrapped in moves by With and compared through the
 * moves' own equality, which has to look at class and content and not at shared pointers. The last
 * tests cover assignment and tolerant comparison of axis values, and lists whose push_back accepts
 * one number of axes.
 */
#include "cadcam/moves/attributes/AttributeSetComparison.h"
#include "cadcam/moves/attributes/ExtendedMoveAttributes.h"
#include "cadcam/moves/axes/kxAxesMove.h"
#include "support/Exceptions.h"
#include "support/ToolPaths.h"

using namespace cadcam;
using misc::kxstring;

namespace
{

using Set = kxExtendedAttributeSet;

TEST(SectionAttributes, HoldValuesOfTheirDeclaredType)
{
    // The map constructor accepts an int although this attribute holds a double, as the later
    // tests set it. Such an entry counts as absent for HasAttribute, yet reading it gives another
    // message than reading an attribute that was never set.
    Set set(Set::AttributeMap{{Set::AC_GEODESIC_DISTANCE, Share(misc::kxTAnyType<int>(1))}});
    EXPECT_FALSE(set.HasAttribute(Set::AC_GEODESIC_DISTANCE));
    EXPECT_MESSAGE(set.GetAttribute<Set::AC_GEODESIC_DISTANCE>(), L"Wrong attribute type");
    EXPECT_MESSAGE(set.GetAttribute<Set::CRC_ON>(), L"Attribute not set");
    EXPECT_MESSAGE(set.SetAttribute(Set::CRC_ON, 1.5), L"Wrong attribute type");

    set.SetAttribute<Set::IMPELLER_CUT_NUMBER>(5);
    Set copy = set;
    // The copy must own its value: changing it to 7 may not reach the 5 in the set it came from.
    copy.SetAttribute<Set::IMPELLER_CUT_NUMBER>(7);
    EXPECT_EQ(set.GetAttribute<Set::IMPELLER_CUT_NUMBER>(), 5);
    EXPECT_EQ(copy.GetAttribute<Set::IMPELLER_CUT_NUMBER>(), 7);

    EXPECT_EQ(Set::GetAttributeName(35), L"SPEEDSHAPE_INCOMPLET_CUT");
    for (const int id : {-1, 0, 38})
        EXPECT_MESSAGE(Set::GetAttributeName(id), L"String not found");
    EXPECT_MESSAGE(GetCompensationTypeName(kxCNCMove::CompensationType(4)), L"String not found");
}

TEST(SectionAttributes, DifferencesAreListedByTheirIds)
{
    Set a, b;
    a.SetAttribute<Set::AC_GEODESIC_DISTANCE>(0.5);
    b.SetAttribute<Set::AC_GEODESIC_DISTANCE>(0.25);
    a.SetAttribute<Set::IMPELLER_CUT_NUMBER>(-3);
    // Greater than a signed 32-bit integer can hold, so the text shows whether the value is
    // written without wrapping to a negative number.
    b.SetAttribute<Set::GOUGE_FLAGS>(4000000000);
    a.SetAttribute<Set::CRC_ON>(true);
    b.SetAttribute<Set::CRC_ON>(false);
    // Equal on both sides, so it must not appear in the list. The attributes are set in another
    // order than the expected lines, which shows that the order comes from the ids.
    a.SetAttribute<Set::NON_CUTTING>(true);
    b.SetAttribute<Set::NON_CUTTING>(true);

    bool equal = true;
    std::vector<kxstring> lines;
    CollectAttributeDifferences(a, a, equal, lines);
    EXPECT_TRUE(equal);
    CollectAttributeDifferences(a, b, equal, lines);
    EXPECT_FALSE(equal);
    // An attribute that one side lacks is written as empty on that side. Numbers of type double
    // get twenty decimals; 0.5 and 0.25 are exact in binary, so their digits end in zeros.
    EXPECT_EQ(lines, (std::vector<kxstring>{L"IMPELLER_CUT_NUMBER:-3->Attribute is empty",
                                            L"GOUGE_FLAGS:Attribute is empty->4000000000", L"CRC_ON:1->0",
                                            L"AC_GEODESIC_DISTANCE:0.50000000000000000000->0.25000000000000000000"}));
}

template <class Attribute>
kxAxesMove With(const Attribute& attribute)
{
    kxAxesMove move;
    move.SetAttributes({Share(attribute)});
    return move;
}

TEST(ExtendedMoveAttributes, AreEqualOnlyInClassAndContent)
{
    // Called twice so that a[i] and b[i] hold separate objects and are equal only by content. The
    // list pairs changed objects with default ones of the same class, and defaults of several
    // classes, so every pair off the diagonal has to differ.
    const auto makeAll = []
    {
        kxThreadAttribute thread;
        thread.SetParameter2(1);
        kxArcAttribute arc;
        arc.SetSecondPoint({0, 2e-6f, 0});
        kxAdditionalInfoAttribute info;
        info.AddInfo({});
        using Line = kx3dLine<float>;
        return std::vector{With(thread),
                           With(kxThreadAttribute()),
                           With(arc),
                           With(kxArcAttribute()),
                           With(info),
                           With(kxAdditionalInfoAttribute()),
                           With(kxCustomerMoveAttribute()),
                           With(kxShortestPathRotationAttribute({L"A"})),
                           With(kxShortestPathRotationAttribute({L"B"})),
                           With(kxChuckJawsStateChangeAttribute(L"jaw", 1, 0)),
                           With(kxChuckJawsStateChangeAttribute(L"jaw", 2, 0)),
                           With(kxKeepPartsAttribute(Line(), L"", false)),
                           With(kxKeepPartsAttribute(Line({}, {1, 0, 0}), L"", false))};
    };
    const std::vector<kxAxesMove> a = makeAll(), b = makeAll();
    for (std::size_t i = 0; i < a.size(); ++i)
        for (std::size_t j = 0; j < b.size(); ++j)
            EXPECT_EQ(a[i] == b[j], i == j) << i << " " << j;

    // Some things do not count in the comparison: a shift of 5e-7, while the 2e-6 used above does
    // count, the second flag of an arc, and the last number of the chuck jaw attribute.
    kxArcAttribute arc;
    arc.SetFlag2(true);
    arc.SetFirstPoint({5e-7f, 0, 0});
    EXPECT_EQ(arc, kxArcAttribute());
    EXPECT_EQ(kxChuckJawsStateChangeAttribute(L"jaw", 1, 0), kxChuckJawsStateChangeAttribute(L"jaw", 1, 5));
    // Empty names are dropped on construction, but a name that is only a blank is kept.
    EXPECT_EQ(kxShortestPathRotationAttribute({L"A", L"", L" "}).GetNames(), (std::vector<kxstring>{L"A", L" "}));
}

TEST(AxesMove, IsAValueWithTolerantAxes)
{
    kxAxesMove move(2);
    move.SetAxisValue(1, 2.5);
    move.SetFirstText(L"G1");
    EXPECT_EQ(move.AxisValuesToString(), L"[0:0.000, 1:2.500, ]");
    EXPECT_CODE(move.GetAxisValue(2), 2052);

    // Made with five axes, so the assignment has to take over the number of axes as well as the
    // values.
    kxAxesMove copy(kxAxesMove(5), misc::kxMemoryPoolManager());
    copy = move;
    // Axis values may differ a little and still be equal: 5e-7 passes here and 2e-6 fails below.
    // Texts have no such margin.
    copy.SetAxisValue(0, 5e-7f);
    EXPECT_EQ(copy, move);
    copy.SetFirstText(L"");
    EXPECT_EQ(move.GetFirstText(), L"G1");
    EXPECT_NE(copy, move);
    copy = move;
    copy.SetAxisValue(0, 2e-6f);
    EXPECT_NE(copy, move);
}

TEST(AxesMove, AListAppendsOnlyMovesWithItsNumberOfAxes)
{
    misc::kxMemoryPoolList<kxAxesMove> list;
    list.push_back(kxAxesMove(3));
    EXPECT_CODE(list.push_back(kxAxesMove(4)), 2156);
    EXPECT_EQ(list.size(), 1u);

    // An insertion is not held to the number of axes that push_back demands. The list now mixes
    // moves of three and four axes, and copying it has to work all the same.
    list.insert(list.end(), kxAxesMove(4));
    const misc::kxMemoryPoolList<kxAxesMove> copy = list;
    EXPECT_TRUE(copy == list);
}

} // namespace
