// The desktop around the program: folders, labels of files, and services that this system has none of.
#pragma once

#include "pal/FileSystem.h"
#include "runtime/ZrString.h"
#include "winemu/types.h"

namespace ShellFolder
{
inline constexpr int Documents = 5;
inline constexpr int LocalData = 28;
inline constexpr int Home = 40;
} // namespace ShellFolder

// The buffer takes a path of 1024 characters. Below 0: failed.
HRESULT SHGetFolderPathW(HWND owner, int folder, HANDLE token, DWORD flags, wchar_t* path);

wchar_t* GetExecPath(const wchar_t* name); // of the program; the caller deletes it as an array
void SetWorkingDirectory();                // to the home folder

// A save makes a new file; this gives it the labels that the old one had.
class CocoaFileTagSaver
{
public:
    CocoaFileTagSaver(const wchar_t* from, const wchar_t* to);
    ~CocoaFileTagSaver(); // sets them
    CocoaFileTagSaver(const CocoaFileTagSaver&) = delete;
    CocoaFileTagSaver& operator=(const CocoaFileTagSaver&) = delete;

private:
    ZrString m_to;
    zr::FileLabels m_labels;
};

// --- What exists elsewhere only
class ZrPathMapManager // of paths on servers to paths here
{
public:
    static ZrPathMapManager* getPathMapManager() { return nullptr; }
    virtual ZrString localPathFromServerPath(const wchar_t* path) const = 0;

protected:
    ~ZrPathMapManager() = default;
};

namespace cf_utils
{
inline ZrString GetHostAppBundlePath() // an installation is no bundle
{
    return {};
}
} // namespace cf_utils

inline void spotlightSearch(const wchar_t*) {}
inline int GdiplusStartup(unsigned long* token, const void*, void*)
{
    *token = 1;
    return 0;
}
inline void GdiplusShutdown(unsigned long) {}
inline void CGSGetDebugOptions(unsigned int* options)
{
    *options = 0;
}
inline void CGSSetDebugOptions(unsigned int) {}
inline void CGSDeferredUpdates(bool) {}
