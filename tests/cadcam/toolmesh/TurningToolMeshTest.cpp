/*
 * Checks the meshes of turning tools, speed shapes and generic tools, and the conversion of typed
 * turning tools into generic extruded ones. MeshOf sends a kxToolMeshCreator through a tool for
 * the parts in a mask. For turning tools the outlines from GetCuttingPartContour and
 * GetHolderContour are the reference that ExpectPrism holds a mesh against, while VaryDimensions
 * supplies unusual but valid tools. Speed shapes are measured against a volume summed up from
 * cross sections. The typed tests run for float and double alike.
 */
#include "cadcam/contours/pieces/ContourBuilding.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/toolmesh/AssembledToolMeshCreators.h"
#include "cadcam/toolmesh/kxSpeedShapeToolMeshCreator.h"
#include "cadcam/toolmesh/kxToolMeshCreator.h"
#include "cadcam/toolparts/DefaultToolParts.h"
#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"
#include "cadcam/tools/AllTools.h"
#include "cadcam/tools/visitors/VisitTool.h"
#include "cadcam/turning/HolderContours.h"
#include "cadcam/turning/InsertContours.h"
#include "cadcam/turning/kxTurningToolHelper.h"
#include "cadcam/turning/kxTypedExtrudedToGenericExtrudedConverter.h"
#include "support/Exceptions.h"
#include "support/Meshes.h"
#include "support/OutlineOracle.h"
#include "support/Random.h"
#include "support/SolidMeshes.h"
#include "support/TurningTools.h"

using namespace cadcam;
using measures::Units;

namespace
{

constexpr double tolerance = 0.001;

template <class T>
kxTMesh<T> MeshOf(const kxTool& tool, std::uint32_t parts)
{
    kxToolMeshCreator<T> creator(T(tolerance), 0, parts);
    tool.AcceptVisitor(creator);
    return *creator.GetMesh();
}

/// Of the outline, turned so that the shank runs up the tool axis, between two levels of Y.
template <class T>
void ExpectPrism(const kxTMesh<T>& mesh, const kx2dContour<double>& outline, TurningHand hand, double face,
                 double thickness)
{
    ASSERT_TRUE(IsClosedSurface(mesh));
    ASSERT_TRUE(DoNormalsFollowCorners(mesh)) << "of the part at " << face;
    // Chords stray from the outline by the tolerance at most, so the area is off by no more than
    // length times tolerance. The sign of the oracle's area is dropped, so the sense of rotation
    // doesn't matter.
    EXPECT_NEAR(GetEnclosedVolume(mesh), std::abs(OutlineOracle(std::vector{outline}).GetArea()) * thickness,
                outline.GetLength() * tolerance * thickness);
    const double side = hand == TurningHand::Right ? 1 : -1;
    const auto& flat = outline.GetBoundingBox();
    // The hand decides the sign of X, and the outline's Y becomes minus Z. The two points are
    // therefore opposite corners, not minimum and maximum. The body lies below its face in Y.
    const kxTool::Box box({side * flat.min.x, face, -flat.min.y}, {side * flat.max.x, face - thickness, -flat.max.y});
    EXPECT_LT((kxTPoint3d<double>(mesh.GetBoundingBox().min) - box.min).Length(), 2 * tolerance);
    EXPECT_LT((kxTPoint3d<double>(mesh.GetBoundingBox().max) - box.max).Length(), 2 * tolerance);
}

kxSpeedShapeTool MakeSpeedShape(const kxSpeedShapeParameters& parameters)
{
    return {kxTool::Holder(Units::METRIC), kxTool::Arbor(Units::METRIC), parameters, Units::METRIC};
}

/// A valid tool of the same class and style, each dimension between half and one and a half times the model's. Half of
/// them have whole numbers, as users' tools do: then corners fall onto edges.
TurningToolPointer VaryDimensions(const kxTypedExtrudedTool& model, Random& random)
{
    const bool isWhole = random.Flip();
    const auto vary = [&](double& value)
    {
        value *= random.Number(0.5, 1.5);
        // Values up to 1 are left alone, so nothing is rounded down to zero.
        if (isWhole && value > 1)
            value = std::round(value);
    };
    const auto build = [&]<class Tool>(const Tool& tool) -> TurningToolPointer
    {
        // A class without an insert type ends in the logic_error, which the loop below doesn't
        // catch; otherwise it would be tried for ever.
        if constexpr (requires { Tool::insertType; })
        {
            const auto holder = kxTurningToolHelper::GetHolderTurningSolidDefinition(tool);
            // The model gives the kind of holder and the hand. The dimensions start from those
            // that new data brings.
            kxTurningSolidDefinitionData<double> data(Units::METRIC, Tool::insertType, holder.GetDefinitionType());
            data.SetHand(holder.GetHand());
            for (double* const value :
                 {&data.a, &data.b, &data.c, &data.d, &data.e, &data.f, &data.g, &data.h, &data.i})
                vary(*value);
            auto insert = tool.GetParameters();
            field::ForEach<typename Tool::Parameters>(
                [&](const auto& each)
                {
                    // vary takes a reference to double, so members of other types fail the
                    // requirement and keep their values.
                    if constexpr (requires { vary(insert.*each.member); })
                        vary(insert.*each.member);
                });
            return TurningToolPointer(new Tool(kxTool::Holder(kxTurningSolidDefinition<double>(data)), 3, insert));
        }
        else
            throw std::logic_error("no catalogue tool");
    };
    // Dimensions that don't fit together make a constructor throw. Such a draw is dropped whole,
    // and as the generator runs on, the next try gets other numbers.
    for (;;)
        try
        {
            return VisitTool(model, build);
        }
        catch (const kxcadcamException&)
        {
            continue; // with other dimensions
        }
}

template <class T>
class TurningToolMesh : public testing::Test
{
};
using Scalars = testing::Types<float, double>;
TYPED_TEST_SUITE(TurningToolMesh, Scalars);

} // namespace

