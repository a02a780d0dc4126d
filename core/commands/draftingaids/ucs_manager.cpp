// UCSMAN: coordinate systems in a dialog of the host.
#include <limits>

#include "application/messages.h"
#include "commandloop/Command.h"
#include "coordinates/message_names.h"
#include "hostui/picker_dialogs.h"
#include "input/CZrGetUserInput.h"

static void showUcsManager(int tab)
{
    ZrApUcsManDialogParams question(tab);
    if (ZrApHostDialogUcsMan::instance()->showDialog(&question) != 0)
        Command::dodo_command(L""); // nobody shows it
}

void ccUCSMAN()
{
    constexpr int ownChoice = -1;
    showUcsManager(ownChoice);
}

// For menus, which open it at one of its tabs.
void ccpUCSMAN()
{
    using Tab = std::numeric_limits<short>;
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(Message::AskTab));
    int tab = 0;
    const int status = input.GetInt(tab, Tab::min(), Tab::max());
    if (status == UDStatus::Value || status == UDStatus::Null)
        showUcsManager(tab);
}
