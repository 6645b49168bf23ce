/*
 * Checks the solid definitions, the parts that carry them and the shaft that stacks such parts.
 * Most of the tests on solids draw on one list with a sample of each of the six kinds, whose order
 * the expected kinds and error codes follow by index. Visitors do the finding, cloning, comparing
 * and extracting, and bounding boxes show what units, offsets and profile repairs have done to a
 * shape. The shaft tests build on parts copied to the heap, so that a change to a shaft can be
 * told from a change to its source.
 */
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/toolparts/ToolPartValidation.h"
#include "cadcam/toolparts/solids/kxSolidDefinitionCloner.h"
#include "cadcam/transform/ProfileTransformations.h"
#include "support/Exceptions.h"
#include "support/Meshes.h"
#include "support/Tools.h"

using namespace cadcam;
using measures::Units;

namespace
{

using Solid = kxSolidDefinition<double>;
using SolidPointer = misc::kxAutoPointer<Solid>;
using Revolved = kxRevolvedSolidDefinition<double>;
using Extruded = kxExtrudedSolidDefinition<double>;
using Mesh = kxMeshSolidDefinition<double>;
using Wire = kxWireSolidDefinition<double>;
using Cutting = kxCuttingPartDefinition<double>;
using NonCutting = kxNonCuttingPartDefinition<double>;
using Box = kx3dBoundingBox<double>;
constexpr Units metric = Units::METRIC;

// GetBoundingBox wants a box to work on, so a local one is handed over and the result goes back by
// value, which keeps it valid after the local is gone.
Box GetBox(const Solid& solid)
{
    Box box;
    return solid.GetBoundingBox(box);
}

Revolved Revolve(std::vector<kxTPoint2d<double>> points)
{
    return {kx2dPolyLine<double>(points), metric};
}

kx2dContour<double> Chain(std::vector<kxTPoint2d<double>> points)
{
    return PolyLineToContour(kx2dPolyLine<double>(points));
}

// The order is a contract: the solid at index i must report kind i + 1, and the extractor test
// looks up its error codes by the same index and expects the mesh at index 2. A new kind has to go
// where its number puts it.
std::vector<SolidPointer> MakeOneOfEachKind()
{
    // A cube has six faces of two triangles each, which is where the count of 12 in the extractor
    // test comes from.
    const kxMeshArrays<double> cube = MakeCube<double>({}, 2);
    return {
        Revolve({{5, 0}, {5, 10}}).Clone(),
        Extruded::CreateFromContours({Chain({{0, 0}, {10, 0}, {10, 10}, {0, 0}})}, 0.01, 5, 3, metric).Clone(),
        Mesh(kxTMesh<double>(cube.points, cube.triangles, metric)).Clone(),
        kxTurningSolidDefinition<double>(metric).Clone(),
        Wire(2, -10, metric, false).Clone(),
        kxContourTurningSolidDefinition<double>(Chain({{0, 0}, {4, 0}, {4, 4}, {0, 0}}), 3, {}, {}, metric).Clone()};
}

// Being a template keeps the concrete class of the part: the copy is made as Part itself and not
// cut down to a base class.
template <class Part>
kxToolShaft::PartPointer Share(const Part& part)
{
    return kxToolShaft::PartPointer(new Part(part));
}

} // namespace

TEST(ToolParts, AMaskIsWalkedFromTheTipUpwards)
{
    const ToolParts<std::string> names{"flutes", "shank", "arbor", "holder"};
    // Names are joined in the order in which PartsOf yields them, so the text shows the order of
    // the walk as well as its members.
    const auto join = [&](std::uint32_t mask)
    {
        std::string text;
        for (const ToolPartFlag part : PartsOf(mask))
            text += names[part] + ' ';
        return text;
    };
    // The holder is written first in the mask but comes out last, because the bits carry no order
    // of their own.
    EXPECT_EQ(join(HOLDER_PART | NON_CUTTING_PART), "shank holder ");
    EXPECT_EQ(join(~0u), "flutes shank arbor holder ");
    // The bit 16 belongs to none of the four parts, so the walk skips it, just as it skips the
    // surplus bits of ~0u above. SelectToolParts drops it too and keeps the two valid flags.
    EXPECT_EQ(join(16), "");
    EXPECT_EQ(GetPartMask(SelectToolParts(16 | ARBOR_PART | CUTTING_PART)), ARBOR_PART | CUTTING_PART);
}

