/*
 * Checks that a change of units rescales a measurable object's lengths and that a refused change
 * leaves the units alone. SetUnits hands the new units and a factor to Rod's Scale, which records
 * both effects for the tests to read. ExpectCode compares the number and text of an exception.
 */
#include "misc/units/kxMeasurable.h"
#include "misc/units/kxmeasuresException.h"

#include <gtest/gtest.h>

#include <functional>

using namespace measures;

namespace
{

struct Rod : kxMeasurable
{
    explicit Rod(Units units) : kxMeasurable(units) {}
    void Scale(Units units, const double& factor) override
    {
        if (isStiff)
            throw std::runtime_error("stiff");
        length *= factor;
        scaledTo = units;
    }

    double length = 254;
    Units scaledTo{};
    bool isStiff = false;
};

void ExpectCode(std::uint32_t code, const wchar_t* message, const std::function<void()>& action)
{
    try
    {
        action();
        ADD_FAILURE() << "nothing thrown";
    }
    catch (const kxmeasuresException& error)
    {
        EXPECT_EQ(error.GetErrorCode(), code);
        EXPECT_EQ(error.GetMessage(), message);
    }
}

} // namespace

TEST(Measurable, RescalesItsLengthsWithItsUnits)
{
    Rod rod(Units::METRIC);
    rod.SetUnits(Units::METRIC, false);
    EXPECT_EQ(rod.scaledTo, Units{});

    rod.SetUnits(Units::INCH, false);
    EXPECT_EQ(rod.scaledTo, Units::INCH);
    // 254 mm / 25.4 = 10 inches.
    EXPECT_DOUBLE_EQ(rod.length, 10);

    // With true the length isn't scaled: the 10 stays and just its units change.
    rod.SetUnits(Units::METRIC, true);
    EXPECT_DOUBLE_EQ(rod.length, 10);
    EXPECT_EQ(rod.GetUnits(), Units::METRIC);
}

TEST(Measurable, RefusalsLeaveTheUnits)
{
    const auto unknown = static_cast<Units>(3);
    Rod rod(Units::METRIC);
    ExpectCode(2141, L"Unknown Units", [&] { Rod{unknown}; });
    ExpectCode(2141, L"Unknown Units", [&] { rod.SetUnits(unknown, false); });
    ExpectCode(2146, L"Undefined ScaleFactor", [&] { GetScaleFactor(Units::METRIC, unknown); });
    EXPECT_EQ(GetScaleFactor(unknown, unknown), 1);

    rod.isStiff = true;
    // If Scale throws, the old units must stay, or they would no longer fit the unscaled length.
    EXPECT_THROW(rod.SetUnits(Units::INCH, false), std::runtime_error);
    EXPECT_EQ(rod.GetUnits(), Units::METRIC);
}
