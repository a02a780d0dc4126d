// The style that a text is written in.
#pragma once

#include "runtime/forward.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbMLeader;
class ZrDbMLeaderStyle;
class ZrDbTableStyle;
class ZrDbTextStyleTableRecord;
struct ZrFontDescription;

namespace zr
{

// Of a text that is in no drawing: the given one, or the one that is worked on.
ZrDbDatabase* drawingOf(const ZrDbObject& text, ZrDbDatabase* given = nullptr);

// A null style means the drawing's current one. Null: there is none.
const ZrDbTextStyleTableRecord* usedStyle(ZrDbStub* style, const ZrDbDatabase* drawing);
// What tables and notes mean that name none: what users choose for new texts changes no old ones.
constexpr const wchar_t* standardTextStyleName = L"Standard";
ZrDbObjectId standardTextStyle(const ZrDbDatabase* drawing); // the current one where it has no "Standard"
// Tables and notes that name none get this one.
void nameTextStyle(ZrDbTableStyle& style, ZrDbObjectId usual);
void nameTextStyle(ZrDbMLeaderStyle& style, ZrDbObjectId usual);
void nameTextStyle(ZrDbMLeader& note, ZrDbObjectId usual); // where its style names none either
// The same letters, always that high: another style of the drawing, made when there is none.
ZrDbObjectId styleOfHeight(ZrDbObjectId style, double height);
const ZrFontDescription& usedFonts(ZrDbStub* style, const ZrDbDatabase* drawing); // also without a style

} // namespace zr
