/*
 * Puts the file before the user in the host's dialog and passes on his answer.
 */
#include "hostui/file_trust.h"

bool launchTrustedPathTaskDialog(const ZrString& fileName)
{
    ZrApFileSecurityConcernDialogParams question;
    question.setFileName(fileName);
    return askInDialog<ZrApHostDialogFileSecurityConcern>(question);
}
