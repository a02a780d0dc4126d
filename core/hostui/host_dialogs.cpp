/*
 * Hands the parameters to the attached host; without one the answer is 1.
 */
#include "hostui/host_dialogs.h"

int ZrApHostDialog::showDialog(ZrApHostDialogParams* params)
{
    constexpr int notRun = 1;
    return m_host ? m_host->showDialog(params) : notRun;
}
