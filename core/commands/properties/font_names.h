// Fonts as users name them: by a file of strokes or outlines, or by a typeface.
#pragma once

#include "runtime/ZrString.h"

enum class FontKind {
    None,
    Missing, // neither a file that can be read as a font, nor an installed typeface
    Strokes,
    BigFont, // letters of large alphabets, which go with another font
    Outlines,
    Collection, // several typefaces in one file
    PostScript
};
FontKind fontKindOf(const ZrString& name);

// What a text style keeps of it.
struct ChosenFont {
    ZrString file = {}, typeface = {}; // no typeface: the file holds strokes
    bool bold = false, italic = false;
    int charset = 1, pitch = 0, family = 0;
};
ChosenFont fontNamed(const ZrString& name); // that is there, and no big one
