// Folders of the program, and those that support files are looked for in.
#include "application/application_state.h"
#include "pal/FileSystem.h"
#include "pal/Settings.h"
#include "settings/search_path.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{
// A name that isn't a folder's leaves nothing.
bool setFolder(CZrUiPathname& place, const wchar_t* text)
{
    // Emptied at once, so a refused name also removes the folder that was there before.
    place.Empty();
    if (!text || place.Parse(text, false) != 0 || place.Find().Kind() != PathKind::Folder) {
        // Parse may have succeeded for a file or a missing path; its result must not stay behind.
        place.Empty();
        return false;
    }
    return true;
}

ZrString textOf(const CZrUiPathname& folder)
{
    return folder.Kind() == PathKind::Folder ? folder.GetFullPath() : ZrString();
}

std::vector<ZrString> split(const ZrString& list, const wchar_t* separator)
{
    // An empty piece is the sign of the end.
    std::vector<ZrString> pieces;
    int position = 0;
    for (ZrString piece = list.tokenize(separator, position); !piece.empty();
         piece = list.tokenize(separator, position))
        pieces.push_back(piece);
    return pieces;
}

// Programs that are started from here find what lies in the support folders. The user's own folders stay
// first and as they are.
void addToSystemPath(const std::vector<ZrString>& folders)
{
    auto environment = Settings::envVars();
    ZrString path = environment.getString(L"PATH", L"");
    const std::vector<ZrString> known = split(path, L":");
    // Folders are compared as exact text. With PATH /a:/b and the folders /b and /c the result is
    // /a:/b:/c.
    for (const ZrString& folder : folders)
        if (std::find(known.begin(), known.end(), folder) == known.end())
            path += (path.empty() ? L"" : L":") + folder;
    environment.setString(L"PATH", path);
}
} // namespace

void ZrApAppImp::findStartFolder()
{
    setFolder(m_state->currentFolder, Quenlark::Zorvexa::PAL::FileSystem::current_path());
    // The slash goes on before the text is taken, so both forms of the folder end alike.
    m_state->currentFolder.AppendSlash();
    m_state->currentFolderText = m_state->currentFolder.GetFullPath();
}

const CZrUiPathname& ZrApAppImp::GetCurrentDirPrefix() const
{
    return m_state->currentFolder;
}
const wchar_t* ZrApAppImp::GetCurrentDirPrefixStr() const
{
    // The characters belong to the application's state; callers must not free them, nor keep them
    // past a change of the folder.
    return m_state->currentFolderText;
}
const wchar_t* ZrApAppImp::GetStartInFolderStr() const
{
    return m_state->currentFolderText;
}

bool ZrApAppImp::SetTempFilesPrefix(const wchar_t* folder)
{
    const bool isFolder = setFolder(m_state->temporaryFolder, folder);
    // The text is renewed after a failure too, so it becomes empty together with the folder.
    m_state->temporaryFolderText = textOf(m_state->temporaryFolder);
    return isFolder;
}
const wchar_t* ZrApAppImp::GetTempFilesPrefixStr() const
{
    return m_state->temporaryFolderText;
}

bool ZrApAppImp::SetConfigPrefix(const wchar_t* folder)
{
    const bool isFolder = setFolder(m_state->configurationFolder, folder);
    m_state->configurationFolderText = textOf(m_state->configurationFolder);
    return isFolder;
}
const wchar_t* ZrApAppImp::GetConfigPrefixStr() const
{
    return m_state->configurationFolderText;
}

bool ZrApAppImp::SetExecutionPrefix(const CZrUiPathname* folder)
{
    // A null pointer keeps the present folder, whereas a name that isn't a folder's clears it.
    if (!folder)
        return false;
    const bool isFolder = setFolder(m_state->programFolder, folder->GetFullPath());
    m_state->programFolder.AppendSlash();
    m_state->programFolderText = textOf(m_state->programFolder);
    return isFolder;
}
const CZrUiPathname& ZrApAppImp::GetExecutionPrefix() const
{
    return m_state->programFolder;
}
const wchar_t* ZrApAppImp::GetExecutionPrefixStr() const
{
    return m_state->programFolderText;
}

// Sorts the list into two: given holds each piece as written, for the search; accepted and paths
// hold what is a folder now, once each and without the program's folder. From /a;/x;/a with no /x,
// the search gets three entries and the support folders are /a. Set the program's folder first, as
// it is compared here.
bool ZrApAppImp::SetZorvPrefixList(const wchar_t* folders, bool expandVariables)
{
    const ZrString list = folders && expandVariables ? Settings::expandEnvVars(folders) : ZrString(folders);
    std::vector<CZrUiPathname> accepted;
    std::vector<ZrString> paths;
    ZrArray<ZrString> given; // the search may see folders later that aren't there now
    for (const ZrString& text : split(list, L";")) {
        given.append(text);
        CZrUiPathname folder;
        const auto isSame = [&](const CZrUiPathname& other) { return other.PathMatch(folder); };
        if (!setFolder(folder, text) || isSame(m_state->programFolder) ||
            std::any_of(accepted.begin(), accepted.end(), isSame))
            continue;
        // The path is read before the folder is moved away.
        paths.push_back(folder.GetFullPath());
        accepted.push_back(std::move(folder));
    }

    m_state->supportFolders.clear();
    for (const ZrString& path : paths)
        m_state->supportFolders += (m_state->supportFolders.empty() ? L"" : L";") + path;
    MainSearchPath::SetZorvPath(given);
    // Added after the text of the support folders is built: the program's folder belongs in PATH
    // but not in that list.
    if (!m_state->programFolderText.empty())
        paths.push_back(m_state->programFolderText);
    addToSystemPath(paths);
    // False means that no folder was accepted; the old list has been replaced all the same.
    return !accepted.empty();
}
const wchar_t* ZrApAppImp::GetZorvPrefixListStr() const
{
    return m_state->supportFolders;
}

void ZrApAppImp::SetLibrarySearchPathDocPrefix(const CZrUiPathname* folder)
{
    // A null pointer leaves the path as it was.
    if (folder)
        MainSearchPath::SetDocPath(folder->GetFullPath());
}