TYPED_TEST(TurningToolMesh, EachPartOfEitherHandIsThePrismOfItsOutline)
{
    for (const TurningHand hand : {TurningHand::Left, TurningHand::Right})
    {
        auto tools = MakeTurningCatalogue(hand);
        // Gives the outlines of the first catalogue tool to the contour classes, so that free
        // outlines go through the same checks.
        const kxContourTurningSolidDefinition<double> holder(GetHolderContour(*tools[0]), 10, hand,
                                                             ShankKind::SK_RECTANGULAR, Units::METRIC);
        tools.emplace_back(new kxContourTurningTool(kxTool::Holder(holder), GetCuttingPartContour(*tools[0]), 3));
        for (const auto& tool : tools)
        {
            SCOPED_TRACE(&tool - tools.data());
            ExpectPrism(MeshOf<TypeParam>(*tool, CUTTING_PART), GetCuttingPartContour(*tool), hand, 0, 3);
            // The top of the holder lies 0.005 mm below the cutting face.
            ExpectPrism(MeshOf<TypeParam>(*tool, HOLDER_PART), GetHolderContour(*tool), hand, -0.005, 10);
            EXPECT_EQ(MeshOf<TypeParam>(*tool, NON_CUTTING_PART | ARBOR_PART).GetTriangleCount(), 0u);
        }
    }
    const auto inchTool = MakeTurningCatalogue(TurningHand::Left, Units::INCH)[0];
    // The same 0.005 mm, counted in inches.
    EXPECT_NEAR(MeshOf<TypeParam>(*inchTool, HOLDER_PART).GetBoundingBox().max.y, -0.005 / 25.4, 1e-7);
}

TYPED_TEST(TurningToolMesh, OddDimensionsGiveAClosedPrismOrARefusal)
{
    Random random(5);
    int meshed = 0, refused = 0;
    for (int round = 0; round < GetCaseCount(6); ++round)
        for (const auto& model : MakeTurningCatalogue(TurningHand(round % 2)))
        {
            const TurningToolPointer tool = VaryDimensions(*model, random);
            for (const std::uint32_t part : {CUTTING_PART, HOLDER_PART})
                try
                {
                    const auto mesh = MeshOf<TypeParam>(*tool, part);
                    ++meshed;
                    EXPECT_TRUE(IsClosedSurface(mesh) && GetEnclosedVolume(mesh) > 0)
                        << "type " << int(tool->GetType()) << ", part " << part << ", round " << round;
                }
                catch (const misc::kxException& error)
                {
                    // 7053 is the one refusal that is accepted here; another code fails the test.
                    ++refused;
                    EXPECT_EQ(error.GetErrorCode(), 7053u) << misc::ToStdString(error.GetMessage());
                }
        }
    // Keeps the test from passing on refusals: more than ten parts must be meshed for each one
    // refused.
    EXPECT_LT(refused, meshed / 10);
}

