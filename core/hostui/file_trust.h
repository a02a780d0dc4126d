// Asks the user whether files may be used that could do harm.
#pragma once

#include "hostui/host_dialogs.h"

ZR_HOST_DIALOG(ZrApHostDialogFileSecurityConcern)

// About to be loaded from a folder that isn't trusted. Accepted: it may.
class ZrApFileSecurityConcernDialogParams : public ZrApHostDialogParams
{
    ZR_DIALOG_VALUE(ZrString, fileName, setFileName, {})
};

bool launchTrustedPathTaskDialog(const ZrString& fileName); // false also when no host shows that dialog
