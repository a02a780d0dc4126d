/*
 * Tells users how parts are picked, with a balloon that comes once while the program runs and a
 * hint that a service gives, if there is one.
 */
#include "selection/private/part_hints.h"

#include "application/messages.h"
#include "hostui/notifications.h"
#include "registry/application_entry.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "selected/SSet.h"
#include "selection/message_names.h"
#include "variables/system_variables.h"

void showBalloonForSubobjFilter()
{
    static bool isShown = false;
    // The mark is set before the balloon is shown, so that a call that comes in meanwhile shows no
    // second one.
    if (std::exchange(isShown, true))
        return;
    ZrApInfoBalloonDialogParams note(L"ZORV_DYK_SUBOBJFILTER", getGApp() ? getGApp()->name : nullptr,
                                     rcCoreMsg(Message::PartsCanBeFiltered),
                                     rcCoreMsg(Message::HowPartsAreFiltered),
                                     rcCoreMsg(Message::WherePartFilterIs), {}, nullptr, false, {}, {});
    ZrApHostDialogInfoBalloon::instance()->showDialog(&note);
}

void noteCtrlPick(const SSet& found, const SSet& selected)
{
    // Somebody who already has parts in either set knows how to get them and needs no hint.
    if (getSysVarInt(L"LEGACYCTRLPICK") == 0 && !found.has_subents() && !selected.has_subents())
        InfoSvcSelectionCtrlPick();
}

void InfoSvcSelectionCtrlPick()
{
    // Found by name at each call, so the service may be missing. The cast has to match what it
    // exports: no arguments and no result.
    if (zrrxServiceIsRegistered(L"InfoSvc"))
        if (void* const teach = zrrxGetServiceSymbolAddr(L"InfoSvc", "zrInfoSvcSelectionCtrlPick"))
            reinterpret_cast<void (*)()>(teach)();
}
