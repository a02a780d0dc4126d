// What a module's function gives back to list programs; the last one counts. Error outside any function.
#pragma once

#include "runtime/resbuf.h"

int zredRetPoint(const double* point);
int zredRetStr(const wchar_t* text);
int zredRetName(const zds_name* name, int type); // RTENAME or RTPICKS
int zredRetInt(int value);
int zredRetReal(double value);
int zredRetT();

// What happens to files of list programs, for who counts it. Nobody does here.
inline void zredImpTALLYSetLispFileLoadMethod(const wchar_t*) {}
inline void zredImpTALLYSetAppLoadStartupSuiteLispFile(const wchar_t*) {}
inline void zredImpTALLYLispFileLoadStarted(const wchar_t*) {}
inline void zredImpTALLYLispFileLoadEnded(const wchar_t*, bool) {}
inline void zredImpTALLYLispExecFailed() {}
