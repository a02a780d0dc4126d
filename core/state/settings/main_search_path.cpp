#include "application/open_file.h"
#include "application/script_host.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApInitParamsImp.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDwgFileHandle.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/FileSystem.h"
#include "pal/folders.h"
#include "settings/folder_list.h"
#include "settings/message_names.h"
#include "settings/product_texts.h"
#include "settings/search_path.h"

namespace
{
// First come the current folder and the drawing's, then the user's, at last the program's own. The office's
// stand before the program's, which users may have among theirs, too.
struct MainPath {
    ZrSearchPath path;
    ZrArray<ZrString> first;
    ZrArray<ZrString> users;
    ZrArray<ZrString> last;
    std::vector<std::pair<ZrString, ZrString>> found;
    bool isInitialized = false;

    void update()
    {
        ZrArray<ZrString> folders = first;
        folders.append(users);
        folders.append(last);
        int place = first.length();
        while (place < folders.length() && folders[place] != zrudGetSpecialFolder(zr::Folder::Support))
            ++place;
        for (const ZrString& folder : splitFolders(officeFolders()))
            folders.insertAt(place++, folder);
        path.SetPathList(folders);
    }
};

MainPath& mainPath()
{
    static MainPath path;
    return path;
}

ZrString documentFolder()
{
    const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    const ZrApDocImpDocument* const document = manager ? manager->curDocumentImp() : nullptr;
    return document ? document->GetDocumentPrefixStr() : ZrString();
}
} // namespace

bool codeMayStartInCurrentFolder()
{
    const ZrApAppImp* const application = ZrApAppImp::theApp();
    return application && application->initParamsImp()->codeSearchStartInFolder;
}

void MainSearchPath::Init()
{
    MainPath& main = mainPath();
    const ZrApAppImp* const application = ZrApAppImp::theApp();
    const ZrString program = zrudGetSpecialFolder(zr::Folder::Install);
    const ZrString current = application ? application->GetCurrentDirPrefixStr() : L"";
    const ZrString document = documentFolder();
    main.first = {current.empty() ? Quenlark::Zorvexa::PAL::FileSystem::current_path() : current,
                  document.empty() ? program : document};
    main.last = {zrudGetSpecialFolder(zr::Folder::Support), program + L"/lib/zorv/modules", program};
    main.update();
    main.isInitialized = true;
}

void MainSearchPath::Exit()
{
    MainPath& main = mainPath();
    main.first.clear();
    main.users.clear();
    main.last.clear();
    main.found.clear();
    main.path.RemoveAllPaths();
    main.isInitialized = false;
}

bool MainSearchPath::IsInitialized()
{
    return mainPath().isInitialized;
}

void MainSearchPath::UpdateSearchPath()
{
    mainPath().update();
}

void MainSearchPath::SetZorvPath(const ZrArray<ZrString>& folders)
{
    if (!IsInitialized())
        return;
    mainPath().users = folders;
    mainPath().update();
    ClearCachedPath();
}

void MainSearchPath::SetDocPath(const wchar_t* folder)
{
    if (!IsInitialized() || !folder || !*folder)
        return;
    mainPath().first[1] = folder;
    mainPath().update();
}

void MainSearchPath::AppendSearchPath(const wchar_t* folder)
{
    mainPath().users.append(folder);
    mainPath().update();
}

void MainSearchPath::RemoveSearchPath(const wchar_t* folder)
{
    ZrArray<ZrString>& users = mainPath().users;
    for (int i = 0; i < users.length(); ++i)
        if (users[i].equalsNoCase(folder)) {
            users.removeAt(i);
            break;
        }
    mainPath().update();
}

bool MainSearchPath::FindExactName(const wchar_t* name, ZrString& path, int flags)
{
    return mainPath().path.FindExactName(name, path, flags);
}

bool MainSearchPath::FindExactExtension(const wchar_t* name, const wchar_t* extension, ZrString& path,
                                        int flags)
{
    return mainPath().path.FindExactExtension(name, extension, path, flags);
}

bool MainSearchPath::FindAlternateExtension(const wchar_t* name, const wchar_t* extension, ZrString& path,
                                            int flags)
{
    return mainPath().path.FindAlternateExtension(name, extension, path, flags);
}

std::vector<ZrString> MainSearchPath::FindEach(const wchar_t* name, int flags)
{
    return mainPath().path.FindEach(name, flags);
}

