// Profiles, search paths and first settings as other modules read and change them.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"
#include "settings/path_preferences.h"
#include "settings/projects.h"

class ZorvProfileManager;

bool GetProfileRegistryGeneralKey(ZrString& key);

int DockedRowsDelayGet(); // command lines to show, read before there is a command line

bool IsLayoutInTemplate(const wchar_t* path); // the template brings a prepared sheet
void upper_drive_if_there_list(wchar_t* list);
void GetBaseName(const ZrString& path, ZrString& name);

void OnResettingProfile(const wchar_t* name);
void OnResetProfile(const wchar_t* name);
void OnSavingProfile(const wchar_t* name);
void OnSavedProfile(const wchar_t* name);
void OnResettingCurrentProfile(const wchar_t* name);
void OnResetCurrentProfile(const wchar_t* name);

void SetPrefDynamicPath(const wchar_t* folders);
void SetPrefDynamicColorBookPath(const wchar_t* folders);

void initcfg();
void wcfgent();
void endcfg(bool keep);
void cfgdig(int kind, bool force); // kind 3: no tablet menus where there can be none, or by force
void ClearDGentry();               // what a tablet's driver has noted; it comes back with the file

ZorvProfileManager* zrProfileManagerPtr();
Zorv::ErrorStatus zredDeleteProfile(const wchar_t* name);
void zredSendProfileWillChangeNotification(const wchar_t* name);

bool zrediIsKestovaAllowed(const ZrString& command); // false: the office forbids it

ZrString GetProfileWorkspaceName();
ZrString GetParentKey(); // of all profiles
ZrString GetFixedParentKey();

// Variables of the current profile, and those that all profiles share, as they are stored.
void zredReloadLegacyProfileSysvars(bool configuration, bool sharedConfiguration, bool editor,
                                    bool sharedEditor, bool others);

// Habits of drawing reach the profile late, and listeners add their own values then
// (currentProfileWillBeSaved): that happens now. Null: the current profile; others have nothing that waits.
// eKeyNotFound: there is none.
Zorv::ErrorStatus zredSaveProfileStorage(const wchar_t* name);
// What others have changed in the current profile counts from now on.
Zorv::ErrorStatus zredReloadProfileStorage(const wchar_t* name);

// Without an array only their number. Each copied folder belongs to the caller: zrutDelString.
int zredGetRefSearchPath(const CProjectName* search, wchar_t** folders, int count);
bool getProjectNameFromHandle(const CProjectName* search, wchar_t*& name);

bool DwkfileFound(const wchar_t* drawing); // somebody has it open; the user is told

void upper_drive_if_there(wchar_t* path);

// The switch writes nothing to the profile that is left; a quiet one leaves the editor's
// own preferences as they are and tells nobody.
Zorv::ErrorStatus zredSwitchToProfile(const wchar_t* name, bool isQuiet);

// The user has changed a list of folders in this run, so it replaces what the start had given.
bool IsPrefItemEdited(prefdlgItem item);
void SetPrefItemEdited(prefdlgItem item);
void ResetPrefItemEdited();

bool zrediHasKestovaSubsetCmds();

// Where recorded actions go unless ACTPATH says otherwise: "support/actions" among the user's own data, which
// is made if it isn't there. False, and empty: it can't be.
bool getDefaultActionDir(ZrString& folder);
bool getDefaultActRecPath(ZrString& folder);
