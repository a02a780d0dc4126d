// SYSVARMONITOR: which variables the program watches for the user, and what has become of them.
#include "application/say.h"
#include "coordinates/message_names.h"
#include "hostui/command_dialogs.h"
#include "questions/questions.h"
#include "variables/message_names.h"
#include "variables/variable_reset.h"

// Where no dialog can be shown: the variables that aren't as they should be, and whether to set them back.
static void askOnCommandLine(ZrSysvarMonitor& monitor)
{
    std::vector<ZrMonitoredSysvar*> different;
    for (auto& [name, variable] : monitor) {
        variable.syncCurrentValue();
        if (!variable.prefered_value().isUnknown() && !variable.isPreferedValue())
            different.push_back(&variable);
    }
    if (different.empty())
        return say(Message::AllVariablesAsPreferred);
    for (const ZrMonitoredSysvar* const variable : different)
        say(Message::VariableNowAndPreferred, variable->name(), variable->currentValue().toString(),
            variable->prefered_value().toString());
    if (askWord(Message::AskSetBack).is(L"Yes"))
        for (ZrMonitoredSysvar* const variable : different)
            variable->resetToPreferedValue();
}

void ccSYSVARMONITOR()
{
    if (!ZrEdSysvarMonitorRegister::sysvarMonitor()) { // scripts do without it until somebody asks
        ZrEdSysvarMonitorRegister::constructSysvarMonitor();
        ZrEdSysvarMonitorRegister::sysvarMonitor()->onOperationWillStart(); // this command
    }
    ZrSysvarMonitor& monitor = *ZrEdSysvarMonitorRegister::sysvarMonitor();
    if (!ZrApHostDialogResetSysvarMonitor::instance()->isAvailable())
        return askOnCommandLine(monitor);
    ZrResetSysvarsCommandHandler wishes(monitor);
    ZrApResetSysvarMonitorDialogParams question;
    question.setSysvarMonitor(&wishes);
    if (askInDialog<ZrApHostDialogResetSysvarMonitor>(question))
        wishes.apply();
}
