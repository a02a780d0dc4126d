// Pages, sample files and sets of tabs that modules ask for.
#pragma once

#include "base/forward.h"
#include "pal/View.h"
#include "runtime/resbuf.h"
#include "runtime/ZrPoint.h"
#include "runtime/ZrString.h"

class AFILE;
class CZrAppDefaults;
class CZrUiPathname;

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

void DisplayWindowIfOLEAuto(); // the window is there from the start

// From the product's settings of this machine; the argument stays as it is when there are none.
void GetFolderFromRegistryKey(const wchar_t* name, ZrString& value);

// Of a drawing that a program keeps the same here and on a server. False: none does.
bool zredGetDataServicesFileInfo(const ZrString& path, ZrString& relativePath, ZrString& item,
                                 ZrString& version, ZrString& hub, ZrString& project);

bool HasNoExtension(const ZrString& path);

// 0: valid, or opened.
int BuildPath(const wchar_t* folder, const wchar_t* name, const wchar_t* extensions, CZrUiPathname* path);
int OpenFileCS(int flags, const wchar_t* folder, const wchar_t* name, const wchar_t* extensions,
               const wchar_t* mode, AFILE** file, ZrString* fullName = nullptr);

ZrPoint<int> convertPointBetweenWindows(Quenlark::Zorvexa::PAL::WindowingSystem::WindowHandle from,
                                        Quenlark::Zorvexa::PAL::WindowingSystem::WindowHandle to,
                                        ZrPoint<int> point); // unchanged when one of them isn't there

// Whether both names mean one file; a missing ending is `extension`. Names that can't be any count as the
// same.
bool samefile(const wchar_t* first, const wchar_t* second, const wchar_t* extension);
bool zrutAreFilesSame(const wchar_t* first, const wchar_t* second); // also under two names of one that exists
unsigned zredGetRGB(int colour);                                    // of the drawing's palette, 0x00BBGGRR

// Of texts in a list, for who guards what list programs load. Other items: 0, or −1.
int zrIsCodeFile(const resbuf* names); // 1: the ending of one says that it is run
// Where the file lies in the user's own folders with which drawings of this release begin. 1: the buffer has
// it, 0: none of the names is such a file's.
int zrGetPathForVersionedLispFile(const resbuf* names, wchar_t* buffer, int size);
int zrGetSignatureOffset(); // 0: files here have none
