#pragma once

#include "database/ZrDbObject.h"
#include "geometry/matrices.h"

class ZrDbBlockReference;

namespace zr
{

// How the reader of a text sees an object that may lie in a block.
struct ShownPlace {
    ZrGeMatrix3d inDrawing{};    // from the object's own space
    ZrDbObjectIdArray through{}; // the blocks and symbols that decide it
};
// Attributes tell of their own symbol, texts outside of blocks of what is drawn there. Texts of a block are
// the same in all its symbols, and tell what the block has.
// The blocks around a text may be drawn larger themselves: `around` counts for what lies in them with it.
ShownPlace placeFor(const ZrDbObject* text, ZrDbObjectId object, const ZrGeMatrix3d& around = {});
// The pattern of another attribute stands for the one that the text's own symbol has. Others stay themselves.
ZrDbObjectId shownInstead(ZrDbObjectId object, const ZrDbObject* text);
bool isToldThrough(const ZrDbBlockReference& reference, ZrDbObjectId teller); // a field, or a table

} // namespace zr
