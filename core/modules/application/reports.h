// What modules report about the program and its drawings.
#pragma once

#include "reporting/ZrTelemetryReporter.h"
#include "runtime/ZrString.h"

void zredLogNonFatalCoreMgdErrorHelperEx(const wchar_t* key, ZrTelemetryReporter::Texts texts);

// What names the common folder wherever it is mounted. False while there is no log.
bool zrediGetLANCommonFolderId(ZrString& identity);

void empty_terminate();  // for who ends without a word
void loadZrExperience(); // once in a process

// Who is signed in to the maker's online services.
struct UserInfo {
    ZrString userId, userName; // users read them as ONLINEUSERID and ONLINEUSERNAME
    ZrString firstName, lastName;
};
void zredSetNimboUserInfo(const UserInfo& info); // all empty: nobody now
