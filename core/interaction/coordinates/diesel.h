// Expressions in texts: "Layer $(getvar,clayer)" becomes "Layer 0". The user's status line and menu macros
// are written so.
//
// Each $(name,argument,…) is replaced by what the function gives; names and arguments may hold others. What
// stands between double quotes stays as it is. Mistakes show in the text: " $(FOO)?? " for an unknown
// function, " $(+,??) " for one that can't use its arguments, "$?" where a call doesn't end, and " $(++)"
// where the text became too long.
#pragma once

#include "runtime/ZrString.h"

// 0; -1: a quoted part doesn't end; above: where in the text it stopped.
int diesel(const ZrString& text, ZrString& result);
// A system variable as $(getvar) gives it, or a date as $(edtime) does. False: there is none of that name.
bool dieselVariable(const ZrString& name, const ZrString& picture, ZrString& text);
ZrString dieselDate(const ZrDbDate& date, const ZrString& picture); // as $(edtime) does
bool zredIsDiesel(const wchar_t* text);                             // whether a call is in it
