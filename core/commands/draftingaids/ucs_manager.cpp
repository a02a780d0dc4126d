// UCSMAN: coordinate systems in a dialog of the host.
#include "hostui/command_dialogs.h"
#include "hostui/picker_dialogs.h"
#include "viewports/current_ucs.h"
#include "views/dialog_tab.h"

static void showUcsManager(int tab)
{
    ZrApUcsManDialogParams question(tab);
    if (ZrApHostDialogUcsMan::instance()->showDialog(&question) != 0)
        setucs(); // nobody shows it, but the command line has the same
}

void ccUCSMAN()
{
    constexpr int ownChoice = -1;
    showUcsManager(ownChoice);
}

// For menus, which open it at one of its tabs.
void ccpUCSMAN()
{
    if (const std::optional<int> tab = askDialogTab())
        showUcsManager(*tab);
}
