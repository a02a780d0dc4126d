// Blocks that come out of drawing files.
#pragma once

#include <memory>

#include "runtime/ZrDbObjectId.h"

class ZrDbDatabase;
class ZrString;

ZrDbObjectId blockNamed(const wchar_t* name); // of the current drawing; null: there is none
// Exchange files bring blocks "T/R" or "1:50", names that no new one may have.
bool isOddlyNamedBlock(const ZrString& name);
bool comesFromReference(ZrDbObjectId block);              // to another drawing, or is one
bool showsBlock(ZrDbObjectId entity, ZrDbObjectId block); // at any depth
bool holdsBlock(ZrDbObjectId holder, ZrDbObjectId block); // the same of all entities of a block
bool isEmptyBlock(ZrDbObjectId block);
// Whether a block of that name (null: a new one) would show itself if it held what the file holds. Blocks
// that the drawing has already stay as they are: one of them may show the new one.
bool wouldShowItself(const ZrString& name, ZrDbObjectId block, const ZrDbDatabase& file);

ZrString withDrawingEnding(const ZrString& name); // "Plan v1.2.dwg" for "Plan v1.2", if it is there
ZrString
findBlockFile(const ZrString& name); // along the support path; of an address a copy. Empty: there is none
// Looked for in the same way. Null: the user knows why not.
std::unique_ptr<ZrDbDatabase> readBlockFile(const ZrString& name);
// References that show the block already keep their places and factors. False: all is as it was.
bool defineBlock(ZrDbObjectId& block, const ZrString& name, ZrDbDatabase& file);
