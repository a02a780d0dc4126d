// Rows of the variable table that other code sets directly.
#pragma once

#include "base/forward.h"
#include "variables/variable_monitor.h"

struct asymb;

int setSysVarShort(const asymb* variable, short value); // 1: the drawing took it. Variables: asymb.h
void setGlobalGridmode(bool on);                        // of the current viewport
void setGlobalPinsbase(const ZrGePoint3d& point);
void setGlobalInsbase(const ZrGePoint3d& point);
int setSysVarPinsbase(const double* point);
int setSysVarInsbase(const double* point);

ZrString zrediPrintColor(const ZrCmColor& colour); // as variables hold it: "BYLAYER", "7", "RGB:0,128,255"

bool setStringSysvar(const wchar_t* name, const wchar_t* text); // hidden ones too

// Called after each command while the monitor of variables runs.
void regSysvarMonitorAction(IZrSysvarMonitorAction& action);
void unregSysvarMonitorAction(IZrSysvarMonitorAction& action);
// For tests of modules, which run inside a command: see markTestBegin. Null: the monitor doesn't run.
ZrSysvarMonitor* zredSysvarMontitorTestFixture();
