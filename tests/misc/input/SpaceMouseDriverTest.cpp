/*
 * Checks that the driver functions give fixed results while no driver is there, and pass calls on
 * once one is installed. The installed driver records the names of the calls that reach it, and
 * TakeCalls returns them in order, so a test can also see which calls were held back.
 */
#include "support/InputDevices.h"

#include <gmock/gmock.h>

namespace
{

using namespace misc::spaceMouse;
using testing::ElementsAre;

TEST(SpaceMouseDriver, GivesFixedResultsUntilItIsInstalled)
{
    // The result without a driver depends on the function: 16 for a status, 0 for dispatching,
    // null for opening and -1 for the number of devices.
    EXPECT_EQ(SiInitialize(), 16);
    EXPECT_EQ(SiConnect(0, "more"), 16);
    EXPECT_EQ(SiGetButtonName(nullptr, 0, nullptr), 16);
    EXPECT_EQ(SiDispatch(nullptr, nullptr, nullptr, nullptr), 0);
    EXPECT_EQ(SiOpen("", anyDevice, nullptr, eventMode, nullptr), nullptr);
    EXPECT_EQ(SiGetNumDevices(), -1);
    EXPECT_EQ(GetLastDriverError(), 16);

    const InstalledDriver driver;
    EXPECT_EQ(SiGetNumDevices(), StandInDriver::idleResult);
    EXPECT_EQ(GetLastDriverError(), 2);
    SiTerminate();
    SiInitialize();
    SiTerminate();
    SiGetCompanyIcon();
    SpwErrorString(1);
    EXPECT_EQ(GetLastDriverError(), 5);
    // The list opens with an SiInitialize that this test does not call itself before
    // SiGetNumDevices.
    EXPECT_THAT(driver.TakeCalls(), ElementsAre("SiInitialize", "SiGetNumDevices", "SiTerminate", "SiInitialize",
                                                "SiTerminate", "SiGetCompanyIcon", "SpwErrorString"));
}

TEST(SpaceMouseDriver, NeverSeesBadArguments)
{
    const InstalledDriver driver;
    ASSERT_EQ(SiConnect(0), 0);
    wchar_t text[4] = {};
    std::uint32_t size = 4, zero = 0;
    // Each call has one bad argument, such as a null output, a zero size, axis 7 or assignment -3.
    // The null device is not the reason, as the accepted calls below pass it too.
    for (const int result : {SiGetButtonName(nullptr, 0, text), SiGetButtonName(nullptr, 1, nullptr),
                             SiSyncGetAxisLabel(nullptr, 7, text, &size), SiSyncGetAxisLabel(nullptr, 1, text, &zero),
                             SiSyncGetAxisLabel(nullptr, 1, text, nullptr),
                             SiSyncGetAxisLabel(nullptr, 1, nullptr, &size), SiSyncSetButtonAssignment(nullptr, 1, -3),
                             SiSyncSetFilter(nullptr, 1, 0xFFFFFFFF), SiSyncGetScaleRz(nullptr, nullptr)})
        EXPECT_EQ(result, 4);
    EXPECT_EQ(GetLastDriverError(), 1);

    // Axis 6 and assignment -2 are the nearest values that still pass, and only these two calls
    // show up in the list.
    SiSyncGetAxisLabel(nullptr, 6, text, &size);
    SiSyncSetButtonAssignment(nullptr, 1, -2);
    EXPECT_THAT(driver.TakeCalls(), ElementsAre("SiInitialize", "SiSyncGetAxisLabel", "SiSyncSetButtonAssignment"));
}

TEST(SpaceMouseDriverDeathTest, IsNotUsedWhileOneEntryPointIsMissing)
{
    // In a process of its own, because such a library stays loaded.
    const auto tryIt = []
    {
        const InstalledDriver driver("incomplete");
        // The exit status adds the number of recorded calls to the result, so a single call that
        // got through would change it.
        _exit(SiInitialize() + static_cast<int>(driver.TakeCalls().size()));
    };
    EXPECT_EXIT(tryIt(), testing::ExitedWithCode(unavailable), "");
}

} // namespace