TYPED_TEST(TurningToolMesh, AnOutlineThatDoublesBackIsClosedAndOneThatCrossesIsRefused)
{
    const auto meshInsert = [](const kx2dPolyLine<double>::Points& corners)
    {
        // The holder just has to be valid, as only the cutting part is meshed.
        const kxContourTurningSolidDefinition<double> holder(
            GetHolderContour(kxRoundTurningTool()), 10, TurningHand::Right, ShankKind::SK_RECTANGULAR, Units::METRIC);
        const auto insert = PolyLineToContour(kx2dPolyLine<double>(corners));
        return MeshOf<TypeParam>(kxContourTurningTool(kxTool::Holder(holder), insert, 3), CUTTING_PART);
    };
    // The first as a holder does whose seat reaches below its head.
    for (const auto& mesh : {meshInsert({{0, 0}, {-1, -16}, {-1, -15}, {-1, -40}, {9, -40}, {9, 0}, {0, 0}}),
                             meshInsert({{0, 0}, {-1, -16}, {-1, -40}, {12, -40}, {9, -40}, {9, 0}, {0, 0}})})
    {
        EXPECT_TRUE(IsClosedSurface(mesh));
        // The rectangle of 10 by 40 lacks a triangle of 1 by 16 at one corner. The stretches that
        // run there and back, up to -15 or out to 12, add no area.
        EXPECT_NEAR(GetEnclosedVolume(mesh), 3 * (400 - 8), 1e-3);
    }
    // The first and third side cross at (1.6, 2.4) and form loops of 7.2 and 3.2 with opposite
    // turns. The areas differ by 4, so a test for a vanishing area alone wouldn't find this
    // crossing.
    EXPECT_CODE(meshInsert({{0, 0}, {4, 6}, {4, 0}, {0, 4}, {0, 0}}), 7053);
    EXPECT_CODE(meshInsert({{0, 0}, {4, 4}, {4, 0}, {0, 4}, {0, 0}}), 7053); // the areas of the loops cancel
}

TYPED_TEST(TurningToolMesh, ASpeedShapeHasTheVolumeOfItsCrossSections)
{
    constexpr double degree = std::numbers::pi / 180;
    Random random(6);
    for (int i = 0; i < GetCaseCount(60); ++i)
    {
        const double w = random.Number(4, 12);
        // Stays below half the smallest width, so that some flat bottom remains. Each fifth body
        // has sharp edges.
        const double r = i % 5 ? random.Number(0.2, 1.9) : 0;
        const double h = random.Number(15, 25);
        const double flank = random.Number(2, 20) * degree;
        const double rise = random.Flip() ? 0 : random.Number(0, 10) * degree;
        const double rho = random.Number(30, 90);
        const double limit = random.Number(5, 40);
        const kxSpeedShapeTool tool = MakeSpeedShape({w, 0, r, h, flank / degree, rise / degree, rho, limit});
        const auto mesh = MeshOf<TypeParam>(tool, ALL_TOOL_PARTS);

        // Half the flat bottom at x = 0. The centre of the rounding lies r above the bottom and r
        // away from the flank, which is r / cos(flank) when measured sideways.
        const double width = w / 2 + r * std::tan(flank) - r / std::cos(flank);
        // The sides curve inwards on arcs of radius rho. The body ends at the limit or where the
        // arcs have used up the half width: with width 4 and rho 50 that is at sqrt(2500 - 46 *
        // 46), about 19.6.
        const double length = std::min(limit, std::sqrt(rho * rho - std::pow(width - rho, 2)));
        constexpr int slices = 1000;
        double volume = 0;
        for (int slice = 0; slice < slices; ++slice)
        {
            const double x = length * (slice + 0.5) / slices;
            const double inset = rho - std::sqrt(rho * rho - x * x);
            // The bottom has risen by tan(rise) * x, and the leaning flanks stand further apart up
            // there.
            const double flat = w / 2 + (r + std::tan(rise) * x) * std::tan(flank) - r / std::cos(flank) - inset;
            const double top = w / 2 + h * std::tan(flank) - inset;
            // Half of it: from the bottom to the end of the arc, and a trapezoid above.
            const double arc = r * (1 - std::sin(flank));
            // The sector of angle pi / 2 - flank less the right triangle with the legs r *
            // sin(flank) and r * cos(flank). With an upright flank this would be a quarter disc.
            const double corner = r * r * (std::numbers::pi / 2 - flank - std::sin(flank) * std::cos(flank)) / 2;
            // The trapezoid starts where the arc touches the flank, r * cos(flank) beyond the
            // flat, and ends at the top.
            const double above = (flat + r * std::cos(flank) + top) / 2 * (h - std::tan(rise) * x - arc);
            volume += 2 * (flat * arc + corner + above) * length / slices;
        }
        ASSERT_TRUE(IsClosedSurface(mesh) && DoNormalsFollowCorners(mesh)) << i;
        EXPECT_NEAR(GetEnclosedVolume(mesh), volume, 0.003 * volume) << i;
        EXPECT_EQ(mesh.GetBoundingBox().min.y, -mesh.GetBoundingBox().max.y);
    }
}

