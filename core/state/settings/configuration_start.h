// The configuration from the program's start to its end.
#pragma once

#include "base/forward.h"

class ZrString;
struct TabletRecord;

bool config1(const ZrApInitParams* params); // console, preferences, temporary folder
void ntempdir();
bool WriteHatchAndLinetypePref();

// The file, read once. A missing or an older one is made anew; what applications keep in it stays.
void initZorv20xxCfg();
void AssureCfgFileExists(bool force); // force: made anew in any case
void createdefcfg();
bool rencfg2bak(const ZrString& path);
void writecfgfile(); // when something has changed

// A dialog that configures the program works on this record, and ends with its changes kept or dropped.
extern TabletRecord erec;

// Settings of the environment, each as it was when it was first asked for.
void envinit();
bool isenvinited();
void envterm();
const wchar_t* egetenv(const wchar_t* name); // null or empty: nobody knows it; good until the next call
