// Where the program lies and where it may write.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

int setpaths(const ZrApInitParams* params);
bool IsCfgPathValid();
ZrString GetCfgPath();
ZrString GetCfgFullPathname();
ZrString GetConfigFilename();

// Folders given at the start; empty when none were. They never reach the profile.
const ZrString& startSupportFolders();
const ZrString& startDriverFolder();

ZrString cGetCurrentDirPrefixStr();

ZrString cGetTempFilesPrefixStr();
ZrString cGetExecutionPrefixStr();

ZrString cGetConfigPrefixStr();
ZrString cGetZorvPrefixListStr();
ZrString cGetDriversPrefixStr();
ZrString cGetTempFilesLocationStr(); // one that can be written; without any the program ends

bool isDirWritable(const wchar_t* folder);
bool is_device_name(const wchar_t* name);
int astat(const wchar_t* path);             // 0 missing, 3 read-only, 7 writable
bool isWriteProtected(const wchar_t* path); // it is there, and nobody may replace it
ZrString productMessage(int id);
void win_reset();
