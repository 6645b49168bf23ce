#include "cc/primitives/kxCollSphere.h"
#include "cc/primitives/kxCollTrandel.h"
#include "support/PrimitiveOracle.h"

#include <gtest/gtest.h>

using namespace cc;
using support::PrimitiveOracle;
using support::ProfileOutline;

namespace
{

const kxTolerance tolerance(measures::Units::METRIC, 0.01);

ProfileOutline ConeOutline(double bottom, double bottomRadius, double topRadius, double height)
{
    return ProfileOutline(bottom)
        .LineTo(bottom, bottomRadius)
        .LineTo(bottom + height, topRadius)
        .LineTo(bottom + height, 0.0);
}

} // namespace

TEST(AnalyticPrimitives, CylindersAgreeWithTheirOutline)
{
    const double sizes[][3] = {{0.0, 2.0, 5.0}, {-3.0, 4.0, 1.0}, {40.0, 0.5, 60.0}, {1.0, 5.0, 1e-3}};
    for (const auto& [bottom, radius, height] : sizes)
    {
        const ProfileOutline outline = ConeOutline(bottom, radius, radius, height);
        PrimitiveOracle(kxCollCylinder(bottom, radius, height, 0, tolerance), outline).CheckAll();
    }
}

TEST(AnalyticPrimitives, ConesAgreeWithTheirOutline)
{
    const double sizes[][4] = {{0.0, 1.0, 4.0, 3.0}, {-3.0, 4.0, 1e-3, 8.0}, {40.0, 2.0, 2.5, 30.0}};
    for (const auto& [bottom, bottomRadius, topRadius, height] : sizes)
    {
        const ProfileOutline outline = ConeOutline(bottom, bottomRadius, topRadius, height);
        PrimitiveOracle(kxCollCone(bottom, bottomRadius, topRadius, height, 0, tolerance), outline).CheckAll();
    }
}

TEST(AnalyticPrimitives, SpheresAgreeWithTheirOutline)
{
    for (const double bottom : {0.0, -1.0, 30.0})
    {
        const ProfileOutline outline = ProfileOutline(bottom).ArcTo(bottom + 4.0, 0.0, bottom + 2.0, 0.0);
        PrimitiveOracle(kxCollSphere(bottom, 2.0, tolerance), outline).CheckAll();
    }
}
