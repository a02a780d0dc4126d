// Questions as older modules ask them.
#pragma once

#include "base/forward.h"

class ZrCmColor;

void promptrdf(const wchar_t* text, bool haveDefault, const wchar_t* format, double value, upacket* packet);
bool showTouchOnlyPrompts();

// Which by default stays; one that is none stands for that of new objects. False: cancelled. Null: the usual
// question.
bool zredSetColorPrompt(const wchar_t* question, ZrCmColor& colour, bool allowLogical);
// The prompt is shown already. `wanted`: SymbolWanted.
int zredGetSymbolBlock(ZrString& name, ZrDbObjectId& id, const ZrDbDatabase* database, unsigned wanted);

int zrediYoun1(const wchar_t* question, int def);
int zrediGetKeywordIndex(int control, const wchar_t* keywords); // its number, from 1; else a UDStatus
int zrediGetNValid();                                           // not 0: the last answer was no good
