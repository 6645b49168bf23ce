/*
 * Checks how meshes are turned into solids of revolution with the volumex library, and how that
 * library is loaded. The meshes are boxes about the z axis, so the expected solids are cylinders
 * with simple radii and volumes. WithVolumex gives its tests access to the library's state,
 * through which they set the reported version and read the tolerance and the number of live
 * objects.
 */
#include "cadcam/volumex/kxToolApproximationHelper.h"

#include "cadcam/mesh/kxMeshFactory.h"
#include "cadcam/volumex/kxVolumexLibrary.h"
#include "standins/kxVolumex/StandIn.h"
#include "support/Exceptions.h"
#include "support/SolidMeshes.h"

using namespace cadcam;

namespace
{

constexpr auto metric = measures::Units::METRIC, inch = measures::Units::INCH;
using Helper = kxToolApproximationHelper<double>;

/// Its corners are 5 times the scale from the axis.
template <class T = double>
auto MakeBlock(T scale, T bottom, T top)
{
    return kxMeshFactory<T>::CreateBoxMesh({-3 * scale, -4 * scale, bottom}, {3 * scale, 4 * scale, top}, metric);
}

class WithVolumex : public testing::Test
{
protected:
    // The locals of the test are gone by now, so a count above zero means that a library object
    // was not released. The reset comes after the check and keeps settings such as the version
    // from reaching the next test.
    void TearDown() override
    {
        EXPECT_EQ(standIn.objectCount, 0);
        standIn = {};
    }

    StandInState& standIn = LoadVolumexStandIn();
};

TEST(WithoutVolumex, OnlyAnEmptyMeshHasASolid)
{
    EXPECT_THROW(kxVolumexLibrary(L"kxMissing.dll"), misc::kxException);
    // Without a mesh the library is not needed, and the solid takes the units that were asked for.
    EXPECT_EQ(Helper::CreateRevolvedSolidDefinition({}, inch, {})->GetUnits(), inch);
}

TEST_F(WithVolumex, TheLibraryMustBeCompatibleAndMakeAnObject)
{
    // The upper 16 bits and the lower 16 bits both matter: one value fails although its upper half
    // is 1900, the other although its lower half is 1.
    for (const std::uint32_t version : {1900u << 16 | 2, 1800u << 16 | 1})
    {
        standIn.version = version;
        EXPECT_MESSAGE(kxVolumexLibrary(), L"The volumex was built with a different compiler or settings!");
    }
    standIn.version = 1910 << 16 | 1;
    const kxVolumexLibrary library;
    EXPECT_EQ(standIn.objectCount, 1);
    // With a pointer as second argument no object is created, and the constructor has to report
    // that.
    EXPECT_MESSAGE(kxVolumexLibrary(kxVolumexLibrary::standardName, this),
                   L"Creating the volumex-library returned an empty object!");
}

TEST_F(WithVolumex, ASolidIsTheUnionOfThePiecesWithinTheRange)
{
    const auto mesh = MakeBlock<float>(1, -5, 12);
    mesh->Merge(*MakeBlock<float>(2, 10, 50));
    const auto solid = kxToolApproximationHelper<float>::CreateRevolvedSolidDefinition(mesh, inch, {0, 15});
    // The result keeps the units of the mesh although inches are passed.
    EXPECT_FLOAT_EQ(standIn.tolerance, 0.002f * 25);
    EXPECT_EQ(solid->GetUnits(), metric);
    // The range cuts the blocks to radius 5 from 0 to 10 and radius 10 from 10 to 15, which gives
    // 25 * 10 + 100 * 5. The overlap from 10 to 12 counts once.
    EXPECT_NEAR(GetRevolvedVolume(solid->GetProfilePolyLine()), (250 + 500) * std::numbers::pi, 0.1);
}

TEST_F(WithVolumex, PiecesThatLieApartAreRefused)
{
    const auto mesh = MakeBlock(1., 0., 5.);
    mesh->Merge(*MakeBlock(1., 8., 10.));
    EXPECT_MESSAGE(Helper::CreateRevolvedSolidDefinition(mesh, metric, {}),
                   L"Error in kxToolApproximationHelper<T>::CreateGenericRevolvedTool: Rotational profile of mesh does "
                   L"not contain exactly one contour.");
    // Starting at 6 leaves only the upper block. The height is that of the piece, 10 - 8, and not
    // the distance from the start of the range.
    EXPECT_NEAR(Helper::CreateRevolvedSolidDefinition(mesh, metric, Helper::HeightRange::From(6))->GetHeight(), 2,
                1e-6);
}

TEST_F(WithVolumex, AToolGetsThePartsThatHaveAMesh)
{
    const auto tool = Helper::CreateGenericRevolvedTool(MakeBlock(1., 0., 20.), {}, {}, MakeBlock(4., 0., 7.), metric);
    EXPECT_NEAR(tool->GetDiameter(), 10, 1e-6);
    EXPECT_NEAR(tool->GetHeightBelowHolder(), 20, 1e-6);
    EXPECT_NEAR(tool->GetHolder().GetHeight(), 7, 1e-6);
}

} // namespace
