/*
 * Asks the host about one file; only a dialog that ran, returned 0 and was accepted gives true.
 */
#include "hostui/file_trust.h"

bool launchTrustedPathTaskDialog(const ZrString& fileName)
{
    ZrApFileSecurityConcernDialogParams question;
    question.setFileName(fileName);
    return ZrApHostDialogFileSecurityConcern::instance()->showDialog(&question) == 0 &&
           question.returnCode() == ZrApHostDialogParams::kAccepted;
}
