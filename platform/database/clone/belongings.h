// What goes along with an object when it is copied, beyond what it owns and can't do without. Each kind of
// object has its say here, once; whoever copies adds nothing.
#pragma once

#include "database/ZrDbIdMapping.h"
#include "database/ZrDbObject.h"

namespace zr
{

// Entities beside it in its block: the outline of a viewport.
ZrDbObjectIdArray partsBeside(const ZrDbObject& object);
// Symbols that mean the same wherever there are some of their names: layers that a viewport hides or colours,
// those of a reference, and references within it.
ZrDbObjectIdArray symbolsMeantBy(const ZrDbObject& object);
// The rest, when the copy is in its drawing and open for writing.
void completeCopy(const ZrDbStub* of, ZrDbObject& copy, const ZrDbIdMapping& map);
// The data alone that other programs keep with it, for what takes its place in another drawing.
void copyDataOfPrograms(const ZrDbObject& original, ZrDbObject& heir, const ZrDbIdMapping& map);
// Of another drawing: the way from the one drawing's folder leads elsewhere from the other's.
void nameFilesInFull(const ZrDbObject& original, ZrDbObject& copy);

} // namespace zr
