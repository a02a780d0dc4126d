#include "hostui/file_trust.h"

bool launchTrustedPathTaskDialog(const ZrString& fileName)
{
    ZrApFileSecurityConcernDialogParams question;
    question.setFileName(fileName);
    return askInDialog<ZrApHostDialogFileSecurityConcern>(question);
}

bool displayDigitalSignatureDialog(int type, const ZrString& fileName)
{
    ZrApDigitalSignatureConcernDialogParams question;
    question.setFileName(fileName);
    question.setType(type);
    return askInDialog<ZrApHostDialogDigitalSignatureConcern>(question);
}
