// STYLE, and the list of text styles.
#pragma once

#include "database/ZrDbObject.h"

class ZrDbEntity;

void ccSTYLE();
void cchSTYLE();
void listTextStyles(); // asks for a pattern

// A text becomes as wide, slanted, mirrored and high as the style says. False: it is no text.
bool takeTextStyle(ZrDbEntity& text, ZrDbObjectId style);
