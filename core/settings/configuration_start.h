// The configuration's share of the start: console, preferences, temporary folder.
#pragma once

#include "base/forward.h"

bool config1(const ZrApInitParams* params);
void initZorv20xxCfg();
void writecfgfile();
void ntempdir();
bool WriteHatchAndLinetypePref();
void envinit();
bool isenvinited();
void envterm();
