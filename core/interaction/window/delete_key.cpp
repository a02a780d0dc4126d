#include "window/private/delete_key.h"

#include "commandline/command_line.h"
#include "pal/View.h"
#include "selected/SSet.h"
#include "selection/pick_first.h"
#include "throat/CCmdThroat.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/system_variables.h"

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

bool erasePicked(const ZrApInputBuffer& typed)
{
    CCmdThroat* const throat = GetActiveCmdThroat();
    if (!throat || !typed.isEmpty() || getSysVarInt(L"CMDACTIVE") || !pickedFirst().areShown() ||
        !commandsMayTakePicked())
        return false;
    throat->stuff_rkeyboard(L"_.erase ", true, false);
    return true;
}
