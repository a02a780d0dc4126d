// RENAME, and what it refuses, for whoever else gives things of the drawing other names.
#pragma once

#include "application/FailureText.h"
#include "database/symbol_search.h"

// Asks for both names. Refused, with a word to the user: names that are taken or can't be, what every drawing
// must have under its name, and what comes from a referenced drawing.
void renameSymbol(SymUtil::symEnumType kind);
// The same for names that are known. What was refused, and why, is told with the new name.
FailureText renameSymbol(SymUtil::symEnumType kind, const ZrString& before, const ZrString& now);

void ccRENAME();
void cchRENAME();
