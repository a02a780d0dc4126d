// The colours of the interface as records, in which programs read and set many of them at once. Their layout
// never changes: what came later has records of its own.
#pragma once

#define ZR_COLOUR(field, property) unsigned field;
struct ZrColorSettings {
#include "application/ZrColorSettings.inc"
};
struct ZrColorSettingsEx {
#include "application/ZrColorSettingsEx.inc"
};
struct ZrColorSettingsEx2 {
#include "application/ZrColorSettingsEx2.inc"
};
struct ZrColorSettingsEx3 {
#include "application/ZrColorSettingsEx3.inc"
};
#undef ZR_COLOUR

// False: a record is missing, or there is nobody to ask. System colours are those that the window begins
// with, and need an open drawing. Setting colours also switches black and white vectors off.
bool zredGetCurrentColors(ZrColorSettings* colours);
bool zredSetCurrentColors(ZrColorSettings* colours);
bool zredGetSystemColors(ZrColorSettings* colours);
bool zredGetCurrentColorsEx(ZrColorSettings* colours, ZrColorSettingsEx* ex);
bool zredSetCurrentColorsEx(ZrColorSettings* colours, ZrColorSettingsEx* ex);
bool zredGetSystemColorsEx(ZrColorSettings* colours, ZrColorSettingsEx* ex);
bool zredGetCurrentColorsEx2(ZrColorSettings* colours, ZrColorSettingsEx* ex, ZrColorSettingsEx2* ex2);
bool zredSetCurrentColorsEx2(ZrColorSettings* colours, ZrColorSettingsEx* ex, ZrColorSettingsEx2* ex2);
bool zredGetSystemColorsEx2(ZrColorSettings* colours, ZrColorSettingsEx* ex, ZrColorSettingsEx2* ex2);
bool zredGetCurrentColorsEx3(ZrColorSettings* colours, ZrColorSettingsEx* ex, ZrColorSettingsEx2* ex2,
                             ZrColorSettingsEx3* ex3);
bool zredSetCurrentColorsEx3(ZrColorSettings* colours, ZrColorSettingsEx* ex, ZrColorSettingsEx2* ex2,
                             ZrColorSettingsEx3* ex3);
bool zredGetSystemColorsEx3(ZrColorSettings* colours, ZrColorSettingsEx* ex, ZrColorSettingsEx2* ex2,
                            ZrColorSettingsEx3* ex3);
