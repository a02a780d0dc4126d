// Projects: named lists of folders in the user's profile. A drawing names its project (PROJECTNAME); files
// that it refers to and that aren't where it says are looked for in those folders.
#pragma once

#include <vector>

#include "base/forward.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

class ZrSearchPath;

struct CProjectName {
    ZrString name;
    ZrArray<ZrString> folders;
};

int loadProjectNames(std::vector<CProjectName>& projects);         // their number
bool storeProjectNames(const std::vector<CProjectName>& projects); // in place of all that were there
bool ProjectDefined(const wchar_t* project);

// The folders of a drawing's project that exist; the current drawing without one. Null: there are none.
CProjectName* zredOpenRefSearch(const ZrDbDatabase* drawing);
void zredCloseRefSearch(CProjectName* search);

void addPathToCurrentProjectPath(const wchar_t* folder); // makes the project, and names it, when needed
// The file where it is named, else by its name alone in the project's folders.
extern "C" bool resolveProjectFilename(const wchar_t* project, const wchar_t* file, ZrString& path);
