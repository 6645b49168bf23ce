/*
 * Fixes how coordinate systems with a full, partial or absent set of axes map points, how a clone
 * stands apart from its original, and how kxTCSijkGetter reads three axes from different kinds.
 * The axes passed to CreateCoordSystem decide the kind.
 */
#include "cadcam/geodef/kxTCSijkGetter.h"
#include "support/Exceptions.h"

using namespace geoDef;

using V2 = mathdef::kxTVector2<double>;
using V3 = mathdef::kxTVector3<double>;

TEST(CoordSystem, MapsLocalPointsAlongItsAxes)
{
    const V3 origin(1, 2, 3);
    const V3 p(2, 5, 7);
    EXPECT_EQ(kxTijkCoordSystem3d<double>(origin, {2, 0, 0}, {0, 2, 0}, {0, 0, 2}).ToGlobal({1, 1, 1}), V3(3, 4, 5));
    // Without a third axis the third coordinate is dropped: origin + 2i + 5j = (1, 4, 8).
    EXPECT_EQ(kxTijCoordSystem3d<double>(origin, {0, 1, 0}, {0, 0, 1}).ToGlobal(p), V3(1, 4, 8));
    EXPECT_EQ(kxTiCoordSystem3d<double>(origin, {0, 1, 0}).ToGlobal(p), V3(1, 4, 3));
    // With no axes at all nothing is dropped, and the point is just moved by the origin.
    EXPECT_EQ(kxTCoordSystem3d<double>(origin).ToGlobal(p), V3(3, 7, 10));
    EXPECT_EQ(kxTijCoordSystem2d<double>({1, 2}, {0, 1}, {1, 0}).ToGlobal({3, 5}), V2(6, 5));
    EXPECT_EQ(kxTiCoordSystem2d<double>({5, 0}, {0, 1}).ToGlobal({3, 9}), V2(5, 3));
    EXPECT_EQ(kxTCoordSystem2d<double>({5, 0}).ToGlobal({3, 9}), V2(8, 9));

    const kxTijkCoordSystem3d<double> turned(origin, {0, 1, 0}, {0, 0, 1}, {1, 0, 0});
    EXPECT_EQ(turned.ToLocal(turned.ToGlobal(p)), p);
    EXPECT_EQ(kxTCoordSystem2d<double>({5, 0}).ToLocal({8, 9}), V2(3, 9));
}

TEST(CoordSystem, ACloneMovesAlone)
{
    const auto system = CreateCoordSystem(V3(0, 0, 0), V3(1, 0, 0));
    const auto clone = system->Clone();
    TranslateCoordSystem(*clone, V3(1, 1, 1));
    EXPECT_EQ(clone->ToGlobal({2, 0, 0}), V3(3, 1, 1));
    EXPECT_EQ(system->GetOrigin(), V3(0, 0, 0));
}

TEST(CoordSystem, AxesAreReadWhateverTheKind)
{
    const kxTCSijkGetter<double> completed(*CreateCoordSystem(V3(1, 2, 3), V3(2, 0, 0), V3(0, 3, 0)));
    EXPECT_EQ(completed.GetOrigin(), V3(1, 2, 3));
    EXPECT_EQ(completed.GetJ(), V3(0, 3, 0));
    // The missing axis is the cross product of the other two, not brought to length 1: 2 * 3 = 6.
    EXPECT_EQ(completed.GetK(), V3(0, 0, 6));

    const V3 i(1, 0, 0);
    const V3 k(0, 0, -1);
    // A given third axis is passed on as it is, even where the cross product would be zero.
    EXPECT_EQ(kxTCSijkGetter<double>(*CreateCoordSystem(V3(), i, i, k)).GetK(), k);
    EXPECT_MESSAGE(kxTCSijkGetter<double>{*CreateCoordSystem(V3(), i)},
                   L"Unable to get Helix coordinates from an kxTiCoordSystem3d");
    EXPECT_MESSAGE(kxTCSijkGetter<double>{*CreateCoordSystem(V3())},
                   L"Unable to get Helix coordinates from an kxTCoordSystem3d");
}
