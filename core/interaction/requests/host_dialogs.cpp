/*
 * Shows a dialog through its registered host, loading the module first if none is there, and
 * records in DIASTAT whether it was accepted.
 */
#include "requests/host_dialogs.h"

#include "runtime/modules.h"
#include "variables/asymb.h"

void SetDiastat(int isAccepted)
{
    setReadOnlySysVar(L"DIASTAT", isAccepted);
}

int ZrApHostDialog::showDialog(ZrApHostDialogParams* params)
{
    constexpr int notRun = 1;
    if (!m_host && *m_module)
        zrrxLoadModule(m_module, false, true); // it registers the host
    if (!m_host)
        return notRun;
    const int status = m_host->showDialog(params);
    // Any other status leaves DIASTAT alone.
    if (status == 0 && params)
        SetDiastat(params->returnCode() == ZrApHostDialogParams::kAccepted);
    return status;
}
