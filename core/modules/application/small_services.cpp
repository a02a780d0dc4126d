#include "modules/application/small_services.h"

#include <cstring>
#include <fstream>
#include <mutex>

#include "application/CZrUiPathname.h"
#include "application/open_file.h"
#include "application/ZrApAppImp.h"
#include "database/classic_files.h"
#include "database/classic_print.h"
#include "database/drawing_files.h"
#include "hostui/small_services.h"
#include "pal/FileSystem.h"
#include "pal/folders.h"
#include "pal/Process.h"
#include "pal/product.h"
#include "pal/Settings.h"
#include "questions/questions.h"
#include "runtime/modules.h"
#include "settings/projects.h"
#include "settings/search_path.h"
#include "start/file_names.h"
#include "throat/command_lookup.h"
#include "throat/script_stack.h"
#include "variables/asymb.h"
#include "winemu/file_info.h"
#include "winemu/messages.h"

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

void GetFolderFromRegistryKey(const wchar_t* name, ZrString& value)
{
    Settings::read().getProductSettings(L"", [&](const Settings::Container& values) {
        value = values.getString(name, L"");
        return value.empty();
    });
}

bool zredGetDataServicesFileInfo(const ZrString& path, ZrString& relativePath, ZrString& item,
                                 ZrString& version, ZrString& hub, ZrString& project)
{
    const FileInfoHandler* const handler = FileInfoHandlersManager::findFromFile(path);
    if (!handler || !handler->name().starts_with(FileInfoHandler::connector))
        return false;
    relativePath = handler->relativePath(path);
    handler->place(path, hub, project);
    handler->item(path, item, version);
    return true;
}

void DisplayWindowIfOLEAuto() {}

int OpenFileCS(int flags, const wchar_t* folder, const wchar_t* name, const wchar_t* extensions,
               const wchar_t* mode, AFILE** file, ZrString* fullName)
{
    return open_file(flags, folder, name, extensions, mode, file, fullName);
}

int BuildPath(const wchar_t* folder, const wchar_t* name, const wchar_t* extensions, CZrUiPathname* path)
{
    return ValidateFilename(OpenFile::MustMatchList, folder, name, extensions, path);
}

ZrPoint<int> convertPointBetweenWindows(Quenlark::Zorvexa::PAL::WindowingSystem::WindowHandle from,
                                        Quenlark::Zorvexa::PAL::WindowingSystem::WindowHandle to,
                                        ZrPoint<int> point)
{
    if (!from.rawNativePtr() || !to.rawNativePtr())
        return point;
    POINT place{point.x, point.y};
    if (ClientToScreen(static_cast<HWND>(from.rawNativePtr()), &place))
        ScreenToClient(static_cast<HWND>(to.rawNativePtr()), &place);
    return {static_cast<int>(place.x), static_cast<int>(place.y)};
}

bool HasNoExtension(const ZrString& path)
{
    ZrString extension;
    zredFNSplit(path, nullptr, nullptr, &extension);
    return extension.size() < 2; // "a." has none either
}
