#include "winemu/shell.h"

#include "pal/folders.h"
#include "runtime/install.h"
#include "winemu/strings.h"

#include <unistd.h>

HRESULT SHGetFolderPathW(HWND, int folder, HANDLE, DWORD, wchar_t* path)
{
    constexpr std::size_t Size = 1024;
    constexpr HRESULT Failed = -1;
    ZrString found;
    switch (folder) {
    case ShellFolder::Documents: found = getMyDocumentsPath(); break;
    case ShellFolder::LocalData: found = zrudGetSpecialFolder(zr::Folder::Local); break;
    case ShellFolder::Home: found = zrudGetSpecialFolder(zr::Folder::Home); break;
    }
    return !found.empty() && wcscpy_s(path, Size, found) == 0 ? 0 : Failed;
}

wchar_t* GetExecPath(const wchar_t*)
{
    const ZrString& folder = zr::installFolder();
    auto* path = new wchar_t[folder.size() + 1];
    wcscpy_s(path, folder.size() + 1, folder);
    return path;
}

void SetWorkingDirectory()
{
    Quenlark::Zorvexa::PAL::FileSystem::setCurrentPath(zrudGetSpecialFolder(zr::Folder::Home));
}

CocoaFileTagSaver::CocoaFileTagSaver(const wchar_t* from, const wchar_t* to)
    : m_to(to), m_labels(zr::labelsOf(from))
{
}

CocoaFileTagSaver::~CocoaFileTagSaver()
{
    zr::setLabels(m_to, m_labels);
}
