// Questions as older modules ask them.
#pragma once

#include "base/forward.h"

void promptrdf(const wchar_t* text, bool haveDefault, const wchar_t* format, double value, upacket* packet);
bool showTouchOnlyPrompts();

int zrediYoun1(const wchar_t* question, int def);
int zrediGetKeywordIndex(int control, const wchar_t* keywords); // its number, from 1; else a UDStatus
int zrediGetNValid();                                           // not 0: the last answer was no good
