/*
 * Answers questions about names by looking at the text alone, and questions about files by asking
 * the system through access, stat and unlink, with the path turned into UTF-8 first.
 */
#include "plotting/plot_files.h"

#include <cstdio>
#include <sys/stat.h>
#include <unistd.h>

#include "plotters/config/MR_Plot_Config.h"
#include "runtime/utf8.h"

bool CShlwapi::PathFileExists(const Text& path)
{
    return ::access(zr::toUtf8(std::wstring(path)).c_str(), R_OK) == 0;
}

bool CShlwapi::IsReadOnly(const Text& path)
{
    return ::access(zr::toUtf8(std::wstring(path)).c_str(), W_OK) != 0;
}

void CShlwapi::PathStripPathW(Text& path)
{
    // A backslash counts only where there is no slash: "C:\plots\a.pc3" becomes "a.pc3".
    auto separator = path.rfind(L'/');
    if (separator == path.npos)
        separator = path.rfind(L'\\');
    if (separator != path.npos)
        path = Text(path.substr(separator + 1));
}

CShlwapi::Text CShlwapi::PathFindExtension(const Text& path)
{
    // "a.b.pc3" gives ".pc3", while ".pc3" gives nothing, since its only dot comes first.
    const auto dot = path.rfind(L'.');
    return dot == path.npos || dot == 0 ? Text() : Text(path.substr(dot));
}

bool CShlwapi::DeleteFile(const Text& path)
{
    const std::string name = zr::toUtf8(std::wstring(path));
    struct stat state;
    if (::stat(name.c_str(), &state) != 0)
        return true;
    return !S_ISDIR(state.st_mode) && ::unlink(name.c_str()) == 0;
}

std::wstring fileNameOf(CStdStr<wchar_t> path)
{
    CShlwapi::PathStripPathW(path);
    return path;
}

bool isDeviceFile(const std::wstring& name)
{
    return pcfg::equal_no_case(CShlwapi::PathFindExtension(name), L".PC3");
}
