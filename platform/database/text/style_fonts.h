// Finds the fonts that a style names.
#pragma once

#include "database/ZrFontDescription.h"
#include "fonts/ZrFontHandle.h"
#include "runtime/forward.h"

namespace zr
{

struct FontNames {
    VrelFontDescriptor outline; // an empty typeface: strokes
    ZrString file, bigFile;
    bool vertical = false;
};

const ZrFontDescription& findFonts(const FontNames& names, ZrDbDatabase* database);
const ZrFontDescription& findFonts(const ZrGiTextStyle& style, ZrDbDatabase* database = nullptr);

} // namespace zr
