/*
 * Passes on requests about variables to the table, the colour printer and the monitor.
 * setStringSysvar finds the row, checks it and sets it as a user would. Registering or
 * unregistering an action without a running monitor does nothing and gives no sign of it.
 */
#include "modules/variables/sysvar_records.h"

#include <climits>

#include "database/classic_lists.h"
#include "variables/colour_text.h"
#include "variables/private/set_value.h"
#include "variables/variable_monitor.h"

ZrString zrediPrintColor(const ZrCmColor& colour)
{
    return BagVars::printColor(colour);
}

bool setStringSysvar(const wchar_t* name, const wchar_t* text)
{
    const asymb* variable = findSysvar(name, true);
    // Empty text is refused like null, so a variable can't be emptied this way.
    if (!variable || variable->type != VariableType::Text || !text || !*text)
        return false;
    SysvarValue value;
    value.text = text;
    return setSysvar(variable, value, VariableSetter::User) == SetResult::Done;
}

void regSysvarMonitorAction(IZrSysvarMonitorAction& action)
{
    if (ZrSysvarMonitor* const monitor = ZrEdSysvarMonitorRegister::sysvarMonitor())
        monitor->regAction(action);
}

void unregSysvarMonitorAction(IZrSysvarMonitorAction& action)
{
    if (ZrSysvarMonitor* const monitor = ZrEdSysvarMonitorRegister::sysvarMonitor())
        monitor->unregAction(action);
}

ZrSysvarMonitor* zredSysvarMontitorTestFixture()
{
    return ZrEdSysvarMonitorRegister::sysvarMonitor();
}
