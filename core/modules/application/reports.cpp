#include "modules/application/reports.h"

#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <cwctype>

#include "reporting/folder_identity.h"
#include "reporting/usage_client.h"
#include "reporting/user_information.h"
#include "reporting/ZrTelemetryReporter.h"
#include "reporting/ZrTolvanMgr.h"
#include "runtime/modules.h"
#include "runtime/ZrRxVariablesDictionary.h"

namespace
{
const wchar_t* const coreDialogErrors = L"CoreZorvTaskDialogs.xaml";
}

void zredLogNonFatalCoreMgdErrorHelperEx(const wchar_t* key, ZrTelemetryReporter::Texts texts)
{
    zredLogNonFatalMgdErrorHelperEx(coreDialogErrors, key, texts);
}

bool zrediGetLANCommonFolderId(ZrString& identity)
{
    if (!ZrTolvanMgr::instance())
        return false;
    identity = folderIdentity();
    return true;
}

void empty_terminate() {}

void loadZrExperience()
{
    [[maybe_unused]] static const bool loaded = zrrxLoadModule(L"ZrExperience.bundle", false, true);
}

void zredSetNimboUserInfo(const UserInfo& info)
{
    using Variables = ZrRxVariablesDictionary;
    Variables::setString(L"ONLINEUSERNAME", info.userName);
    Variables::setString(L"ONLINEUSERID", info.userId);
    if (!info.userId.empty())
        Variables::setString(lastFullName, (info.firstName + L" " + info.lastName).trim());
}
