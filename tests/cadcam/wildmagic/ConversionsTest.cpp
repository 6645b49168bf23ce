/*
 * Checks the conversions between the library's own points and arcs and those of Wild Magic, mostly
 * by converting there and back. It also covers the ownership and range rules of the arrays and the
 * exception type that carries Wild Magic error codes.
 */
#include "cadcam/wildmagic/WMConversions.h"
#include "cadcam/wildmagic/kxWMException.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <libwildmagic/Wm5Arc2.h>
#include <libwildmagic/Wm5Vector3.h>

using namespace cadcam;
using namespace WMAdapter;

TEST(WildMagicConversions, ArcsComeBackCounterClockwise)
{
    Random random(1);
    for (int i = 0; i < 500; ++i)
    {
        // Sweeps run both ways, but stay clear of 0 and 360, where the two end points would
        // coincide.
        const kx2dArc<double> arc(random.Point2d<double>(5), random.Number(0.1, 5), random.Number(0, 360),
                                  (random.Flip() ? 1 : -1) * random.Number(1, 359));
        kx2dArc<double> back;
        FromWmArc2(ToWmArc2(arc), back);
        EXPECT_FALSE(back.IsClockwise());
        EXPECT_EQ(back.GetRadius(), arc.GetRadius());
        // Start and end may be swapped on the way back, so only values that do not depend on the
        // direction are compared.
        EXPECT_LE((back.GetMiddlePoint() - arc.GetMiddlePoint()).Length(), 1e-9);
        EXPECT_NEAR(back.GetLength(), arc.GetLength(), 1e-9);
    }
    kx2dArc<double> arc;
    // Equal end points mean an empty arc and not a full circle, and the direction (0, -1) is given
    // as 270 instead of -90.
    FromWmArc2(Wm5::Arc2<double>({0, 0}, 1, {0, -1}, {0, -1}), arc);
    EXPECT_EQ(arc.GetStartAngle(), 270);
    EXPECT_EQ(arc.GetSweepAngle(), 0);
}

TEST(WildMagicConversions, ArraysHoldEveryPoint)
{
    const std::vector<kxTPoint2d<float>> points{{1, 2}, {3, 4}};
    WmVectorArray<Wm5::Vector2<float>> array;
    ToWmVectorArray(points, array);
    EXPECT_EQ(array.GetCount(), 2u);
    EXPECT_EQ(array.GetElements()[1][1], 4);
    // Two elements have the indices 0 and 1, so 2 is the first one out of range.
    EXPECT_THROW(array.Set(2, Wm5::Vector2<float>(0, 0)), misc::kxIdxRangeException<std::uint64_t>);

    std::vector<float> x, y;
    ToWmCoordinateLists(points, x, y);
    EXPECT_EQ(y, std::vector<float>({2, 4}));
    WmVectorArray<float> xs, ys;
    ToWmCoordinateArrays(points, xs, ys);
    EXPECT_EQ(ys.GetElements()[1], 4);

    const auto vectors = ToWmVectorList<double>(std::vector<kxTPoint3d<double>>{{1, 2, 3}});
    // The five old entries must give way to the single converted one.
    std::vector<mathdef::kxTVector3<double>> back(5);
    FromWmVectors(vectors.data(), 1, back);
    EXPECT_EQ(back, (std::vector<mathdef::kxTVector3<double>>{{1, 2, 3}}));

    // Convert allocates the array, and the caller has to free it with delete[]. The target must be
    // null beforehand; a pointer that is already set is refused, so the array it holds is not
    // lost.
    Wm5::Vector2<float>* target = nullptr;
    Converter2D<float>::Convert(target, points);
    EXPECT_EQ(target[1][0], 3);
    EXPECT_MESSAGE(Converter2D<float>::Convert(target, points), L"Converter2D<T>::Convert: KX_NULL pointer passed.");
    delete[] target;
}

TEST(WildMagicException, KeepsItsTypeAndTable)
{
    const kxWMException error(7053);
    EXPECT_EQ(error.GetMessage(), L"Contour triangulation error");
    // Rethrowing through the clone must keep the derived type, or handlers for kxWMException would
    // miss it.
    EXPECT_THROW(error.Clone()->Rethrow(), kxWMException);
    // A code without an entry in the table gives an empty text and no further error.
    EXPECT_EQ(kxWMException(3).GetMessage(), L"");
}
