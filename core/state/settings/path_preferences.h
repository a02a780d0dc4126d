// Folders that the user has chosen: where support files, colour books and drivers are looked for. Folders
// given at the start of the program count in their place for this run, and never reach the profile.
#pragma once

#include <vector>

#include "runtime/ZrString.h"

struct RegTblStruct;

enum prefdlgItem : int { kSupportPath = 0, kDriverPath = 1, kColorBookPath = 2 };
enum defapppathtype : int {
    kProgramFolder = 0,
    kDefaultSupportPath = 1,
    kDefaultDriverPath = 2,
    kHelpFolder = 3,
    kTextureFolder = 4,
    kDefaultColorBookPath = 5
};

void addPathPreferences(
    std::vector<RegTblStruct>& rows); // what follows a change, and defaults that are folders
void addLivePreferences(std::vector<RegTblStruct>& rows); // those whose live value lies elsewhere
void addColourPreferences(std::vector<RegTblStruct>& rows);

// The lists in force, joined by ";". Setting one drops doubles.
ZrString GetPrefDynamicPath();
ZrString GetPrefDynamicColorBookPath();
bool FoundDefaultDrvPath(const wchar_t* defaultFolder, const ZrString& folders);

ZrString getDefaultAppPath(defapppathtype type);
ZrString GetSupportPath(); // the first support folder, with a separator
void CStrAppendTrailingBackslash(ZrString& folder);

// The user has changed a list in this run, so it replaces what the start had given.
bool& folderListIsEdited(prefdlgItem list);

void SaveWscurrentToRegistry();
