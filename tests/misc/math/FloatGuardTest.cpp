/*
 * Checks two guards that change the floating-point state for a scope and put it back at its end.
 * One collects errors, which Check turns into exceptions, and keeps the host's traps from firing.
 * The other sets rounding and the treatment of denormals. Divide raises the conditions at run
 * time.
 */
#include "misc/math/kxFloatExceptionGuard.h"
#include "platform/FloatingPoint.h"

#include <gtest/gtest.h>

#include <cfenv>
#include <cmath>
#include <limits>

using namespace misc;

namespace
{

/// Keeps the compiler from calculating beforehand or later.
double Divide(double a, double b)
{
    volatile double dividend = a, divisor = b;
    volatile double result = dividend / divisor;
    return result;
}

// Expects the calculation to be reported once, with the given type and text. The second Check must
// be quiet, because reporting clears the error.
template <class Exception, class Function>
void ExpectReport(const char* message, Function calculate)
{
    const kxFloatExceptionGuard guard(true);
    calculate();
    try
    {
        guard.Check();
        ADD_FAILURE() << "nothing thrown for " << message;
    }
    catch (const Exception& error)
    {
        EXPECT_STREQ(error.what(), message);
    }
    EXPECT_NO_THROW(guard.Check());
}

} // namespace

TEST(FloatExceptionGuard, ReportsWhatWentWrongInItsScope)
{
    // Leaves a flag set that stays until something clears it, so the guard below has to start
    // afresh.
    Divide(1, 0);
    {
        const kxFloatExceptionGuard guard(true);
        Divide(1, 3);
        EXPECT_NO_THROW(guard.Check()) << "neither the earlier division nor rounding is an error";
    }
    const double huge = std::numeric_limits<double>::max(), tiny = std::numeric_limits<double>::min();
    ExpectReport<fe_divide_by_zero>("Division by zero", [] { EXPECT_TRUE(std::isinf(Divide(1, 0))); });
    ExpectReport<fe_invalid_operation>("Invalid operation", [] { Divide(0, 0); });
    ExpectReport<fe_overflow>("Numeric overflow", [&] { Divide(huge, 0.5); });
    // Dividing by 3 gives a result that is both below the normal range and rounded. Dividing by 2
    // would be exact and raise no underflow.
    ExpectReport<fe_underflow>("Numeric underflow", [&] { Divide(tiny, 3); });
    EXPECT_THROW(TranslateFloatException(0xC0000005), fe_unknown);
}

TEST(FloatExceptionGuard, SilencesAHostThatTraps)
{
    // With these traps a division by zero ends the process.
    feenableexcept(FE_DIVBYZERO | FE_INVALID);
    // The traps must be silenced whether or not the guard is asked to report errors.
    for (bool enable : {false, true})
    {
        const kxFloatExceptionGuard guard(enable);
        EXPECT_TRUE(std::isinf(Divide(1, 0)));
    }
    EXPECT_EQ(fegetexcept(), FE_DIVBYZERO | FE_INVALID);
    EXPECT_EQ(platform::GetFloatingPointControl() & platform::floatingPoint::exceptions, 0x80007u);
    // Traps left on would end the process in a later test that divides by zero.
    fedisableexcept(FE_ALL_EXCEPT);
}

TEST(FloatingPointStateGuard, RestoresRoundingAndDenormals)
{
    using namespace platform::floatingPoint;
    const double tiny = std::numeric_limits<double>::min();
    // Rounding to nearest takes 1/3 down, so rounding up gives a larger number and the two modes
    // can be told apart.
    const double down = Divide(1, 3);
    {
        // The first argument asks for rounding up and for denormals to become 0, and the second
        // names the settings it may touch. Half of the smallest normal number is a denormal and so
        // turns into 0.
        const kxFloatingPointStateGuard guard(0x0200 | 0x03000000, rounding | denormalControl);
        EXPECT_EQ(std::fegetround(), FE_UPWARD);
        EXPECT_GT(Divide(1, 3), down);
        EXPECT_EQ(Divide(tiny, 2), 0);
        {
            // Built from another guard, it brings back the state from outside that guard until its
            // own scope ends.
            const kxFloatingPointStateGuard outside(guard);
            EXPECT_EQ(Divide(1, 3), down);
        }
        {
            const kxFloatingPointStateGuard nearest{kxFloatingPointStateGuard::RoundToNearest()};
            EXPECT_EQ(Divide(1, 3), down);
        }
        EXPECT_GT(Divide(1, 3), down);
    }
    EXPECT_EQ(Divide(1, 3), down);
    EXPECT_GT(Divide(tiny, 2), 0);
}
