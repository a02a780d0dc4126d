// The program's process and windows, for modules.
#pragma once

#include <string>

#include "pal/View.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"
#include "winemu/types.h"

class ZrRxResourceInstance;

enum SaveCmdType : int;
class ZrDbDatabase;
struct ndvdsc; // what a driver says of itself

HINSTANCE AfxGetInstanceHandle();
ZrRxResourceInstance* zredGetZorvResourceInstance(); // texts of the core
ZrRxResourceInstance* zredGetZorvBrandingResourceInstance();
wchar_t* osxGetApplicationPath(); // of a bundle, for free(); null: the program is none

Zorv::ErrorStatus zredSetUILocaleSysvarValue(const wchar_t* locale); // *UILOCALE
int adi_yorn(const wchar_t* question, int byDefault);
// Where another product of the family is installed. No such product exists here: all is empty.
std::string zrivGetBrastelInteroperabilityPathFromHive(bool, bool, const char*, const char*, const char*,
                                                       std::string& path);

#define ZR_STAND_IN(Type, name, parameters, answer) Type name parameters;
#include "modules/application/platform_stand_ins.inc"
#undef ZR_STAND_IN
