// The settings that users type by name, for all who read or change them.
#pragma once

#include <vector>

#include "runtime/resbuf.h"
#include "runtime/ZrString.h"

class ZrCmColor;

// 5100 done, -5001 refused or unknown. A text that a read gives belongs to the caller.
int zredGetVar(const wchar_t* name, resbuf* result);
int zredSetVar(const wchar_t* name, const resbuf* value);

// One value of a known type. A failed read gives the fallback.
int getSysVarInt(const wchar_t* name, int fallback);
int getSysVarInt(const wchar_t* name); // -1 on failure
double getSysVarReal(const wchar_t* name, double fallback = 0);
ZrString getSysVarString(const wchar_t* name);
bool setSysVarInt(const wchar_t* name, int value);
bool setSysVarReal(const wchar_t* name, double value);
bool setSysVarString(const wchar_t* name, const wchar_t* text);
bool setStringSysvar(const wchar_t* name, const wchar_t* text); // hidden ones too

// The same with the value kept, as older callers have it.
class CZrSysInt
{
public:
    static int getInt(const wchar_t* name) { return getSysVarInt(name, 0); }
    static bool setInt(const wchar_t* name, int value) { return setSysVarInt(name, value); }
};

class CZrSysStr
{
public:
    const ZrString& getStr(const wchar_t* name); // after a failed read the text before
    const ZrString& getStr() const { return m_text; }
    bool setStr(const wchar_t* name, const wchar_t* text);

private:
    ZrString m_text;
};

// Asks for the variable's new value, as SETVAR does. With `ask` false only: is there such a name?
int setvarc(const wchar_t* name, bool ask);
int zrediGetSysvarList(const wchar_t* pattern, std::vector<ZrString>& names,
                       std::vector<ZrString>& deprecated);

void elevfake(double elevation); // the current elevation for a while; nests
void elevunfake();

bool zrediScanColor(const wchar_t* text, ZrCmColor& colour);
int zredGetIsoDraftState(); // 0 off, 1 left, 2 top, 3 right plane
int getPolarMode();
double getPolarAng();
