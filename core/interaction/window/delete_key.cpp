/*
 * Starts ERASE for the objects that are picked already, and returns true once the key has been
 * dealt with, be it by the command or by a message. Text at the prompt, a running command, picked
 * objects that aren't shown or a refused question give false, and no command is started.
 */
#include "window/private/delete_key.h"

#include "application/prompt_hooks.h"
#include "application/say.h"
#include "commandline/command_line.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "pal/View.h"
#include "selected/locked_layers.h"
#include "selected/SSet.h"
#include "selection/pick_first.h"
#include "throat/CCmdThroat.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/system_variables.h"
#include "window/message_names.h"

// PICKFIRST, which the user can switch on here.
static bool commandsMayTakePicked()
{
    if (getSysVarInt(L"PICKFIRST") == 1)
        return true;
    constexpr int yes = 6;
    QnHostTaskDialog dialog;
    if (!dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"ZrCore.DeleteKey") ||
        dialog.showDialog({}) != yes)
        return false;
    const SSet picked = pickedFirst().objects(); // the variable lets go of them
    setSysVarInt(L"PICKFIRST", 1);
    pickedFirst().replace(picked);
    return true;
}

// ERASE would ask for others, of which nobody has thought.
static bool areAllLocked()
{
    // One object that opens and is on no locked layer is enough for ERASE; those that can't be
    // opened don't count.
    for (const ent_id& each : pickedFirst().objects())
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity); entity && !isOnLockedLayer(*entity))
            return false;
    return true;
}

bool erasePicked(const ZrApInputBuffer& typed)
{
    CCmdThroat* const throat = GetActiveCmdThroat();
    // The question comes last, so the user sees it only when all else allows the command.
    if (!throat || !typed.isEmpty() || getSysVarInt(L"CMDACTIVE") || !pickedFirst().areShown() ||
        !commandsMayTakePicked())
        return false;
    if (areAllLocked()) {
        say(Message::PickedAreLocked);
        promptHooks.showPromptAgain();
        return true;
    }
    throat->stuff_rkeyboard(L"_.erase ", true, false);
    return true;
}
