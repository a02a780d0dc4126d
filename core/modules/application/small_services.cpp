/*
 * Answers small questions from other modules, mostly by handing each one to the service that
 * knows. Folder texts come from the product settings, file names go through the program's own name
 * check before they are opened or compared, and points pass between windows by way of the screen.
 * The two functions that take a list of names first make sure that it holds texts only, and then
 * walk it until one name decides. No state is kept between calls, and what has no counterpart here
 * gets a fixed answer.
 */
#include "modules/application/small_services.h"

#include <algorithm>
#include <cstring>
#include <cwchar>
#include <fstream>
#include <mutex>
#include <string_view>

#include "application/CZrUiPathname.h"
#include "application/open_file.h"
#include "application/ZrApAppImp.h"
#include "database/classic_files.h"
#include "database/classic_print.h"
#include "database/drawing_files.h"
#include "database/ZrDbHostApplicationServices.h"
#include "display/colour_palette.h"
#include "hostui/small_services.h"
#include "pal/FileSystem.h"
#include "pal/folders.h"
#include "pal/Process.h"
#include "pal/product.h"
#include "pal/Settings.h"
#include "questions/questions.h"
#include "runtime/file_names.h"
#include "runtime/fold.h"
#include "runtime/modules.h"
#include "settings/product_texts.h"
#include "settings/program_folders.h"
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
    // There may be no application object yet, and callers then get null instead of defaults.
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
    // Only the exact value 1 switches it off. A missing entry reads as 0 and so counts as enabled,
    // as does a 2.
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
    // Each container handed to the callback overwrites value, with an empty text where it lacks
    // the name. The old content survives only if the callback is never called. It returns true
    // while the text is still empty.
    Settings::read().getProductSettings(L"", [&](const Settings::Container& values) {
        value = values.getString(name, L"");
        return value.empty();
    });
}

bool zredGetDataServicesFileInfo(const ZrString& path, ZrString& relativePath, ZrString& item,
                                 ZrString& version, ZrString& hub, ZrString& project)
{
    // A file without a handler, or with one whose name doesn't begin with the connector prefix, is
    // turned down before any of the five results is touched.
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
    // Screen coordinates are the common ground. With client areas at (100,50) and (30,20), the
    // point (5,5) becomes (105,55) and then (75,35). If the first step fails the second is left
    // out, since it would take client coordinates for screen ones.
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

bool samefile(const wchar_t* first, const wchar_t* second, const wchar_t* extension)
{
    // Two nulls are the same, a null and a name are not.
    if (!first || !second)
        return first == second;
    CZrUiPathname paths[2];
    const wchar_t* const names[] = {first, second};
    // Both names get the same default ending and are compared in their completed form. A first
    // name that fails settles the answer, so the second isn't looked at.
    for (int i = 0; i < 2; ++i)
        if (ValidateFilename(OpenFile::Quiet, nullptr, names[i], extension, &paths[i]) != 0)
            return true;
    return paths[0].PathMatch(paths[1]);
}

bool zrutAreFilesSame(const wchar_t* first, const wchar_t* second)
{
    // Equal texts are enough, even if no such file exists; the file system is asked only when they
    // differ.
    return first && second &&
           (ZrString(first) == second || Quenlark::Zorvexa::PAL::FileSystem::equivalent(first, second));
}

unsigned zredGetRGB(int colour)
{
    return getrgb(colour);
}

namespace
{
// False: there is something else among them.
bool areTexts(const resbuf* list)
{
    // An empty list passes, so both callers go on to a loop that does nothing and answer 0.
    for (; list; list = list->next)
        if (list->restype != RTSTR)
            return false;
    return true;
}
} // namespace

int zrIsCodeFile(const resbuf* names)
{
    // Names go through zr::fold before they are compared, so a new ending has to be written in
    // folded form, like these.
    constexpr std::wstring_view endings[] = {L".zrx", L".zcx", L".zdx", L".dll", L".mvd",
                                             L".lsp", L".fas", L".slx", L".mnl", L".dvb"};
    // The check covers the whole list before any stringValue is read, because that member holds a
    // text only under RTSTR. One number anywhere gives 0, even behind a name that would match.
    if (!areTexts(names))
        return 0;
    for (; names; names = names->next) {
        const ZrString name = zr::fold(names->value.stringValue);
        if (std::ranges::any_of(endings, [&](std::wstring_view each) { return name.ends_with(each.data()); }))
            return 1;
    }
    return 0;
}

int zrGetPathForVersionedLispFile(const resbuf* names, wchar_t* buffer, int size)
{
    constexpr int malformed = -1;
    constexpr std::size_t longestProgram = 8;
    if (!areTexts(names) || size < 1)
        return malformed;
    // Only the program's name is cut: one of ten characters keeps its first eight, and the release
    // follows whole.
    const ZrString first =
        ZrString(thisProgram()).substr(0, longestProgram) + ZorvVersionInfo::releaseMarketVersion();
    const wchar_t* root = nullptr;
    if (zrdbHostApplicationServices()->getRoamableRootFolder(root) != Zorv::eOk || !root)
        return malformed;
    int answer = 0;
    for (; names; names = names->next) {
        const ZrString name = zr::withoutFolder(names->value.stringValue);
        // The folder that came with the name no longer counts. Four forms match in any case: the
        // stem or the stem with "doc", each with or without ".lsp".
        if (!name.equalsNoCase(first + L".lsp") && !name.equalsNoCase(first + L"doc.lsp") &&
            !name.equalsNoCase(first) && !name.equalsNoCase(first + L"doc"))
            continue;
        // A later name that doesn't match leaves this alone, so 0 means that no name matched, and
        // −1 that some did but none was found under the root.
        answer = malformed; // until one is there
        const ZrString path = ZrString(root) + L"/" + name;
        if (astat(path) == 0)
            continue;
        // wcsncpy sets no end when the path fills the space, hence the zero in the last place.
        // With a size of 10, at most nine characters arrive. A size below 1 was refused above, so
        // the index is valid.
        std::wcsncpy(buffer, path, static_cast<std::size_t>(size) - 1);
        buffer[size - 1] = 0;
        return 1;
    }
    return answer;
}

int zrGetSignatureOffset()
{
    return 0;
}
