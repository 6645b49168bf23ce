/*
 * Checks what a collision check hands back and what happens when it fails: the texts of
 * exceptions, the translation of kernel failures, derived tolerances, split offsets and the result
 * type itself. Pretender swaps the inner check of a sphere for a function given by the test, so
 * that CheckPoint runs its real recovery over failures made to order, and counts the calls. The
 * last test looks at the type that a primitive reports.
 */
#include "cc/primitives/kxCollPrimitiveTypeTeller.h"
#include "cc/primitives/reshape/kxOffsetTriple.h"
#include "cc/primitives/shapes/TrandelPrimitives.h"
#include "cc/primitives/shapes/kxCollSphere.h"
#include "cc/prof/ProfExceptions.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

#include <functional>

using namespace cc;

namespace
{

using Point = kxCollPrimitiveGeo::Point;

const kxTolerance tolerance(measures::Units::METRIC, 0.01);

/// A ball whose checks do what a test says.
class Pretender : public kxCollSphere
{
public:
    // May be replaced between checks. It gets the stretch of the move to look at, from t0 to t1.
    std::function<kxCheckRes(double, double)> check;
    // Mutable because the overridden check is const.
    mutable int calls = 0;

    explicit Pretender(std::function<kxCheckRes(double, double)> check)
        : kxCollSphere(0.0, 1.0, tolerance), check(std::move(check))
    {
    }

    kxCheckRes CheckPointImpl(const Point&, double t0, double t1) const override
    {
        ++calls;
        return check(t0, t1);
    }
};

} // namespace

TEST(CollCoreException, HasTheTextOfItsCode)
{
    EXPECT_EQ(kxcollCoreException(7004).GetMessage(),
              L"Internal Error: Error on the offseted profile , number of points < 2 ");
    EXPECT_EQ(kxcollCoreException(1).GetMessage(), L"Unknown error.");

    const std::unique_ptr<misc::kxException> held = std::make_unique<CollCoreException>(5, L"text");
    // The exception is held by its base class, and throwing the dereferenced pointer would slice
    // it; Rethrow has to throw the full type.
    EXPECT_THROW(held->Rethrow(), CollCoreException);
}

TEST(CollCoreException, StandsForTheMostSpecialFailureOfTheKernel)
{
    const struct
    {
        std::function<void()> fail;
        const wchar_t* message;
    } cases[] = {
        {[] { throw prof::NichtAlsHohlWerkzeugTeilMoeglichFehler(); }, L"Hollow tool could not be created."},
        {[] { throw prof::HohlWerkzeugFehler(); }, L"Cannot complete operation with specified tool."},
        {[] { throw prof::BewegungsFehler(); }, L"Invalid move."},
        {[] { throw prof::MotionFehler(); }, L"Motion error."},
        {[] { throw prof::KantenFehler(); }, L"Invalid edge."},
        {[] { throw prof::MathFehler(); }, L"Invalid arithmetic operation."},
    };
    for (const auto& [fail, message] : cases)
    {
        EXPECT_MESSAGE(TranslateKernelFailures(fail), message);
    }
    // What is no failure of the kernel passes through unchanged.
    EXPECT_THROW(TranslateKernelFailures([] { throw 5; }), int);
}

TEST(CheckTolerances, FollowFromTheCollisionTolerance)
{
    // The point tolerance is no fixed share of the collision tolerance: in metric units 0.1 gives
    // 0.0025 but 0.004 gives 0.001, and 0.1 in inches gives 0.0001.
    const struct
    {
        measures::Units units;
        double tolerance;
        double pointTolerance;
    } cases[] = {{measures::Units::METRIC, 0.1, 0.0025},
                 {measures::Units::METRIC, 0.004, 0.001},
                 {measures::Units::INCH, 0.1, 0.0001}};
    for (const auto& [units, value, pointTolerance] : cases)
    {
        kxCheckTolerances tolerances(kxTolerance(units, value));
        EXPECT_DOUBLE_EQ(tolerances.GetPointTolerance(), pointTolerance);
        // Each level divides by 4, so level 2 divides by 16. The relative tolerance is also
        // divided by the length of the motion, but not for a length of 0.5: at length 8, level 1
        // gives 4 * 8 = 32.
        EXPECT_EQ(tolerances.GetPointToleranceAt(2), tolerances.GetPointTolerance() / 16.0);
        tolerances.SetMotionLength(0.5);
        EXPECT_EQ(tolerances.GetRelativePointTolerance(), tolerances.GetPointTolerance());
        tolerances.SetMotionLength(8.0);
        EXPECT_EQ(tolerances.GetRelativePointToleranceAt(1), tolerances.GetPointTolerance() / 32.0);
    }

    kxTolerance inch(measures::Units::METRIC, 0.254);
    EXPECT_FALSE(inch == kxTolerance(measures::Units::INCH, 0.254));
    inch.SetUnits(measures::Units::INCH, false);
    // Changing the units converts the value: 0.254 mm / 25.4 = 0.01 inch.
    EXPECT_NEAR(inch.GetTolerance(), 0.01, 1e-15);
}

