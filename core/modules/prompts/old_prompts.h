// Questions as older modules ask them.
#pragma once

#include "base/forward.h"

class ZrCmColor;

void rprompt(const wchar_t* text);
void promptrdf(const wchar_t* text, bool haveDefault, const wchar_t* format, double value, upacket* packet);
bool showTouchOnlyPrompts();

// Which by default stays; one that is none stands for that of new objects. False: cancelled. Null: the usual
// question.
bool zredSetColorPrompt(const wchar_t* question, ZrCmColor& colour, bool allowLogical);
// The prompt is shown already. `wanted`: SymbolWanted.
int zredGetSymbolBlock(ZrString& name, ZrDbObjectId& id, const ZrDbDatabase* database, unsigned wanted);

// A name, or a pattern of names, as the drawing may have them. The prompt gets "*" as what Enter stands for.
// UDStatus: of Null the name is empty.
int zrediGetCompatibleSymbolString(const wchar_t* prompt, ZrString& name, const ZrDbDatabase* database);

int zrediYoun1(const wchar_t* question, int def);
int zrediGetKeywordIndex(int control, const wchar_t* keywords); // its number, from 1; else a UDStatus
int zrediGetNValid();                                           // not 0: the last answer was no good

int zredInitGet2(int rules, const wchar_t* keywords, ZrEdInputValidator* validator);
int zredGetShort(const wchar_t* prompt, int* value); // 16 bits

// The number of the keyword that a text means; 0: none.
int zredCheckStringAgainstKwords(const wchar_t* text, const wchar_t* keywords);

bool diyorn(const wchar_t* text); // in a box of the host

int machcwait(); // goes on when the user has pressed a key; 0
