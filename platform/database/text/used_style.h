// The style that a text is written in.
#pragma once

#include "runtime/forward.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbTextStyleTableRecord;
struct ZrFontDescription;

namespace zr
{

// Of a text that is in no drawing: the given one, or the one that is worked on.
ZrDbDatabase* drawingOf(const ZrDbObject& text, ZrDbDatabase* given = nullptr);

// A null style means the drawing's current one. Null: there is none.
const ZrDbTextStyleTableRecord* usedStyle(ZrDbStub* style, const ZrDbDatabase* drawing);
// For styles of tables and notes that name none: what users choose for new texts changes no old ones.
ZrDbObjectId standardTextStyle(const ZrDbDatabase* drawing); // the current one where it has no "Standard"
// The same letters, always that high: another style of the drawing, made when there is none.
ZrDbObjectId styleOfHeight(ZrDbObjectId style, double height);
const ZrFontDescription& usedFonts(ZrDbStub* style, const ZrDbDatabase* drawing); // also without a style

} // namespace zr
