/*
 * Shows a dialog through its host, after loading the module named for it if need be; without a
 * host the answer is 1.
 */
#include "hostui/host_dialogs.h"

#include "runtime/modules.h"

int ZrApHostDialog::showDialog(ZrApHostDialogParams* params)
{
    constexpr int notRun = 1;
    if (!m_host && *m_module)
        zrrxLoadModule(m_module, false, true); // it registers the host
    return m_host ? m_host->showDialog(params) : notRun;
}
