/*
 * Pins down the byte layout of the smaller stored values: extended move attributes, axis moves,
 * tool records with meshes, knot vectors, matrices, frames, polylines and flags. Records are built
 * by hand, read through a Reader method and checked against expected objects or written again.
 * Types whose layout changed are read for version numbers on both sides of a change, and their
 * bytes are compared for 2003. Further cases feed in unknown class numbers and excessive counts
 * and expect a given error code.
 */
#include "Records.h"

#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "cadcam/moves/attributes/ExtendedMoveAttributes.h"
#include "cadcam/serialize/types/kxKnotVectorsUV.h"
#include "cadcam/serialize/types/kxValueMatrix.h"
#include "cadcam/toolops/kxToolRecord.h"
#include "cadcam/tools/revolved/MillingTools.h"
#include "cadcam/transform/kxCoordinateFrame3d.h"

using namespace cadcam;

namespace
{

// Compares through Write, so objects of different attribute classes need no common equality
// operator. A field that Write leaves out would go unnoticed here.
void ExpectAttribute(const Bytes& record, std::uint32_t version, const kxExtendedMoveAttribute& expected)
{
    EXPECT_EQ(Write(*Create(&Reader::ReadExtendedMoveAttribute, record, version)), Write(expected)) << version;
    EXPECT_TRUE(version < 2003 || Write(expected) == record);
}

TEST(ExtendedAttributeFormat, ReadsEveryClassInEveryVersion)
{
    const Bytes p = Bytes::Of(1.f, 2.f, 3.f), q = Bytes::Of(4.f, 5.f, 6.f), texts = Bytes::Of(Count(2), u"a", u"b");
    const std::vector<misc::kxstring> names = {L"a", L"b"};
    const kxKeepPartsAttribute::Lines lines = {{{1, 2, 3}, {4, 5, 6}}}, noLines;
    for (const std::uint32_t v :
         {369, 370, 426, 427, 457, 458, 474, 475, 476, 477, 497, 498, 644, 645, 772, 773, 792, 793, 904, 905, 2003})
    {
        // Version 426 gives 0, count, q. From 427 on a flag and a name precede the points, and
        // from 477 on a list of lines follows; older records leave these empty or false.
        ExpectAttribute(Bytes::Of(0, Bytes::If(v >= 427, true, u"n"), Count(1), q, Bytes::If(v >= 477, Count(1), p, q)),
                        v,
                        kxKeepPartsAttribute({{4, 5, 6}}, v >= 477 ? lines : noLines, v >= 427 ? L"n" : L"", v >= 427));

        kxThreadAttribute thread;
        thread.SetParameter1(1);
        thread.SetParameter2(2);
        // Versions 370 to 474 hold an extra flag that the attribute does not keep. The reader must
        // still consume it, or the data after it would shift.
        ExpectAttribute(Bytes::Of(1, 1., 2., Bytes::If(v >= 370 && v <= 474, true)), v, thread);

        kxAdditionalInfoAttribute info;
        info.AddInfo(names);
        // An entry without texts is stored as a zero count and must not be dropped.
        info.AddInfo({});
        ExpectAttribute(Bytes::Of(2, Count(2), texts, Count(0)), v, info);

        kxArcAttribute arc;
        arc.SetFirstPoint({1, 2, 3});
        arc.SetSecondPoint({4, 5, 6});
        // The flag is true for the older versions that store it and false for 2003, so the reader
        // meets both values while the byte comparison is made with false.
        arc.SetFlag1(v >= 458 && v < 2003);
        arc.SetValue1(v >= 498 ? 7 : 0);
        arc.SetFlag2(v >= 645);
        arc.SetValue2(v >= 773 ? 8 : 0);
        ExpectAttribute(Bytes::Of(4, p, q, Bytes::If(v >= 458, v < 2003), Bytes::If(v >= 498, 7.f),
                                  Bytes::If(v >= 645, true), Bytes::If(v >= 773, 8.f)),
                        v, arc);

        kxChuckJawsStateChangeAttribute jaws(names, 3);
        jaws.SetText(L"t");
        // From version 905 on a second text and a number are added; this form of the attribute
        // leaves them empty and 0. The separate case after the loop fills them instead of the
        // names.
        ExpectAttribute(Bytes::Of(5, texts, 3, u"t", Bytes::If(v >= 905, u"", 0)), v, jaws);

        ExpectAttribute(Bytes::Of(6), v, kxCustomerMoveAttribute());
        // Before version 793 the record ends after the class number, and the result equals a
        // default object.
        ExpectAttribute(Bytes::Of(7, Bytes::If(v >= 793, texts)), v,
                        v >= 793 ? kxShortestPathRotationAttribute(names) : kxShortestPathRotationAttribute());
    }
    // Class number 3 is another form of the attribute stored under 0: it has lines but no points,
    // and carries flag and name already in version 400.
    ExpectAttribute(Bytes::Of(3, true, u"n", Count(1), p, q), 400, kxKeepPartsAttribute(lines, L"n", true));
    ExpectAttribute(Bytes::Of(5, Count(0), 3, u"", u"n", 9), 2003, kxChuckJawsStateChangeAttribute(L"n", 3, 9));
    EXPECT_CODE(Create(&Reader::ReadExtendedMoveAttribute, Bytes::Of(8)), 2637);
}

TEST(AxesMoveFormat, ReadsEveryVersion)
{
    using List = misc::kxMemoryPoolList<kxAxesMove>;
    for (const std::uint32_t v : {132, 133, 203, 204, 365, 366, 416, 417, 786, 787, 855, 856, 2003})
    {
        // The axis values change from doubles to floats at version 133. The value 2.5 is exact in
        // both, so the lists can be compared without a tolerance.
        const Bytes record =
            Bytes::Of(Count(1), Count(2), v >= 133 ? Bytes::Of(0.f, 2.5f) : Bytes::Of(0., 2.5), u"one",
                      Bytes::If(v >= 787, u"two"), true, 1.f, 2.f, 3.f, Bytes::If(v >= 204, -4),
                      Bytes::If(v >= 366, Count(1), 6), Bytes::If(v >= 417, v < 2003), Bytes::If(v >= 856, true));
        kxAxesMove move(2);
        move.SetAxisValue(1, 2.5);
        move.SetFirstText(L"one");
        move.SetSecondText(v >= 787 ? L"two" : L"");
        move.SetFirstFlag(true);
        move.SetFirstReal(1);
        move.SetSecondReal(2);
        move.SetThirdReal(3);
        // Records before version 204 hold no integer, and the reader supplies 8 rather than 0.
        move.SetInteger(v >= 204 ? -4 : 8);
        if (v >= 366)
            move.GetAttributes().emplace_back(new kxCustomerMoveAttribute);
        move.SetSecondFlag(v >= 417 && v < 2003);
        move.SetThirdFlag(v >= 856);
        List list;
        list.push_back(move);

        EXPECT_TRUE(Read(&Reader::ReadPoolRecordList, List(), record, v) == list) << v;
        // The short layout is checked by a round trip of the list rather than against bytes.
        EXPECT_TRUE(Read(&Reader::ReadPoolRecordList, List(), Write(list, true), 2003, true) == list);
        EXPECT_TRUE(v < 2003 || Write(list) == record);
    }
    // Moves in one list must agree in their number of axes; 2 followed by 3 is refused.
    EXPECT_CODE(
        Read(&Reader::ReadPoolRecordList, List(), Bytes::Of(Count(2), Write(kxAxesMove(2)), Write(kxAxesMove(3)))),
        2156);
    // No axis values follow the count, so 2052 instead of 2018 shows that the count itself is
    // refused before values are read.
    EXPECT_CODE(Read(&Reader::ReadPoolRecord, kxAxesMove(), Bytes::Of(Count(65536))), 2052);
}

TEST(ToolRecordFormat, ReadsEveryVersion)
{
    const misc::kxAutoPointer mesh(new kxTMesh<float>(measures::Units::INCH));
    mesh->ChangePoints() = {{1, 2, 3}};
    for (const std::uint32_t v : {150, 151, 265, 266, 788, 789, 1060, 1061, 2003})
    {
        Bytes tool = Write(kxEndMill());
        // The tool's class number depends on the version: 8 before 698, 10 from there on. The rest
        // of the tool's bytes are reused unchanged.
        tool[0] = v < 698 ? 8 : 10;
        const Bytes shared = Bytes::Of(Count(1)), withId = Bytes::Of(shared, 2, Count(1), 1.f, 2.f, 3.f, Count(0)),
                    withUnits = Bytes::Of(1, 2, Count(1), 1., 2., 3., Count(0));
        // From version 789 on a mesh is stored in full once under number 1, and the entry for key
        // 5 repeats just that number. Before, both entries hold the whole mesh, with doubles for
        // its points.
        const Bytes meshes = v >= 789 ? Bytes::Of(-3, withId, Bytes::If(v >= 961, Count(0)), 5, shared)
                                      : Bytes::Of(-3, withUnits, 5, withUnits);
        const Bytes record = Bytes::Of(tool, Bytes::If(v >= 151, u"one"), 7, 0.5, u"two",
                                       Bytes::If(v >= 266, Count(2), meshes), Bytes::If(v >= 1061, true));

        kxToolRecord expected(kxEndMill().Clone(), v >= 151 ? L"one" : L"", L"two", 7, 0.5);
        if (v >= 266)
            expected.SetMeshes(kxToolRecord::Meshes{{-3, mesh}, {5, mesh}});
        expected.SetFlag(v >= 1061);
        const kxToolRecord read = Read(&Reader::ReadToolMeshesRecord, kxToolRecord(), record, v);
        EXPECT_TRUE(read == expected) << v;
        // For versions 266 to 788 this also requires that a mesh read twice is written once, since
        // the expected record shares one mesh between both keys.
        EXPECT_EQ(Write(read), Write(expected)) << v;
        EXPECT_TRUE(v < 2003 || Write(expected) == record);
    }
    // A record without a tool cannot be written.
    EXPECT_THROW(Write(kxToolRecord()), misc::kxException);
}

TEST(ValueFormat, KnotsAndMatricesBeginWithBothCounts)
{
    const Bytes values = Bytes::Of(1., 2., 3., 4., 5., 6.);
    // The target starts with other sizes, which reading must replace. The counts 2 and 4 split the
    // six values into U = {1, 2} and V = {3, 4, 5, 6}, so V index 4 is one past the end.
    const auto knots = Read(&Reader::ReadKnotVectorsUV, kxKnotVectorsUV(9, 1), Bytes::Of(Count(2), Count(4), values));
    EXPECT_EQ(knots.GetUKnots(), (std::vector<double>{1, 2}));
    EXPECT_EQ(Write(knots), Bytes::Of(Count(2), Count(4), values));
    EXPECT_CODE(knots.GetV(4), 2052);

    auto numbers = Read(&Reader::ReadDoubleMatrix, kxValueMatrix<double>(1, 1), Bytes::Of(Count(2), Count(3), values));
    // Values are stored row by row: with three columns, the fourth value opens row 1.
    EXPECT_EQ(numbers[1][0], 4);
    numbers.Resize(1, 4);
    // Growing from three to four columns keeps the first row and fills up with 0; the 4 from the
    // old second row must not slide in.
    EXPECT_EQ(Write(numbers), Bytes::Of(Count(1), Count(4), 1., 2., 3., 0.));
    const Bytes points = Bytes::Of(Count(2), Count(1), values),
                weighted = Bytes::Of(Count(1), Count(3), values, values);
    EXPECT_EQ(Write(Read(&Reader::ReadPointMatrix, kxValueMatrix<kxTPoint3d<double>>(1, 1), points)), points);
    EXPECT_EQ(Write(Read(&Reader::ReadFourDoublesMatrix, kxValueMatrix<FourDoubles>(1, 1), weighted)), weighted);

    // With the largest count, a product with 0 is 0 and a product with itself wraps to 1, so the
    // sizes have to be checked before they are multiplied. Two huge counts must fail as exhausted
    // data.
    const Count huge = ~Count(0);
    EXPECT_CODE(Read(&Reader::ReadKnotVectorsUV, knots, Bytes::Of(huge, Count(0))), 2252);
    EXPECT_CODE(Read(&Reader::ReadKnotVectorsUV, knots, Bytes::Of(huge, huge)), 2018);
    EXPECT_CODE(Read(&Reader::ReadDoubleMatrix, numbers, Bytes::Of(huge, Count(0))), 2350);
    EXPECT_CODE(Read(&Reader::ReadDoubleMatrix, numbers, Bytes::Of(huge, huge)), 2018);
}

TEST(ValueFormat, SmallRecordsKeepTheirOrder)
{
    const Bytes p = Bytes::Of(1., 2., 3.), q = Bytes::Of(4., 5., 6.), r = Bytes::Of(7., 8., 9.);
    const auto frame = Read(&Reader::ReadFourPoints, kxCoordinateFrame3d(), Bytes::Of(p, q, r, p));
    EXPECT_EQ(frame, kxCoordinateFrame3d({1, 2, 3}, {4, 5, 6}, {7, 8, 9}, {1, 2, 3}));
    EXPECT_EQ(Write(frame), Bytes::Of(p, q, r, p));

    // The point already in the target must vanish. Of p, p, q, p the repeated neighbour is
    // dropped, while the last p stays because q lies between.
    const kx3dPolyLine<double> filled({{0, 0, 0}});
    EXPECT_EQ(Write(Read(&Reader::ReadPolyLine3d, filled, Bytes::Of(Count(4), p, p, q, p))),
              Bytes::Of(Count(3), p, q, p));

    // The stored order differs from the order of the names: the first byte belongs to `third`.
    // Setting one flag at a time exposes a swap that equal values would hide.
    bool FourFlags::*const order[] = {&FourFlags::third, &FourFlags::first, &FourFlags::fourth, &FourFlags::second};
    for (int i = 0; i < 4; ++i)
    {
        const Bytes record = Bytes::Of(i == 0, i == 1, i == 2, i == 3);
        const FourFlags flags = Read(&Reader::ReadFourFlags, FourFlags(), record);
        EXPECT_TRUE(flags.*order[i]);
        EXPECT_EQ(Write(flags), record);
    }
}

} // namespace