TEST(SolidDefinition, EachKindIsFoundClonedAndCompared)
{
    const std::vector<SolidPointer> solids = MakeOneOfEachKind();
    for (std::size_t i = 0; i < solids.size(); ++i)
    {
        kxSolidDefinitionTypeFinder finder;
        solids[i]->AcceptVisitor(finder);
        // Kinds count from one while the list counts from zero.
        EXPECT_EQ(finder.GetKind(), SolidKind(i + 1));

        SolidPointer clone;
        // The cloner gets the address of the pointer and fills it during the visit, so the clone
        // may be read only after AcceptVisitor.
        kxSolidDefinitionCloner<double> cloner(&clone);
        solids[i]->AcceptVisitor(cloner);
        for (const SolidPointer& other : solids)
        {
            kxSolidDefinitionComparer<double> comparer(&clone);
            other->AcceptVisitor(comparer);
            // The clone has to match its own source and none of the five other kinds, so a
            // comparer that says yes or no too freely fails either way.
            EXPECT_EQ(comparer.GetResult(), other == solids[i]);
        }
    }
}

TEST(SolidDefinition, ConvertingACopyLeavesItsSource)
{
    for (const SolidPointer& solid : MakeOneOfEachKind())
    {
        const Box before = GetBox(*solid);
        const kxTool::Holder part(*solid);
        const Box converted = GetBox(*part.GetSolidIn(Units::INCH));
        // Dividing by 25.4 and multiplying again may round, hence the tolerance here. The two
        // checks below are exact, because neither the source nor the part in its own units goes
        // through a conversion.
        EXPECT_TRUE((converted.min * 25.4).IsTolerantEqual(before.min, 1e-6) &&
                    (converted.max * 25.4).IsTolerantEqual(before.max, 1e-6));
        EXPECT_EQ(GetBox(*solid), before);
        EXPECT_EQ(part.GetBoundingBoxIn(metric), before);
    }

    Extruded prism = MakePrism({0, 0}, {25.4, 25.4}, 5);
    // This read comes before the conversion on purpose: were the polylines kept from the first
    // call, the second read would still give 25.4 instead of 1.
    EXPECT_EQ(prism.GetPolyLineProfileData().profiles.at(0).GetBoundingBox().max.x, 25.4);
    prism.SetUnits(Units::INCH, false);
    EXPECT_DOUBLE_EQ(prism.GetPolyLineProfileData().profiles.at(0).GetBoundingBox().max.x, 1);
}

TEST(SolidDefinition, ATurningHoldersWidthIsALength)
{
    // The fourth dimension of this style is an angle, of most others a width.
    const kxTurningSolidDefinition<double> angled(kxTurningSolidDefinitionData<double>(metric, InsertType::Diamond, 5));
    const kxTurningSolidDefinition<double> wide(kxTurningSolidDefinitionData<double>(metric, InsertType::Diamond, 0));
    // The width of the box comes from c for style 5 and from d for style 0.
    EXPECT_EQ(kxTurningSolidDefinitionHelper::Get3dBoundingBox(angled).GetSizeX(), angled.GetC());
    EXPECT_EQ(kxTurningSolidDefinitionHelper::Get3dBoundingBox(wide).GetSizeX(), wide.GetD());
}

TEST(SolidDefinition, ItsUnitsCountWhateverThePartSays)
{
    // Radius 1 and height 2 in inches make 25.4 and 50.8 in millimetres. The cube below runs from
    // -1 to 1 in x and y and from 0 to 2 in z, so both solids share one expected box.
    const Revolved rod(kx2dPolyLine<double>({{1, 0}, {1, 2}}), Units::INCH);
    const kxMeshArrays<double> cube = MakeCube<double>({-1, -1, 0}, 2);
    Mesh mesh(metric);
    // The mesh definition starts out metric, but the inches of the mesh set here are what count in
    // the boxes below.
    mesh.SetMesh(kxTMesh<double>(cube.points, cube.triangles, Units::INCH));
    const Box expected({-25.4, -25.4, 0}, {25.4, 25.4, 50.8});
    Cutting part(metric);
    for (const Solid* const solid : std::initializer_list<const Solid*>{&mesh, &rod})
    {
        part.SetSolidDefinition(*solid);
        EXPECT_EQ(part.GetBoundingBoxIn(metric), expected);
        EXPECT_TRUE(GetBox(*part.GetSolidIn(metric)).max.IsTolerantEqual(expected.max, 1e-6));
    }
    // The part holds the rod by now, the last solid set in the loop.
    kxToolShaft shaft(kxToolShaft::PartList{Share(part)});
    shaft.SetUnits(metric);
    EXPECT_EQ(shaft.GetCuttingPartsBoundingBox(), expected);
}

