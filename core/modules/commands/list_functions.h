// What a module's function gives back to list programs; the last one counts. Error outside any function.
#pragma once

#include "base/forward.h"
#include "runtime/resbuf.h"

class ZrRxGenHand;

int zredRetPoint(const double* point);
int zredRetStr(const wchar_t* text);
int zredRetName(const zds_name* name, int type); // RTENAME or RTPICKS
int zredRetInt(int value);
int zredRetReal(double value);
int zredRetT();

// For a module that evaluates list programs itself, or lists what they may call: hears which functions other
// modules define for them (1), and which go (0). One module at a time, until it gives null. 0: another one
// hears.
using ListFunctionFollower = void (*)(int isDefined, ZrEdCommand* function);
int zdsi_regfun(ZrRxGenHand* module, ListFunctionFollower follower);
int zdsi_allregfun(ZrRxGenHand* module); // tells it those that are there already. 0: it doesn't hear

// What happens to files of list programs, for who counts it. Nobody does here.
inline void zredImpTALLYSetLispFileLoadMethod(const wchar_t*) {}
inline void zredImpTALLYSetAppLoadStartupSuiteLispFile(const wchar_t*) {}
inline void zredImpTALLYLispFileLoadStarted(const wchar_t*) {}
inline void zredImpTALLYLispFileLoadEnded(const wchar_t*, bool) {}
inline void zredImpTALLYLispExecFailed() {}