TEST(SpeedShapeMesh, ChordsKeepToTheToleranceAndTheOtherPartsStandOnTheBody)
{
    const kxSpeedShapeTool tool(CreateHolderFromCylinder(40, 30, Units::METRIC),
                                CreateArborFromCylinder(16, 10, Units::METRIC), {30, 0, 1, 20, 10, 0, 15, 15},
                                Units::METRIC);
    // Across the middles of the chords along the top edge of the body, an arc of radius 15.
    const kxTMesh<double> body = MeshOf<double>(tool, CUTTING_PART);
    // At height 20 the body is 15 + 20 * tan(10 degrees) wide to each side, and the centre of the
    // arc lies its radius of 15 further in.
    const double middle = 15 + 20 * std::tan(10 * std::numbers::pi / 180) - 15;
    for (std::size_t i = 0; i < body.GetTriangleCount(); ++i)
        for (int corner = 0; corner < 3; ++corner)
        {
            const auto a = body.GetTrianglePoint(i, corner), b = body.GetTrianglePoint(i, (corner + 1) % 3);
            // Picks the edges along one side of the top. A chord is furthest from its arc at its
            // middle, so that point is the one to check.
            if (a.z == 20 && b.z == 20 && a.y > 0 && b.y > 0 && a.x != b.x)
            {
                EXPECT_GT(std::hypot((a.x + b.x) / 2, (a.y + b.y) / 2 - middle), 15 - tolerance);
            }
        }
    // The parts are stacked: a body of 20, an arbor of 10 and a holder of 30.
    EXPECT_EQ(MeshOf<double>(tool, ARBOR_PART).GetBoundingBox().min.z, 20);
    EXPECT_EQ(MeshOf<double>(tool, HOLDER_PART).GetBoundingBox().min.z, 30);
    EXPECT_EQ(MeshOf<double>(tool, ALL_TOOL_PARTS).GetBoundingBox().max.z, 60);
    EXPECT_EQ(MeshOf<double>(tool, NON_CUTTING_PART).GetTriangleCount(), 0u);
}