bool MainSearchPath::FindExactNameMulti(const ZrArray<ZrString>& names, ZrArray<ZrString>& paths, int flags)
{
    return mainPath().path.FindExactNameMulti(names, paths, flags);
}

namespace
{
bool openFound(int how, const ZrString& found, const wchar_t* mode, AFILE** file, ZrString* path)
{
    constexpr int binary = 2;
    if (path)
        *path = found;
    return !file ||
           open_file(how & MainSearchPath::kBinary ? binary : 0, nullptr, found, nullptr, mode, file) == 0;
}

void showNotFound(int how)
{
    if (!(how & (MainSearchPath::kShowError | MainSearchPath::kShowFolders)))
        return;
    noteMistake();
    MainSearchPath::DisplayLastError(how & MainSearchPath::kShowFolders ? ZrSearchPath::kWithFolders
                                                                        : ZrSearchPath::kShort);
}
} // namespace

bool MainSearchPath::FindOnly(int how, const wchar_t* name, const wchar_t* extension, ZrString* path,
                              int flags)
{
    ZrString found;
    const bool isFound = how & kExactExtension       ? FindExactExtension(name, extension, found, flags)
                         : how & kAlternateExtension ? FindAlternateExtension(name, extension, found, flags)
                         : how & kExactName          ? FindExactName(name, found, flags)
                                                     : false;
    if (isFound && path)
        *path = found;
    if (!isFound)
        showNotFound(how);
    return isFound;
}

bool MainSearchPath::FindAndOpen(int how, const wchar_t* name, const wchar_t* extension, const wchar_t* mode,
                                 AFILE** file, ZrString* path, int flags)
{
    ZrString found;
    return FindOnly(how, name, extension, &found, flags) && openFound(how, found, mode, file, path);
}

bool MainSearchPath::FindAndOpenFont(int how, const wchar_t* name, const wchar_t* extension,
                                     const wchar_t* mode, AFILE** file, ZrString* path)
{
    constexpr int longestPath = 4096;
    ZrDbHostApplicationServices* const services = zrdbHostApplicationServices();
    ZrDbDatabase* const drawing = services ? services->workingDatabase() : nullptr;
    if (!drawing || !name)
        return false;
    ZrString fullName = name;
    if (fullName.find(L'.') == ZrString::npos)
        fullName += ZrString(L".") + extension;
    wchar_t found[longestPath];
    if (services->findFile(found, longestPath, fullName, drawing, ZrDbHostApplicationServices::kFont) !=
        Zorv::eOk) {
        showNotFound(how);
        return false;
    }
    return openFound(how, found, mode, file, path);
}

bool MainSearchPath::FindCachedPath(const wchar_t* name, ZrString& path)
{
    for (const auto& [known, place] : mainPath().found)
        if (known.equalsNoCase(name)) {
            path = place;
            return true;
        }
    return false;
}

void MainSearchPath::AddCachedPath(const wchar_t* name, const wchar_t* path)
{
    mainPath().found.emplace_back(name, path);
}

void MainSearchPath::ClearCachedPath()
{
    mainPath().found.clear();
}

ZrSearchPath::ErrorCode MainSearchPath::LastErrorCode()
{
    return mainPath().path.LastErrorCode();
}

void MainSearchPath::DisplayLastError(ZrSearchPath::DisplayMode mode)
{
    if (IsInitialized())
        mainPath().path.DisplayLastError(mode);
}

ZrFindFileReactorManager& ZrFindFileReactorManager::instance()
{
    static ZrFindFileReactorManager manager;
    return manager;
}

void ZrFindFileReactorManager::registerReactor(ZrFindFileReactor* reactor)
{
    if (std::find(m_reactors.begin(), m_reactors.end(), reactor) == m_reactors.end())
        m_reactors.push_back(reactor);
}

void ZrFindFileReactorManager::unRegisterReactor(ZrFindFileReactor* reactor)
{
    std::erase(m_reactors, reactor);
}

// Over a copy, the last one first: whoever proposes may leave.
ZrString ZrFindFileReactorManager::notifyMissingFile(const wchar_t* name)
{
    const std::vector<ZrFindFileReactor*> reactors = m_reactors;
    for (auto reactor = reactors.rbegin(); reactor != reactors.rend(); ++reactor) {
        const ZrString proposed = (*reactor)->missingFile(name);
        if (!proposed.empty() && Quenlark::Zorvexa::PAL::FileSystem::exists(proposed))
            return proposed;
    }
    return {};
}
