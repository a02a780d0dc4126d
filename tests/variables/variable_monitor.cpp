// How many watched variables have changed, as the status line shows it.
#include "variables/variable_monitor.h"

#include "runtime/ZrRxVariablesDictionary.h"
#include "support/Drafting.h"

TEST_F(Drafting, WatchedVariablesAreToldWhenTheirNumberGrows)
{
    struct Monitor : IZrSysvarMonitor {
        int differenceNumber() override { return number; }
        bool isBalloonAlertEnabled() override { return true; }
        int number = 0;
    } monitor;
    ZrSysvarMonitorActionUIStatusUpdate status;
    const struct {
        int number, shown;
        bool isTold;
    } steps[] = {{6, 5, true}, {7, 5, false}, {3, 3, false}, {4, 4, true}, {0, 0, false}};
    for (const auto& step : steps) {
        ZrRxVariablesDictionary::setInt16(L"*SYSVARMONITORSHOWBUBBLE", 0);
        monitor.number = step.number;
        status.onOperationEnded(monitor);
        EXPECT_EQ(ZrRxVariablesDictionary::getInt16(L"*SYSVARMONITORDIFNUMBER"), step.shown) << step.number;
        EXPECT_EQ(ZrRxVariablesDictionary::getBool(L"*SYSVARMONITORSHOWBUBBLE"), step.isTold) << step.number;
    }
}
