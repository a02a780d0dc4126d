#include "modules/application/reports.h"

#include "reporting/folder_identity.h"
#include "reporting/ZrTolvanMgr.h"

bool zrediGetLANCommonFolderId(ZrString& identity)
{
    if (!ZrTolvanMgr::instance())
        return false;
    identity = folderIdentity();
    return true;
}