TEST(SolidDefinition, ExtractorsNameTheKindThatTheyRefuse)
{
    const std::vector<SolidPointer> solids = MakeOneOfEachKind();
    // Indexed like the solids. The entry at index 2 is a placeholder that is not compared, since
    // the mesh is the kind that the extractor accepts.
    const std::uint32_t codes[] = {2170, 2171, 2172, 2030, 2173, 3414};
    kxMeshSolidExtractor<double> extractor;
    // One getter serves all the solids, so it must also forget the mesh again: after a yes at
    // index 2, index 3 has to give a no.
    kxSolidDefMeshVisitorGetter<double> getter;
    for (std::size_t i = 0; i < solids.size(); ++i)
    {
        solids[i]->AcceptVisitor(getter);
        EXPECT_EQ(getter.IsMesh(), i == 2);
        // Unlike the extractor, this helper answers other kinds with an empty mesh instead of an
        // exception.
        EXPECT_EQ(kxMeshSolidDefinitionGetMesh<double>().GetMesh(*solids[i]).GetTriangleCount(), i == 2 ? 12u : 0u);
        if (i == 2)
            solids[i]->AcceptVisitor(extractor);
        else
            EXPECT_CODE(solids[i]->AcceptVisitor(extractor), codes[i]);
    }
    // Three refused visits have followed the accepted one, and the extractor must still hold the
    // mesh from index 2. Comparing the mesh pointers shows that both ways of extracting lead to
    // the same mesh object.
    EXPECT_EQ(extractor.GetSolidDefinition().GetMeshPtr(), ExtractSolid<Mesh>(*solids[2]).GetMeshPtr());
    EXPECT_MESSAGE(CastToRevolvedSolidDefinition(*solids[2]),
                   L"Illegal conversion of kxMeshSolidDefinition& to kxRevolvedSolidDefinition& type object");
}

TEST(SolidDefinition, Boxes)
{
    // A solid without a profile leaves the box uninitialized, which differs from a box of size
    // zero.
    EXPECT_FALSE(GetBox(Revolved(metric)).IsInitialized());
    EXPECT_EQ(GetBox(Revolve({{0, 2}, {5, 2}, {4, 10}, {0, 10}})), Box({-5, -5, 2}, {5, 5, 10}));
    EXPECT_EQ(GetBox(Wire(2, -10, metric, false)), Box({-1, -1, -10}, {1, 1, 0}));
    EXPECT_EQ(Wire(2, 10, metric, true).GetHeight(), INFINITY);

    // The widest point of an arc need not be a corner of its polygon.
    kx2dContour<double> bulge;
    // The centre at x = 2 plus the radius 3 puts the widest point at 5, in the direction of angle
    // 0, between the ends of the arc.
    bulge.AddGeometry(kx2dContour<double>::Element(new kx2dArc<double>({2, 3}, 3, 280, 133)));
    EXPECT_DOUBLE_EQ(Revolved(bulge, metric).GetMaxRadius(), 5);

    const auto along = [](double x, double y, double z)
    {
        return GetBox(
            Extruded::CreateFromContours({Chain({{0, 0}, {10, 0}, {10, 20}})}, 0.01, {0, 0, -5}, 1, {x, y, z}, metric));
    };
    // The extrusion runs from 1 back by 5 to -4 along the given direction, while the profile of 10
    // by 20 fills the other two axes. Along x, the profile's x becomes y and its y becomes z.
    EXPECT_EQ(along(1, 0, 0), Box({-4, 0, 0}, {1, 10, 20}));
    EXPECT_EQ(along(0, 1, 0), Box({0, -4, 0}, {10, 1, 20}));
    EXPECT_EQ(along(0, 0, 1), Box({0, 0, -4}, {10, 20, 1}));
    // A direction against an axis yields no box at all.
    EXPECT_FALSE(along(0, -1, 0).IsInitialized());
}

TEST(SolidDefinition, ProfilesAreEqualWithinAMillionth)
{
    EXPECT_TRUE(Revolve({{5, 0}, {6, 10}}) == Revolve({{5, 0}, {6 + 9e-7, 10}}));
    EXPECT_FALSE(Revolve({{5, 0}, {6, 10}}) == Revolve({{5, 0}, {6 + 2e-6, 10}}));
    EXPECT_FALSE(Revolved(metric) == Revolved(Units::INCH));
}

TEST(SolidDefinition, AProfileLeftOfTheAxisIsTheSameSolid)
{
    kx2dContour<double> bulge;
    bulge.AddGeometry(kx2dContour<double>::Element(new kx2dArc<double>({2, 3}, 3, 280, 133)));
    EXPECT_TRUE(Revolved(MirrorContour(bulge, false), metric) == Revolved(bulge, metric));
    EXPECT_TRUE(CreateHolderFromCylinder(-40, 30, metric) == CreateHolderFromCylinder(40, 30, metric));
    // The second axis value puts two corners 0.0001 to the right of the axis while the body lies
    // on the left. That sliver must not count, and neither may the edges that close the profile
    // along the axis.
    for (const double axis : {0.0, 1e-4})
        EXPECT_TRUE(Revolve({{axis, 0}, {-9, 0}, {-9, 5}, {axis, 5}}) == Revolve({{9, 0}, {9, 5}})) << axis;
}

