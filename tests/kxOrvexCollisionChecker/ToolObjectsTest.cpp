/*
 * Tests how a tool's parts are named and numbered, and how the meshes of neighbouring parts are
 * joined. The joining tests build square slabs stacked along z, run JoinPartMeshes, which changes
 * the meshes in place, and compare bounding boxes to see which body grew and how far.
 */
#include "kxOrvexCollisionChecker/objects/kxSolidCollObjectCreator.h"
#include "solid/adapters/kxCollObjectVisitor.h"
#include "support/CheckerHost.h"
#include "support/Exceptions.h"

using namespace host;
using Creator = kxSolidCollObjectCreator;

namespace
{

misc::kxAutoPointer<cadcam::kxTMesh<double>> Slab(double halfWidth, double bottom, double top)
{
    return cadcam::kxMeshFactory<double>::CreateBoxMesh({-halfWidth, -halfWidth, bottom}, {halfWidth, halfWidth, top},
                                                        metric);
}

} // namespace

TEST(ToolObjects, AreNamedAfterToolDepthAndPart)
{
    // Parts are bit flags: 12 is 4 + 8, arbor and holder, and 15 is all four. An empty tool name
    // also drops the brackets.
    EXPECT_EQ(Creator::GetPartLeafId(L"T1", 12), L"T1 (Arbor Part + Holder Part)");
    EXPECT_EQ(Creator::GetPartLeafId(L"", 15), L"Flute Part + Shaft Part + Arbor Part + Holder Part");
    EXPECT_EQ(Creator::ToolPartFromIndex(Creator::ToolPartToIndex(4)), 4);
    // 3 sets two flags, so it has no single index.
    EXPECT_THROW(Creator::ToolPartToIndex(3), misc::kxException);
    EXPECT_THROW(Creator::ToolPartFromIndex(4), misc::kxException);

    const auto leaves = collision::CollectLeaves(Creator::CreatePartObject(BareMill(), L"T1", 15, 0.01, 0.01));
    EXPECT_TRUE(leaves.front()->GetName().starts_with(L"T1, offset 0.0100 (Flute Part) [shape"));
    EXPECT_EQ(leaves.back()->GetPartFlags(), 2u);
}

TEST(PartMeshes, TheSmallerFaceClosesASlitOfAtMostTwiceTheDepth)
{
    // The upper slab's half width is 2 and the depth 0.1, so slits up to 0.2 close. A lower slab
    // of 1 grows up to 10.2; one of 3, or an equal one of 2, leaves the growing to the upper slab.
    // A slit of 0.3 and an overlap of 1 stay as they are.
    const struct
    {
        double lowerWidth, gap, lowerTop, upperBottom;
    } cases[] = {{1, 0.2, 10.2, 10.2}, {3, 0.2, 10, 10}, {2, 0.1, 10, 10}, {1, 0.3, 10, 10.3}, {1, -1, 10, 9}};
    for (const auto& [lowerWidth, gap, lowerTop, upperBottom] : cases)
    {
        const PartMeshes meshes{Slab(lowerWidth, 0, 10), nullptr, nullptr, Slab(2, 10 + gap, 20)};
        JoinPartMeshes(meshes, 0.1);
        EXPECT_EQ(meshes[cadcam::CUTTING_PART]->GetBoundingBox(), Slab(lowerWidth, 0, lowerTop)->GetBoundingBox());
        EXPECT_EQ(meshes[cadcam::HOLDER_PART]->GetBoundingBox(), Slab(2, upperBottom, 20)->GetBoundingBox());
    }
}

TEST(PartMeshes, ABodyBetweenTwoOthersIsJoinedToBoth)
{
    const PartMeshes meshes{Slab(1, 5.2, 9.8), Slab(2, 0, 5), nullptr, nullptr};
    // The second slab joins the same mesh, so one part has bodies on both sides of the cutter.
    // Both slits are 0.2 wide, and the narrower cutter grows from 5.2 to 5 and from 9.8 to 10.
    meshes[cadcam::NON_CUTTING_PART]->Append(*Slab(2, 10, 15));
    JoinPartMeshes(meshes, 0.1);
    EXPECT_EQ(meshes[cadcam::CUTTING_PART]->GetBoundingBox(), Slab(1, 5, 10)->GetBoundingBox());
}
