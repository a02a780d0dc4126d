// The settings that users type by name, for all who read or change them.
#pragma once

#include "runtime/resbuf.h"
#include "runtime/ZrRxVariable.h"
#include "runtime/ZrStringArray.h"

class ZrCmColor;

// 5100 done, -5001 refused or unknown. A text that a read gives belongs to the caller.
int zredGetVar(const wchar_t* name, resbuf* result);
int zredSetVar(const wchar_t* name, const resbuf* value);

// One value of a known type; the variable's first value while there is no drawing that has it. `unknown`
// counts for names that no table has, as those of modules may be.
int getSysVarInt(const wchar_t* name, int unknown = -1);
double getSysVarReal(const wchar_t* name, double unknown = 0);
ZrString getSysVarString(const wchar_t* name);
bool setSysVarInt(const wchar_t* name, int value);
bool setSysVarReal(const wchar_t* name, double value);
bool setSysVarString(const wchar_t* name, const wchar_t* text);

// Asks for the variable's new value, as SETVAR does. With `ask` false only: is there such a name?
int setvarc(const wchar_t* name, bool ask);

// The names that match, hidden ones only with a pattern that begins with "`*". How many there are.
int zredGetSysvarList(const wchar_t* pattern, ZrStringArray& names);
int zrediGetSysvarList(const wchar_t* pattern, ZrStringArray& names, ZrStringArray& deprecated);
// Of a whole number; false for all else. The type is a buffer's.
bool GetSysvarInfo(ZrRxVariable::Range& range, short& type, const ZrString& name);
// A value as SETVAR shows it. Empty when there is no such variable.
ZrString sysvarToStr(const wchar_t* name, const resbuf* value, bool includeSecret);
void PerfLog_ListSysvars(); // all of them, into the performance log

double currentElevation();    // over the user's plane, of points that are given without one
void elevfake(double height); // for a while another one, in local coordinates; nests
void elevunfake();

bool zrediScanColor(const wchar_t* text, ZrCmColor& colour);
int zredGetIsoDraftState(); // 0 off, 1 left, 2 top, 3 right plane
