// Pages, sample files and sets of tabs that modules ask for.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

class CZrAppDefaults;

CZrAppDefaults* getAppDefaults();
bool zrutOpenURL(const wchar_t* url);   // with whatever the desktop opens it with
bool zrutOpenFile(const wchar_t* path); // likewise
bool zredIsQuenlarkConnectEnabled();

extern "C" void GetSampleFileInstallLocation(ZrString& folder);
extern "C" void GetSampleFileURL(ZrString& address);

// Ribbons and object commands have no counterpart here.
int zredRegisterExtendedTab(const wchar_t* first, const wchar_t* second);
int zredRegisterExtendedGroup(const wchar_t* first, const wchar_t* second, const wchar_t* third);
int zredUnRegisterExtendedGroup(const wchar_t* first, const wchar_t* second, const wchar_t* third);
void initObjectEditCommands();
