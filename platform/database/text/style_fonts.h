// Finds the fonts that a style names.
#pragma once

#include <utility>
#include <variant>
#include <vector>

#include "database/ZrDbObject.h"
#include "database/ZrFontDescription.h"
#include "fonts/ZrFontHandle.h"
#include "runtime/forward.h"

class ZrDbTextStyleTableRecord;

namespace zr
{

struct FontNames {
    VrelFontDescriptor outline; // an empty typeface: strokes
    ZrString file, bigFile;
    bool vertical = false;
};

const ZrFontDescription& findFonts(const FontNames& names, ZrDbDatabase* database);
const ZrFontDescription& findFonts(const ZrGiTextStyle& style, ZrDbDatabase* database = nullptr);

// Fonts and shapes may lie beside the drawing that names them. Drawings in other folders name them in full.
ZrString fontFileFrom(const ZrString& folder, const ZrString& file); // as it is where it doesn't lie there
void takeFontFiles(const ZrDbTextStyleTableRecord& original, ZrDbTextStyleTableRecord& copy);
void takeFontFiles(const ZrDbObject& original, ZrDbObject& copy); // that its contents name
// For a text that a dimension or the like draws: it is in no drawing, and would look beside the one that is
// worked on.
ZrString contentsForPiece(const ZrDbObject& whole, const ZrString& contents);
bool haveSameFontFiles(const ZrDbTextStyleTableRecord& original, const ZrDbTextStyleTableRecord& present);

struct FontFiles {
    ZrString file, bigFile;
};
// What styles had, and the contents of texts that name fonts themselves.
using FormerFonts = std::vector<std::pair<ZrDbObjectId, std::variant<FontFiles, std::vector<ZrString>>>>;
// The drawing leaves the folder. Answers what has changed.
FormerFonts nameFontsInFull(const ZrDbDatabase& drawing, const ZrString& folder);
void giveBack(const FormerFonts& fonts, const ZrDbDatabase& drawing); // those of this drawing

} // namespace zr