TEST(OffsetTriple, SharesACommonOffset)
{
    // The parts add up to the offsets again: common + radial rest, upper + radial rest and common
    // + axial rest. For {2, 3, 1} that is 1 + 1, 2 + 1 and 1 + 0. With {2, 2, -1} the common part
    // is 0 and not the smallest offset.
    const struct
    {
        kxOffsetTriple offsets;
        double common, upper, radialRest, axialRest;
    } cases[] = {
        {{2, 2, 2}, 2, 2, 0, 0}, {{2, 3, 1}, 1, 2, 1, 0}, {{-1, -1, 2}, -1, -1, 0, 3}, {{2, 2, -1}, 0, 0, 2, -1}};
    for (const auto& [offsets, common, upper, radialRest, axialRest] : cases)
    {
        EXPECT_EQ(offsets.GetCommon(), common);
        EXPECT_EQ(offsets.GetUpper(), upper);
        EXPECT_EQ(offsets.GetRadialRest(), radialRest);
        EXPECT_EQ(offsets.GetAxialRest(), axialRest);
    }
    EXPECT_TRUE(cases[0].offsets.IsUniform());
    EXPECT_FALSE(cases[1].offsets.IsUniform());
    EXPECT_FALSE(kxOffsetTriple().IsNonZero());
}

TEST(CheckRes, KeepsItsErrorWhenTheSourceIsGone)
{
    kxCheckRes copy;
    {
        const double interval[2] = {0.25, 0.5};
        // Two values make a contact from the first to the second, none an empty result, and a
        // single one an error with code 7001.
        EXPECT_EQ(MakeCheckRes(2, interval), kxCheckRes(0.25, 0.5, true));
        EXPECT_EQ(MakeCheckRes(0, interval), kxCheckRes());
        copy = MakeCheckRes(1, interval);
    }
    // The interval and the result that was copied are gone by now, so the copy must keep the error
    // alive by itself.
    ASSERT_TRUE(copy.HasError());
    EXPECT_EQ(copy.GetError()->GetErrorCode(), 7001u);
    EXPECT_FALSE(copy.collides);
    EXPECT_FALSE(copy == kxCheckRes());
}

TEST(CheckRecovery, ThrowsTheFailureOfAPrimitiveAtRest)
{
    Pretender broken([](double, double) -> kxCheckRes { throw prof::WerkzeugFehler(); });
    EXPECT_MESSAGE(broken.CheckPoint({}), L"Cannot complete operation with specified tool.");
    // Without a motion there is no stretch to divide, so the failure is thrown after a single
    // call.
    EXPECT_EQ(broken.calls, 1);
}

/// Between 0.3 and 0.4 of the move every check fails that includes 1/3, and there is a contact from 0.7 to 0.8.
TEST(CheckRecovery, AssumesContactOnlyWhereTheMoveStaysUnclear)
{
    // No binary fraction equals 1/3, so however often the move is halved, one piece still contains
    // it and fails.
    const double gap = 1.0 / 3.0;
    Pretender shaky(
        [&](double t0, double t1)
        {
            // A contact is cut to the stretch asked for: from 0.5 to 0.75 it is reported as 0.7 to
            // 0.75.
            kxCheckRes result;
            if (t0 <= gap && gap <= t1)
                result.SetError(7001, L"unclear");
            else if (t0 < 0.8 && t1 > 0.7)
                result.AddContact(std::max(t0, 0.7), std::min(t1, 0.8));
            return result;
        });
    shaky.SetMotion(kxFrameMove({}, {10.0, 0.0, 0.0}, {0.0, 0.0, 1.0}));
    const kxCheckRes result = shaky.CheckPoint({});
    EXPECT_TRUE(result.collides);
    EXPECT_TRUE(result.HasError());
    // The result is one interval from the unclear spot, where contact is assumed, to the end of
    // the real contact.
    EXPECT_NEAR(result.begin, gap, 1e-3);
    EXPECT_EQ(result.end, 0.8);

    // What succeeds in pieces carries no error, and a check that always fails comes to an end.
    shaky.check = [](double t0, double t1) { return t1 - t0 > 0.1 ? throw prof::MathFehler() : kxCheckRes(); };
    EXPECT_EQ(shaky.CheckPoint({}), kxCheckRes());
    shaky.calls = 0;
    shaky.check = [](double, double) -> kxCheckRes { throw prof::MathFehler(); };
    // With no piece that succeeds, contact is assumed for the whole move, and the number of calls
    // has to stay bounded.
    const kxCheckRes hopeless = shaky.CheckPoint({});
    EXPECT_TRUE(hopeless.collides && hopeless.HasError());
    EXPECT_EQ(hopeless.begin, 0.0);
    EXPECT_EQ(hopeless.end, 1.0);
    EXPECT_LE(shaky.calls, 100);
}

TEST(PrimitiveTypes, AreThoseOfTheKindThatAPrimitiveVaries)
{
    const kxCollConeTrandel cone(0.0, 1.0, 2.0, 3.0, 0, tolerance);
    // The type is that of a plain cone, and a clone reached through its base class must report the
    // same.
    EXPECT_EQ(GetPrimitiveType(cone), kxCollPrimitiveType::Cone);
    EXPECT_TRUE(kxPrimitiveTypeInfo(cone).IsCone());
    EXPECT_FALSE(kxPrimitiveTypeInfo(cone).IsCylinder());
    EXPECT_EQ(GetPrimitiveType(*cone.Clone()), kxCollPrimitiveType::Cone);
    EXPECT_MESSAGE(cone.CheckLine({}, {}), L"Check for kxCollConeTrandel with a line not implemented yet");
}
