// What a module's function gives back to list programs; the last one counts. Error outside any function.
#pragma once

#include "runtime/resbuf.h"

int zredRetPoint(const double* point);
int zredRetStr(const wchar_t* text);
int zredRetName(const zds_name* name, int type); // RTENAME or RTPICKS
int zredRetInt(int value);
int zredRetReal(double value);
int zredRetT();
