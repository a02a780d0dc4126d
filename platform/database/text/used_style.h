// The style that a text is written in.
#pragma once

#include "runtime/forward.h"

class ZrDbTextStyleTableRecord;
struct ZrFontDescription;

namespace zr
{

// Of a text that is in no drawing: the given one, or the one that is worked on.
ZrDbDatabase* drawingOf(const ZrDbObject& text, ZrDbDatabase* given = nullptr);

// A null style means the drawing's current one. Null: there is none.
const ZrDbTextStyleTableRecord* usedStyle(ZrDbStub* style, const ZrDbDatabase* drawing);
const ZrFontDescription& usedFonts(ZrDbStub* style, const ZrDbDatabase* drawing); // also without a style

} // namespace zr
