// RENAME, and what it refuses, for whoever else gives things of the drawing other names.
#pragma once

#include "database/symbol_search.h"

// Asks for both names. Refused, with a word to the user: names that are taken or can't be, what every drawing
// must have under its name, and what comes from a referenced drawing.
void renameSymbol(SymUtil::symEnumType kind);

void ccRENAME();
void cchRENAME();
