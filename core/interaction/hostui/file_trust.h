// Asks the user whether files may be used that could do harm.
#pragma once

#include "requests/host_dialogs.h"
#include "runtime/ZrStringArray.h"

ZR_HOST_DIALOG(ZrApHostDialogFileSecurityConcern)
ZR_HOST_DIALOG(ZrApHostDialogDigitalSignatureConcern)

class ZrApHostDialogPathAccessRequest : public ZrApHostDialogOf<ZrApHostDialogPathAccessRequest>
{
public:
    ZrApHostDialogPathAccessRequest() : ZrApHostDialogOf(L"ZrSandbox.bundle") {}
};

// About to be loaded from a folder that isn't trusted. Accepted: it may.
class ZrApFileSecurityConcernDialogParams : public ZrApHostDialogParams
{
    ZR_DIALOG_VALUE(ZrString, fileName, setFileName, {})
};

// Its signature is missing or wrong, as `type` says in the caller's codes. Accepted: it may be loaded.
class ZrApDigitalSignatureConcernDialogParams : public ZrApHostDialogParams
{
    ZR_DIALOG_VALUE(ZrString, fileName, setFileName, {})
    ZR_DIALOG_VALUE(int, type, setType, 0)
};

// Folders and files that the system opens to the program only with the user's consent.
class ZrApPathAccessRequestDialogParams : public ZrApHostDialogParams
{
    ZR_DIALOG_VALUE(ZrStringArray, requestPaths, setRequestPaths, {})
    ZR_DIALOG_VALUE(ZrStringArray, grantedPaths, setGrantedPaths, {})
};

// False also when no host shows that dialog.
bool launchTrustedPathTaskDialog(const ZrString& fileName);
