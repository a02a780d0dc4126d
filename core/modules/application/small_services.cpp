#include "modules/application/small_services.h"
#include "hostui/small_services.h"

#include "application/ZrApAppImp.h"
#include "database/classic_print.h"
#include "pal/folders.h"
#include "pal/Process.h"
#include "pal/product.h"
#include "pal/Settings.h"
#include "runtime/modules.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

CZrAppDefaults* getAppDefaults()
{
    const ZrApAppImp* const application = ZrApAppImp::theApp();
    return application ? application->getDefaults() : nullptr;
}

bool zrutOpenURL(const wchar_t* url)
{
    return zr::openWithDesktop(url);
}

bool zrutOpenFile(const wchar_t* path)
{
    return zr::openWithDesktop(path);
}

bool zredIsQuenlarkConnectEnabled()
{
    return Settings::getProductSettingsUInt32(L"", L"DisableQnConnect", 0) != 1;
}

void GetSampleFileInstallLocation(ZrString& folder)
{
    GetFolderFromRegistryKey(L"SampleFolder", folder);
}

void GetSampleFileURL(ZrString& address)
{
    GetFolderFromRegistryKey(L"SampleOnline", address);
}

int zredRegisterExtendedTab(const wchar_t*, const wchar_t*)
{
    return 1;
}

int zredRegisterExtendedGroup(const wchar_t*, const wchar_t*, const wchar_t*)
{
    return 1;
}

int zredUnRegisterExtendedGroup(const wchar_t*, const wchar_t*, const wchar_t*)
{
    return 1;
}

void initObjectEditCommands() {}