TEST(SpeedShapeMesh, SurvivesDimensionsThatNobodyChecked)
{
    EXPECT_EQ(MeshOf<double>(kxSpeedShapeTool(), CUTTING_PART).GetTriangleCount(), 0u);
    // The rounding is too big for the width: half the flat bottom would be 0.5 + 0.866 - 1.732 =
    // -0.366, and the length would need the root of a negative number. The body is expected to
    // reach as far as the radius of its arc, 5.
    EXPECT_EQ(MeshOf<double>(MakeSpeedShape({1, 0, 1.5, 10, 30, 0, 5, 50}), CUTTING_PART).GetBoundingBox().min.x, -5);
    EXPECT_THROW(MeshOf<double>(MakeSpeedShape({1e12, 0, 1e9, 10, 30, 0, 5, 50}), CUTTING_PART), misc::kxException);
    // In this mode just the flat section at x = 0 is meshed, 8 wide and 10 high.
    const auto face = kxSpeedShapeToolMeshCreator<double>(MakeSpeedShape({8, 0, 0, 10, 0, 0, 50, 9}),
                                                          SpeedShapeMeshMode::Face, tolerance)
                          .GetMesh();
    EXPECT_EQ(face->GetBoundingBox(), kxTool::Box({0, -4, 0}, {0, 4, 10}));
}

TEST(GenericToolMesh, PartsStandWhereTheyArePlacedAndFaceOutwardsInAMirror)
{
    using Matrix = kxMatrix<double, 4, 4>;
    const auto place = []<class Part>(std::vector<kxPartPlacement<Part>>& parts, Units units, const Matrix& placement)
    {
        const kxTMesh<double> cube(kxContainerMesh<double>(MakeCube<double>({}, 1), units));
        parts.push_back({misc::kxAutoPointer<Part>(new Part(kxMeshSolidDefinition<double>(cube))),
                         misc::kxAutoPointer<Matrix>(new Matrix(placement))});
    };
    kxGenericToolParts parts;
    // Takes x to -2 - x, so the unit cube comes to lie between -3 and -2.
    place(parts.cuttingParts, Units::METRIC, Matrix({-1, 0, 0, -2, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}));
    place(parts.cuttingParts, Units::METRIC, Matrix());
    // The placement counts in the millimetres of the tool, the cube in its own inches. Its top is
    // therefore at 5 + 25.4.
    place(parts.holders, Units::INCH, Matrix({1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 5, 0, 0, 0, 1}));
    const kxGenericTool tool(parts, Units::METRIC);

    const auto inserts = MeshOf<float>(tool, CUTTING_PART | ARBOR_PART);
    EXPECT_TRUE(IsClosedSurface(inserts) && DoNormalsFollowCorners(inserts));
    // If the mirrored triangles weren't turned round, the cubes would count -1 and 1 and cancel.
    EXPECT_NEAR(GetEnclosedVolume(inserts), 2, 1e-6);
    EXPECT_EQ(inserts.GetBoundingBox().min.x, -3);
    EXPECT_NEAR(MeshOf<double>(tool, HOLDER_PART).GetBoundingBox().max.z, 30.4, 1e-6);

    EXPECT_MESSAGE(kxExtrudedToolMeshCreator<float>(tool, 0.1f, 0, ALL_TOOL_PARTS).GetMesh(),
                   L"cadcam::kxExtrudedToolMeshCreator<float>::Default: kxExtrudedToolMeshCreator: unexpected tool");
    EXPECT_CODE(kxGenericToolMeshCreator<float>(kxRoundTurningTool(), 0.1f, 0, ALL_TOOL_PARTS).GetMesh(), 2020);
}

TEST(TurningToolConversion, KeepsTheShapeAndRefusesWhatHasNone)
{
    using Converter = TypedToGenericExtrudedConverter;
    const kxDiamondTurningTool diamond(Units::INCH);
    const auto generic = Converter::Convert(diamond, tolerance);
    EXPECT_TRUE(MeshOf<double>(*generic, ALL_TOOL_PARTS).IsEqual(MeshOf<double>(diamond, ALL_TOOL_PARTS)));
    // A tool that is generic already comes back equal, even with a tolerance of 0.
    EXPECT_EQ(*Converter::Convert(*generic, 0), *generic);

    EXPECT_THROW(Converter::Convert(diamond, 1e-12), misc::kxException);
    EXPECT_MESSAGE(Converter::Convert(kxWireTool(), tolerance),
                   L"cadcam::TypedToGenericExtrudedConverter::Default: Unsupported tool type.");
    // A default contour tool has a holder without a solid.
    EXPECT_MESSAGE(Converter::Convert(kxContourTurningTool(), tolerance),
                   L"`anonymous-namespace'::TypedExtrudedToolHolderConverter::Visit: Solid can't be empty!");
}