TEST(SolidDefinition, APrismMendsItsContours)
{
    kx2dContour<double> gapped = Chain({{0, 0}, {10, 0}});
    gapped.AppendContour(Chain({{10, 0.001}, {10, 10}, {0, 10}}));
    // The gap of 0.001 lies within the tolerance of 0.01 and is bridged, and the empty contour is
    // dropped, which leaves two of the three profiles. The first one is also closed from (0, 10)
    // back to (0, 0), although that distance is far above the tolerance.
    const Extruded prism = Extruded::CreateFromContours({gapped, {}, Chain({{20, 0}, {30, 0}})}, 0.01, 5, 0, metric);
    ASSERT_EQ(prism.GetProfileData().profiles.size(), 2u);
    EXPECT_TRUE(prism.GetProfileData().profiles[0].IsClosed());
    // The line from (20, 0) to (30, 0) encloses no area, and only one of the two profiles yields a
    // polyline.
    EXPECT_EQ(prism.GetPolyLineProfileData().profiles.size(), 1u);
}

TEST(ToolShaft, StacksItsPartsInTheirOrder)
{
    // Each part moves the next one up by the top of its profile, not by its height. The first
    // reaches from -2 to 10 and adds 10, the empty one adds nothing, the third adds 40, and the
    // fourth ends at -1, below its own origin, and doesn't pull the stack down. This gives 0, 10,
    // 10, 50 and 50.
    const kxToolShaft::PartList parts{Share(Cutting(Revolve({{5, -2}, {5, 10}}))), Share(NonCutting(metric)),
                                      Share(NonCutting(Revolve({{3, 0}, {3, 40}}))),
                                      Share(NonCutting(Revolve({{2, -9}, {2, -1}}))),
                                      Share(Cutting(Revolve({{7, 0}, {7, 5}})))};
    const kxToolShaft shaft(parts);

    std::vector<double> offsets;
    for (const auto& [part, offset] : shaft.GetPartPlacements())
        offsets.push_back(offset);
    EXPECT_EQ(offsets, (std::vector<double>{0, 10, 10, 50, 50}));
    EXPECT_EQ(shaft.GetCuttingPartCopies().back().second, 50);
    // The bottom is the -2 of the first part, and the top is the last part's offset 50 plus its 5.
    EXPECT_EQ(shaft.GetCuttingPartsBoundingBox(), Box({-7, -7, -2}, {7, 7, 55}));
    // The fourth part spans 41 to 49 once placed, inside the third, so it doesn't show in the box.
    EXPECT_EQ(shaft.GetNonCuttingPartsBoundingBox(), Box({-3, -3, 10}, {3, 3, 50}));
    EXPECT_EQ(shaft.GetMaxCuttingDiameter(), 14);
    EXPECT_EQ(shaft.GetMinZ(), -2);

    EXPECT_TRUE(kxToolShaft(shaft) == shaft);
    EXPECT_FALSE(kxToolShaft(kxToolShaft::PartList(parts.rbegin(), parts.rend())) == shaft);
    kxToolShaft(parts).SetUnits(Units::INCH);
    // The height is still 10 + 2 = 12 millimetres, so the shaft converted copies of its own and
    // left the caller's parts alone.
    EXPECT_EQ(parts.front()->GetHeight(), 12);
}

TEST(ToolShaft, RefusesWhatIsNoRevolvedShaftPart)
{
    const auto build = [](const auto& part) { kxToolShaft(kxToolShaft::PartList{Share(part)}); };
    // The edge from (9, 5) to (3, 9) crosses the one from (3, 2) to (12, 8) at (8.25, 5.5), so
    // this outline intersects itself.
    const Revolved crossing = Revolve({{0, 0}, {9, 0}, {9, 5}, {3, 9}, {3, 2}, {12, 8}, {12, 20}, {0, 20}});
    EXPECT_CODE(build(kxTool::Arbor(metric)), 2231);
    EXPECT_CODE(build(kxTool::Holder(metric)), 2232);
    EXPECT_CODE(build(Cutting(MakePrism({0, 0}, {1, 1}, 1))), 2171);
    EXPECT_CODE(build(Cutting(crossing)), 2244);
    EXPECT_CODE(build(NonCutting(crossing)), 2245);

    // A solid's profile is cut at the axis, so only a bare one can lie beyond it.
    const kx2dContour<double> beyond = Chain({{-1, 0}, {3, 5}});
    EXPECT_CODE(kxCuttingPartValidation().Validate(beyond), 2206);
    EXPECT_CODE(kxHolderValidation().Validate(beyond), 2209);
    EXPECT_NO_THROW(kxNonCuttingPartValidation().Validate(beyond));
}
