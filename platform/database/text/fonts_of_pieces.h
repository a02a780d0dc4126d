// Single texts have the fonts of their style. What a paragraph text falls into keeps the fonts that stood
// among its letters until it is in a drawing: there a style has them.
#pragma once

#include <memory>

#include "runtime/forward.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbEntity;
class ZrDbText;
class ZrDbTextStyleTableRecord;
struct ZrFontDescription;

namespace zr
{

void setOwnFonts(ZrDbText& piece, const ZrFontDescription& fonts);
const ZrFontDescription* ownFontsOf(const ZrDbEntity& piece); // null: those of its style

bool areSameFonts(const ZrFontDescription& one, const ZrFontDescription& other);
ZrDbObjectId styleWithFonts(const ZrDbDatabase& drawing,
                            const ZrFontDescription& fonts); // null: none has them
// For that drawing, but not in it.
std::unique_ptr<ZrDbTextStyleTableRecord> newStyleWithFonts(const ZrDbDatabase& drawing,
                                                            const ZrFontDescription& fonts);

// Whoever puts the piece there: the drawing gets a style where it has none.
void giveStyleWithOwnFonts(ZrDbEntity& piece, ZrDbDatabase& drawing);

} // namespace zr
