#include "variables/variable_monitor.h"

#include <algorithm>

#include "runtime/ZrRxVariablesDictionary.h"

void ZrSysvarMonitorActionUIStatusUpdate::onOperationEnded(IZrSysvarMonitor& monitor)
{
    constexpr int mostShown = 5;
    const wchar_t* const shown = L"*SYSVARMONITORDIFNUMBER";
    const auto number = static_cast<short>(std::min(monitor.differenceNumber(), mostShown));
    const short before = ZrRxVariablesDictionary::getInt16(shown);
    if (before == number)
        return;
    ZrRxVariablesDictionary::setInt16(shown, number);
    if (before < number && monitor.isBalloonAlertEnabled())
        ZrRxVariablesDictionary::setInt16(L"*SYSVARMONITORSHOWBUBBLE", 1);
}
