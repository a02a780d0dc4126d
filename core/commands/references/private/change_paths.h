// Where the files of references are, as the drawing remembers it.
#pragma once

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

enum class PathForm { NameOnly, Relative, Full };
PathForm wantedPathForm();                            // as REFPATHTYPE says
ZrString pathAs(PathForm kind, const ZrString& file); // in the current drawing. Empty: it can't be said so
ZrString knownToDrawing(const ZrString& typed);       // in full, if only the current folder leads there

void changePaths();                                                   // asks for a new path of each
void changePathTypes();                                               // full, relative, or the name alone
void storePathAsWanted(ZrDbObjectId block);                           // as REFPATHTYPE says
void storePicturePath(ZrDbObjectId definition, const ZrString& file); // likewise
