// Names and files, as the plot classes ask for them.
#pragma once

#include "runtime/CStdStr.h"

class CShlwapi
{
public:
    using Text = CStdStr<wchar_t>;

    static bool PathFileExists(const Text& path);    // and can be read
    static bool IsReadOnly(const Text& path);        // also when nothing is known of it
    static void PathStripPathW(Text& path);          // to what follows the last separator
    static Text PathFindExtension(const Text& path); // with its dot; empty when there is none
    static bool DeleteFile(const Text& path);        // true when it is gone, never for folders

    // These belong to a module that no system here has: they say no and change nothing.
    static bool PathIsDirectory(const Text&) { return false; }
    static bool PathRenameExtension(Text&, const Text&) { return false; }
    static bool PathRemoveExtension(Text&) { return false; }
    static bool PathRemoveFileSpec(Text&) { return false; }
    static bool PathFindOnPath(Text&, Text&) { return false; }
};

std::wstring fileNameOf(CStdStr<wchar_t> path); // without its folder
bool isDeviceFile(const std::wstring& name);    // by its extension
