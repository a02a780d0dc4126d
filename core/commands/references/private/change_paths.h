// Where the files of references are, as the drawing remembers it.
#pragma once

#include "runtime/ZrDbObjectId.h"

void changePaths();                         // asks for a new path of each
void changePathTypes();                     // full, relative, or the name alone
void storePathAsWanted(ZrDbObjectId block); // as REFPATHTYPE says
